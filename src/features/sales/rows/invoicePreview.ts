/** The card that sums a sales document up. */
import type { ReminderSettings } from '@/core/messaging/reminderText'
import type { DueInvoice } from '@/core/sales/dues'
import { customerLabel, documentName } from '@/core/sales/invoice'
import { waivedBackWith } from '@/core/trash/companions'
import { formatMoneyWithSymbol } from '@/core/values/money'
import { getData } from '@/store/state/snapshot'
import type { PreviewSpec } from '@/ui/rows/RecordPreview'
import { isOwing, STATE_WORDS, standingOf } from './standing'

const TOTAL = 'الإجمالي'

const ICONS = { sale: 'bill-list', quote: 'document-text', return: 'undo-left-round' } as const

/**
 * The spread has to come first, or it would put the list's wording back over the two overrides.
 * Here an accepted quote drops the word for a quote, and a paid sale takes the `paid` tone where
 * the list has it muted.
 */
const STATUSES = {
  ...STATE_WORDS,
  accepted: { text: 'وافق الزبون', tone: 'paid' },
  paid: { ...STATE_WORDS.paid, tone: 'paid' },
} as const

/**
 * A sale still owing leads with its remainder and moves the total to the facts: with a total of
 * 300 and 120 due, 120 is the headline. A return still to refund leads with what is due but lists
 * no total beside it.
 */
export function invoicePreview(
  invoice: DueInvoice,
  { decimals, currencySymbol }: Pick<ReminderSettings, 'decimals' | 'currencySymbol'>,
): PreviewSpec {
  const { id, type, date, total } = invoice
  const showsRemaining = type === 'sale' && isOwing(invoice)
  return {
    icon: ICONS[type],
    tone: type === 'return' ? 'warn' : 'accent',
    kicker: documentName(invoice),
    title: customerLabel(invoice),
    date,
    amount: amountOf(invoice),
    facts: showsRemaining
      ? [{ label: TOTAL, value: formatMoneyWithSymbol(total, decimals, currencySymbol) }]
      : undefined,
    status: STATUSES[standingOf(invoice, waivedBackWith(getData(), id)?.amount)],
  }
}

function amountOf(invoice: DueInvoice): PreviewSpec['amount'] {
  const isReturn = invoice.type === 'return'
  // Quotes, settled documents and sales whose goods all came back end here with their total.
  if (!isOwing(invoice)) return { word: TOTAL, value: invoice.total, tone: isReturn ? 'warn' : 'ink' }
  return isReturn
    ? { word: 'المتبقي له', value: invoice.due, tone: 'warn' }
    : { word: 'المتبقي عليه', value: invoice.due, tone: 'debt' }
}
