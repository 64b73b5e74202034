/** The cover that hides the screens while the books of one business give way to another's. */
import { COLLECTIONS } from '@/core/books'
import { getShopState, publishShopState } from '@/store/state/shopState'
import { getData, subscribeData } from '@/store/state/snapshot'

/** A collection that the database refuses never arrives, so the cover does not wait for ever. */
const COVER_LIMIT_MS = 4_000

let stopWaiting: (() => void) | undefined

export function showCover(shop: string, name: string | undefined): void {
  stopWaiting?.()
  const timer = setTimeout(liftCover, COVER_LIMIT_MS)
  const unsubscribe = subscribeData(() => {
    const books = getData()
    if (getShopState().activeShopUid === shop && COLLECTIONS.every((list) => books[list])) liftCover()
  })
  stopWaiting = () => {
    clearTimeout(timer)
    unsubscribe()
  }
  publishShopState({ switchingTo: shop, switchingName: name })
}

export function liftCover(): void {
  if (!stopWaiting) return
  stopWaiting()
  stopWaiting = undefined
  publishShopState({ switchingTo: undefined, switchingName: undefined })
}
