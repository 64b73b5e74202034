/** Whether somebody is signed in, and who. The sign-in client alone knows; the app keeps no account of its own. */
import {
  createContext,
  type ReactNode,
  useContext,
  useEffect,
  useMemo,
  useState,
  useSyncExternalStore,
} from 'react'

import { getFirebaseAuth, isFirebaseConfigured, onAuthStateChanged } from '@/platform/signIn/auth'
import type { User } from '@/platform/signIn/types'
import { useCell } from '@/store/base/cell'
import { useDemo } from '@/store/demo/demoMode'
import { isOnline, watchOnline } from '@/store/sync/online'
import { profileSaves } from './profile'

export type Session = {
  /** "loading" until the client has reported once. A demo is "authed" without a user. */
  readonly status: 'loading' | 'authed' | 'anon'
  readonly user: User | null
  readonly online: boolean
}

type Report = Pick<Session, 'status' | 'user'>

const SessionContext = createContext<Session>({ status: 'loading', user: null, online: true })

export function useSession(): Session {
  return useContext(SessionContext)
}

export function AuthProvider({ children }: { children: ReactNode }) {
  const { status, user } = useClientReport()
  const isDemo = useDemo()
  const online = useSyncExternalStore(watchOnline, isOnline, isOnline)
  const saves = useCell(profileSaves)
  // biome-ignore lint/correctness/useExhaustiveDependencies: a saved profile changes `user` in place
  const session = useMemo<Session>(
    () => ({ status: isDemo ? 'authed' : status, user, online }),
    [isDemo, status, user, online, saves],
  )
  return <SessionContext value={session}>{children}</SessionContext>
}

function useClientReport(): Report {
  const [report, setReport] = useState<Report>({
    status: isFirebaseConfigured() ? 'loading' : 'anon',
    user: null,
  })
  useEffect(() => {
    if (!isFirebaseConfigured()) return
    return onAuthStateChanged(getFirebaseAuth(), (user) =>
      setReport({ status: user ? 'authed' : 'anon', user }),
    )
  }, [])
  return report
}
