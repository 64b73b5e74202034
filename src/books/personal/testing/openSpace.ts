/** For tests: the owner's personal space, made by the web service as for a user, open and loaded. */
import { whenCell } from '@/store/base/cell'
import { markPersonalSpace } from '@/store/live/personalSpace'
import { openNewBusiness } from '@/store/session/ownBusinesses'
import { getShopState, subscribeShops } from '@/store/state/shopState'
import { openTestBusiness, type Seed, type TestBusiness, writesAnswered } from '@/store/testing/testBusiness'
import { createPersonalSpace } from '@/store/webService/businesses'

/** `books` are those of the business that the owner has beside it. */
export async function openPersonalSpace(books?: Seed): Promise<TestBusiness & { readonly space: string }> {
  const business = await openTestBusiness(books)
  const { shop: space, name } = await createPersonalSpace()
  markPersonalSpace(space)
  openNewBusiness(space, name)
  await whenLoaded(space)
  return { ...business, space }
}

/** Ends when this business is the open one, and the server has answered for all its lists. */
export async function whenLoaded(shop: string): Promise<void> {
  await whenCell(
    { get: getShopState, subscribe: subscribeShops },
    ({ activeShopUid, firstSyncDone }) => activeShopUid === shop && firstSyncDone === true,
  )
  await writesAnswered()
}
