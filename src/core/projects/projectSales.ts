/** A project of a business that sells: what went to it, what came back, what was paid, and what it earned. */
import type { Expense } from '@/core/expenses/expense'
import type { PartyEntry } from '@/core/parties/partyEntry'
import { movedBeyond } from '@/core/parties/remaining'
import { groupBy, type Rows } from '@/core/records/lists'
import { newestFirst, type RecordId } from '@/core/records/record'
import { type InvoiceRecord, isLedgerDoc } from '@/core/sales/invoice'
import { type Payment, paymentsByInvoice, stillPaying } from '@/core/sales/payment'
import { costOf, lineOn } from '@/core/sales/totals'
import { unitsNowIn } from '@/core/stock/recounts'
import type { StockMove } from '@/core/stock/stockMove'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { clamp, sumOf } from '@/core/values/numbers'
import { type Quantity, roundQty } from '@/core/values/units'
import { ofProject } from './project'

/**
 * `entries` matters only to the moved money and `stockMoves` only to the quantities in `sold`; a
 * caller may leave out either.
 */
type Lists = {
  readonly invoices: Rows<InvoiceRecord>
  readonly payments: Rows<Payment>
  readonly entries?: Rows<PartyEntry>
  readonly expenses: Rows<Expense>
  readonly stockMoves?: Rows<StockMove>
}

export type SoldOnProject = {
  /** Absent for lines that were typed by hand; those are told apart by their name. */
  readonly productId?: RecordId
  readonly name: string
  readonly qty: Quantity
  readonly total: MoneyAmount
}

/** `amount` is below zero for money that was paid back. */
export type PaidOnProject = {
  readonly payment: Payment
  readonly document: InvoiceRecord
  readonly amount: MoneyAmount
}

export type ProjectSales = {
  readonly documents: readonly InvoiceRecord[]
  readonly invoiced: MoneyAmount
  /** All payments, less what has left them. */
  readonly collected: MoneyAmount
  /** What has been spent elsewhere, or paid back, since it became free. Below zero, money came from elsewhere. */
  readonly moved: MoneyAmount
  /** Of what was invoiced, from 0 to 1. */
  readonly collectedShare: number
  readonly sold: readonly SoldOnProject[]
  readonly payments: readonly PaidOnProject[]
  readonly expenses: readonly Expense[]
  readonly spent: MoneyAmount
  readonly profit: MoneyAmount
  /**
   * The latest date among the documents, returns included; absent when the project has none.
   */
  readonly lastSaleOn?: IsoDay
}

/**
 * Returns carry positive totals, quantities and payments, so whatever is summed over documents has
 * to be multiplied by this, or a return would count as a second sale.
 */
const signOf = ({ type }: InvoiceRecord) => (type === 'return' ? -1 : 1)

export function projectSales(projectId: RecordId, lists: Lists): ProjectSales {
  // Payments, goods and totals below are all reached through these documents, so a quote dropped
  // here takes its payments and lines with it.
  const documents = ofProject(lists.invoices, projectId).filter(isLedgerDoc)
  const paid = paymentsByInvoice(lists.payments)
  const payments = documents
    .flatMap((document) =>
      stillPaying(paid.get(document.id)).map((payment) => ({
        payment,
        document,
        amount: signOf(document) * payment.amount,
      })),
    )
    .sort((a, b) => newestFirst(a.payment, b.payment))
  // `sort` works in place, so it is given a copy and the list that `ofProject` hands back keeps
  // its order.
  const expenses = [...ofProject(lists.expenses, projectId)].sort(newestFirst)

  const invoiced = sumOf(documents, (document) => signOf(document) * document.total)
  const moved = sumOf(movedBeyond(documents, lists), ({ amount }) => amount)
  // `payments` still shows each payment's full signed amount; the moved money comes off this sum
  // alone.
  const collected = sumOf(payments, ({ amount }) => amount) - moved
  const spent = sumOf(expenses, ({ amount }) => amount)
  // A return gives back the cost of its goods as well as their price: 10 units at a cost of 2,000
  // add 20,000 on the sale and take 20,000 off on the return.
  const cost = sumOf(documents, (document) => signOf(document) * costOf(document))
  // ISO days sort correctly as plain text, so the last one is the latest.
  const days = documents.map(({ date }) => date).sort()
  // Where returns bring `invoiced` to zero or below, the share is 0 rather than a division by zero
  // or a negative ratio. An overpaid project stops at 1, though `collected` itself is not capped.
  return {
    documents,
    invoiced,
    collected,
    moved,
    collectedShare: invoiced > 0 ? clamp(collected / invoiced, 0, 1) : 0,
    sold: soldGoods(documents, lists.stockMoves),
    payments,
    expenses,
    spent,
    profit: invoiced - cost - spent,
    lastSaleOn: days.at(-1),
  }
}

/**
 * Nets the lines of sales and returns into one row for each product, largest total first. Goods
 * that came back in full vanish from the list, even if they were returned at another price, so
 * these totals need not add up to `invoiced`.
 */
function soldGoods(documents: readonly InvoiceRecord[], moves: Rows<StockMove>): SoldOnProject[] {
  const unitsOn = unitsNowIn(moves)
  const lines = documents.flatMap((document) =>
    document.items.map((line) => {
      const total = signOf(document) * lineOn(document, line)
      return { line, total, sign: signOf(document), units: unitsOn(document, line) }
    }),
  )
  // An empty `productId` falls back to the name as an absent one does. The `name:` prefix keeps a
  // typed name from landing in the group of a product whose id reads the same.
  const goods = groupBy(lines, ({ line }) => line.productId || `name:${line.name}`)
  return [...goods.values()]
    .flatMap((own): SoldOnProject[] => {
      const [first] = own
      // Each quantity is multiplied by its units before adding. Rounding must come before the test
      // for 0: sums of fractions such as 0.1 + 0.2 − 0.3 leave a tiny remainder that would keep a
      // returned product listed.
      const qty = roundQty(sumOf(own, ({ line, sign, units }) => sign * line.qty * units))
      if (!first || qty === 0) return []
      const { productId, name } = first.line
      return [{ productId, name, qty, total: sumOf(own, ({ total }) => total) }]
    })
    .sort((a, b) => b.total - a.total)
}
