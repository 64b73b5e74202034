/** What the typed form comes to. */
import { isUnderTerms } from '@/core/projects/contract/claims'
import { NO_ROWS, perRecord, rememberLast } from '@/core/records/lists'
import { BILLED_BY_TERMS, type Discount, type InvoiceLine, type InvoiceRecord } from '@/core/sales/invoice'
import { overpaidProblem, paymentsByInvoice, sumPayments } from '@/core/sales/payment'
import { type EditedDocument, returnsFollowing } from '@/core/sales/returnsFollowing'
import { type DocumentTotals, totalsOnceEdited } from '@/core/sales/totals'
import { type MoneyAmount, parseFilled } from '@/core/values/money'
import { clamp, sumOf } from '@/core/values/numbers'
import { parseQty } from '@/core/values/typedNumbers'
import { isBlankLine } from '@/features/catalogue/picker/picks'
import { getData } from '@/store/state/snapshot'
import { type EditLine, itemOfLine } from './editLine'
import {
  agreedPayment,
  type InvoiceForm,
  isGivenAway,
  isPaidTyped,
  isReturnedOncePaid,
  paidBefore,
  typedPaid,
} from './invoiceForm'

export type FormFigures = DocumentTotals & {
  /** Without the blank lines. */
  readonly items: readonly InvoiceLine[]
  readonly discount: Discount
  readonly taxRate: number
  /** The total, less what came back. */
  readonly payable: MoneyAmount
  /** Never more than that, or than what had been paid before. On a saved sale it is all that has been paid, not only what is new. */
  readonly paid: MoneyAmount
  /** What the save takes from the customer's credit. */
  readonly fromCredit: MoneyAmount
  /** Nothing is owed on a quote. */
  readonly owed: MoneyAmount
  /** What came back of a saved sale, where it follows the new price. */
  readonly returns: readonly EditedDocument[]
}

/** A keystroke changes one line. The items of the others are kept. */
const itemMakerFor = rememberLast((decimals: number) =>
  perRecord((line: EditLine) => itemOfLine(line, decimals)),
)

/** Every part of the screen asks after each keystroke; it is worked out once for them all. */
export const formFigures = rememberLast((form: InvoiceForm): FormFigures => {
  const { decimals, discountMode: mode, discountText } = form
  const items = form.lines.filter((line) => !isBlankLine(line)).map(itemMakerFor(decimals))
  const { discount: before } = form.saved?.invoice ?? {}
  const discount = {
    mode,
    value:
      mode === 'percent'
        ? parseQty(discountText)
        : parseFilled(discountText, decimals, before?.mode === mode ? before.value : undefined),
  }
  const taxRate = parseQty(form.taxText)
  const totals = totalsOnceEdited({ items, discount, taxRate }, decimals, form.saved?.invoice)
  const returns = returnsOf(form, { items, discount, taxRate, ...totals })

  const payable = form.type === 'sale' ? Math.max(0, totals.total - takenBackOn(form, returns)) : 0
  const most = Math.max(payable, paidBeyond(form, totals.total))
  const credit = Math.min(spendableOn(form), payable)
  const adjusted = adjustedOn(form)
  const inFull = Math.max(most - credit - adjusted, Math.min(paidBefore(form) ?? 0, most))
  const paid = form.paymentType === 'cash' ? inFull : clamp(typedPaid(form), 0, most)
  const left = Math.max(0, payable - paid - adjusted)
  const fromCredit = Math.min(credit, left)
  const owed = left - fromCredit
  return { ...totals, items, discount, taxRate, payable, paid, fromCredit, owed, returns }
})

function returnsOf(
  { saved, decimals }: InvoiceForm,
  typed: Pick<InvoiceRecord, 'items' | 'discount' | 'taxRate' | 'subtotal' | 'total'>,
): readonly EditedDocument[] {
  if (!saved) return NO_ROWS
  const { subtotal, total, items, discount, taxRate } = typed
  const after = { ...saved.invoice, items, discount, taxRate, subtotal, total }
  return returnsFollowing({ before: saved.invoice, after }, getData().invoices, decimals)
}

