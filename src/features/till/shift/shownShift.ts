import type { Shift } from '@/core/money/shift'
import type { DrawerVariance } from '@/core/till/drawer'
import { formatDay, isoDay } from '@/core/values/days'
import type { Tone } from '@/ui/theme/tones'

export const READING_TONE = {
  exact: 'paid',
  short: 'debt',
  over: 'warn',
} as const satisfies Record<DrawerVariance['reading'], Tone>

/** The day by the clock on the wall: a café opens its drawer after midnight too. */
export function openingDay({ openedAt }: Pick<Shift, 'openedAt'>): string {
  return formatDay(isoDay(new Date(openedAt)))
}
