/*
 * Turns one stop's figures for today into a single Arabic line: the deeds joined by commas, or the
 * words for no visit.
 */
import { counted, NOUNS, type NounForms } from '@/core/values/counted'
import type { MoneyAmount } from '@/core/values/money'
import type { RepStop } from '@/core/wholesale/repActivity'

const SALES_ORDER: NounForms = ['طلبية واحدة', 'طلبيتين', 'طلبيات', 'طلبية']

/** What was done at a stop today, if the rep has been there at all. */
export function stopWords(
  { invoices, orders, collected, sales }: RepStop['today'],
  written: (amount: MoneyAmount) => string,
): string {
  const deeds: string[] = []
  if (invoices > 0) deeds.push(counted(invoices, NOUNS.invoice))
  if (orders > 0) deeds.push(counted(orders, SALES_ORDER))
  if (collected > 0) deeds.push(`تحصيل ${written(collected)}`)
  // Negative sales are named only when nothing else was: 1 invoice with sales of -500 mentions
  // just the invoice.
  if (deeds.length === 0 && sales < 0) deeds.push('إرجاع')
  return deeds.length > 0 ? `تمت الزيارة: ${deeds.join('، ')}` : 'لم تتم الزيارة'
}
