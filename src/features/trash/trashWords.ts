/** What the trash tells: how long a deletion can still be taken back, and how a restore or a purge went. */
import type { TrashRunResult } from '@/books/trash/runs'
import { type BinGroup, purgeDate } from '@/core/trash/trashItem'
import { counted, NOUNS } from '@/core/values/counted'
import { daysBetween, type IsoDay } from '@/core/values/days'

const URGENT_DAYS = 2

export function countdownOf(
  group: BinGroup,
  retentionDays: number,
  today: IsoDay,
): { readonly text: string; readonly isUrgent: boolean } {
  const purgeDay = purgeDate(group.items[0] ?? group, retentionDays).slice(0, 10)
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
  const { length } = result.done
  return [...(length > 0 ? [`استُعيد ${counted(length, NOUNS.document)}`] : []), ...refusalLines(result)]
}

/** Refusals are named only when nothing went. */
export function purgeLines(result: TrashRunResult): string[] {
  const { length } = result.done
  return length > 0 ? [`حُذف نهائيًا ${counted(length, NOUNS.document)}`] : refusalLines(result)
}
