/** Which business is open, which ones the user belongs to, and whether he is on his way from one to another. */
import type { ShopMembership } from '@/core/team/membership'
import type { ShopUsage } from '@/core/team/opening'
import { createCell, useCell, useSelected } from '@/store/base/cell'

export type ShopState = {
  /** The business whose books the store holds. */
  readonly activeShopUid?: string
  /** The user's own rows in every business; absent until they are known. */
  readonly memberships?: readonly ShopMembership[]
  /** Set while the cover of a switch shows. */
  readonly switchingTo?: string
  readonly switchingName?: string
  /** The name of a business that the user was just removed from. */
  readonly removedFrom?: string
  /** He has once loaded all of the open business from the server, so an empty list is truly empty. */
  readonly firstSyncDone?: boolean
  /** His own business is left out of the list: he only works for others. */
  readonly ownHidden: boolean
  /** By business, as far as it could be read when he signed in. */
  readonly usage: Readonly<Record<string, ShopUsage>>
  /** The businesses between which he is to choose. */
  readonly choice?: readonly string[]
}

const state = createCell<ShopState>({ ownHidden: false, usage: {} })

export const getShopState = state.get

export const subscribeShops = state.subscribe

export function useShopState(): ShopState {
  return useCell(state)
}

const firstSyncOf = ({ firstSyncDone }: ShopState) => firstSyncDone

export function useFirstSync(): boolean | undefined {
  return useSelected(state, firstSyncOf)
}

/** For the store itself. A field given without a value is cleared. */
export function publishShopState(fields: Partial<ShopState>): void {
  state.set({ ...state.get(), ...fields })
}

/** The user's row in a business. He has none in his first. */
export function membershipIn(shop: string | undefined): ShopMembership | undefined {
  return getShopState().memberships?.find(({ shopUid }) => shopUid === shop)
}
