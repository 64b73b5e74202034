/** Goods brought back against others: what either side pays. */
import type { Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { InvoiceLine, InvoiceRecord } from '@/core/sales/invoice'
import { type Payment, sumPayments } from '@/core/sales/payment'
import {
  allocateReturn,
  capAllocations,
  groupReturnable,
  type ReturnAllocation,
  type ReturnableGroup,
  type ReturnableLine,
  resolveAllocations,
  returnsOfSale,
  totalsBack,
} from '@/core/sales/returns'
import { computeTotals } from '@/core/sales/totals'
import { linesLeftOn } from '@/core/sales/voidPlan'
import type { MoneyAmount } from '@/core/values/money'
import { roundHalfUp, sumOf } from '@/core/values/numbers'
import { roundQty } from '@/core/values/units'

export type ExchangeFigures = {
  readonly back: MoneyAmount
  readonly out: MoneyAmount
  /** Of what the sale was paid with, what the return pays in cash. */
  readonly refund: MoneyAmount
  /** Of the refund, what pays for the new goods at once. */
  readonly leg: MoneyAmount
  readonly due: MoneyAmount
  readonly handBack: MoneyAmount
  /** What stays on the customer's account. */
  readonly credit: MoneyAmount
  /** Above zero, the customer takes the dearer goods. */
  readonly difference: MoneyAmount
}

export type ExchangeTerms = Pick<ExchangeFigures, 'back' | 'out'> & {
  /** The most that may go back in cash. */
  readonly room: MoneyAmount
  /** The sale was made to a customer who has an account. */
  readonly named: boolean
  readonly keepCredit: boolean
}

export const EXCHANGE_REASON = 'استبدال'

export function exchangeNote(saleNumber: string): string {
  return `استبدال عن الفاتورة رقم ${saleNumber}`
}

/** What was added to a dish stands behind it on the sale. `each` is how much of it goes with one dish. */
function addOnsBehind({ items }: InvoiceRecord, dishIndex: number) {
  const sold = items[dishIndex]?.qty ?? 1
  const behind = items.slice(dishIndex + 1)
  const end = behind.findIndex(({ addOn }) => !addOn)
  return behind
    .slice(0, end < 0 ? undefined : end)
    .map(({ unitPrice, qty }, at) => ({ lineIndex: dishIndex + 1 + at, unitPrice, each: qty / sold }))
}

/** One of what a line has sold, counted as it is today: its pack, or without one a single piece. */
export type PieceBack = ReturnableGroup & Pick<ReturnableLine, 'invoiceId' | 'lineIndex'>

/** Of a dozen, all may come back, or one piece. */
export function piecesOf(line: ReturnableLine): PieceBack[] {
  const { invoiceId, lineIndex } = line
  return groupReturnable([line]).flatMap((group) => {
    const piece = { ...group, invoiceId, lineIndex }
    return (piece.pack?.per ?? 1) > 1 ? [piece, { ...piece, pack: undefined }] : [piece]
  })
}

/** What one piece cost, a dish with all that was added to it. */
export function piecePrice(sale: InvoiceRecord, { unitPrice, pack, lineIndex }: PieceBack): MoneyAmount {
  const per = pack?.per ?? 1
  const addOns = addOnsBehind(sale, lineIndex)
  return unitPrice * per + sumOf(addOns, (addOn) => roundHalfUp(addOn.unitPrice * addOn.each * per))
}

/** The same as far as it has not come back yet. Of what was weighed, less than one may be left. */
export function pieceBack(
  sale: InvoiceRecord,
  piece: PieceBack,
  invoices: Rows<InvoiceRecord>,
): ReturnAllocation[] {
  const wanted = allocateReturn(piece, piece.pack?.per ?? 1).flatMap((own) => [
    own,
    ...addOnsBehind(sale, own.lineIndex).map(({ lineIndex, each }) => ({
      invoiceId: sale.id,
      lineIndex,
      qty: roundQty(each * own.qty),
    })),
  ])
  return capAllocations(wanted, linesLeftOn(sale, invoices)).ok
}

/** What the goods are worth that come back. `invoices` hold what came back of the sale before. */
export function backTotal(
  sale: InvoiceRecord,
  allocations: readonly ReturnAllocation[],
  decimals: number,
  invoices?: Rows<InvoiceRecord>,
): MoneyAmount {
  const goods = resolveAllocations(allocations, linesLeftOn(sale, invoices))
  return totalsBack(goods, [sale, ...returnsOfSale(invoices, sale.id)], decimals).total
}

export function outTotal(
  lines: readonly Pick<InvoiceLine, 'qty' | 'unitPrice'>[],
  decimals: number,
  taxRate?: number,
): MoneyAmount {
  return computeTotals(lines, undefined, decimals, taxRate).total
}

/** What the customer paid for the sale and has not had back. His credit was never cash. */
export function refundRoom(
  sale: Pick<InvoiceRecord, 'id'>,
  invoices: Rows<InvoiceRecord>,
  payments: Rows<Payment>,
): MoneyAmount {
  const returnIds = new Set(returnsOfSale(invoices, sale.id).map(({ id }) => id))
  const paid = payments?.filter(({ invoiceId, fromBalance }) => invoiceId === sale.id && !fromBalance)
  const refunded = payments?.filter(({ invoiceId }) => returnIds.has(invoiceId))
  return Math.max(0, sumPayments(paid) - sumPayments(refunded))
}

export function exchangeFigures({ room, named, keepCredit, ...worth }: ExchangeTerms): ExchangeFigures {
  const back = Math.max(0, worth.back)
  const out = Math.max(0, worth.out)
  const refund = Math.min(back, Math.max(0, room))
  const figures = { back, out, refund, difference: out - back }

  if (out >= refund) {
    return { ...figures, leg: refund, due: out - refund, handBack: 0, credit: Math.max(0, back - out) }
  }
  if (keepCredit && named) {
    return { ...figures, refund: out, leg: out, due: 0, handBack: 0, credit: back - out }
  }
  return { ...figures, leg: out, due: 0, handBack: refund - out, credit: back - refund }
}

/** Of a difference that is paid at once. What was never paid for the old goods is not taken off the new ones. */
function paidNowLine(figures: ExchangeFigures, money: (amount: MoneyAmount) => string): string {
  const { due, difference, back, refund } = figures
  return due === difference
    ? differenceLine(figures, money)
    : `يدفع الزبون الآن ${money(due)}، ويُقيَّد ${money(back - refund)} لحسابه`
}

export function differenceLine(
  { difference, handBack, credit }: ExchangeFigures,
  money: (amount: MoneyAmount) => string,
): string {
  if (difference === 0) return 'لا فرق في السعر'
  if (difference > 0) return `يدفع الزبون الفرق ${money(difference)}`
  if (handBack <= 0 && credit > 0) return `يبقى للزبون رصيد ${money(credit)}`
  return `يُرد للزبون ${money(handBack > 0 ? handBack : -difference)}`
}

type OfCustomer = { readonly isPaidNow: boolean; readonly isNamed: boolean; readonly owed: MoneyAmount }

/** What he pays or gets, and what goes to his account. `owed` is his debt before the exchange. */
export function exchangeLines(
  figures: ExchangeFigures,
  { isPaidNow, isNamed, owed }: OfCustomer,
  money: (amount: MoneyAmount) => string,
): string[] {
  if (isPaidNow) return [paidNowLine(figures, money)]
  if (figures.difference > 0) return [`يُقيَّد الفرق ${money(figures.difference)} على حساب الزبون`]
  const rest = isNamed ? accountLine(figures, owed, money) : undefined
  // Whoever owes as much has no credit left.
  const isDebtAlone = rest !== undefined && owed > 0 && figures.handBack <= 0
  return [isDebtAlone ? undefined : differenceLine(figures, money), rest].filter((line) => line !== undefined)
}

/** What is handed to nobody, as the old goods were not all paid for. */
function accountLine(
  { handBack, credit }: ExchangeFigures,
  owed: MoneyAmount,
  money: (amount: MoneyAmount) => string,
): string | undefined {
  if (credit <= 0) return undefined
  if (owed <= 0) return handBack > 0 ? `يُقيَّد ${money(credit)} لحسابه` : undefined
  const deducted = `يُخصم ${money(Math.min(credit, owed))} مما عليه`
  if (owed === credit) return deducted
  return owed > credit
    ? `${deducted}، ويبقى عليه ${money(owed - credit)}`
    : `${deducted}، ويبقى له رصيد ${money(credit - owed)}`
}

export function exchangeableLines(lines: readonly ReturnableLine[], invoiceId: RecordId): ReturnableLine[] {
  return lines.filter((line) => line.invoiceId === invoiceId && line.remaining > 0)
}
