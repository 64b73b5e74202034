import { staffRows } from '@/core/team/membership'
import { hasDecided } from '@/store/session/remembered'
import { useSession } from '@/store/session/session'
import { useShopState } from '@/store/state/shopState'
import { useData } from '@/store/state/snapshot'
import { useShops } from '@/store/views/shops'
import { useStaffOnly } from '@/store/webService/useStaffOnly'

/**
 * Whether the open business is one that the user runs himself, with its real settings at hand. Absent while
 * that cannot be told: the defaults that stand in for settings would pass for those of a new business.
 */
export function useOwnBusiness(): boolean | undefined {
  const { user } = useSession()
  const isStaffOnly = useStaffOnly()
  const { memberships } = useShopState()
  const { isOwnShop, isExtraBusiness, ownHidden, switchingTo, firstSyncDone } = useShops()
  const hasSettings = useData(
    ({ settings, hasStoredSettings }) => settings && (hasStoredSettings || firstSyncDone),
  )

  if (!user || isStaffOnly) return false
  if (!memberships || switchingTo || !hasSettings) return undefined
  // Who works for others has a first business too, and stands in it until the store has led him to theirs.
  const isPassingThrough =
    !isExtraBusiness && staffRows(memberships).length > 0 && (ownHidden || !hasDecided(user.uid))
  return isOwnShop && !isPassingThrough
}
