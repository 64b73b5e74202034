/** A sale as a message: its lines, what it came to, and what is still owed on it. */
import { lineQtyText, priceAsSold } from '@/core/catalogue/packs'
import type { DerivedInvoice } from '@/core/sales/paymentState'
import { breakdownOf, decimalsOnPaper, lineOn } from '@/core/sales/totals'
import type { BusinessSettings } from '@/core/settings/settings'
import { formatDay } from '@/core/values/days'
import { formatMoney, formatMoneyWithSymbol, type MoneyAmount } from '@/core/values/money'
import { formatNumber } from '@/core/values/numbers'

/**
 * Takes a derived invoice and not a stored one, because `paid` and `remaining` are worked out from
 * the payments.
 */
type Sold = Pick<
  DerivedInvoice,
  | 'number'
  | 'date'
  | 'customerName'
  | 'items'
  | 'subtotal'
  | 'total'
  | 'discount'
  | 'taxRate'
  | 'paid'
  | 'remaining'
  | 'dueDate'
>

type ReceiptSettings = Pick<
  BusinessSettings,
  'decimals' | 'currencySymbol' | 'merchantName' | 'merchantNote' | 'merchantPhone'
>

/** Asterisks make WhatsApp write in bold. */
export function buildReceiptText(invoice: Sold, settings: ReceiptSettings): string {
  const { currencySymbol, merchantName, merchantNote, merchantPhone } = settings
  const { number, date, customerName, items, subtotal, total, taxRate, paid, remaining, dueDate } = invoice
  // Settled once and used for every amount below, so that the lines, the breakdown and the total
  // are written to the same precision.
  const decimals = decimalsOnPaper(invoice, settings.decimals)
  const money = (amount: MoneyAmount) => formatMoneyWithSymbol(amount, decimals, currencySymbol)
  const { discountAmount, taxAmount } = breakdownOf(invoice, decimals)
  // A rate of zero or none leaves no empty brackets behind.
  const rate = taxRate ? ` (${taxRate}%)` : ''

  // A part that does not apply becomes false, while an empty string is a blank line that is
  // wanted. The note brings its own line break, so the gap above it disappears with it.
  const lines = [
    merchantName !== '' && `*${merchantName}*`,
    `فاتورة رقم ${number}`,
    `التاريخ: ${formatDay(date)}`,
    customerName !== '' && `الزبون: ${customerName}`,
    '',
    ...items.map((line) => {
      const { name, qty, packUnit } = line
      // For a line sold in packs the count is in packs as well, to match the price from
      // priceAsSold.
      const count = packUnit ? lineQtyText(line) : formatNumber(qty)
      const price = formatMoney(priceAsSold(line), decimals)
      // A line without a name is called by the general word for an item.
      return `• ${name || 'صنف'}: ${count} × ${price} = ${money(lineOn(invoice, line, decimals))}`
    }),
    '',
    (discountAmount !== 0 || taxAmount !== 0) && `المجموع: ${money(subtotal)}`,
    discountAmount !== 0 && `الخصم: ${money(discountAmount)}`,
    taxAmount !== 0 && `الضريبة${rate}: ${money(taxAmount)}`,
    `*الإجمالي: ${money(total)}*`,
    paid > 0 && `المدفوع: ${money(paid)}`,
    remaining > 0 && `*المتبقي: ${money(remaining)}*`,
    remaining > 0 && dueDate !== undefined && `تاريخ الاستحقاق: ${formatDay(dueDate)}`,
    merchantNote !== '' && `\n${merchantNote}`,
    merchantPhone !== '' && `للتواصل: ${merchantPhone}`,
  ]
  // Only false is dropped. Filtering by truthiness would also take out the blank lines between the
  // sections.
  return lines.filter((line) => line !== false).join('\n')
}
