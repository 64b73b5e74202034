/** What the operations of attendance ask before they write. */
import type { RecordId } from '@/core/records/record'
import type { AttendanceFix } from '@/core/staff/punches'
import { normalizeLocalAt, type TripoliLocalTime } from '@/core/staff/tripoliClock'
import { LedgerRefusal } from '@/core/values/refusal'
import { getData, storedRow } from '@/store/state/snapshot'
import { requireUid } from '@/store/writes/paths'

const MAX_REMARK_LENGTH = 500

/**
 * Looks the employee up in the store's snapshot. Callers run it before they build a record.
 */
export function requireEmployee(id: RecordId): void {
  requireUid()
  if (!storedRow('employees', id)) throw new LedgerRefusal('هذا الموظف غير موجود.')
}

/**
 * Callers must store the returned time and not the typed one: ids and days are derived from it, so
 * one minute needs one spelling.
 */
export function fullTime(at: string): TripoliLocalTime {
  const time = normalizeLocalAt(at)
  if (!time) throw new LedgerRefusal('اكتب الوقت كاملًا: اليوم والساعة والدقيقة.')
  return time
}

export function cleanRemark(text?: string): string | undefined {
  // Trimming comes before the cut, so outer spaces take nothing from the 500. A blank text ends as
  // '' and becomes undefined.
  return text?.trim().slice(0, MAX_REMARK_LENGTH) || undefined
}

/** Two phones may both have taken out the same punch. */
export function voidsOf(punchIds: readonly RecordId[]): AttendanceFix[] {
  const fixes = getData().attendanceFixes ?? []
  return fixes.filter((fix) => fix.kind === 'voidPunch' && punchIds.includes(fix.punchId))
}
