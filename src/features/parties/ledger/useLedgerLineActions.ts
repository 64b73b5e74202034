/** What the lines of an account offer where they stand: a document all that it does in any list, money its deletion. */
import { router } from 'expo-router'
import { useMemo } from 'react'

import { deleteExpense } from '@/books/expenses/deleteExpense'
import { deletePayment } from '@/books/sales/deletePayment'
import type { PartyStatementRow } from '@/core/parties/accountStatement'
import type { PartyKind } from '@/core/parties/partyEntry'
import { NO_ROWS } from '@/core/records/lists'
import { nativeTarget } from '@/core/records/nativeTarget'
import type { RecordId } from '@/core/records/record'
import type { DueInvoice } from '@/core/sales/dues'
import { askToDeleteExpense } from '@/features/expenses/list/askToDeleteExpense'
import { usePurchaseActions } from '@/features/purchases/usePurchaseActions'
import { useInvoiceActions } from '@/features/sales/rows/useInvoiceActions'
import { storedRow } from '@/store/state/snapshot'
import { useCapabilities } from '@/store/team/capabilities'
import { useMoneyText } from '@/store/views/moneyText'
import { useViewAs } from '@/store/writes/viewAs'
import { preview } from '@/ui/rows/RecordPreview'
import { confirmDelete, deleteAction, editAction } from '@/ui/rows/rowActions'
import type { RowAction, RowRecord } from '@/ui/rows/rowRecord'

/** A supplier has none. */
type PartyDocuments = {
  readonly rows: readonly DueInvoice[]
  readonly onTag: (ids: readonly RecordId[]) => void
}

const NO_DOCUMENTS: PartyDocuments = { rows: NO_ROWS, onTag: () => undefined }

const LOOKS = {
  payout: { icon: 'card-send', tone: 'warn', kicker: 'إيصال صرف', word: 'المبلغ المدفوع' },
  receipt: { icon: 'hand-money', tone: 'paid', kicker: 'إيصال قبض', word: 'المبلغ المقبوض' },
} as const

export function useLedgerLineActions(
  party: PartyKind,
  { rows, onTag }: PartyDocuments = NO_DOCUMENTS,
): (line: PartyStatementRow) => RowRecord | undefined {
  const documents = useMemo(() => new Map(rows.map((row) => [row.id, row])), [rows])
  const recordOfInvoice = useInvoiceActions({ onTag })
  const recordOfPurchase = usePurchaseActions({ isOnAccount: true })
  const deletionOf = useMoneyDeletion()
  const { manageExpenses } = useCapabilities()
  const mayEditExpenses = useViewAs() === null && manageExpenses

  return (line) => {
    if (line.invoiceId) {
      const document = documents.get(line.invoiceId)
      return document && recordOfInvoice(document)
    }
    const route = nativeTarget(line.href)
    if (route?.pathname === '/purchases') {
      const purchase = storedRow('purchases', route.params.id)
      return purchase && { ...recordOfPurchase(purchase), title: line.label, href: route }
    }
    if (route?.pathname !== '/voucher/[kind]/[id]') return undefined

    const look = LOOKS[party === 'supplier' || line.debit > 0 ? 'payout' : 'receipt']
    const { kind, id } = route.params
    const deletion = deletionOf(kind, id)
    const edit = kind === 'expense' && mayEditExpenses && storedRow('expenses', id) ? [editExpense(id)] : []
    return {
      title: line.label,
      href: route,
      ...preview({
        ...look,
        title: line.label,
        amount: { value: line.debit || line.credit, word: look.word, tone: look.tone },
        date: line.date,
      }),
      menu: [...edit, ...deletion],
      trailing: deletion,
    }
  }
}

function editExpense(id: RecordId): RowAction {
  return editAction(() => router.push({ pathname: '/expenses', params: { edit: id } }), 'تعديل المصروف')
}

/** A group of money has none: it is undone as a whole from its voucher. */
function useMoneyDeletion(): (kind: string, id: RecordId) => RowAction[] {
  const { deletePayments, manageExpenses } = useCapabilities()
  const isViewing = useViewAs() !== null
  const written = useMoneyText()

  return (kind, id) => {
    if (isViewing) return []
    if (kind === 'payment') {
      const payment = deletePayments ? storedRow('payments', id) : undefined
      if (!payment) return []
      const consequence = `سيعود ${written(Math.abs(payment.amount))} إلى المتبقي على هذا المستند.`
      return [deleteAction(() => confirmDelete('حذف هذه الدفعة؟', consequence, () => deletePayment(id)))]
    }
    const expense = kind === 'expense' && manageExpenses ? storedRow('expenses', id) : undefined
    // A run of a schedule would only be written again.
    if (!expense || expense.scheduleId) return []
    return [deleteAction(() => askToDeleteExpense(expense, () => deleteExpense(id)))]
  }
}
