/** Whose punch it is. A device knows its users by number only, and an employee's file tells which are his. */
import { groupBy, groupedBy, NO_ROWS, perList, type Rows } from '@/core/records/lists'
import { cleanText, type RecordId } from '@/core/records/record'
import type { HrFile } from '@/core/staff/hrFile'
import type { Punch } from '@/core/staff/punches'
import type { TripoliLocalTime } from '@/core/staff/tripoliClock'
import { compareText } from '@/core/values/arabicText'

type PinFile = Pick<HrFile, 'employeeId' | 'pins'>

const NOBODY = ''

/** A number that two employees claim is nobody's. */
function pinOwners(files: readonly PinFile[]): ReadonlyMap<string, RecordId> {
  const owners = new Map<string, RecordId>()
  for (const { employeeId, pins = [] } of files) {
    for (const pin of pins) {
      const owner = owners.get(pin)
      owners.set(pin, owner === undefined || owner === employeeId ? employeeId : NOBODY)
    }
  }
  return owners
}

/** Sorted anew only when a file changes. A new punch merely joins the others of its owner. */
const grouping = perList((files: readonly PinFile[]) => {
  const owners = pinOwners(files)
  return groupedBy(({ employeeId, pin }: Punch) => employeeId || owners.get(cleanText(pin) ?? '') || NOBODY)
})

export type PunchesByEmployee = {
  readonly byEmployee: Pick<ReadonlyMap<RecordId, readonly Punch[]>, 'get'>
  readonly unknown: readonly Punch[]
}

/** Read it at once: the groups are mended in place when the next punch comes. */
export function punchesByEmployee(punches: Rows<Punch>, files: Rows<PinFile>): PunchesByEmployee {
  const byEmployee = grouping(files)(punches)
  return { byEmployee, unknown: byEmployee.get(NOBODY) ?? NO_ROWS }
}

/** Of times written alike; empty when there are none. */
export function latestOf(times: readonly string[]): string {
  let latest = ''
  for (const time of times) if (time > latest) latest = time
  return latest
}

export type UnknownPin = { readonly pin: string; readonly count: number; readonly lastAt: TripoliLocalTime }

/** The numbers of punches that are nobody's, the latest used first. */
export const unknownPinsAmong = perList((unknown: readonly Punch[]): readonly UnknownPin[] => {
  const byPin = groupBy(unknown, ({ pin }) => cleanText(pin))
  return [...byPin]
    .map(([pin, punches]) => ({
      pin,
      count: punches.length,
      lastAt: latestOf(punches.map(({ at }) => at)),
    }))
    .sort((a, b) => compareText(b.lastAt, a.lastAt))
})
