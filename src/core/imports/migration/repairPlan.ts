/**
 * Old sales that were typed in as invoices, without goods and without cost, spoil profit and stock. This is what turning
 * them into totals from before the books would do. Nobody may owe more or less by it. Nothing is written.
 */
import type { Books } from '@/core/books'
import { openingsByParty } from '@/core/imports/partyWrites'
import { entryBalancesByParty } from '@/core/parties/balances'
import type { PartyEntry } from '@/core/parties/partyEntry'
import { addTo, byId, groupBy, NO_ROWS } from '@/core/records/lists'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { type Payment, paymentsByInvoice, sumPayments } from '@/core/sales/payment'
import { deriveState, signedRemaining } from '@/core/sales/paymentState'
import { type PriorPeriod, priorNet, priorSaleId } from '@/core/sales/priorSale'
import type { BusinessSettings } from '@/core/settings/settings'
import { preflightDeletes, SKIP_TEXT } from '@/core/trash/preflight'
import type { DeleteTarget } from '@/core/trash/targets'
import { compareText } from '@/core/values/arabicText'
import { type IsoDay, monthOf, startOfMonth } from '@/core/values/days'
import { lineTotal, type MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { flatInvoices } from './migrationStatus'
import { monthsOf, oldestPeriodFirst, type PriorSalesPlanRow } from './priorSheet'

/**
 * Told for a day or month whose sales would otherwise be counted a second time.
 */
export const COUNTED_ALREADY = 'اليوم أو الشهر مسجّل في المبيعات المرحّلة من قبل'

/**
 * The closing day is passed on to the check before deletion, which keeps invoices of a closed
 * period.
 */
export type RepairBooks = Books & {
  readonly settings?: Partial<Pick<BusinessSettings, 'booksClosedThrough'>>
}

export type RepairOptions = {
  /** On which the books begin. Only what is older can be converted. */
  readonly startDate: IsoDay
  /** "month" makes monthly totals, anything else daily ones. */
  readonly fold?: string
  /** Which invoices come in question: these, or the flat ones, or else those of the days from `from` to `to`. */
  readonly ids?: readonly RecordId[]
  /**
   * Looked at only when no ids are given, and then it outranks the days.
   */
  readonly mode?: 'flat'
  readonly from?: IsoDay
  readonly to?: IsoDay
}

export type RepairOpening = {
  readonly customerId: RecordId
  readonly name: string
  /** What he still owes on the converted invoices. */
  readonly add: MoneyAmount
  /** The opening balance that he has. */
  readonly prior?: PartyEntry
  /**
   * The whole new amount of the opening balance, with the prior one already in it. It replaces
   * that amount and must not be added to it.
   */
  readonly next: MoneyAmount
}

export type KeptInvoice = Pick<InvoiceRecord, 'id' | 'number' | 'date'> & { readonly reason: string }

/**
 * The parts belong together. The rows stand in for the sales of the targets and the openings for
 * what is still owed on them, so carrying out one without the others would count sales twice or
 * lose a debt.
 */
export type RepairPlan = {
  readonly startDate: IsoDay
  readonly targets: readonly (DeleteTarget & { readonly kind: 'invoice' })[]
  readonly payments: number
  /** The oldest first. */
  readonly rows: readonly PriorSalesPlanRow[]
  /** The largest addition first. */
  readonly openings: readonly RepairOpening[]
  readonly kept: readonly KeptInvoice[]
  readonly total: MoneyAmount
  readonly owed: MoneyAmount
}

/**
 * Narrows the invoices down in two steps, first by the rules of this file and then by the check
 * before deletion. Rows and debts are worked out only from what passes both, so an invoice that is
 * kept adds nothing to either.
 */
export function planRepair(books: RepairBooks, options: RepairOptions): RepairPlan {
  const considered = consideredOf(books, options)
  // Reasons from both steps meet here by id, and the kept list is read off it at the end.
  const reasons = new Map<RecordId, string>()
  const reasonOf = keepingReasons(books, options)
  for (const invoice of considered) {
    const reason = reasonOf(invoice)
    if (reason) reasons.set(invoice.id, reason)
  }
  const candidates = considered.filter(({ id }) => !reasons.has(id))
  // Asked only about invoices that passed the first step, so a reason from there is not
  // overwritten.
  const { run, skipped } = preflightDeletes(
    books,
    candidates.map(({ id }) => ({ kind: 'invoice', id })),
    { closedThrough: books.settings?.booksClosedThrough },
  )
  for (const { target, reason } of skipped) reasons.set(target.id, SKIP_TEXT[reason])

  // The check answers with targets, so their ids lead back to the full invoices that the sums
  // need.
  const converted = new Set(run.map(({ id }) => id))
  const invoices = candidates.filter(({ id }) => converted.has(id))
  const rows = repairedPeriods(invoices, options.fold)
  const openings = movedDebts(books, invoices)
  return {
    startDate: options.startDate,
    targets: invoices.map(({ id }) => ({ kind: 'invoice', id })),
    payments: sumOf(invoices, ({ id }) => paymentsOf(books, id).length),
    rows,
    openings,
    kept: considered
      .flatMap(({ id, number, date }) => {
        const reason = reasons.get(id)
        return reason ? { id, number, date, reason } : []
      })
      .sort((a, b) => compareText(a.date, b.date)),
    total: sumOf(rows, priorNet),
    owed: sumOf(openings, ({ add }) => add),
  }
}

const paymentsOf = ({ payments }: Books, id: RecordId): readonly Payment[] =>
  paymentsByInvoice(payments).get(id) ?? NO_ROWS

/**
 * Ids come first, then the flat mode, then the days. A missing bound is open and both bounds are
 * included, so without options everything but quotes is considered.
 */
function consideredOf(books: Books, { ids, mode, from, to }: RepairOptions): readonly InvoiceRecord[] {
  if (!ids && mode === 'flat') return flatInvoices(books)
  // An empty list of ids is still a list and chooses nothing. It does not fall through to the
  // days.
  const asked = ids && new Set(ids)
  return (books.invoices ?? NO_ROWS).filter(({ id, type, date }) => {
    if (type === 'quote') return false
    return asked ? asked.has(id) : (!from || date >= from) && (!to || date <= to)
  })
}

/** Why an invoice stays as it is, before the trash is asked. */
function keepingReasons(
  books: Books,
  { startDate, fold }: RepairOptions,
): (invoice: InvoiceRecord) => string | undefined {
  // Worked out once for all invoices; the function that is returned then looks things up in these
  // sets.
  const stored = new Set((books.priorSales ?? NO_ROWS).map(({ id }) => id))
  const { byDay, whole } = monthsOf(books.priorSales)
  const isCounted = ({ date }: InvoiceRecord) => {
    const period = periodOf(date, fold)
    const month = monthOf(date)
    // Three ways to be counted already: the same period is stored, its month is stored as a total,
    // or a month is about to be made of which single days are stored.
    return (
      stored.has(priorSaleId(period.period, period.date)) ||
      whole.has(month) ||
      (period.period === 'month' && byDay.has(month))
    )
  }
  // The first reason that fits is told, so the order decides what is shown when several do.
  return (invoice) => {
    const payments = paymentsOf(books, invoice.id)
    if (invoice.date >= startDate) return 'بعد بداية الدفاتر'
    // The debt is carried over after payments. One made inside the books would thereby be hidden
    // in an opening balance from before them.
    if (payments.some(({ date }) => date >= startDate)) return 'عليها دفعة بعد بداية الدفاتر'
    if (payments.some(({ fromBalance }) => fromBalance)) return 'دُفعت من رصيد الزبون'
    if (sumPayments(payments) > invoice.total) return 'مدفوعة بأكثر من قيمتها'
    // Not equal to zero, so a return on which money is still due to the customer counts as open
    // too.
    const isOpen = remainingOf(books, invoice) !== 0
    // The debt moves into a customer's opening balance, and without a customer movedDebts would
    // pass it over and it would be lost.
    if (isOpen && !invoice.customerId) return 'عليها باقٍ ولا زبون مسمّى عليها'
    return isCounted(invoice) ? COUNTED_ALREADY : undefined
  }
}

/** What the customer still owes on it. Below zero, what a return still owes him. */
export function remainingOf(books: Books, invoice: InvoiceRecord): MoneyAmount {
  return remainingAfter(invoice, paymentsOf(books, invoice.id))
}

/** The same of one that is not in the books. */
export function remainingAfter(invoice: InvoiceRecord, payments: readonly Payment[]): MoneyAmount {
  return signedRemaining(deriveState(invoice, payments))
}

export function periodOf(date: IsoDay, fold: string | undefined): PriorPeriod {
  return fold === 'month' ? { period: 'month', date: startOfMonth(date) } : { period: 'day', date }
}

/** The totals of these invoices. */
export function repairedPeriods(invoices: readonly InvoiceRecord[], fold?: string): PriorSalesPlanRow[] {
  // The fold is the same for all invoices, so the first day of the period is enough as a key.
  const byPeriod = groupBy(invoices, ({ date }) => periodOf(date, fold).date)
  return [...byPeriod]
    .map(([start, ofPeriod]): PriorSalesPlanRow => {
      // Asking again with the start of a period gives that same period back, as the first of a
      // month folds onto itself.
      const { period, date } = periodOf(start, fold)
      const sales = ofPeriod.filter(({ type }) => type !== 'return')
      const returns = ofPeriod.filter(({ type }) => type === 'return')
      // A single unknown cost makes this NaN, and NaN is not >= 0. The one comparison below thus
      // drops an unknown cost as well as a negative one.
      const cost = costOfAll(sales) - costOfAll(returns)
      // The invoices count the sales but not the returns, and no lines are given because no sheet
      // was read. In planRepair the outcome can be "add" throughout, since periods that are stored
      // were held back before.
      return withoutAbsent({
        id: priorSaleId(period, date),
        period,
        date,
        sales: sumOf(sales, ({ total }) => total),
        returns: sumOf(returns, ({ total }) => total) || undefined,
        cost: cost >= 0 ? cost : undefined,
        invoices: sales.length || undefined,
        lines: NO_ROWS,
        outcome: 'add',
      })
    })
    .sort(oldestPeriodFirst)
}

/** No number where the cost of one line is unknown. */
function costOfAll(invoices: readonly InvoiceRecord[]): number {
  // A cost that is missing or zero counts as unknown. NaN carries through the sums, so one such
  // line spoils the whole result on purpose instead of passing as free goods.
  return sumOf(invoices, ({ items }) =>
    sumOf(items, ({ costAtSale = 0, qty }) => (costAtSale > 0 ? lineTotal(costAtSale, qty) : Number.NaN)),
  )
}

/**
 * Adds up what is open by customer, so that a return lowers what his sales add: 20_000 and -5_000
 * make 15_000.
 */
function movedDebts(books: Books, invoices: readonly InvoiceRecord[]): RepairOpening[] {
  const additions = new Map<RecordId, MoneyAmount>()
  for (const invoice of invoices) {
    if (invoice.customerId) addTo(additions, invoice.customerId, remainingOf(books, invoice))
  }
  const openings = openingsByParty(books, 'customer')
  // Where sales and returns cancel out, the opening balance needs no change and is left alone.
  return [...additions]
    .filter(([, add]) => add !== 0)
    .map(([customerId, add]) => {
      const prior = openings.get(customerId)
      const name = byId(books.customers).get(customerId)?.name ?? ''
      // A customer without an opening balance starts from zero, and one who is not in the list
      // gets an empty name. The result may be below zero where returns outweigh the rest.
      return withoutAbsent({ customerId, name, add, prior, next: (prior?.amount ?? 0) + add })
    })
    .sort((a, b) => b.add - a.add)
}

/** What each customer owes. */
export function customerBalances(
  books: Pick<Books, 'invoices' | 'payments' | 'entries'>,
): ReadonlyMap<RecordId, MoneyAmount> {
  // Begins with the entries, the opening balances among them, and adds the open invoices to the
  // same map.
  const balances = entryBalancesByParty(books.entries, 'customer')
  for (const invoice of books.invoices ?? NO_ROWS) {
    // A quote is no debt, and an invoice without a customer has nobody to owe it.
    if (invoice.type === 'quote' || !invoice.customerId) continue
    const remaining = remainingOf(books, invoice)
    if (remaining) addTo(balances, invoice.customerId, remaining)
  }
  return balances
}
