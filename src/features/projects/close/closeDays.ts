/** The days that a period is closed for. */
import type { CloseWindow } from '@/core/projects/close/periodClose'
import { resolvePeriod } from '@/core/reports/reportPeriods'
import { type IsoDay, startOfMonth } from '@/core/values/days'

export const CLOSE_PERIODS = [
  { value: 'today', label: 'اليوم' },
  { value: 'this_week', label: 'هذا الأسبوع' },
  { value: 'this_month', label: 'هذا الشهر' },
  { value: 'last_month', label: 'الشهر الماضي' },
  { value: 'custom', label: 'مخصص' },
] as const

/** `from` and `to` count for "custom" only. They may come from a link, and so be no days. */
export type ClosePeriod = {
  readonly kind: (typeof CLOSE_PERIODS)[number]['value']
  readonly from: IsoDay
  readonly to: IsoDay
}

export function closeDays(
  { kind, from, to }: ClosePeriod,
  today: IsoDay,
): CloseWindow & { readonly label: string } {
  const asked = kind === 'custom' ? { from, to } : { period: kind }
  const days = resolvePeriod(asked, today, 'this_month')
  if ('error' in days || !days.from) return { from: startOfMonth(today), to: today, label: 'هذا الشهر' }
  return { from: days.from, to: days.to, label: days.label }
}
