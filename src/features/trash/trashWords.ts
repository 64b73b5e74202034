/** What the trash tells: how long a deletion can still be taken back, and how a restore or a purge went. */
import type { TrashRunResult } from '@/books/trash/runs'
import { NO_ROWS } from '@/core/records/lists'
import { type BinGroup, purgeDate } from '@/core/trash/trashItem'
import { counted, countedSubject, NOUNS } from '@/core/values/counted'
import { daysBetween, type IsoDay, isoDay } from '@/core/values/days'

const URGENT_DAYS = 2

/** `offered` are those of the group's items that the user may restore. */
export function restoreLabel(offered: readonly unknown[], items: readonly unknown[]): string {
  if (items.length === 1) return 'استعادة'
  return offered.length === items.length
    ? 'استعادة الكل'
    : `استعادة ${counted(offered.length, NOUNS.document)}`
}

export function countdownOf(
  group: BinGroup,
  retentionDays: number,
  today: IsoDay,
): { readonly text: string; readonly isUrgent: boolean } {
  const purgeDay = isoDay(Date.parse(purgeDate(group.items[0] ?? group, retentionDays)))
  const daysLeft = daysBetween(today, purgeDay)
  return {
    text: daysLeft > 0 ? `يُحذف نهائيًا بعد ${counted(daysLeft, NOUNS.day)}` : 'يُحذف نهائيًا اليوم',
    isUrgent: daysLeft <= URGENT_DAYS,
  }
}

function refusalLines({ refused }: TrashRunResult): string[] {
  return refused.map(({ item, message }) => `${item.label}: ${message}`)
}

export function restoreLines(result: TrashRunResult): string[] {
  const { done, notes = NO_ROWS } = result
  const restored = done.length > 0 ? [`استُعيد ${countedSubject(done.length, NOUNS.document)}`] : []
  return [...restored, ...notes, ...refusalLines(result)]
}

/** Refusals are named only when nothing went. */
export function purgeLines(result: TrashRunResult): string[] {
  const { length } = result.done
  return length > 0 ? [`حُذف نهائيًا ${countedSubject(length, NOUNS.document)}`] : refusalLines(result)
}
