import { counted, NOUNS } from '@/core/values/counted'

/** A number of days until or since a due day. Beyond ten the noun stays the same, also after a full hundred. */
export function daysInWords(days: number): string {
  return days > 10 ? `${days} يومًا` : counted(days, NOUNS.day)
}
