/** The arithmetic of a sales document: from its lines to its total, and back from a stored total. */
import { NO_ROWS, type Rows, rememberLast } from '@/core/records/lists'
import { isEqual } from '@/core/records/unchanged'
import { lineTotal, type MoneyAmount, percentOf, quantise, writtenWith } from '@/core/values/money'
import { roundHalfUp, sumOf } from '@/core/values/numbers'
import { amountLimitProblem, quantityLimitProblem } from '@/core/values/typedLimits'
import type { Discount, InvoiceLine, InvoiceRecord } from './invoice'

export type DocumentTotals = {
  readonly subtotal: MoneyAmount
  readonly discountAmount: MoneyAmount
  readonly taxAmount: MoneyAmount
  readonly total: MoneyAmount
}

export type Breakdown = {
  readonly discountAmount: MoneyAmount
  /** The subtotal less the discount. */
  readonly taxable: MoneyAmount
  readonly taxAmount: MoneyAmount
}

type Bill = Pick<InvoiceRecord, 'items' | 'discount' | 'taxRate'>

type Written = Pick<InvoiceRecord, 'items' | 'subtotal'>

type StoredTotals = Partial<Pick<InvoiceRecord, 'subtotal' | 'total' | 'discount' | 'taxRate'>>

type CostedLines = { readonly items: Rows<Pick<InvoiceLine, 'qty' | 'costAtSale' | 'recipe' | 'restock'>> }

/** Never more than the subtotal. A fixed discount stays as it was typed, whatever the decimals. */
export function discountFor(subtotal: MoneyAmount, discount?: Discount, decimals = 3): MoneyAmount {
  if (!discount) return 0
  const amount =
    discount.mode === 'percent'
      ? percentOf(subtotal, discount.value, decimals)
      : Math.max(0, roundHalfUp(discount.value || 0))
  return Math.min(amount, subtotal)
}

const subtotalOf = (lines: Rows<Pick<InvoiceLine, 'unitPrice' | 'qty'>>, decimals: number): MoneyAmount =>
  sumOf(lines, (line) => lineTotal(line.unitPrice, line.qty, decimals))

/** Each line is rounded before the lines are added, and tax is charged after the discount. */
export function computeTotals(
  lines: Rows<Pick<InvoiceLine, 'unitPrice' | 'qty'>>,
  discount?: Discount,
  decimals = 3,
  taxRate = 0,
): DocumentTotals {
  const subtotal = subtotalOf(lines, decimals)
  const discountAmount = discountFor(subtotal, discount, decimals)
  const taxable = subtotal - discountAmount
  const taxAmount = percentOf(taxable, taxRate, decimals)
  return { subtotal, discountAmount, taxAmount, total: taxable + taxAmount }
}

const billOf = ({ items, discount, taxRate }: Bill) => ({
  lines: items.map(({ unitPrice, qty }) => ({ unitPrice, qty })),
  discount: discount?.value ? discount : undefined,
  taxRate: taxRate || undefined,
})

/** Whether two documents ask for the same, line by line. */
export const isSameBill = (one: Bill, other: Bill): boolean => isEqual(billOf(one), billOf(other))

/**
 * A stored document keeps its figures until its goods, discount or tax change. The lines that stay then keep their worth, also
 * where fewer decimals are shown by now.
 */
export function totalsOnceEdited(bill: Bill, shown = 3, stored?: InvoiceRecord): DocumentTotals {
  if (!stored || !isSameBill(bill, stored)) {
    const decimals = stored ? Math.max(shown, decimalsOn(stored, shown)) : shown
    return computeTotals(bill.items, bill.discount, decimals, bill.taxRate)
  }
  const { subtotal, total } = stored
  const { discountAmount, taxAmount } = breakdownOf(stored, shown)
  return { subtotal, discountAmount, taxAmount, total }
}

/** With how many decimals the lines of a stored document come to its subtotal. */
export function decimalsOn({ items, subtotal }: Written, shown = 3): number {
  return writtenWith(shown, (decimals) => subtotalOf(items, decimals) === subtotal)
}

// A document is asked about one line after another.
const writtenDecimals = rememberLast(decimalsOn)

/** What one line of a stored document has added to its subtotal. */
export function lineOn(document: Written, { unitPrice, qty }: InvoiceLine, shown = 3): MoneyAmount {
  return lineTotal(unitPrice, qty, writtenDecimals(document, shown))
}

/** How many decimals its paper shows: with fewer than it was written with, the lines would not add up to the total. */
export function decimalsOnPaper(
  document: Written & Pick<InvoiceRecord, 'total'> & { readonly paid?: MoneyAmount },
  shown: number,
): number {
  const { items, subtotal, total, paid = 0 } = document
  const amounts = [subtotal, total, paid, ...items.map((line) => lineOn(document, line, shown))]
  return amounts.every((amount) => quantise(amount, shown) === amount) ? shown : 3
}

/** Goods that come back bring the tax that was charged on them, which need not be what their rate comes to. */
export function withTax(totals: DocumentTotals, taxAmount: MoneyAmount): DocumentTotals {
  return { ...totals, taxAmount, total: totals.subtotal - totals.discountAmount + taxAmount }
}

/** Why these lines can't be written: one was typed too large, or all together come to too much. */
export function linesLimitProblem(
  lines: Rows<Pick<InvoiceLine, 'name' | 'unitPrice' | 'qty'>>,
  total: MoneyAmount,
): string | null {
  for (const { name, unitPrice, qty } of lines ?? NO_ROWS) {
    const problem =
      amountLimitProblem(unitPrice, `سعر «${name}»`) ?? quantityLimitProblem(qty, `عدد «${name}»`)
    if (problem) return problem
  }
  return amountLimitProblem(total, 'الإجمالي')
}

/** The tax is what separates the stored total from the taxable amount, so the figures always add up. */
export function breakdownOf(document: StoredTotals, shown = 3): Breakdown {
  const { total = 0, subtotal = total, discount, taxRate } = document
  const taxableWith = (decimals: number) => subtotal - discountFor(subtotal, discount, decimals)
  const comesOut = (decimals: number) => {
    const taxable = taxableWith(decimals)
    return taxable + percentOf(taxable, taxRate, decimals) === total
  }
  const taxable = taxableWith(discount?.mode === 'percent' ? writtenWith(shown, comesOut) : shown)
  const discountAmount = subtotal - taxable
  return { discountAmount, taxable, taxAmount: total - taxable }
}

export function taxOf(document: StoredTotals, decimals = 3): MoneyAmount {
  return breakdownOf(document, decimals).taxAmount
}

/** What one unit took out of the stock, or brought back to it. Goods that came back spoiled bring nothing: they stay a cost. */
export function unitCostOf({
  costAtSale = 0,
  restock,
}: Pick<InvoiceLine, 'costAtSale' | 'restock'>): MoneyAmount {
  return restock === false ? 0 : costAtSale
}

/** As the document is written: whoever totals a period negates this, and the next two, for a return. */
export function costOf(document: CostedLines): MoneyAmount {
  return sumOf(document.items, (line) => lineTotal(unitCostOf(line), line.qty))
}

/** The part of the dishes' cost that did not come out of stock. */
export function absorbedOf(document: CostedLines): MoneyAmount {
  return sumOf(document.items, ({ recipe, restock, qty }) =>
    restock === false ? 0 : lineTotal(recipe?.absorbed ?? 0, qty),
  )
}

export function profitOf(document: StoredTotals & CostedLines, decimals = 3): MoneyAmount {
  return breakdownOf(document, decimals).taxable - costOf(document)
}
