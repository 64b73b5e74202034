/** The owner can look at the app as one member of his team sees it. Nothing is saved while he does. */
import type { ShopMembership } from '@/core/team/membership'
import { LedgerRefusal } from '@/core/values/refusal'
import { createCell, useCell } from '@/store/base/cell'

const VIEWING_ONLY =
  'أنت تعرض التطبيق كما يراه أحد أعضاء الفريق، ولا يُحفظ شيء في هذا الوضع. ارجع إلى حسابك لتحفظ.'

const DEVICE_PATH = /^memberships\/[^/]+\/devices\//

const viewed = createCell<ShopMembership | null>(null)

export function startViewAs(member: ShopMembership): void {
  viewed.set({ ...member })
}

export function stopViewAs(): void {
  viewed.set(null)
}

export const viewingAs = viewed.get

export const subscribeViewAs = viewed.subscribe

export function useViewAs(): ShopMembership | null {
  return useCell(viewed)
}

/** Only the phone's registration for notices is let through: it belongs to the phone, whoever is viewed. */
export function refuseWhileViewing(path = ''): void {
  if (viewingAs() && !DEVICE_PATH.test(path)) throw new LedgerRefusal(VIEWING_ONLY)
}
