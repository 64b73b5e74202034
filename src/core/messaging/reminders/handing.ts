/** Which reminders are handed to the phone's system, and the note of those that it has been handed. */
import { compareText } from '@/core/values/arabicText'
import { addDays, dayParts, type IsoDay } from '@/core/values/days'
import { coversThrough, type LocalReminder, REMINDER_DAYS } from './reminder'

/** Reminder ids with their days. */
export type HandedMap = Map<string, IsoDay>

/** An iPhone keeps 64 waiting notices of an app and forgets the others. */
export const QUEUE_CAP = 60

/** In milliseconds, at the phone's own hour. */
export function firesAt({ date, hour }: Pick<LocalReminder, 'date' | 'hour'>): number {
  const { year, month, day } = dayParts(date)
  return new Date(year, month - 1, day, hour).getTime()
}

/** A reminder of today whose hour has passed is shown late, once; one of an earlier day never. */
export function queueAction(
  { id, date }: Pick<LocalReminder, 'id' | 'date'>,
  at: number,
  now: number,
  today: IsoDay,
  handed: Pick<HandedMap, 'has'>,
): 'queue' | 'skip' | 'fire' {
  if (at > now) return 'queue'
  return date !== today || handed.has(id) ? 'skip' : 'fire'
}

/** The next ones, and the day through which none is missing among them. */
export function fitQueue(
  queued: readonly LocalReminder[],
  today: IsoDay,
  { cap = QUEUE_CAP, days = REMINDER_DAYS }: { readonly cap?: number; readonly days?: number } = {},
): { readonly kept: readonly LocalReminder[]; readonly coversThrough: IsoDay } {
  const sorted = [...queued].sort((a, b) => compareText(a.date, b.date) || a.hour - b.hour)
  const most = Math.max(0, cap)
  const [leftOut] = sorted.slice(most)
  const lastDays = [coversThrough(today, days), ...(leftOut ? [addDays(leftOut.date, -1)] : [])]
  return { kept: sorted.slice(0, most), coversThrough: lastDays.sort(compareText)[0] ?? today }
}

/** Entries of past days fall away. */
export function readHanded(stored: string | undefined, today: IsoDay): HandedMap {
  const handed: HandedMap = new Map()
  for (const entry of stored?.split(',') ?? []) {
    const at = entry.indexOf('@')
    const [day, id] = [entry.slice(0, Math.max(0, at)), entry.slice(at + 1)]
    if (at >= 0 && id && day >= today) handed.set(id, day)
  }
  return handed
}

export function writeHanded(handed: ReadonlyMap<string, IsoDay>): string {
  return Array.from(handed, ([id, day]) => `${day}@${id}`).join(',')
}

export function forget(handed: HandedMap, ids: Iterable<string>): void {
  for (const id of ids) handed.delete(id)
}
