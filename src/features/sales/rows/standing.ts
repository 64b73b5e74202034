/** How a sales document stands, and the words in which a list says so. */
import type { DerivedInvoice } from '@/core/sales/paymentState'

type Standing = 'accepted' | 'offered' | 'refundOwed' | 'refunded' | 'overdue' | 'unpaid' | 'paid'

type StateWord = { readonly text: string; readonly tone: 'paid' | 'debt' | 'muted' }

export const STATE_WORDS: Readonly<Record<Standing, StateWord>> = {
  accepted: { text: 'عرض · وافق الزبون', tone: 'paid' },
  offered: { text: 'عرض', tone: 'muted' },
  refundOwed: { text: 'على الحساب', tone: 'muted' },
  refunded: { text: 'رُدّ نقدًا', tone: 'muted' },
  overdue: { text: 'متأخرة', tone: 'debt' },
  unpaid: { text: 'غير مسددة', tone: 'debt' },
  paid: { text: 'مسدَّدة', tone: 'muted' },
}

export function standingOf({ type, acceptedAt, remaining, overdue }: DerivedInvoice): Standing {
  if (type === 'quote') return acceptedAt ? 'accepted' : 'offered'
  if (type === 'return') return remaining > 0 ? 'refundOwed' : 'refunded'
  if (remaining <= 0) return 'paid'
  return overdue ? 'overdue' : 'unpaid'
}

/** Money is still to move: from the customer for a sale, back to him for a return. */
export function isOwing({ type, remaining }: Pick<DerivedInvoice, 'type' | 'remaining'>): boolean {
  return type !== 'quote' && remaining > 0
}
