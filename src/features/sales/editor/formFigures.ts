/** What the typed form comes to. */
import { perRecord, rememberLast } from '@/core/records/lists'
import type { Discount, InvoiceLine } from '@/core/sales/invoice'
import { computeTotals, type DocumentTotals } from '@/core/sales/totals'
import { type MoneyAmount, parseMoney, toDecimalString } from '@/core/values/money'
import { clamp } from '@/core/values/numbers'
import { parseQty } from '@/core/values/typedNumbers'
import { isBlankLine } from '@/features/catalogue/picker/picks'
import { type EditLine, itemOfLine } from './editLine'
import type { InvoiceForm } from './invoiceForm'

export type FormFigures = DocumentTotals & {
  /** Without the blank lines. */
  readonly items: readonly InvoiceLine[]
  readonly discount: Discount
  readonly taxRate: number
  /** Never more than the total. On a saved sale it is all that has been paid, not only what is new. */
  readonly paid: MoneyAmount
  /** Nothing is owed on a quote. */
  readonly owed: MoneyAmount
}

/** A keystroke changes one line. The items of the others are kept. */
const itemMakerFor = rememberLast((decimals: number) =>
  perRecord((line: EditLine) => itemOfLine(line, decimals)),
)

/** Every part of the screen asks after each keystroke; it is worked out once for them all. */
export const formFigures = rememberLast((form: InvoiceForm): FormFigures => {
  const { decimals, discountMode: mode, discountText } = form
  const items = form.lines.filter((line) => !isBlankLine(line)).map(itemMakerFor(decimals))
  const discount = {
    mode,
    value: mode === 'percent' ? parseQty(discountText) : parseMoney(discountText, decimals),
  }
  const taxRate = parseQty(form.taxText)
  const totals = computeTotals(items, discount, decimals, taxRate)

  const payable = form.type === 'sale' ? Math.max(0, totals.total) : 0
  const paid = form.paymentType === 'cash' ? payable : clamp(typedPaid(form), 0, payable)
  return { ...totals, items, discount, taxRate, paid, owed: payable - paid }
})

/** The text of a stored sum is rounded to the decimals. Left alone, it must not make a payment of the difference. */
function typedPaid({ saved, paidText, decimals }: InvoiceForm): MoneyAmount {
  const isUntouched = saved && paidText === toDecimalString(saved.paid, decimals)
  return isUntouched ? saved.paid : parseMoney(paidText, decimals)
}

/** What a save adds to the payments of a saved sale, or below 0 takes back from them. */
export function paymentChangeOf(form: InvoiceForm): MoneyAmount {
  return form.saved && form.type === 'sale' ? formFigures(form).paid - form.saved.paid : 0
}

/** By how much a save raises what the chosen customer owes. A saved sale is already part of its customer's debt. */
export function addedDebtOf(form: InvoiceForm): MoneyAmount {
  const { saved, party } = form
  const counted =
    saved && saved.invoice.customerId === party.id ? Math.max(0, saved.invoice.total - saved.paid) : 0
  return formFigures(form).owed - counted
}
