/** The businesses that the user can open, the one that is open, and who he is in it. */
import { useEffect, useMemo } from 'react'

import { NO_ROWS } from '@/core/records/lists'
import type { ActingRole } from '@/core/team/actingRole'
import { isOwnerRow, ownsShop, type ShopRole, staffRows } from '@/core/team/membership'
import { readKey, writeKey } from '@/store/base/deviceKeys'
import { isPersonalShop } from '@/store/live/personalSpace'
import { shopNameKey } from '@/store/session/remembered'
import { useSession } from '@/store/session/session'
import { type ShopState, useShopState } from '@/store/state/shopState'
import { useActingRole } from '@/store/team/capabilities'
import { useViewAs } from '@/store/writes/viewAs'
import { useSetting } from './settings'

export type ShopEntry = {
  readonly uid: string
  readonly name: string
  readonly role: ShopRole
  readonly own: boolean
  readonly personal?: true
}

export type ShopsView = ActingRole &
  Pick<ShopState, 'activeShopUid' | 'ownHidden' | 'removedFrom' | 'firstSyncDone' | 'usage' | 'choice'> & {
    /** False, as the next one is, while the owner looks through the eyes of a member. */
    readonly isOwnShop: boolean
    /** His own, but not his first. */
    readonly isExtraBusiness: boolean
    /** His first business, his other ones, then those that he works for. */
    readonly shops: readonly ShopEntry[]
    readonly personalShop?: string
    readonly switchingTo?: { readonly uid: string; readonly name: string }
  }

/** `openName` is what the settings of the open business call it; empty while they load. */
function shopsOf(userUid: string | undefined, state: ShopState, openName: string): ShopEntry[] {
  const { activeShopUid, memberships = NO_ROWS, ownHidden } = state
  function owned(uid: string, otherwise: string): ShopEntry {
    const name = (uid === activeShopUid && openName) || readKey(shopNameKey(uid)) || otherwise
    const entry = { uid, name, role: 'owner', own: true } as const
    return isPersonalShop(uid) ? { ...entry, personal: true } : entry
  }

  const listsFirst = userUid && (!ownHidden || activeShopUid === userUid)
  return [
    ...(listsFirst ? [owned(userUid, 'محلي')] : []),
    ...memberships.filter(isOwnerRow).map(({ shopUid, shopName }) => owned(shopUid, shopName || 'نشاط')),
    ...staffRows(memberships).map(({ shopUid, shopName, role }) => ({
      uid: shopUid,
      name: shopName || 'محل',
      role,
      own: false,
    })),
  ]
}

function switchOf({ switchingTo, switchingName }: ShopState, shops: readonly ShopEntry[]) {
  if (!switchingTo) return undefined
  return {
    uid: switchingTo,
    name: switchingName || shops.find(({ uid }) => uid === switchingTo)?.name || 'المحل',
  }
}

export function useShops(): ShopsView {
  const userUid = useSession().user?.uid
  const state = useShopState()
  const acting = useActingRole()
  const isViewing = useViewAs() !== null
  const openName = useSetting('merchantName').trim()
  const isPersonalOpen = useSetting('businessType') === 'personal'
  const { activeShopUid } = state
  const isOwned = ownsShop(userUid, activeShopUid, state.memberships)

  // Its settings are out of reach while another business is open, and the list still has to name it.
  useEffect(() => {
    if (isOwned && activeShopUid && openName) writeKey(shopNameKey(activeShopUid), openName)
  }, [isOwned, activeShopUid, openName])

  // biome-ignore lint/correctness/useExhaustiveDependencies: `isPersonalShop` learns of a personal space from its settings
  return useMemo(() => {
    const { ownHidden, removedFrom, firstSyncDone, usage, choice } = state
    const shops = shopsOf(userUid, state, openName)
    const isOwnShop = isOwned && !isViewing
    return {
      ...acting,
      activeShopUid,
      isOwnShop,
      isExtraBusiness: isOwnShop && activeShopUid !== userUid,
      ownHidden,
      shops,
      personalShop: shops.find(({ personal }) => personal)?.uid,
      switchingTo: switchOf(state, shops),
      removedFrom,
      firstSyncDone,
      usage,
      choice,
    }
  }, [userUid, state, acting, isViewing, openName, isPersonalOpen, activeShopUid, isOwned])
}

export function useOpenBusiness(): Pick<ShopEntry, 'name' | 'own'> | undefined {
  const { shops, activeShopUid } = useShops()
  return shops.find(({ uid }) => uid === activeShopUid)
}
