/** When a record of a demo was written, and by whom. */
import type { IsoDay, IsoTime } from '@/core/values/days'
import { DEMO_ACTOR } from '@/store/demo/demoMode'
import { DEMO_ACCOUNTANT } from '@/store/demo/demoTeam'

export const OFFICE = { createdBy: DEMO_ACTOR.uid, createdByName: DEMO_ACTOR.name } as const

export const ACCOUNTS = { createdBy: DEMO_ACCOUNTANT.uid, createdByName: DEMO_ACCOUNTANT.name } as const

const twoDigits = (value: number) => String(value).padStart(2, '0')

/** The hour of the shop's own clock, written as if it were UTC. */
export function at(day: IsoDay, hour = 10, minute = 0): IsoTime {
  return `${day}T${twoDigits(hour)}:${twoDigits(minute)}:00.000Z`
}
