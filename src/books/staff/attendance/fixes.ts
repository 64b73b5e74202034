/** A manager's corrections. They stand beside the punches, which stay as they were taken, and go as they came. */
import { assertPeriodOpen } from '@/books/frame/periodLock'
import { together } from '@/books/frame/together'
import { deleteWithTrail } from '@/books/frame/trail'
import { inTurn } from '@/books/frame/turns'
import { cleanText, newId, type RecordId, withoutAbsent } from '@/core/records/record'
import { MARK_LABEL } from '@/core/staff/attendance/words'
import type { AttendanceFix, Correction, DayMark } from '@/core/staff/punches'
import { hasDayShape, type IsoDay, isoTime } from '@/core/values/days'
import { isPositive, roundHalfUp } from '@/core/values/numbers'
import { LedgerRefusal } from '@/core/values/refusal'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchPut } from '@/store/writes/batch'
import { requireUid } from '@/store/writes/paths'
import { cleanRemark, fullTime, requireEmployee, voidsOf } from './checks'

/**
 * What addFix needs for each correction. Only voidPunch lets the caller omit the employee and the
 * day, and works them out itself.
 */
type Subject = { readonly employeeId: RecordId; readonly day: IsoDay; readonly reason: string }

export function addMissingPunch({ at, ...subject }: Subject & { readonly at: string }): Promise<RecordId> {
  // addFix takes no turn itself, so its callers do. A bad time throws inside the async callback
  // and so arrives as a rejection.
  return inTurn(async () => addFix(subject, { kind: 'addPunch', at: fullTime(at) }))
}

/** Whose punch it is tells the punch itself, else the caller, else the device's number on it. */
export function voidPunch({
  punchId,
  employeeId,
  day,
  reason,
}: Pick<Subject, 'reason'> & Partial<Subject> & { readonly punchId: RecordId }): Promise<RecordId> {
  return inTurn(async () => {
    const punch = storedRow('punches', punchId)
    if (!punch) throw new LedgerRefusal('هذه البصمة غير موجودة.')
    const { hrFiles = [] } = getData()
    const pin = cleanText(punch.pin)
    // Without a pin no file matches, since `pin &&` fails before the list is searched.
    const owner =
      punch.employeeId ?? employeeId ?? hrFiles.find(({ pins }) => pin && pins?.includes(pin))?.employeeId
    if (!owner) {
      throw new LedgerRefusal('لم يُعرف صاحب هذه البصمة بعد. اربط رقمه في الجهاز بموظف أولًا.')
    }
    // Stops a second void where the snapshot already holds one. Another phone's void may still
    // arrive later, which is why removeFix deletes them together.
    if (voidsOf([punchId]).length > 0) throw new LedgerRefusal('هذه البصمة مستبعدة من قبل.')
    // The time begins with its day: '2025-03-03T08:00:00' gives '2025-03-03'. A day named by the
    // caller goes first.
    const subject = { employeeId: owner, day: day ?? punch.at.slice(0, 10), reason }
    return addFix(subject, { kind: 'voidPunch', punchId })
  })
}

/** The latest mark of a day holds. */
export function markDay({ mark, ...subject }: Subject & { readonly mark: DayMark }): Promise<RecordId> {
  return inTurn(async () => {
    // hasOwn, unlike `in`, does not accept inherited names such as 'toString'.
    if (!Object.hasOwn(MARK_LABEL, mark)) throw new LedgerRefusal('اختر حالة اليوم.')
    // Adds a fix and leaves earlier marks of the day in place.
    return addFix(subject, { kind: 'markDay', mark })
  })
}

/** Without minutes, all the overtime of the day. */
export function approveOvertime({
  minutes,
  ...subject
}: Subject & { readonly minutes?: number }): Promise<RecordId> {
  return inTurn(async () => {
    // Only an absent number means all of it; 0 goes on to the check below and is refused.
    if (minutes === undefined) return addFix(subject, { kind: 'approveOvertime' })
    // Rounding comes before the check, so 0.4 becomes 0 and is refused instead of being stored as
    // an approval of nothing.
    const whole = roundHalfUp(minutes)
    if (!isPositive(whole)) throw new LedgerRefusal('اكتب عدد دقائق الإضافي الموافق عليها.')
    return addFix(subject, { kind: 'approveOvertime', minutes: whole })
  })
}

/**
 * The common end of the four operations above, run within the turn they took. Its checks come
 * before the batch, so a correction they refuse writes nothing.
 */
async function addFix({ employeeId, day, reason }: Subject, correction: Correction): Promise<RecordId> {
  requireEmployee(employeeId)
  const why = cleanRemark(reason)
  if (!why) throw new LedgerRefusal('اكتب سبب التصحيح، ليبقى في السجل.')
  if (!hasDayShape(day)) throw new LedgerRefusal('اختر اليوم.')
  await assertPeriodOpen(day)

  // The correction is spread last and brings `kind` with the fields that belong to it, such as
  // `at` or `punchId`.
  const fix: AttendanceFix = {
    id: newId(),
    employeeId,
    day,
    reason: why,
    createdAt: isoTime(),
    ...correction,
  }
  await together((writes) => batchPut(writes, 'attendanceFixes', withoutAbsent(fix)))
  return fix.id
}

/** A voided punch counts again, and one that was added is gone. */
export function removeFix(id: RecordId): Promise<void> {
  return inTurn(async () => {
    requireUid()
    const fix = storedRow('attendanceFixes', id)
    // A fix that is already gone counts as removed, so a repeated call ends quietly.
    if (!fix) return
    // If one of two voids of a punch stayed, the punch would still be left out, so its voids go
    // together.
    const fixes = fix.kind === 'voidPunch' ? voidsOf([fix.punchId]) : [fix]
    // Each void carries its own day, and these may differ. One closed day among them keeps them
    // all in place.
    await assertPeriodOpen(...fixes.map(({ day }) => day))
    await together((writes) => {
      for (const gone of fixes) deleteWithTrail(writes, 'attendanceFixes', gone)
    })
  })
}
