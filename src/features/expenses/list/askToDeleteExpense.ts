import type { Expense } from '@/core/expenses/expense'
import { confirmDelete } from '@/ui/rows/rowActions'

/** The question before an expense is deleted, with what follows from it. */
export function askToDeleteExpense({ supplierId }: Expense, remove: () => Promise<unknown>): void {
  const consequence = supplierId
    ? 'هذه دفعة لمورّد، حذفها يرفع رصيده بنفس المبلغ في كل شاشة وكل كشف حساب.'
    : 'يعود المبلغ إلى الربح في التقارير.'
  confirmDelete('حذف هذا المصروف؟', consequence, remove)
}
