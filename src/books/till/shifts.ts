/** A cashier's hold of the cash drawer: opened with a float, closed with a count, and opened by hand in between. */
import { knowsDocuments } from '@/books/frame/arrival'
import { afterwards } from '@/books/frame/followUps'
import { assertPeriodOpen } from '@/books/frame/periodLock'
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { countedOnce, handoverToday, idsOfDrawer } from '@/core/accounting/journal/cashMoved'
import type { Journal } from '@/core/accounting/journal/journalEntry'
import type { AuditApproval, AuditInput } from '@/core/activity/auditEvent'
import { shiftSnapshot } from '@/core/activity/snapshots'
import type { Books } from '@/core/books'
import { type Shift, shiftLabel } from '@/core/money/shift'
import { byId, NO_ROWS } from '@/core/records/lists'
import { newId, type RecordId, withoutAbsent } from '@/core/records/record'
import { isEqual } from '@/core/records/unchanged'
import { isApprover } from '@/core/team/membership'
import { shiftCount } from '@/core/till/drawer'
import { isoDay, isoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'
import { amountLimitProblem } from '@/core/values/typedLimits'
import { isRep } from '@/core/wholesale/repCash'
import { getData, storedRow } from '@/store/state/snapshot'
import { getActingRole } from '@/store/team/capabilities'
import { recordAudit } from '@/store/team/recordAudit'
import { keptJournal } from '@/store/views/kept/journal'
import { batchPut, batchPutKeeping } from '@/store/writes/batch'
import { incrementBy } from '@/store/writes/fieldValues'
import { currentActor, requireUid, userDoc } from '@/store/writes/paths'
import { mergeDoc } from '@/store/writes/primitives'

export type ShiftOpening = Pick<Shift, 'float' | 'note'> & {
  /** Made by the form when it opens, so that a second press opens nothing more. */
  readonly id?: RecordId
  readonly by: string
  readonly byName?: string
}

type DrawerOpening = { readonly shiftId?: RecordId; readonly approval?: AuditApproval }

/** A member holds one drawer: while a shift of his is open, that is the one he gets. */
export function openShift({ id = newId(), by, byName, float, note }: ShiftOpening): Promise<RecordId> {
  return inTurn(async () => {
    requireUid()
    const isHis = (shift: Shift) => shift.id === id || (shift.openedBy === by && !shift.closedAt)
    const opened = getData().shifts?.find(isHis)
    if (opened) return opened.id

    const openedAt = isoTime()
    const shift: Shift = {
      id,
      openedAt,
      openedBy: by,
      openedByName: byName,
      float,
      note,
      createdAt: openedAt,
    }
    return together((writes) => {
      batchPut(writes, 'shifts', withoutAbsent(shift))
      return id
    })
  })
}

const NOT_HIS_TO_CLOSE = 'إقفال درج غيرك للمالك أو المدير.'
const NO_LINE = 'لإقفال درج غيرك يلزم اتصال بالإنترنت: قد يكون أقفله بنفسه، أو باع منه ما لم يصل بعد.'

const anybody = (uids: readonly string[]) => (uids.length > 0 ? uids : undefined)

type Closing = Pick<Shift, 'note' | 'sharedWith'> & { readonly approval?: AuditApproval }

/** A shift is closed once: a second count changes nothing. */
export function closeShift(
  id: RecordId,
  counted: MoneyAmount,
  expected: MoneyAmount,
  { note, sharedWith: typed = NO_ROWS, approval }: Closing = {},
): Promise<void> {
  return inTurn(async () => {
    const closedBy = requireUid()
    const shift = storedRow('shifts', id)
    if (!shift || shift.closedAt) return
    const isHis = shift.openedBy === closedBy
    if (!isHis) {
      if (!isApprover(getActingRole().role)) throw new LedgerRefusal(NOT_HIS_TO_CLOSE)
      if (!knowsDocuments()) throw new LedgerRefusal(NO_LINE)
    }

    const variance = counted - expected
    const sharedWith = anybody(typed)
    // Without a line he doesn't know all that the others have moved.
    const isKnown = !sharedWith || knowsDocuments()
    const closed = withoutAbsent({
      ...shift,
      closedAt: isoTime(),
      closedBy,
      closedByName: currentActor()?.name,
      counted,
      expected,
      booked: isKnown
        ? expectedToday({ ...shift, sharedWith }, getData(), keptJournal(getData()))
        : undefined,
      variance,
      followsBooks: true,
      // A rep owes none of it any more, but maybe what comes in late.
      countedEntries:
        isHis || !isRep(shift.openedBy, getData()) ? undefined : idsOfDrawer(keptJournal(getData()), shift),
      sharedWith,
      note: note ?? shift.note,
    })
    const event: AuditInput = {
      action: 'shift.close',
      coll: 'shifts',
      docId: id,
      label: shiftLabel(shift),
      amount: variance,
      after: shiftSnapshot(closed),
      approval,
    }
    await together((writes) => {
      // Another till of his may be counting an opening of the drawer at this moment.
      batchPutKeeping(writes, 'shifts', closed, ['drawerOpens'])
      afterwards(writes, () => recordAudit(event))
    })
  })
}

type ShiftCash = Required<Pick<Shift, 'float' | 'counted'>> & Pick<Shift, 'sharedWith'>

const NOT_HIS_TO_CORRECT = 'تصحيح وردية مقفلة للمالك أو المدير.'

/** The books may have been corrected since the close. */
function expectedToday(shift: Shift, { shifts = NO_ROWS }: Books, journal: Journal): MoneyAmount {
  const handover = shift.repCash && byId(countedOnce(shifts)).get(shift.id)
  return handover ? handoverToday(handover, [journal]).due : shiftCount(journal, shifts, shift).expected
}

/** What was mistyped when the shift was opened or counted, or a rep handed over his cash. The difference follows. */
export function correctShift(id: RecordId, { float, counted, sharedWith: typed }: ShiftCash): Promise<void> {
  return inTurn(async () => {
    requireUid()
    if (!isApprover(getActingRole().role)) throw new LedgerRefusal(NOT_HIS_TO_CORRECT)
    refuseIf(amountLimitProblem(Math.max(float, counted)))
    const shift = storedRow('shifts', id)
    if (!shift?.closedAt) return
    await assertPeriodOpen(isoDay(Date.parse(shift.closedAt)))

    const journal = keptJournal(getData())
    const sharedWith = typed ? anybody(typed) : shift.sharedWith
    const expected = expectedToday({ ...shift, float, sharedWith }, getData(), journal)
    const corrected = {
      ...shift,
      ...{ sharedWith, float, counted, expected, booked: expected, variance: counted - expected },
    }
    const typedFields = ['float', 'counted', 'sharedWith'] as const
    const unchanged = typedFields.filter((field) => isEqual(corrected[field], shift[field]))
    if (unchanged.length === typedFields.length && shift.variance === corrected.variance) return
    const event: AuditInput = {
      action: 'edit',
      coll: 'shifts',
      docId: id,
      label: shiftLabel(shift),
      before: shiftSnapshot(shift),
      after: shiftSnapshot(corrected),
    }
    await together((writes) => {
      // Another phone may be correcting the others.
      batchPutKeeping(writes, 'shifts', corrected, ['drawerOpens', ...unchanged])
      afterwards(writes, () => recordAudit(event))
    })
  })
}

export async function recordDrawerOpen({ shiftId, approval }: DrawerOpening = {}): Promise<void> {
  requireUid()
  if (shiftId) await mergeDoc(userDoc('shifts', shiftId), { drawerOpens: incrementBy(1) })
  const docId = shiftId || 'drawer'
  recordAudit({ action: 'drawer', coll: 'shifts', docId, label: 'فتح درج النقود يدويًا', approval })
}
