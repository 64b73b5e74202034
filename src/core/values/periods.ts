/** The periods that reports cover, and the days in each. */
import { addDays, type IsoDay, isoDay, startOfMonth, startOfWeek } from './days'

export const PERIOD_LABEL = {
  day: 'اليوم',
  week: 'هذا الأسبوع',
  month: 'هذا الشهر',
  lastMonth: 'الشهر الماضي',
  quarter: 'آخر 3 أشهر',
  year: 'هذه السنة',
  all: 'الكل',
  custom: 'فترة مخصّصة',
  days7: 'آخر 7 أيام',
  days30: 'آخر 30 يومًا',
} as const

export type PeriodKind = keyof typeof PERIOD_LABEL

/** `from` and `to` count for the kind "custom" only. */
export type Period = { readonly kind: PeriodKind; readonly from?: IsoDay; readonly to?: IsoDay }

/** Both ends are inside the window; an absent end is open. */
export type DayWindow = { readonly from?: IsoDay; readonly to?: IsoDay }

export const PERIOD_ORDER: readonly PeriodKind[] = [
  'day',
  'week',
  'month',
  'quarter',
  'year',
  'all',
  'custom',
]

/** For a single report or an export, which is mostly made once its month is over. */
export const PERIODS_WITH_LAST_MONTH = PERIOD_ORDER.flatMap((kind): PeriodKind[] =>
  kind === 'month' ? [kind, 'lastMonth'] : [kind],
)

export const REPORT_PERIODS: readonly PeriodKind[] = ['days7', 'days30', 'quarter', 'month', 'year', 'custom']

/** The days of a period as it stands on `end`; null for a stored kind that this version does not know. */
export function windowOf(period: Period, end: IsoDay = isoDay()): (DayWindow & { to: IsoDay }) | null {
  switch (period.kind) {
    case 'day':
      return { from: end, to: end }
    case 'week':
      return { from: startOfWeek(end), to: end }
    case 'month':
      return { from: startOfMonth(end), to: end }
    case 'lastMonth': {
      const to = addDays(startOfMonth(end), -1)
      return { from: startOfMonth(to), to }
    }
    case 'days7':
      return { from: addDays(end, -6), to: end }
    case 'days30':
      return { from: addDays(end, -29), to: end }
    case 'quarter':
      return { from: addDays(end, -89), to: end }
    case 'year':
      return { from: `${end.slice(0, 4)}-01-01`, to: end }
    case 'all':
      return { to: end }
    case 'custom': {
      const [from, to] = [period.from || end, period.to || end]
      return from <= to ? { from, to } : { from: to, to: from }
    }
    default:
      return null
  }
}

export function periodLabel(period: Period, end: IsoDay = isoDay()): string | null {
  const window = windowOf(period, end)
  if (!window) return null
  if (period.kind !== 'custom') return PERIOD_LABEL[period.kind]
  return window.from === window.to ? window.to : `${window.from} إلى ${window.to}`
}

export function isInWindow(day: IsoDay, { from, to }: DayWindow = {}): boolean {
  return (!from || day >= from) && (!to || day <= to)
}