/** What of the price he need not pay, since goods came back. */
function takenBackOn({ saved }: InvoiceForm, returns: readonly EditedDocument[]): MoneyAmount {
  if (!saved) return 0
  const { invoice, paid, takenBack, isCovered } = saved
  const beyond = paid - (invoice.total - takenBack)
  // Where all was paid at once, a correction moves money only for the goods that he kept. What he got for the others stays in his
  // hand, or on his account.
  if (beyond >= 0 && invoice.customerId && !isCovered && isReturnedOncePaid(invoice))
    return takenBack - beyond + sumOf(returns, ({ before, after }) => after.total - before.total)
  return Math.max(0, takenBack + sumOf(returns, ({ before, after }) => openOn(after) - openOn(before)))
}

/** What of a return was not paid back at once. */
function openOn({ id, total }: InvoiceRecord): MoneyAmount {
  return Math.max(0, total - sumPayments(paymentsByInvoice(getData().payments).get(id)))
}

/**
 * Whoever is given a saved sale pays it as a new one. Its own customer pays from it what a sale costs more that was settled on
 * his account; what he had paid beyond the price is part of his credit until then. How claims are paid, their terms say.
 */
function spendableOn(form: InvoiceForm): MoneyAmount {
  const { saved, credit = 0 } = form
  if (!saved || isGivenAway(form)) return credit
  const { invoice, paid, takenBack, isCovered } = saved
  const adjusted = adjustedOn(form)
  const beyond = paid - (invoice.total - takenBack)
  const isOnAccount = adjusted > 0 || agreedPayment(form) === 'credit'
  const isSettledOnAccount = isCovered || (isOnAccount && beyond + adjusted >= 0)
  // Of what turns out not to have been paid, nothing comes out of his credit.
  const isLowered = isPaidTyped(form) && typedPaid(form) < paid
  // Earlier versions didn't mark their claims.
  const isClaim = invoice.source === BILLED_BY_TERMS || isUnderTerms(invoice, getData().projectHolds)
  if (!isSettledOnAccount || isClaim || isLowered) return 0
  return Math.max(0, credit - Math.max(0, beyond))
}

/** What the customer's account has settled. Drafts of earlier versions know of none. */
const adjustedOn = (form: InvoiceForm): MoneyAmount => (isGivenAway(form) ? 0 : (form.saved?.adjusted ?? 0))

/** What he had paid beyond the sale is his credit, and stays. Of a sale that gets cheaper, the books tell what stays. */
function paidBeyond(form: InvoiceForm, total: MoneyAmount): MoneyAmount {
  return form.saved && total >= form.saved.invoice.total ? (paidBefore(form) ?? 0) : 0
}

export function paidProblem(form: InvoiceForm, payable = formFigures(form).payable): string | null {
  return isPaidTyped(form) ? overpaidProblem(typedPaid(form), payable) : null
}

/** What a save adds to the payments of a saved sale, or below 0 takes back from them. */
export function paymentChangeOf(form: InvoiceForm): MoneyAmount {
  return form.saved && form.type === 'sale' ? formFigures(form).paid - (paidBefore(form) ?? 0) : 0
}

/** Whether money can stay on the customer's account that the sale needs no more. One who has a name gets an account. */
export function mayKeepMoney(form: InvoiceForm): boolean {
  const { saved, party } = form
  const hasAccount = Boolean(party.id || party.name.trim() || saved?.invoice.customerId)
  const isCheaper = saved !== undefined && formFigures(form).total < saved.invoice.total
  return hasAccount && isCheaper && !isPaidTyped(form)
}

/** By how much a save raises what the chosen customer owes. A saved sale is already part of its customer's debt. */
export function addedDebtOf(form: InvoiceForm): MoneyAmount {
  const { saved, party } = form
  const counted =
    saved && saved.invoice.customerId === party.id
      ? Math.max(0, saved.invoice.total - saved.takenBack - saved.paid - adjustedOn(form))
      : 0
  const { owed, fromCredit } = formFigures(form)
  return owed + fromCredit - counted
}
