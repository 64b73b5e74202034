import { movesByPurchaseNamed } from '@/core/accounting/boughtByAmount'
import type { Expense } from '@/core/expenses/expense'
import { getData } from '@/store/state/snapshot'
import { confirmDelete } from '@/ui/rows/rowActions'

const GOODS_STAY =
  'دُفع به ثمن بضاعة زادت كميتها، وتبقى قيمتها في المخزون بعد حذفه. إن كان فيه خطأ فعدّله بدل حذفه.'

/** The question before an expense is deleted, with what follows from it. */
export function askToDeleteExpense({ id, supplierId }: Expense, remove: () => Promise<unknown>): void {
  const consequence = supplierId
    ? 'هذه دفعة لمورّد، حذفها يرفع رصيده بنفس المبلغ في كل شاشة وكل كشف حساب.'
    : 'يعود المبلغ إلى الربح في التقارير.'
  const hasBoughtGoods = movesByPurchaseNamed(getData().stockMoves).has(id)
  const warning = hasBoughtGoods ? [GOODS_STAY] : []
  confirmDelete('حذف هذا المصروف؟', [consequence, ...warning].join('\n\n'), remove)
}
