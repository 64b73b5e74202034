/** Punches that a manager enters by hand, where there is no device or it stood still. */
import { assertPeriodOpen } from '@/books/frame/periodLock'
import { together } from '@/books/frame/together'
import { deleteWithTrail } from '@/books/frame/trail'
import { inTurn } from '@/books/frame/turns'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import { type Punch, punchId } from '@/core/staff/punches'
import { isHm, rangeAts, type TripoliLocalTime, tripoliToUtc } from '@/core/staff/tripoliClock'
import { type IsoDay, isoTime } from '@/core/values/days'
import { LedgerRefusal } from '@/core/values/refusal'
import { storedRow } from '@/store/state/snapshot'
import { batchPut } from '@/store/writes/batch'
import { cleanRemark, fullTime, requireEmployee, voidsOf } from './checks'

type Remark = { readonly employeeId: RecordId; readonly note?: string }

/** Entering a punch that there is already changes nothing, unless a correction took it out: then it counts again. */
export async function addManualPunch({
  at,
  ...remark
}: Remark & { readonly at: TripoliLocalTime }): Promise<RecordId> {
  const [id = ''] = await addPunches([at], remark)
  return id
}

/** The arrival and the leaving of a whole day; a leaving that is not after the arrival is on the next morning. */
export async function addManualDay({
  day,
  from,
  to,
  ...remark
}: Remark & { readonly day: IsoDay; readonly from: string; readonly to: string }): Promise<RecordId[]> {
  if (!isHm(from) || !isHm(to)) {
    throw new LedgerRefusal('اكتب وقت الحضور والانصراف بالساعة والدقيقة، مثل 08:00.')
  }
  const times = rangeAts(day, from, to)
  if (!times) throw new LedgerRefusal('اختر اليوم ووقتي الحضور والانصراف.')
  return addPunches([times.in, times.out], remark)
}

function addPunches(ats: readonly string[], { employeeId, note }: Remark): Promise<RecordId[]> {
  return inTurn(async () => {
    requireEmployee(employeeId)
    const punches = ats.map((typed): Punch => {
      const at = fullTime(typed)
      const punch = {
        employeeId,
        at,
        atUtc: tripoliToUtc(at),
        source: 'manual',
        note: cleanRemark(note),
      } as const
      return withoutAbsent({ id: punchId(punch), ...punch, createdAt: isoTime() })
    })
    const ids = punches.map(({ id }) => id)
    const voids = voidsOf(ids)
    await assertPeriodOpen(...punches.map(({ at }) => at.slice(0, 10)), ...voids.map(({ day }) => day))

    await together((writes) => {
      for (const punch of punches) if (!storedRow('punches', punch.id)) batchPut(writes, 'punches', punch)
      for (const fix of voids) deleteWithTrail(writes, 'attendanceFixes', fix)
    })
    return ids
  })
}
