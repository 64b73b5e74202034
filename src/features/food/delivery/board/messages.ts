/** What the board says when something was done. */
import type { Handover } from '@/books/till/handover'
import type { DeliveryDriver } from '@/core/food/drivers'
import type { CounterOrder } from '@/core/food/order'
import { counted, NOUNS } from '@/core/values/counted'
import { formatMoney } from '@/core/values/money'

/**
 * The clause about WhatsApp is added only when the caller knows that the customer was told; the
 * full stop follows either way.
 */
export function sentOutText(
  { number }: Pick<CounterOrder, 'number'>,
  { name }: Pick<DeliveryDriver, 'name'>,
  isCustomerTold: boolean,
): string {
  return `خرج الطلب رقم ${number} مع ${name}${isCustomerTold ? '، وأُبلغ الزبون على واتساب' : ''}.`
}

/**
 * The shortfall is mentioned only above zero. A payrollId on the handover means that it was
 * written as an advance to the driver; without one it is called an expense.
 */
export function settledText({ invoiceIds, due, shortfall, payrollId }: Handover, decimals: number): string {
  const missing = formatMoney(shortfall, decimals)
  const writtenAs = payrollId ? 'سلفة على السائق' : 'مصروفًا'
  const note = shortfall > 0 ? `، وسُجّل العجز ${missing} ${writtenAs}` : ''
  return `تمت محاسبة ${counted(invoiceIds.length, NOUNS.order)} بقيمة ${formatMoney(due, decimals)}${note}.`
}
