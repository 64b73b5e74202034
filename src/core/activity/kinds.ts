/** The kinds of record that the activity feed tells of, and what it calls them. */
import { type Books, COLLECTION_ROWS, type CollectionsWith } from '@/core/books'
import type { CounterOrder } from '@/core/food/order'
import type { TypedSettings } from '@/core/trade/businessTypes'

export type ActivityKind = CollectionsWith<{ readonly feed: string }>

/** The books, with the kitchen's orders where the business has any. */
export type ActivityBooks = Books & {
  readonly orders?: readonly CounterOrder[]
  readonly settings?: TypedSettings
}

/** The name of any list of records, also of one that the feed passes over. */
export type ListName = keyof Books | 'orders'

export type ListedRecord<Name extends ListName> = NonNullable<ActivityBooks[Name]>[number]

const LABELS = new Map(
  Array.from(COLLECTION_ROWS).flatMap(([name, { feed }]) => (feed ? [[name as ActivityKind, feed]] : [])),
)

/** The kinds that are gathered later than the order of the books has them, each right behind another. */
const FOLLOWERS = new Map<ActivityKind, ActivityKind>([
  ['purchaseReturns', 'stockMoves'],
  ['schedules', 'attendanceFixes'],
])

/** The order of gathering, which settles ties: a document stands before the payment made with it. */
export const ACTIVITY_COLLECTIONS: readonly ActivityKind[] = [...LABELS.keys()]
  .filter((kind) => ![...FOLLOWERS.values()].includes(kind))
  .flatMap((kind) => [kind, FOLLOWERS.get(kind) ?? []].flat())

/** The filter on the screen lists these first, and then whatever they leave out. */
// biome-ignore format: a long list of short names
const FILTER_ORDER: readonly ActivityKind[] = [
  'invoices', 'payments', 'customers', 'suppliers', 'catalog', 'categories', 'expenses',
  'expenseSchedules', 'entries', 'purchases', 'closings', 'projects', 'tranches', 'workers', 'labourDays',
  'contracts', 'projectHolds', 'subcontracts', 'subClaims', 'equipment', 'equipmentDays',
  'fundStatements', 'siteIssues', 'menu', 'modifierGroups', 'orders', 'batches', 'stockMoves',
  'purchaseReturns', 'memberSubs', 'memberPlans', 'checkIns', 'serialUnits', 'workOrders', 'styles',
  'promotions', 'properties', 'units', 'leases', 'priceLists', 'routes', 'vanLoads', 'shifts',
  'manualEntries', 'settlements', 'transfers', 'employees', 'payroll', 'hrFiles', 'schedules',
  'attendanceFixes', 'attendanceDevices', 'priorSales', 'staffCustodies', 'siteDiary', 'cheques',
  'stamps',
]

export const ACTIVITY_KINDS: readonly { readonly value: ActivityKind; readonly label: string }[] = Array.from(
  new Set([...FILTER_ORDER, ...ACTIVITY_COLLECTIONS]),
  (value) => ({ value, label: LABELS.get(value) ?? value }),
)
