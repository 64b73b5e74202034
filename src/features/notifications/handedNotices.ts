/**
 * What this phone has already said, so that it says nothing twice: the reminders that it was handed, and the notices
 * that came from the web service.
 */
import { type HandedMap, readHanded, writeHanded } from '@/core/messaging/reminders/handing'
import { hasDayShape, type IsoDay, isoDay } from '@/core/values/days'
import { type ArrivingNotice, presentNotices } from '@/platform/device/notifications'
import { readKey, writeKey } from '@/store/base/deviceKeys'

const KEYS = { handed: 'notify.caughtUp', pushed: 'notify.pushed' } as const

type Notices = keyof typeof KEYS

export function noticesOf(notices: Notices, today: IsoDay = isoDay()): HandedMap {
  return readHanded(readKey(KEYS[notices]), today)
}

export function keepNotices(notices: Notices, map: HandedMap): void {
  writeKey(KEYS[notices], writeHanded(map))
}

export function alreadySaid(id: string, day: IsoDay): boolean {
  return noticesOf('handed').get(id) === day
}

export function notePushedNotice(id: string, day: IsoDay): void {
  if (!id || !hasDayShape(day)) return
  const pushed = noticesOf('pushed')
  if (pushed.get(id) === day) return
  keepNotices('pushed', pushed.set(id, day))
}

function isEcho({ data: { id, day }, isPush }: ArrivingNotice): boolean {
  return isPush && typeof id === 'string' && typeof day === 'string' && alreadySaid(id, day)
}

// There is one such rule for all notices, so it holds from the moment that this is loaded.
presentNotices((notice) => !isEcho(notice))
