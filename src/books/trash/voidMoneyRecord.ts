/** Undoing money that was recorded: its rows go to the trash as one group, and its vouchers' numbers stay taken. */

import { addDeletion } from '@/books/frame/deletion'
import { refuseIfBounced, refuseIfSettled } from '@/books/frame/moneyRecords'
import { assertPeriodOpen } from '@/books/frame/periodLock'
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { recordMoneyVoid } from '@/books/frame/voids'
import { daysOfGoods } from '@/core/accounting/boughtByAmount'
import { rowsWithSerial } from '@/core/parties/voucherNumbers'
import { type MoneyRecordRef, moneyRecordView } from '@/core/parties/vouchers'
import { NO_ROWS, type Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { newId } from '@/core/records/record'
import { gatheredDeletionProblem } from '@/core/trash/gathered'
import { KIND_COLLECTION } from '@/core/trash/targets'
import { newTrashGroup } from '@/core/trash/trashItem'
import { refuseIf } from '@/core/values/refusal'
import { getData, storedRow } from '@/store/state/snapshot'
import { requireUid } from '@/store/writes/paths'

type RowIds = { readonly [Name in 'payments' | 'entries' | 'expenses']?: readonly RecordId[] }

export function voidMoneyRecord(record: MoneyRecordRef): Promise<void> {
  return inTurn(async () => {
    requireUid()
    const view = moneyRecordView(getData(), record)
    const vouchers = view?.fields ?? NO_ROWS
    const { payments = NO_ROWS, entries = NO_ROWS, expenses = NO_ROWS } = rowsOf(record)
    const rows = [
      ...payments.map((id) => ({ kind: 'payment', id }) as const),
      ...entries.map((id) => ({ kind: 'entry', id }) as const),
      ...expenses.map((id) => ({ kind: 'expense', id }) as const),
    ]
    const days = rows.map(({ kind, id }) => storedRow(KIND_COLLECTION[kind], id)?.date)
    const goodsDays = rows.flatMap(({ id }) => daysOfGoods(id, getData().stockMoves))
    await assertPeriodOpen(...vouchers.map(({ date }) => date), ...days, ...goodsDays)
    refuseIfSettled([...payments, ...entries])
    refuseIfBounced([...payments, ...entries])
    const paid = payments.flatMap((id) => storedRow('payments', id) ?? NO_ROWS)
    refuseIf(gatheredDeletionProblem(getData(), paid))

    const alsoGone = rows.map(({ id }) => id)
    const trash = newTrashGroup(view?.party ? `إيصال · ${view.party}` : 'إيصال')
    await together((writes) => {
      // Of money that is gone in part there is no view, and each row that is left voids its own number.
      for (const { kind, id } of rows)
        addDeletion(writes, kind, id, { voidedByCaller: Boolean(view), trash, alsoGone })
      for (const { variant, serial, date, amount, partyName } of vouchers) {
        if (!serial) continue
        const bearers = rowsWithSerial(getData(), { kind: variant, number: serial })
        // Two phones of one owner may have given out one number twice, and the other receipt still stands.
        if (!bearers.every(({ id }) => alsoGone.includes(id))) continue
        // The paper says what was collected in all, also where a part of that was deleted before.
        const total = bearers[0]?.groupAmount ?? amount
        const voucher = { kind: variant, number: serial, date, total, party: partyName }
        recordMoneyVoid(writes, voucher, rows[0]?.id ?? newId())
      }
    })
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
