/** Recording that the takings of cards or of a delivery app have arrived, and taking that back. */

import { assertPeriodOpen } from '@/books/frame/periodLock'
import { together } from '@/books/frame/together'
import { deleteWithTrail } from '@/books/frame/trail'
import { inTurn } from '@/books/frame/turns'
import { bankFor } from '@/core/money/paymentMethods'
import type { CardSettlement } from '@/core/money/settlement'
import { newId, type RecordId, type StoredRecord, withoutAbsent } from '@/core/records/record'
import { type IsoTime, isoTime } from '@/core/values/days'
import { storedRow } from '@/store/state/snapshot'
import { batchPut } from '@/store/writes/batch'
import { requireUid } from '@/store/writes/paths'

export type CardSettlementInput = Omit<CardSettlement, keyof StoredRecord> & {
  readonly id?: RecordId
  readonly createdAt?: IsoTime
}

export function saveCardSettlement(input: CardSettlementInput): Promise<RecordId> {
  return inTurn(async () => {
    requireUid()
    const id = input.id ?? newId()
    const stored = storedRow('settlements', id)
    await assertPeriodOpen(input.date, stored?.date)

    const bankAccountId = bankFor(input.method, input.bankAccountId, 'in')
    const createdAt = stored?.createdAt ?? input.createdAt ?? isoTime()
    const settlement = withoutAbsent({ ...input, id, bankAccountId, createdAt })
    await together((writes) => batchPut(writes, 'settlements', settlement))
    return id
  })
}

/** Its payments are on the way again, and free to be changed. */
export function deleteCardSettlement(id: RecordId): Promise<void> {
  return inTurn(async () => {
    requireUid()
    const settlement = storedRow('settlements', id)
    if (!settlement) return
    await assertPeriodOpen(settlement.date)
    await together((writes) => deleteWithTrail(writes, 'settlements', settlement))
  })
}
