/*
 * Words the question before a deletion by what the expense paid for, and hands the removal to the
 * confirmation.
 */
import { movesByPurchaseNamed } from '@/core/accounting/boughtByAmount'
import type { Expense } from '@/core/expenses/expense'
import { getData } from '@/store/state/snapshot'
import { confirmDelete } from '@/ui/rows/rowActions'

const GOODS_STAY =
  'دُفع به ثمن بضاعة زادت كميتها، وتبقى قيمتها في المخزون بعد حذفه. إن كان فيه خطأ فعدّله بدل حذفه.'

/** The question before an expense is deleted, with what follows from it. */
export function askToDeleteExpense(expense: Expense, remove: () => Promise<unknown>): void {
  confirmDelete('حذف هذا المصروف؟', consequenceOf(expense), remove)
}

/**
 * The first match wins: a supplier payment, then an ordinary cost, then goods. Only goods that a
 * stock move names as bought by this expense get the longer text.
 */
function consequenceOf({ id, supplierId, stockPurchase }: Expense): string {
  if (supplierId) return 'هذه دفعة لمورّد، حذفها يرفع رصيده بنفس المبلغ في كل شاشة وكل كشف حساب.'
  if (!stockPurchase) return 'يعود المبلغ إلى الربح في التقارير.'
  return movesByPurchaseNamed(getData().stockMoves).has(id) ? GOODS_STAY : 'لا يتغيّر الربح في التقارير.'
}
