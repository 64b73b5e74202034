import { type ReactNode, useEffect } from 'react'

import { followUser } from './followUser'
import { useSession } from './session'

/** Keeps the store on the books of whoever is signed in. Stands below the session and above every screen. */
export function DataProvider({ children }: { children: ReactNode }) {
  const { user } = useSession()
  useEffect(() => void followUser(user), [user])
  return children
}
