/*
 * Decides which corrections a recorded payment, group of payments or expense offers, and what each
 * of them does. Rights and the viewing state are read once per render; the function returned then
 * looks the record up by kind and id at each call. Payments and groups can be moved to another
 * customer, expenses are edited in their own form. A deletion asks first, and the books are
 * changed only from the callback given to that question.
 */
import { router } from 'expo-router'

import { deleteExpense } from '@/books/expenses/deleteExpense'
import { deletePayment } from '@/books/sales/deletePayment'
import { movableMoney } from '@/books/sales/movePayment'
import type { RecordId } from '@/core/records/record'
import { askToDeleteExpense } from '@/features/expenses/list/askToDeleteExpense'
import { recordAt } from '@/features/sales/voucher/voucherAddress'
import { storedRow } from '@/store/state/snapshot'
import { useCapabilities } from '@/store/team/capabilities'
import { useMoneyText } from '@/store/views/moneyText'
import { useViewAs } from '@/store/writes/viewAs'
import { confirmDelete, deleteAction, editAction } from '@/ui/rows/rowActions'
import type { RowAction } from '@/ui/rows/rowRecord'

/**
 * Kept as two lists because a ledger line shows deletion on its trailing side as well as in the
 * menu.
 */
type MoneyActions = { readonly edit: readonly RowAction[]; readonly deletion: readonly RowAction[] }

/**
 * The shared answer for whoever may do nothing and for a record that is not found.
 */
const NONE: MoneyActions = { edit: [], deletion: [] }

/**
 * How money that was recorded is put right, on its account's line and on its voucher. A group of it is deleted as a whole from its
 * voucher, where any money is moved.
 */
export function useMoneyActions(
  onDeleted?: () => void,
  onMove: (kind: string, id: RecordId) => void = moveFromVoucher,
): (kind: string, id: RecordId) => MoneyActions {
  const { deletePayments, managePayments, manageExpenses } = useCapabilities()
  const isViewing = useViewAs() !== null
  const written = useMoneyText()

  return (kind, id) => {
    if (isViewing) return NONE
    // Moving needs both rights. Without them no record is looked up, and the edit list stays
    // empty, as it does when nothing in the record is movable.
    const money = deletePayments && managePayments ? recordAt(kind, id) : undefined
    const edit = money && movableMoney(money).length > 0 ? [moveAction(() => onMove(kind, id))] : []
    // A group leaves here with its move action but no deletion, before the lookups of single
    // records.
    if (kind === 'group') return { edit, deletion: [] }
    if (kind === 'payment') {
      const payment = deletePayments ? storedRow('payments', id) : undefined
      // A payment that is not in the store loses its move action too, not only its deletion.
      if (!payment) return NONE
      // The sentence names the size of the payment, so an amount of -50 reads as 50.
      const consequence = `سيعود ${written(Math.abs(payment.amount))} إلى المتبقي على هذا المستند.`
      const remove = () => deletePayment(id)
      const ask = () => confirmDelete('حذف هذه الدفعة؟', consequence, remove, onDeleted, 'تعذّر حذف الدفعة')
      return { edit, deletion: [deleteAction(ask)] }
    }
    // Any kind other than an expense ends in NONE here.
    const expense = kind === 'expense' && manageExpenses ? storedRow('expenses', id) : undefined
    if (!expense) return NONE
    // onDeleted waits for the books, so a deletion that fails does not trigger it.
    const remove = async () => {
      await deleteExpense(id)
      onDeleted?.()
    }
    return {
      edit: [editExpense(id)],
      // A run of a schedule would only be written again.
      deletion: expense.scheduleId ? [] : [deleteAction(() => askToDeleteExpense(expense, remove))],
    }
  }
}

function moveAction(onPress: () => void): RowAction {
  return {
    key: 'move',
    label: 'انقلها إلى زبون آخر',
    short: 'نقل',
    icon: 'user-rounded',
    tone: 'neutral',
    onPress,
  }
}

/**
 * The move parameter travels in the address, hence a string and not a boolean.
 */
function moveFromVoucher(kind: string, id: RecordId): void {
  router.push({ pathname: '/voucher/[kind]/[id]', params: { kind, id, move: '1' } })
}

/**
 * The expense to edit is named in the address of the expenses page.
 */
function editExpense(id: RecordId): RowAction {
  return editAction(() => router.push({ pathname: '/expenses', params: { edit: id } }), 'تعديل المصروف')
}
