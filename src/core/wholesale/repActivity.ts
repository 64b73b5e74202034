/** What reps do: the sales, orders and money that they write, and how far a day's round has got. */
import type { Books } from '@/core/books'
import type { CustomerRecord } from '@/core/parties/parties'
import { type PartyEntry, receivedBy } from '@/core/parties/partyEntry'
import { byId, groupBy, NO_ROWS, type Rows } from '@/core/records/lists'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import { paidWithReturn } from '@/core/sales/builtOn'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { type CreditWarning, creditWarning } from '@/core/sales/partyDetails'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import type { SalesRoute } from './reps'

type MoneyBooks = Pick<Books, 'invoices' | 'payments' | 'entries'>

export type RepBooks = MoneyBooks & {
  /** Where the lists hold a few days alone: the books, in which money finds its document, and a returned cheque its money. */
  readonly whole?: MoneyBooks
}

type RepFigures = {
  /** Less returns. */
  readonly sales: MoneyAmount
  /** How many sales, and how many sales orders. */
  readonly invoices: number
  readonly orders: number
  readonly collected: MoneyAmount
}

/** Keyed by customer id; the empty key holds what was done for nobody known. */
export type RepActivity = RepFigures & { readonly byCustomer: ReadonlyMap<string, RepFigures> }

/** What one record adds to the figures, with its writer and its customer. */
export type Dealing = Partial<RepFigures> & { readonly by?: string; readonly customerId?: RecordId }

export type RepStop = {
  readonly customer: CustomerRecord
  /** The first of the day's routes that passes him. */
  readonly routeId: RecordId
  readonly owed: MoneyAmount
  readonly credit?: CreditWarning
  readonly today: RepFigures
  readonly visited: boolean
}

export type RepDay = {
  readonly routes: readonly SalesRoute[]
  readonly stops: readonly RepStop[]
  readonly visited: number
}

type Written = { readonly date: IsoDay; readonly createdBy?: string }

function dealingOf({ type, total, salesOrder, createdBy, customerId }: InvoiceRecord): Dealing | undefined {
  if (type === 'sale') return { sales: total, invoices: 1, by: createdBy, customerId }
  if (type === 'return') return { sales: -total, by: createdBy, customerId }
  return salesOrder ? { orders: 1, by: createdBy, customerId } : undefined
}

/** An entry with a batch only moves credit that was there before. */
function collectedBy(entry: PartyEntry): MoneyAmount {
  return entry.method && !entry.batchId ? receivedBy(entry) : 0
}

/** A cheque that comes back takes its money from whoever had collected it, not from whoever writes that down. */
function collectorOf(entry: PartyEntry, { payments, entries }: MoneyBooks): string | undefined {
  const [id = ''] = entry.bounces ?? NO_ROWS
  return (byId(payments).get(id) ?? byId(entries).get(id) ?? entry).createdBy
}

/** The dealings among the records that `counts` picks: documents first, then money. */
export function dealingsOf(books: RepBooks, counts: (record: Written) => boolean): Dealing[] {
  const { whole = books } = books
  const documents = byId(whole.invoices)
  const dealings: Dealing[] = []
  for (const document of books.invoices ?? []) {
    const dealing = counts(document) ? dealingOf(document) : undefined
    if (dealing) dealings.push(dealing)
  }
  for (const payment of books.payments ?? []) {
    if (payment.fromBalance || payment.amount <= 0 || !counts(payment)) continue
    const document = documents.get(payment.invoiceId)
    // A payment on a return is a refund, money that left the rep's hands. One on a deleted sale counts nowhere.
    if (document?.type !== 'sale' || paidWithReturn(payment, documents)) continue
    dealings.push({ collected: payment.amount, by: payment.createdBy, customerId: document.customerId })
  }
  for (const entry of books.entries ?? []) {
    const collected = collectedBy(entry)
    if (collected === 0) continue
    const by = collectorOf(entry, whole)
    if (counts({ date: entry.date, createdBy: by }))
      dealings.push({ collected, by, customerId: entry.partyId })
  }
  return dealings
}

function totalOf(dealings: readonly Dealing[]): RepFigures {
  const sum = (figure: keyof RepFigures) => sumOf(dealings, (dealing) => dealing[figure] ?? 0)
  return {
    sales: sum('sales'),
    invoices: sum('invoices'),
    orders: sum('orders'),
    collected: sum('collected'),
  }
}

export function repActivity(books: RepBooks, repUid: string, day: IsoDay): RepActivity {
  const dealings = dealingsOf(books, ({ createdBy, date }) => createdBy === repUid && date === day)
  const perCustomer = groupBy(dealings, ({ customerId }) => customerId ?? '')
  const byCustomer = new Map(Array.from(perCustomer, ([customerId, own]) => [customerId, totalOf(own)]))
  return { ...totalOf(dealings), byCustomer }
}

type RepDayInput = {
  /** The rep's routes of that day. */
  readonly routes: readonly SalesRoute[]
  readonly customers: Rows<CustomerRecord>
  readonly owed: ReadonlyMap<RecordId, MoneyAmount>
  readonly activity: Pick<RepActivity, 'byCustomer'>
}

function stopAt(customer: CustomerRecord, routeId: RecordId, input: RepDayInput): RepStop {
  const owed = Math.max(0, input.owed.get(customer.id) ?? 0)
  const today = input.activity.byCustomer.get(customer.id) ?? totalOf([])
  const visited = today.invoices > 0 || today.orders > 0 || today.collected > 0 || today.sales !== 0
  const credit = creditWarning(owed, customer.creditLimit) ?? undefined
  return withoutAbsent({ customer, routeId, owed, credit, today, visited })
}

/** The stops of a day in the order of driving. A customer on two routes is visited once. */
export function repDay(input: RepDayInput): RepDay {
  const stopByCustomer = new Map<RecordId, RepStop>()
  for (const route of input.routes) {
    for (const id of route.customerIds) {
      const customer = byId(input.customers).get(id)
      if (customer && !stopByCustomer.has(id)) stopByCustomer.set(id, stopAt(customer, route.id, input))
    }
  }
  const stops = [...stopByCustomer.values()]
  return { routes: [...input.routes], stops, visited: stops.filter((stop) => stop.visited).length }
}
