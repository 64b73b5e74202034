import type { Shift } from '@/core/money/shift'
import type { DrawerVariance } from '@/core/till/drawer'
import { formatDay, isoDay } from '@/core/values/days'
import type { Tone } from '@/ui/theme/tones'

export const READING_TONE = {
  exact: 'paid',
  short: 'debt',
  over: 'warn',
} as const satisfies Record<DrawerVariance['reading'], Tone>

/**
 * The day by the clock on the wall: a café opens its drawer after midnight too. A rep's handover is of the day on which he
 * came, however long he had held the cash.
 */
export function shiftDay({ openedAt, closedAt, repCash }: Shift): string {
  return formatDay(isoDay(new Date((repCash && closedAt) || openedAt)))
}
