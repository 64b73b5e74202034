/** The days on which machines work: one record for a machine and a day, whichever project carries it. */

import { wholeList } from '@/books/frame/arrival'
import { inTurn } from '@/books/frame/turns'
import {
  dayRateFor,
  type EquipmentDay,
  equipmentDayId,
  isBilled,
  type Machine,
  settledEquipmentDays,
} from '@/core/projects/machines/equipment'
import { hoursProblem, meterBefore } from '@/core/projects/machines/machineMeter'
import { cleanFlag } from '@/core/records/fieldCleaners'
import { cleanText, type RecordId } from '@/core/records/record'
import { isoTime } from '@/core/values/days'
import { isFiniteNumber } from '@/core/values/numbers'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'
import { amountLimitProblem } from '@/core/values/typedLimits'
import { getData, storedRow } from '@/store/state/snapshot'
import { requireUid } from '@/store/writes/paths'
import { putDocKeeping, removeDoc } from '@/store/writes/primitives'

type WorkedDay = Pick<
  EquipmentDay,
  'projectId' | 'date' | 'rate' | 'share' | 'hours' | 'meter' | 'hourlyRate' | 'note'
> & { readonly machine: Pick<Machine, 'id' | 'name' | 'owned'> }

/** Names the bill or the expense that settled the day. */
const MARKS = ['entryId', 'expenseId', 'billedOn'] as const

/** Marking a day again writes over it, and so moves it to another project. */
export function markEquipmentDay(worked: WorkedDay): Promise<RecordId> {
  return inTurn(async () => {
    requireUid()
    const { machine, projectId, date, rate } = worked
    const id = equipmentDayId(date, machine.id)
    const stored = storedRow('equipmentDays', id)
    if (stored && isSettled(stored)) throw new LedgerRefusal('سُجّل إيجار هذا اليوم، فلا يُعدَّل.')
    refuseIf(dayProblem(worked))

    const day: EquipmentDay = {
      id,
      equipmentId: machine.id,
      name: machine.name,
      owned: cleanFlag(machine.owned),
      projectId,
      date,
      rate,
      ...partOfDay(worked, stored),
      meter: worked.meter ?? stored?.meter,
      note: cleanText(worked.note),
      createdAt: stored?.createdAt ?? isoTime(),
      entryId: undefined,
      expenseId: undefined,
      billedOn: undefined,
    }
    // Another phone may be billing a day that stands here without a mark: it would be billed a second time.
    await putDocKeeping('equipmentDays', day, stored && hasMark(stored) ? [] : MARKS)
    return id
  })
}

/** The hours of a machine on one project, at the price that they have there. */
export async function logEquipmentHours({
  machine,
  ...worked
}: Pick<WorkedDay, 'projectId' | 'date' | 'meter' | 'note'> & {
  readonly machine: Machine
  readonly hours: number
}): Promise<RecordId> {
  return markEquipmentDay({ ...worked, machine, ...dayRateFor(machine, worked.projectId, worked.hours) })
}

export function unmarkEquipmentDay(id: RecordId): Promise<void> {
  return inTurn(async () => {
    requireUid()
    const stored = storedRow('equipmentDays', id)
    if (!stored) return
    if (isSettled(stored)) {
      throw new LedgerRefusal('سُجّل إيجار هذا اليوم. احذف الفاتورة أو الدفعة أولًا إن كانت خطأ.')
    }
    await removeDoc('equipmentDays', id)
  })
}

const hasMark = (day: EquipmentDay) => MARKS.some((mark) => day[mark])

/** Whether the bill or the expense that it names still stands. */
function isSettled(day: EquipmentDay): boolean {
  return settledEquipmentDays([day], wholeList('expenses'), wholeList('entries')).some(isBilled)
}

function dayProblem({ machine, date, rate, hours, meter }: WorkedDay): string | null {
  if (!isFiniteNumber(rate) || rate < 0) return 'اكتب سعر اليوم بالأرقام.'
  const counter = storedRow('equipment', machine.id) ?? machine
  const previous = meter === undefined ? undefined : meterBefore(counter, getData().equipmentDays, date)
  return hoursProblem({ hours, meter }, previous) ?? amountLimitProblem(rate, 'سعر اليوم')
}

/** Hours always make a whole day. Without new ones the old ones stay, and their price for as long as it is the same. */
function partOfDay(
  { rate, share, hours, hourlyRate }: WorkedDay,
  stored: EquipmentDay | undefined,
): Pick<EquipmentDay, 'share' | 'hours' | 'hourlyRate'> {
  if (hours !== undefined) return { hours, hourlyRate, share: undefined }
  return {
    hours: stored?.hours,
    hourlyRate: rate === stored?.rate ? stored.hourlyRate : undefined,
    share: share === 0.5 ? share : undefined,
  }
}
