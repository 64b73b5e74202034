/** What is said of money that has just been recorded. */
import { balanceReading, type ReadingTone, supplierBalanceReading } from '@/core/money/balanceReadings'
import { type MoneyRecordView, VOUCHER_LABEL } from '@/core/parties/vouchers'
import type { MoneyAmount } from '@/core/values/money'

/**
 * The formatter is handed in, which keeps these functions plain and usable outside a component.
 */
type Written = (amount: MoneyAmount) => string

export function doneTitle(
  { direction, creditRefund, amount, party }: MoneyRecordView,
  written: Written,
): string {
  // A refund of credit changes only the verb; the amount is written the same way.
  const what = `${creditRefund ? 'أُعيد' : 'سُجّلت دفعة'} ${written(amount)}`
  // Incoming money is said to be from the party, outgoing money to it. Without a party the
  // sentence ends at the amount.
  return party ? `${what} ${direction === 'in' ? 'من' : 'إلى'} ${party}` : what
}

export function balanceLine(
  { balance }: MoneyRecordView,
  written: Written,
): { text: string; tone: ReadingTone } | undefined {
  if (!balance) return undefined
  // Customers and suppliers each have their own reading of the balance, so the same value must not
  // go through the wrong one.
  const read = balance.party === 'supplier' ? supplierBalanceReading : balanceReading
  const { word, amount, tone, settled } = read(balance.value)
  // A settled account is described by its word alone. The trim drops the space left over when the
  // word is empty.
  const reading = settled ? word : `${word} ${written(amount)}`.trim()
  return { text: `الرصيد الآن: ${reading}`, tone }
}

/**
 * Each field counts as one payment on one invoice, so three fields give 3 in both places.
 */
export function severalPaymentsLine({ fields: { length } }: MoneyRecordView): string | undefined {
  return length > 1 ? `سُجّلت ${length} دفعات على ${length} فواتير، ولكل دفعة إيصالها` : undefined
}

/**
 * Vouchers that have no number yet are left out.
 */
const issuedOf = ({ serials }: MoneyRecordView) => serials.filter(Boolean)

/** Absent while no voucher has a number. */
export function numberedVouchers(view: MoneyRecordView): string | undefined {
  const issued = issuedOf(view)
  if (issued.length === 0) return undefined
  // The label comes from the first voucher, so a view with a number must have at least one field.
  return `${VOUCHER_LABEL[view.fields[0].variant]} رقم ${issued.join('، ')}`
}

export function numberLine(view: MoneyRecordView): string {
  const issued = issuedOf(view)
  // Several numbers take the plural, worded by direction; a single one falls through to the label
  // above.
  if (issued.length > 1) return `إيصالات ${view.direction === 'in' ? 'قبض' : 'صرف'} رقم ${issued.join('، ')}`
  return numberedVouchers(view) ?? 'يُرقَّم الإيصال عند الطباعة أو الإرسال'
}
