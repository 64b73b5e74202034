/** Where the user goes when the web service has started or deleted a business for him. */
import { isOwnerRow, type ShopMembership } from '@/core/team/membership'
import { compareText } from '@/core/values/arabicText'
import { isoTime } from '@/core/values/days'
import { writeKey } from '@/store/base/deviceKeys'
import { getShopState, publishShopState } from '@/store/state/shopState'
import { currentUid } from '@/store/writes/paths'
import { addProvisionalRow, dropRowsOf, expectBusinessGone } from './memberships'
import { rememberDecided, rememberShop, shopNameKey } from './remembered'
import { markOpeningSettled } from './settleOpening'
import { chooseShop, switchShop } from './switching'

export function openNewBusiness(shop: string, name: string): void {
  const me = currentUid()
  if (!me) return
  // His first business has no row on any roster. It may be what the service found to be his personal space.
  if (shop !== me) {
    const joinedAt = isoTime()
    addProvisionalRow({ uid: me, shopUid: shop, role: 'partner', owner: true, shopName: name, joinedAt })
  }
  chooseShop(shop, name)
}

/** Moves on from the open business, which has just been deleted. */
export function afterBusinessDeleted(): void {
  const me = currentUid()
  if (!me) return
  const deleted = getShopState().activeShopUid ?? me
  expectBusinessGone(undefined)
  publishShopState({ choice: undefined, usage: {} })
  writeKey(shopNameKey(deleted), undefined)

  const next = bestOf(dropRowsOf(deleted))
  if (deleted === me) afterFirstDeleted(me, next)
  else afterAnotherDeleted(me, next)
}

/** A business of his own before one he works in, and of those the one he joined last. */
function bestOf(rows: readonly ShopMembership[]): ShopMembership | undefined {
  return rows.find(isOwnerRow) ?? [...rows].sort((a, b) => compareText(b.joinedAt, a.joinedAt))[0]
}

function afterFirstDeleted(me: string, next: ShopMembership | undefined): void {
  rememberDecided(me, false)
  publishShopState({ ownHidden: next !== undefined })
  if (next) {
    markOpeningSettled(me)
    switchShop(next.shopUid, next.shopName)
  } else {
    rememberShop(me, me)
  }
}

function afterAnotherDeleted(me: string, next: ShopMembership | undefined): void {
  if (next && getShopState().ownHidden) {
    switchShop(next.shopUid, next.shopName)
  } else {
    publishShopState({ ownHidden: false })
    switchShop(me)
  }
}
