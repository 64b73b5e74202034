/** Opening, changing, closing and deleting a staff custody: money of the business in one person's hand. */
import { assertMovementsLoaded } from '@/books/accounting/accountUse'
import { together } from '@/books/frame/together'
import { deleteWithTrail } from '@/books/frame/trail'
import { inTurn } from '@/books/frame/turns'
import { custodyFigures, custodyMethodId, custodyOf, type StaffCustody } from '@/core/projects/site/custody'
import { custodyCloseProblem, custodyProblem } from '@/core/projects/site/custodyChecks'
import { type Cleaners, editedFields } from '@/core/records/fieldCleaners'
import { cleanName, cleanText, newId, type RecordId } from '@/core/records/record'
import { isoDay, isoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { isPositive } from '@/core/values/numbers'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'
import { amountLimitProblem } from '@/core/values/typedLimits'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchMerge, batchPutKeeping } from '@/store/writes/batch'
import { requireUid } from '@/store/writes/paths'
import { markMoves } from './custodyMarks'
import { putCustodyMethod } from './custodyMethod'

/** What an edit names without a value is cleared; what it does not name stays. */
type CustodyDetails = Pick<StaffCustody, 'holderUid' | 'employeeId' | 'title' | 'limit' | 'note'>

export type CustodyInput = CustodyDetails & {
  /** Made by the form when it opens, so that a second press opens nothing more. */
  readonly id?: RecordId
  readonly holderName: string
}

const CLEANERS: Cleaners<CustodyDetails> = {
  holderUid: cleanText,
  employeeId: cleanText,
  title: cleanText,
  limit: (limit) => (isPositive(limit) ? limit : undefined),
  note: cleanText,
}

/** What a custody holds is worked out from these. In half of them, it would seem to hold more, or nothing. */
export function assertCustodyMovesLoaded(): void {
  assertMovementsLoaded(['staffCustodies', 'transfers', 'expenses'])
}

export function custodyById(id: RecordId): StaffCustody {
  const custody = storedRow('staffCustodies', id)
  if (!custody) throw new LedgerRefusal('هذه العهدة لم تعد موجودة.')
  return custody
}

/** Below zero where the holder has paid out of his own pocket. */
export function custodyBalanceNow(custody: Pick<StaffCustody, 'methodId'>): MoneyAmount {
  return custodyFigures(custody, getData()).balance
}

export function saveCustody(input: CustodyInput): Promise<RecordId> {
  return inTurn(async () => {
    requireUid()
    refuseIf(custodyProblem(input) ?? amountLimitProblem(input.limit ?? 0))
    assertCustodyMovesLoaded()
    const { id = newId(), holderUid } = input
    const stored = storedRow('staffCustodies', id)
    const held = stored ? null : custodyOf(getData().staffCustodies, holderUid)
    if (held && !held.closedAt) {
      throw new LedgerRefusal('لهذا الشخص عهدة مفتوحة. غذِّها بدل فتح عهدة ثانية.')
    }

    const custody: StaffCustody = {
      id,
      methodId: stored?.methodId ?? custodyMethodId(id),
      holderName: cleanName(input.holderName),
      ...editedFields(CLEANERS, input),
      openedAt: stored?.openedAt ?? isoDay(),
      createdAt: stored?.createdAt ?? isoTime(),
    }
    await together((writes) => {
      // Another phone may be closing it meanwhile.
      batchPutKeeping(writes, 'staffCustodies', custody, ['closedAt'])
      putCustodyMethod(writes, custody)
      if (stored) markMoves(writes, { ...stored, ...custody })
    })
    return id
  })
}

/** Only when neither side owes the other anything. */
export function closeCustody(id: RecordId): Promise<void> {
  return inTurn(async () => {
    requireUid()
    const custody = custodyById(id)
    assertCustodyMovesLoaded()
    refuseIf(custodyCloseProblem(custodyBalanceNow(custody)))
    if (custody.closedAt) return
    await together((writes) => batchMerge(writes, 'staffCustodies', id, { closedAt: isoDay() }))
  })
}

export function reopenCustody(id: RecordId): Promise<void> {
  return inTurn(async () => {
    requireUid()
    if (!custodyById(id).closedAt) return
    await together((writes) => batchMerge(writes, 'staffCustodies', id, { closedAt: undefined }))
  })
}

/** Its payment method stays in the settings, hidden. */
export function deleteCustody(id: RecordId): Promise<void> {
  return inTurn(async () => {
    requireUid()
    const custody = custodyById(id)
    assertCustodyMovesLoaded()
    if (custodyFigures(custody, getData()).lines.length > 0) {
      throw new LedgerRefusal('لهذه العهدة حركات، فلا تُحذف. أقفلها بعد أن يصير رصيدها صفرًا.')
    }
    await together((writes) => deleteWithTrail(writes, 'staffCustodies', custody))
  })
}
