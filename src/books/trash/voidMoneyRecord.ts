/** Undoing money that was recorded: its rows go to the trash as one group, and its vouchers' numbers stay taken. */
import { deleteExpense } from '@/books/expenses/deleteExpense'
import { refuseIfSettled } from '@/books/frame/moneyRecords'
import { assertPeriodOpen } from '@/books/frame/periodLock'
import { newLine } from '@/books/frame/turns'
import { recordMoneyVoid } from '@/books/frame/voids'
import { deleteEntry } from '@/books/parties/deleteEntry'
import { deletePayment } from '@/books/sales/deletePayment'
import { type MoneyRecordRef, moneyRecordView } from '@/core/parties/vouchers'
import { NO_ROWS, type Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { newTrashGroup } from '@/core/trash/trashItem'
import { getData } from '@/store/state/snapshot'

type RowIds = { readonly [Name in 'payments' | 'entries' | 'expenses']?: readonly RecordId[] }

/** Its steps take turns of their own. */
const afterOtherVoids = newLine()

export function voidMoneyRecord(record: MoneyRecordRef): Promise<void> {
  return afterOtherVoids(async () => {
    const view = moneyRecordView(getData(), record)
    const vouchers = view?.fields ?? NO_ROWS
    const { payments = NO_ROWS, entries = NO_ROWS, expenses = NO_ROWS } = rowsOf(record)
    await assertPeriodOpen(...vouchers.map(({ date }) => date))
    refuseIfSettled([...payments, ...entries])

    const trash = newTrashGroup(view?.party ? `إيصال · ${view.party}` : 'إيصال')
    const together = { voidedByCaller: true, trash }
    for (const id of payments) await deletePayment(id, together)
    for (const id of entries) await deleteEntry(id, together)
    for (const id of expenses) await deleteExpense(id, together)

    // Last, so that a refused deletion leaves no number that is both in use and void.
    for (const { variant, serial, date, amount, partyName } of vouchers) {
      if (serial)
        await recordMoneyVoid({ kind: variant, number: serial, date, total: amount, party: partyName })
    }
  })
}

function rowsOf(record: MoneyRecordRef): RowIds {
  if (record.kind === 'expense') return { expenses: [record.expenseId] }
  if (record.kind === 'payment') return { payments: [record.paymentId] }
  if (record.kind === 'payments') return { payments: record.paymentIds }

  const { payments, entries } = getData()
  const inGroup = (rows: Rows<{ readonly id: RecordId; readonly groupId?: RecordId }>) =>
    rows?.filter(({ groupId }) => groupId === record.groupId).map(({ id }) => id)
  return { payments: inGroup(payments), entries: inGroup(entries) }
}
