/*
 * Builds a valid shop membership for tests, in which the fields passed in win over the defaults.
 */
import type { ShopMembership } from '@/core/team/membership'

export function aMembership(fields: Partial<ShopMembership> = {}): ShopMembership {
  return {
    uid: 'member-1',
    shopUid: 'shop-1',
    role: 'cashier',
    name: 'سالم',
    shopName: 'محل النور',
    joinedAt: '2026-01-01T08:00:00.000Z',
    ...fields,
  }
}
