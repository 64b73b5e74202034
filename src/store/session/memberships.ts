/** The user's rows on every roster, and what follows from them: where he may stay, and whether he is still signed in. */
import { ownedShopIds, type ShopMembership } from '@/core/team/membership'
import type { Unsubscribe } from '@/platform/database/types'
import type { User } from '@/platform/signIn/types'
import { resyncIfScopeMoved } from '@/store/live/sync'
import { getShopState, membershipIn, publishShopState } from '@/store/state/shopState'
import { watchMyMemberships } from '@/store/team/rosterReads'
import { currentUid, setOwnedShops } from '@/store/writes/paths'
import { rememberedShop } from './remembered'
import { markOpeningSettled, settleOpening } from './settleOpening'
import { signOutUser } from './signOut'
import { liftCover } from './switchCover'
import { switchShop } from './switching'

/** The row of a business that was just started, standing in until the server lists the real one. */
let provisionalRow: ShopMembership | undefined

let expectedGone: string | undefined

/** The user is deleting this business, so its disappearance is no removal. Nothing: the deletion is over. */
export function expectBusinessGone(shop: string | undefined): void {
  expectedGone = shop
}

/** `ready` holds back only the choice of a business, which must not judge books that are still being moved in. */
export function followMemberships(user: User, ready: Promise<void>): Unsubscribe {
  let previous: readonly ShopMembership[] = []
  let isFollowing = true

  const stop = watchMyMemberships((listed) => {
    if (!listed) return fallBackOnOwn(user.uid)
    const rows = withProvisionalRow(listed)
    publishMemberships(rows)
    resyncIfScopeMoved()
    void ready.then(() => (isFollowing ? settleOpening(user, getShopState().memberships ?? rows) : undefined))
    void signOutIfReset(user, rows)
    leaveIfRemoved(user.uid, previous)
    previous = rows
  })

  return () => {
    isFollowing = false
    stop()
  }
}

function publishMemberships(memberships: readonly ShopMembership[] | undefined): void {
  setOwnedShops(ownedShopIds(memberships))
  publishShopState({ memberships })
}

export function addProvisionalRow(row: ShopMembership): void {
  if (membershipIn(row.shopUid)) return
  provisionalRow = row
  publishMemberships([...(getShopState().memberships ?? []), row])
}

export function dropRowsOf(shop: string): readonly ShopMembership[] {
  if (provisionalRow?.shopUid === shop) provisionalRow = undefined
  const remaining = getShopState().memberships?.filter(({ shopUid }) => shopUid !== shop) ?? []
  publishMemberships(remaining)
  return remaining
}

/** Forgets all that was known of the last user's businesses. What the phone remembers for him stays. */
export function resetBusinessChoice(): void {
  provisionalRow = undefined
  expectedGone = undefined
  markOpeningSettled(undefined)
  liftCover()
  publishMemberships(undefined)
  publishShopState({ removedFrom: undefined, ownHidden: false, usage: {}, choice: undefined })
}

function withProvisionalRow(listed: readonly ShopMembership[]): readonly ShopMembership[] {
  if (listed.some(({ shopUid }) => shopUid === provisionalRow?.shopUid)) provisionalRow = undefined
  return provisionalRow ? [...listed, provisionalRow] : listed
}

/** With no list at all, the only business he is sure to have is his own. */
function fallBackOnOwn(uid: string): void {
  if (getShopState().memberships || currentUid() !== uid) return
  publishMemberships([])
  if ((rememberedShop(uid) ?? uid) !== uid) switchShop(uid)
}

function leaveIfRemoved(uid: string, previous: readonly ShopMembership[]): void {
  const shop = rememberedShop(uid) ?? uid
  if (shop === uid || shop === expectedGone || membershipIn(shop)) return
  publishShopState({ removedFrom: previous.find(({ shopUid }) => shopUid === shop)?.shopName })
  switchShop(uid)
}

/** An owner who resets a member's password ends the sessions that began before. */
async function signOutIfReset(user: User, rows: readonly ShopMembership[]): Promise<void> {
  const resets = rows.map(({ signedOutAt = '' }) => Date.parse(signedOutAt)).filter(Number.isFinite)
  if (resets.length === 0) return
  try {
    const signedInAt = Date.parse((await user.getIdTokenResult()).authTime)
    if (signedInAt < Math.max(...resets) && currentUid() === user.uid) await signOutUser()
  } catch {
    // The next list, or the next start, asks again.
  }
}
