/** The days of a report, between the page's picker and what a report is asked for. */

import type { ReportKind } from '@/core/reports/reportKinds'
import { type AskedPeriod, DEFAULT_PERIOD, type ReportPreset } from '@/core/reports/reportPeriods'
import type { Period, PeriodKind } from '@/core/values/periods'

const PRESETS: Readonly<Record<Exclude<PeriodKind, 'custom'>, ReportPreset>> = {
  day: 'today',
  week: 'this_week',
  month: 'this_month',
  lastMonth: 'last_month',
  quarter: 'last_90_days',
  year: 'this_year',
  all: 'all',
  days7: 'last_7_days',
  days30: 'last_30_days',
}

const NAMED = Object.entries(PRESETS) as [Exclude<PeriodKind, 'custom'>, ReportPreset][]

export function usualDays(kind: ReportKind): Period {
  return { kind: NAMED.find(([, preset]) => preset === DEFAULT_PERIOD[kind])?.[0] ?? 'month' }
}

/** A period with a name is compared with the one before it as that name suggests. */
export function askedDays({ kind, from, to }: Period): AskedPeriod {
  return kind === 'custom' ? { from, to } : { period: PRESETS[kind] }
}
