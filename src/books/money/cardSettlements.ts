/** Recording that the takings of cards or of a delivery app have arrived, and taking that back. */

import { assertPeriodOpen } from '@/books/frame/periodLock'
import { getSettings, saveSettings } from '@/books/frame/settings'
import { together } from '@/books/frame/together'
import { deleteWithTrail } from '@/books/frame/trail'
import { inTurn } from '@/books/frame/turns'
import { withRate } from '@/core/money/feeRates'
import { bankFor } from '@/core/money/paymentMethods'
import type { FeeRate } from '@/core/money/rails'
import { type CardSettlement, settledPaymentIds } from '@/core/money/settlement'
import { newId, type RecordId, type StoredRecord, withoutAbsent } from '@/core/records/record'
import { type IsoTime, isoDay, isoTime } from '@/core/values/days'
import { LedgerRefusal } from '@/core/values/refusal'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchPut } from '@/store/writes/batch'
import { requireUid } from '@/store/writes/paths'

/**
 * An id that is already stored makes the save an edit; without one a new id is made.
 */
export type CardSettlementInput = Omit<CardSettlement, keyof StoredRecord> & {
  readonly id?: RecordId
  readonly createdAt?: IsoTime
}

const ARRIVED_BEFORE = 'سُجّل استلام بعض هذه المبيعات من قبل. راجع ما بقي قيد التحصيل.'

export function saveCardSettlement(input: CardSettlementInput): Promise<RecordId> {
  // The comparison with the other settlements and the write belong to one turn, since a save
  // coming between them could claim the same payment.
  return inTurn(async () => {
    requireUid()
    const id = input.id ?? newId()
    const stored = storedRow('settlements', id)
    // Both dates have to be open, the new one and the stored one, or an edit could carry a
    // settlement out of a closed period.
    await assertPeriodOpen(input.date, stored?.date)
    // Its own row is left out, so an edit may name the same payments again. If `first` holds
    // `card`, saving `first` passes and saving `second` with `card` is refused.
    const others = getData().settlements?.filter((other) => other.id !== id)
    const arrived = settledPaymentIds(others)
    if (input.paymentIds?.some((paymentId) => arrived.has(paymentId))) throw new LedgerRefusal(ARRIVED_BEFORE)

    const bankAccountId = bankFor(input.method, input.bankAccountId, 'in')
    // The first creation time wins: the stored one, then one that is passed in, and the present
    // moment only when there is neither.
    const createdAt = stored?.createdAt ?? input.createdAt ?? isoTime()
    // The computed fields come after the spread, so the account from `bankFor` replaces the typed
    // one even when it is undefined.
    const settlement = withoutAbsent({ ...input, id, bankAccountId, createdAt })
    await together((writes) => batchPut(writes, 'settlements', settlement))
    return id
  })
}

/** What a bank or a delivery app keeps from now on. */
export function saveRailTerms(railId: string, { rate }: { readonly rate: FeeRate }): Promise<void> {
  return inTurn(async () => {
    const { railTerms } = await getSettings()
    // Only this rail is passed on. `withRate` gets its present terms, or undefined where it has
    // none, and today as the day of the change.
    await saveSettings({ railTerms: { [railId]: withRate(railTerms?.[railId], rate, isoDay()) } })
  })
}

/** Its payments are on the way again, and free to be changed. */
export function deleteCardSettlement(id: RecordId): Promise<void> {
  return inTurn(async () => {
    requireUid()
    const settlement = storedRow('settlements', id)
    // One that is already gone ends quietly, before the period is asked about.
    if (!settlement) return
    await assertPeriodOpen(settlement.date)
    await together((writes) => deleteWithTrail(writes, 'settlements', settlement))
  })
}
