/** Money on the way: the payments of a rail that no payout has covered yet, and how long they have waited. */
import type { Books } from '@/core/books'
import type { CustomerRecord } from '@/core/parties/parties'
import type { PartyEntry } from '@/core/parties/partyEntry'
import { byId, NO_ROWS, type Rows } from '@/core/records/lists'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import type { InvoiceRecord } from '@/core/sales/invoice'
import type { Payment } from '@/core/sales/payment'
import { compareText } from '@/core/values/arabicText'
import { counted, NOUNS } from '@/core/values/counted'
import { daysBetween, type IsoDay, isoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { isWholeBetween, sumOf } from '@/core/values/numbers'
import { CARD_RAIL, DEFAULT_LATE_DAYS, type PaymentRail, type RailSettings } from './rails'
import { settledPaymentIds } from './settlement'

/**
 * One payment or account credit that is still awaited, in the same shape whichever of the two it
 * came from.
 */
export type PendingRailItem = {
  readonly paymentId: RecordId
  readonly date: IsoDay
  /** Below zero for a refund, which the next payout is short of. */
  readonly amount: MoneyAmount
  /**
   * Kept beside the signed amount because the totals count refunds by this flag, not by the sign.
   */
  readonly refund: boolean
  /** The customer's name. */
  readonly who?: string
}

export type PendingTotals = {
  readonly total: MoneyAmount
  /** The items that are not refunds. */
  readonly count: number
  readonly refunds: number
}

/**
 * With no items both dates are absent and `oldestDays` is 0.
 */
export type OnTheWaySummary = PendingTotals & {
  readonly oldest?: IsoDay
  readonly newest?: IsoDay
  readonly oldestDays: number
}

/**
 * The longest wait that a rail's terms may state. A longer one is disregarded, not cut down to
 * this.
 */
const MOST_LATE_DAYS = 60

/**
 * Invoices and customers are needed only to recognise refunds and to name who paid; the other
 * three decide what is pending.
 */
export type RailBooks = Pick<Books, 'payments' | 'entries' | 'settlements' | 'invoices' | 'customers'>

/** The unsettled payments of one method, oldest first, with what customers have paid on their accounts. */
export function pendingOn({ method }: Pick<PaymentRail, 'method'>, books: RailBooks): PendingRailItem[] {
  const { payments = NO_ROWS, entries = NO_ROWS, settlements, invoices, customers } = books
  const settled = settledPaymentIds(settlements)
  // One test serves both payments and account entries, so the ids of both are looked up among the
  // settled ones. What was paid from a balance is left out even when its method matches.
  const isPending = (row: Payment | PartyEntry) =>
    row.method === method && !row.fromBalance && !settled.has(row.id)
  // A customer's credit is stored below zero, so the sign is checked here and turned round below:
  // an entry of -2,000 becomes 2,000 on the way.
  const credits = entries.filter(
    (entry) => entry.party === 'customer' && entry.kind === 'credit' && entry.amount < 0 && isPending(entry),
  )
  // The sort works on this new array, so the rows in the books keep their order. `onTheWay` relies
  // on the result being sorted.
  return [
    ...payments
      .filter(isPending)
      .map((payment) => pendingItem(payment, byId(invoices).get(payment.invoiceId), customers)),
    ...credits.map(({ id, date, amount, partyId }) =>
      withoutAbsent({
        paymentId: id,
        date,
        amount: -amount,
        refund: false,
        who: byId(customers).get(partyId)?.name,
      }),
    ),
  ].sort(oldestItemFirst)
}

export function oldestItemFirst(a: PendingRailItem, b: PendingRailItem): number {
  // The id settles items of the same day, so the order does not depend on how the books list them.
  return compareText(a.date, b.date) || compareText(a.paymentId, b.paymentId)
}

function pendingItem(
  payment: Payment,
  invoice: InvoiceRecord | undefined,
  customers: Rows<CustomerRecord>,
): PendingRailItem {
  // A payment is a refund only if its invoice is a return. Without an invoice it counts as money
  // coming in.
  const refund = invoice?.type === 'return'
  const customer = byId(customers).get(invoice?.customerId ?? '')
  // The customer's current name comes first, then the one written on the invoice. `||` lets an
  // empty name fall through as well, so `who` is never an empty string.
  return withoutAbsent({
    paymentId: payment.id,
    date: payment.date,
    amount: refund ? -payment.amount : payment.amount,
    refund,
    who: customer?.name || invoice?.customerName || undefined,
  })
}

export function pendingTotals(items: readonly PendingRailItem[]): PendingTotals {
  const refunds = items.filter((item) => item.refund).length
  // Refunds lower the total but not the count: 5,000, 3,000 and a refund of 1,000 give a total of
  // 7,000, a count of 2 and 1 refund.
  return { total: sumOf(items, (item) => item.amount), count: items.length - refunds, refunds }
}

/** Sums up items that are given oldest first. */
export function onTheWay(items: readonly PendingRailItem[], today: IsoDay = isoDay()): OnTheWaySummary {
  // Takes the first item as the oldest without checking, so unsorted items would give a wrong age.
  // An item dated after `today` counts as 0 days old, not fewer.
  const oldest = items[0]?.date
  return withoutAbsent({
    ...pendingTotals(items),
    oldest,
    newest: items.at(-1)?.date,
    oldestDays: oldest ? Math.max(0, daysBetween(oldest, today)) : 0,
  })
}

export function hasOnTheWay({ count, total }: Pick<PendingTotals, 'count' | 'total'>): boolean {
  // Both parts are needed: refunds alone have no count, and refunds that outweigh or equal the
  // payments leave nothing to wait for.
  return count > 0 && total > 0
}

/** How long the oldest of `count` items has waited. */
export function ageWords(days: number, count: number): string {
  // Days of zero or fewer read as today. With more than one item the words must say that all are
  // from today, or that the age is that of the oldest.
  if (days <= 0) return count > 1 ? 'كلها من اليوم' : 'اليوم'
  const since = days === 1 ? 'منذ أمس' : `منذ ${counted(days, NOUNS.day)}`
  return count > 1 ? `أقدمها ${since}` : since
}

export function onTheWayLine({ count, oldestDays }: OnTheWaySummary, rail: PaymentRail = CARD_RAIL): string {
  // The count excludes refunds, yet the age may come from one, since the oldest item can be a
  // refund.
  return `${counted(count, rail.unit)} · ${ageWords(oldestDays, count)}`
}

export function lateDaysOf(rail: PaymentRail, settings: RailSettings | undefined): number {
  const stated = settings?.railTerms?.[rail.id]?.lateDays
  // Only whole days from 1 to 60 are taken from the settings. Anything else falls back to the
  // rail's own default, then to the common one.
  return isWholeBetween(stated, 1, MOST_LATE_DAYS) ? stated : (rail.lateDefault ?? DEFAULT_LATE_DAYS)
}

export function isLate(
  summary: OnTheWaySummary,
  rail: PaymentRail,
  settings: RailSettings | undefined,
): boolean {
  // The last allowed day is not yet late: with a limit of 5, money five days old passes and six
  // days old does not.
  return hasOnTheWay(summary) && summary.oldestDays > lateDaysOf(rail, settings)
}
