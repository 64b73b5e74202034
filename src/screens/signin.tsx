/*
 * Draws the sign-in page without reading parameters from the address.
 */
import { SignIn } from '@/features/account/signIn/SignIn'

export default function SignInRoute() {
  return <SignIn />
}
