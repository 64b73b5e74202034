/** Where a line of the feed leads. */
import type { Href } from 'expo-router'

import type { ActivityItem } from '@/core/activity/feed'
import type { RecordId } from '@/core/records/record'

/** The page of each kind of record that has one. */
const COLL_ROUTE = new Map<string, (id: RecordId) => Href>([
  ['invoices', (id) => ({ pathname: '/invoice/[id]', params: { id } })],
  ['customers', (id) => ({ pathname: '/customer/[id]', params: { id } })],
  ['suppliers', (id) => ({ pathname: '/supplier/[id]', params: { id } })],
  ['catalog', (id) => ({ pathname: '/product/[id]', params: { id } })],
  ['projects', (id) => ({ pathname: '/project/[id]', params: { id } })],
  ['employees', (id) => ({ pathname: '/employee/[id]', params: { id } })],
  ['purchases', (id) => ({ pathname: '/purchases', params: { id } })],
  ['leases', (id) => ({ pathname: '/lease/[id]', params: { id } })],
  ['properties', (id) => ({ pathname: '/property/[id]', params: { id } })],
])

/** What was deleted has no page left. */
export function activityLink({ action, coll, docId, opens }: ActivityItem): Href | undefined {
  if (action === 'delete') return undefined
  return COLL_ROUTE.get(opens?.coll ?? coll)?.(opens?.id ?? docId)
}
