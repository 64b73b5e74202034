/*
 * Sends an 'anon' session to sign-in and shows Home for any other.
 */
import { Redirect } from 'expo-router'

import { useSession } from '@/store/session/session'
import { Home } from './Home'

export function HomeTab() {
  return useSession().status === 'anon' ? <Redirect href="/signin" /> : <Home />
}
