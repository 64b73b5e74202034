/** What a row of the expense book can do with its expense. */
import { router } from 'expo-router'

import type { Expense } from '@/core/expenses/expense'
import { EXPENSE_NATURE_LABEL, expenseNature } from '@/core/money/chart'
import { voucherHref } from '@/features/sales/voucher/voucherAddress'
import { preview } from '@/ui/rows/RecordPreview'
import { deleteAction, editAction } from '@/ui/rows/rowActions'
import type { RowAction, RowRecord } from '@/ui/rows/rowRecord'

/**
 * The names come from the caller, as the expense holds only ids. The three callbacks take no
 * argument, so each row must bind them to its own expense.
 */
export type ExpenseRowActions = {
  readonly expense: Expense
  /** Names, where it has one. */
  readonly supplier?: string
  readonly category?: string
  /** The user may change expenses. */
  readonly writes: boolean
  readonly onOpen: () => void
  readonly onRemove: () => void
  readonly onToggleStock: () => void
}

/**
 * An empty note falls back to the general word too, not just a missing one.
 */
export const expenseTitle = ({ note }: Pick<Expense, 'note'>) => note || 'مصروف'

export function openPayoutVoucher(expenseId: string): void {
  router.push(voucherHref({ kind: 'expense', expenseId }))
}

export function expenseActions(row: ExpenseRowActions): RowRecord {
  // A user who may not write still gets the voucher and, where there is one, the supplier's
  // account.
  const { expense, supplier, category, writes, onOpen, onRemove, onToggleStock } = row
  const { id, supplierId, amount, date } = expense
  const nature = expenseNature(expense)
  const title = expenseTitle(expense)
  const voucher: RowAction = {
    key: 'voucher',
    label: 'إيصال صرف',
    short: 'إيصال',
    icon: 'bill-list',
    tone: 'accent',
    onPress: () => openPayoutVoucher(id),
  }
  // The label names what the expense would become: goods turn into a cost, and a cost into goods.
  // A supplier settlement would also read as goods here, but its menu leaves the flip out.
  const other = EXPENSE_NATURE_LABEL[nature === 'goods' ? 'cost' : 'goods']
  const flip: RowAction = {
    key: 'nature',
    label: `اجعله «${other}»`,
    icon: 'box',
    tone: 'neutral',
    onPress: onToggleStock,
  }
  // One list serves both the menu and the trailing actions, so neither offers a deletion to a user
  // who may not write.
  const deletion = writes ? [deleteAction(onRemove, 'حذف المصروف')] : []
  return {
    title,
    ...preview({
      icon: 'wallet-money',
      tone: 'debt',
      kicker: category ? `مصروف · ${category}` : 'مصروف',
      title,
      subtitle: supplier,
      amount: { value: amount, word: 'خرج من الصندوق', tone: 'debt' },
      date,
      status: { text: EXPENSE_NATURE_LABEL[nature], tone: 'muted' },
    }),
    menu: [
      ...(writes ? [editAction(onOpen, 'تعديل المصروف')] : []),
      voucher,
      ...(writes && nature !== 'settles-supplier' ? [flip] : []),
      ...(supplierId ? [accountAction(supplierId)] : []),
      ...deletion,
    ],
    leading: [voucher],
    trailing: deletion,
  }
}

function accountAction(id: string): RowAction {
  return {
    key: 'supplier',
    label: 'حساب المورّد',
    icon: 'user-rounded',
    tone: 'neutral',
    onPress: () => router.push({ pathname: '/supplier/[id]', params: { id } }),
  }
}
