import { useDemo } from '@/store/demo/demoMode'
import { useSession } from '@/store/session/session'
import { useActingRole } from '@/store/team/capabilities'

/** The app writes on its own only where the owner or a partner is signed in. */
export function useOwnersPhone(): boolean {
  const isSignedIn = useSession().status === 'authed'
  const isDemo = useDemo()
  const { role, roleKnown } = useActingRole()
  return isSignedIn && !isDemo && roleKnown && (role === 'owner' || role === 'partner')
}
