/** What is said of a document that has just been saved. */
import type { DueInvoice } from '@/core/sales/dues'
import type { MoneyAmount } from '@/core/values/money'

const THE_DOCUMENT = { sale: 'الفاتورة', quote: 'عرض السعر', return: 'الراجع' }

type StateLine = { readonly text: string; readonly tone: 'warn' | 'debt' | 'paid' }

/**
 * The Arabic verb agrees with the noun: the word for a sale is feminine, the other two are
 * masculine. An edited document needs no such choice.
 */
export function savedTitle({ type, number }: DueInvoice, edited: boolean): string {
  const name = `${THE_DOCUMENT[type]} #${number}`
  if (edited) return `حُفظت التعديلات على ${name}`
  return `${type === 'sale' ? 'حُفظت' : 'حُفظ'} ${name}`
}

/**
 * Type is checked before money, so a quote never reads as paid. For a sale, a due of zero or below
 * counts as fully paid; otherwise the debt line names the customer if there is a name.
 */
export function savedStateLine(
  { type, paid, due, customerName }: DueInvoice,
  written: (amount: MoneyAmount) => string,
): StateLine | undefined {
  if (type === 'quote') return undefined
  if (type === 'return') return paid > 0 ? { text: `أُعيد للزبون ${written(paid)}`, tone: 'warn' } : undefined
  if (due <= 0) return { text: 'مدفوعة بالكامل', tone: 'paid' }
  const whose = customerName ? `المتبقي على ${customerName}` : 'المتبقي'
  return { text: `${whose}: ${written(due)}`, tone: 'debt' }
}
