/** Moving money from one of the business's own accounts to another. */

import { assertPeriodOpen } from '@/books/frame/periodLock'
import { together } from '@/books/frame/together'
import { deleteWithTrail } from '@/books/frame/trail'
import { inTurn } from '@/books/frame/turns'
import { voidIfLastOfSerial } from '@/books/frame/voids'
import type { MoneyTransfer } from '@/core/money/transfer'
import { newId, type RecordId, type StoredRecord, withoutAbsent } from '@/core/records/record'
import { type IsoDay, isoDay, isoTime } from '@/core/values/days'
import { refuseIf } from '@/core/values/refusal'
import { amountLimitProblem } from '@/core/values/typedLimits'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchPut } from '@/store/writes/batch'
import { requireUid } from '@/store/writes/paths'

/**
 * The id and the date may both be left out: a new id is then made, and the date is today.
 */
export type TransferInput = Omit<MoneyTransfer, keyof StoredRecord | 'date'> & {
  readonly id?: RecordId
  readonly date?: IsoDay
}

/** One that would move nothing is not written, and has no id. An edit keeps only what it passes again. */
export async function saveTransfer(input: TransferInput): Promise<RecordId | undefined> {
  // Leaves before taking a turn or asking for a user, so a zero amount or a transfer to the same
  // account costs nothing.
  if (!input.amount || input.from === input.to) return undefined
  return inTurn(async () => {
    requireUid()
    refuseIf(amountLimitProblem(input.amount))
    // The default applies to edits too: one that passes no date is dated today, not on its stored
    // day.
    const { id = newId(), date = isoDay() } = input
    const stored = storedRow('transfers', id)
    // Asks about the new day and the stored one, so a transfer can neither enter a closed period
    // nor leave it.
    await assertPeriodOpen(date, stored?.date)

    const transfer = withoutAbsent({ ...input, id, date, createdAt: stored?.createdAt ?? isoTime() })
    await together((writes) => batchPut(writes, 'transfers', transfer))
    return id
  })
}

export function deleteTransfer(id: RecordId): Promise<void> {
  return inTurn(async () => {
    requireUid()
    const transfer = storedRow('transfers', id)
    // A transfer that is already gone is no error, and then no void or trail entry is written.
    if (!transfer) return
    await assertPeriodOpen(transfer.date)
    // The deletion and the void go into the same writes, so the row does not disappear without its
    // voucher number being accounted for.
    await together((writes) => {
      deleteWithTrail(writes, 'transfers', transfer)
      voidIfLastOfSerial(writes, getData(), transfer)
    })
  })
}
