/** How a sales document stands, and the words in which a list says so. */
import type { DueInvoice } from '@/core/sales/dues'

type Standing =
  'accepted' | 'offered' | 'refundOwed' | 'refunded' | 'returned' | 'overdue' | 'unpaid' | 'paid'

type StateWord = { readonly text: string; readonly tone: 'paid' | 'debt' | 'muted' }

export const STATE_WORDS: Readonly<Record<Standing, StateWord>> = {
  accepted: { text: 'عرض · وافق الزبون', tone: 'paid' },
  offered: { text: 'عرض', tone: 'muted' },
  refundOwed: { text: 'على الحساب', tone: 'muted' },
  refunded: { text: 'رُدّ نقدًا', tone: 'muted' },
  returned: { text: 'رجعت كل أصنافها', tone: 'muted' },
  overdue: { text: 'متأخرة', tone: 'debt' },
  unpaid: { text: 'غير مسددة', tone: 'debt' },
  paid: { text: 'مسدَّدة', tone: 'muted' },
}

/** Where money went back for a return, the rest may be a discount that ended with its goods: that was not his to get back. */
export function standingOf(invoice: DueInvoice, endedDiscount = invoice.adjusted): Standing {
  const { type, acceptedAt, remaining, paid, due, isReturned, overdue } = invoice
  if (type === 'quote') return acceptedAt ? 'accepted' : 'offered'
  if (type === 'return') return remaining > (paid && endedDiscount) ? 'refundOwed' : 'refunded'
  if (isReturned) return 'returned'
  if (due <= 0) return 'paid'
  return overdue ? 'overdue' : 'unpaid'
}

/** Money is still to move: from the customer for a sale, back to him for a return. */
export function isOwing({ type, due, isReturned }: Pick<DueInvoice, 'type' | 'due' | 'isReturned'>): boolean {
  return type !== 'quote' && due > 0 && !isReturned
}
