/** Selling on credit and collecting it: a customer's limit and terms, and the debtors to call on. */

import { groupKey } from '@/core/catalogue/priceLists'
import { debtsByDebtor } from '@/core/parties/covered'
import { debtorKey } from '@/core/parties/debtorAccounts'
import { summariseDebtors } from '@/core/parties/debtors'
import type { CustomerRecord } from '@/core/parties/parties'
import type { PartyEntry } from '@/core/parties/partyEntry'
import { byId, type Rows } from '@/core/records/lists'
import { cleanText, type RecordId, withoutAbsent } from '@/core/records/record'
import { type CreditWarning, creditWarning } from '@/core/sales/partyDetails'
import type { DerivedInvoice } from '@/core/sales/paymentState'
import { addDays, daysBetween, type IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { routesOfCustomer, type SalesRoute } from './reps'

export const COLLECTION_LENSES = [
  { id: 'all', label: 'الكل' },
  { id: 'over', label: 'تجاوزوا سقف الدين' },
  { id: 'late30', label: 'أكثر من 30 يومًا' },
] as const

export type CollectionRow = {
  /** Absent for a debtor known by his name alone. */
  readonly customerId?: RecordId
  readonly name: string
  readonly owed: MoneyAmount
  /** The day of his oldest open sale or opening debt, and the days since. */
  readonly since?: IsoDay
  readonly days: number
  readonly limit?: MoneyAmount
  readonly credit?: CreditWarning
  readonly group?: string
  readonly phone?: string
  readonly routeIds: readonly RecordId[]
  readonly repUids: readonly string[]
}

export type CollectionFilter = {
  readonly lens?: (typeof COLLECTION_LENSES)[number]['id']
  /** In days. The lens "late30" takes its place. */
  readonly olderThan?: number
  readonly group?: string
  readonly repUid?: string
  readonly routeId?: RecordId
}

const DEFAULT_TERMS_DAYS = 30

/** After how many days a credit sale to the customer falls due. 0 is the same day. */
export function termsDays(customer?: Pick<CustomerRecord, 'paymentTermsDays'> | null): number {
  const days = customer?.paymentTermsDays ?? DEFAULT_TERMS_DAYS
  return Number.isInteger(days) && days >= 0 ? days : DEFAULT_TERMS_DAYS
}

/** The day by which the customer agreed to pay a sale on account of this date. */
export function dueByTerms(
  customer: Pick<CustomerRecord, 'paymentTermsDays'> | null | undefined,
  date: IsoDay,
): IsoDay {
  return addDays(date, termsDays(customer))
}

/** The warning on a sale. `balanceAfter` is his debt with the sale's unpaid part. */
export function creditLine(
  customer: Pick<CustomerRecord, 'creditLimit'> | null | undefined,
  balanceAfter: MoneyAmount,
  format: (amount: MoneyAmount) => string,
): string | null {
  const limit = customer?.creditLimit
  switch (creditWarning(balanceAfter, limit)) {
    case 'cash-only':
      return 'هذا الزبون للبيع نقدًا فقط، وهذه الفاتورة تترك عليه دينًا.'
    case 'over':
      return `تتجاوز هذه الفاتورة سقف الدين: الرصيد بعدها ${format(balanceAfter)} والسقف ${format(limit ?? 0)}.`
    default:
      return null
  }
}

/** Since when each debtor owes, under his key. */
export function oldestDebtDays(open: Rows<DerivedInvoice>, entries: Rows<PartyEntry>): Map<string, IsoDay> {
  const oldest = new Map<string, IsoDay>()
  for (const [key, debts] of debtsByDebtor(open, entries)) {
    for (const { sale, uncovered, date } of debts) {
      const day = sale?.date ?? date
      if (uncovered > 0 && day <= (oldest.get(key) ?? day)) oldest.set(key, day)
    }
  }
  return oldest
}

type CollectionInput = {
  readonly customers: Rows<CustomerRecord>
  readonly open: Rows<DerivedInvoice>
  readonly entries: Rows<PartyEntry>
  readonly routes: Rows<SalesRoute>
  readonly today: IsoDay
}

/** Everyone who owes, the oldest debt first. */
export function collectionRows({
  customers,
  open,
  entries,
  routes,
  today,
}: CollectionInput): CollectionRow[] {
  const names = new Map(customers?.map(({ id, name }) => [id, name]))
  const oldest = oldestDebtDays(open, entries)

  const rows = summariseDebtors(open, entries, names).map((debtor) => {
    const { customerId, remaining: owed } = debtor
    const customer = customerId ? byId(customers).get(customerId) : undefined
    const ownRoutes = routesOfCustomer(routes, customerId)
    // Sales to nobody gather under the empty key, though their row is shown with a name.
    const since = oldest.get(debtorKey(debtor)) ?? (customerId ? undefined : oldest.get(''))
    return withoutAbsent<CollectionRow>({
      customerId,
      name: debtor.customerName,
      owed,
      since,
      days: since ? Math.max(0, daysBetween(since, today)) : 0,
      limit: customer?.creditLimit,
      credit: creditWarning(owed, customer?.creditLimit) ?? undefined,
      group: cleanText(customer?.group),
      phone: cleanText(customer?.whatsapp) ?? cleanText(customer?.phone),
      routeIds: ownRoutes.map(({ id }) => id),
      repUids: [...new Set(ownRoutes.flatMap(({ repUid }) => repUid || []))],
    })
  })
  return rows.sort((a, b) => b.days - a.days || b.owed - a.owed)
}

export function filterCollections(rows: readonly CollectionRow[], filter: CollectionFilter): CollectionRow[] {
  const { lens, repUid, routeId } = filter
  const olderThan = lens === 'late30' ? 30 : filter.olderThan
  const group = groupKey(filter.group)
  return rows.filter(
    (row) =>
      (lens !== 'over' || row.credit) &&
      (olderThan === undefined || row.days > olderThan) &&
      (!repUid || row.repUids.includes(repUid)) &&
      (!routeId || row.routeIds.includes(routeId)) &&
      (!group || groupKey(row.group) === group),
  )
}
