/** A rep hands over the cash that he collected. It is kept as a shift that was closed at once. */

import { afterwards } from '@/books/frame/followUps'
import { getSettings } from '@/books/frame/settings'
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { idsToRemember } from '@/core/accounting/journal/cashMoved'
import type { Journal } from '@/core/accounting/journal/journalEntry'
import type { AuditInput } from '@/core/activity/auditEvent'
import { shiftSnapshot } from '@/core/activity/snapshots'
import { type Shift, shiftLabel } from '@/core/money/shift'
import { NO_ROWS } from '@/core/records/lists'
import { cleanText, newId, type RecordId, withoutAbsent } from '@/core/records/record'
import { compareText } from '@/core/values/arabicText'
import { type IsoTime, isoTime } from '@/core/values/days'
import { type MoneyAmount, quantise } from '@/core/values/money'
import { isFiniteNumber, roundHalfUp } from '@/core/values/numbers'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'
import { amountLimitProblem } from '@/core/values/typedLimits'
import type { WriteBatch } from '@/platform/database/types'
import { storedRow } from '@/store/state/snapshot'
import { recordAudit } from '@/store/team/recordAudit'
import { batchMerge, batchPut } from '@/store/writes/batch'
import { requireUid } from '@/store/writes/paths'

type RepHandoverInput = {
  /** `handoverId` of what is due, so that neither a second press nor another phone hands it over again. */
  readonly id?: RecordId
  readonly repUid: string
  readonly repName?: string
  /** What he should have, since when, and the journal entries that this comes from: as `repCashDue` gave them. */
  readonly expected: MoneyAmount
  readonly from: IsoTime
  readonly entries: Journal
  readonly counted: MoneyAmount
  readonly note?: string
  /** In whose drawer it goes, if not in that of whoever takes it. */
  readonly drawerOf?: string
  /** The till drawers whose cash he has left in the shop, and so does not owe any more: as `useCashLeftAtTill` gave them. */
  readonly leftAtTill?: readonly Shift[]
}

const NOT_COUNTED = 'اكتب المبلغ المستلم.'

export function handOverRepCash(input: RepHandoverInput): Promise<RecordId> {
  return inTurn(async () => {
    const uid = requireUid()
    const { id = newId(), repUid, from, entries, drawerOf = uid, leftAtTill = NO_ROWS } = input
    if (storedRow('shifts', id)) return id
    if (!isFiniteNumber(input.counted) || input.counted < 0) throw new LedgerRefusal(NOT_COUNTED)
    refuseIf(amountLimitProblem(input.counted))

    const { decimals } = await getSettings()
    const closedAt = isoTime()
    const counted = quantise(roundHalfUp(input.counted), decimals)
    const expected = roundHalfUp(input.expected)
    const variance = counted - expected
    const shift: Shift = withoutAbsent({
      id,
      openedAt: compareText(from, closedAt) < 0 ? from : closedAt,
      openedBy: repUid,
      openedByName: cleanText(input.repName),
      float: 0,
      closedAt,
      counted,
      expected,
      variance,
      followsBooks: true,
      repCash: true,
      drawerOf,
      countedEntries: idsToRemember(entries),
      note: cleanText(input.note),
      createdAt: closedAt,
    })
    await together((writes) => {
      batchPut(writes, 'shifts', shift)
      for (const drawer of leftAtTill) leaveInShop(writes, drawer)
      afterwards(writes, () =>
        recordAudit({
          action: 'shift.close',
          coll: 'shifts',
          docId: id,
          label: shiftLabel(shift),
          amount: variance,
          after: shiftSnapshot(shift),
        }),
      )
    })
    return id
  })
}

function leaveInShop(writes: WriteBatch, drawer: Shift): void {
  const { id, leftInShop, countedEntries } = drawer
  const event: AuditInput = {
    action: 'edit',
    coll: 'shifts',
    docId: id,
    label: shiftLabel(drawer),
    before: shiftSnapshot(storedRow('shifts', id)),
    after: shiftSnapshot(drawer),
  }
  batchMerge(writes, 'shifts', id, { leftInShop, countedEntries })
  afterwards(writes, () => recordAudit(event))
}
