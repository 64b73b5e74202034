/** The friendly reminder of what is still owed on an invoice, as it is sent to the customer. */
import type { DerivedInvoice } from '@/core/sales/paymentState'
import type { BusinessSettings } from '@/core/settings/settings'
import { formatDay } from '@/core/values/days'
import { formatMoneyWithSymbol } from '@/core/values/money'

type Owed = Pick<DerivedInvoice, 'number' | 'customerName' | 'remaining' | 'dueDate'>

/**
 * The message that a device is ready takes these same settings.
 */
export type ReminderSettings = Pick<BusinessSettings, 'decimals' | 'currencySymbol' | 'merchantName'>

/**
 * Each optional part carries its own spaces and punctuation, so leaving one out leaves no double
 * space or stray comma in the sentence.
 */
export function buildReminderText(
  { number, customerName, remaining, dueDate }: Owed,
  { decimals, currencySymbol, merchantName }: ReminderSettings,
): string {
  const addressed = customerName ? `${customerName}، ` : ''
  const heldBy = merchantName ? ` لدى ${merchantName}` : ''
  // Written even when it is zero, so the caller decides whether there is anything to remind of.
  const amount = formatMoneyWithSymbol(remaining, decimals, currencySymbol)
  const due = dueDate ? ` وتاريخ استحقاقها ${formatDay(dueDate)}` : ''
  return `السلام عليكم ${addressed}تذكير ودّي: المتبقي على فاتورة رقم ${number}${heldBy} هو ${amount}${due}. شكرًا لتعاونكم.`
}
