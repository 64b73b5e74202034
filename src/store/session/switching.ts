/** Going from one business to another, by the user's choice or the app's. */

import { isSeeded, startSync } from '@/store/live/sync'
import { getShopState, publishShopState } from '@/store/state/shopState'
import { currentUid } from '@/store/writes/paths'
import { rememberDecided, rememberShop } from './remembered'
import { showCover } from './switchCover'

export function switchShop(shop: string, name?: string): void {
  if (!isSeeded() && shop !== getShopState().activeShopUid) showCover(shop, name)
  const me = currentUid()
  if (me) rememberShop(me, shop)
  startSync(shop)
}

/** The user's own choice, after which the app no longer chooses for him. */
export function chooseShop(shop: string, name?: string): void {
  stayInShop()
  if (getShopState().ownHidden && shop === currentUid()) publishShopState({ ownHidden: false })
  switchShop(shop, name)
}

export function stayInShop(): void {
  const me = currentUid()
  if (me) rememberDecided(me)
  if (getShopState().choice) publishShopState({ choice: undefined })
}

export function clearRemovedFrom(): void {
  if (getShopState().removedFrom !== undefined) publishShopState({ removedFrom: undefined })
}
