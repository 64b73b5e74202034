/** When a record of a demo was written, and by whom. */
import type { StoredRecord } from '@/core/records/record'
import { type IsoDay, type IsoTime, isoTime } from '@/core/values/days'
import { DEMO_ACTOR } from '@/store/demo/demoMode'
import { DEMO_ACCOUNTANT } from '@/store/demo/demoTeam'

export const OFFICE = { createdBy: DEMO_ACTOR.uid, createdByName: DEMO_ACTOR.name } as const

export const ACCOUNTS = { createdBy: DEMO_ACCOUNTANT.uid, createdByName: DEMO_ACCOUNTANT.name } as const

const twoDigits = (value: number) => String(value).padStart(2, '0')

/** The hour of the shop's own clock, written as if it were UTC. */
export function at(day: IsoDay, hour = 10, minute = 0): IsoTime {
  return `${day}T${twoDigits(hour)}:${twoDigits(minute)}:00.000Z`
}

type Row = StoredRecord & { readonly openedBy?: string; readonly openedByName?: string }

/** Each says who wrote it, the owner where its kit names nobody; and none is of a later hour of today. */
export function stamped<Each extends Row>(rows: readonly Each[], now: IsoTime = isoTime()): Each[] {
  return rows.map((row) => {
    const { openedBy, openedByName = OFFICE.createdByName, createdAt = '', updatedAt = '' } = row
    return {
      ...(openedBy ? { createdBy: openedBy, createdByName: openedByName } : OFFICE),
      ...row,
      ...(createdAt > now && { createdAt: now }),
      ...(updatedAt > now && { updatedAt: now }),
    }
  })
}
