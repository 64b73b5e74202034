import { useEffect } from 'react'

import { useSession } from '@/store/session/session'
import { useShopState } from '@/store/state/shopState'
import { useActingRole, useCapabilities } from '@/store/team/capabilities'
import { useIsReplacingBooks } from '@/store/writes/replacingBooks'
import { followReminders, forgetBusinessesLeft } from './followReminders'
import { usePushNotices } from './usePushNotices'
import { useTappedNotices } from './useTappedNotices'

/** The phone's reminders, its registration for pushes, and the way from a notice to its page. Draws nothing. */
export function NotifySync() {
  const isSignedIn = useSession().status === 'authed'
  const { activeShopUid, memberships } = useShopState()
  const { roleKnown } = useActingRole()
  const can = useCapabilities()
  const isReplacing = useIsReplacingBooks()
  const isReminding = isSignedIn && !isReplacing

  // biome-ignore lint/correctness/useExhaustiveDependencies: another business or other rights are reminded of anew
  useEffect(() => (isReminding ? followReminders() : undefined), [isReminding, activeShopUid, roleKnown, can])
  useEffect(() => {
    if (memberships) forgetBusinessesLeft().catch((error) => console.warn('reminders', error))
  }, [memberships])

  usePushNotices(isSignedIn ? activeShopUid : undefined)
  useTappedNotices()
  return null
}
