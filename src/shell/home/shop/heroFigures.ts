/** How the hero card presents its figures. */
import type { MoneyAmount } from '@/core/values/money'
import { roundHalfUp } from '@/core/values/numbers'

export type ProfitStat = { readonly label: string; readonly value: MoneyAmount }

type DayProfit = { readonly profit?: MoneyAmount; readonly profitIsEstimate: boolean }

const STUB_PERCENT = 6
const LEAST_PERCENT = 12

/** In whole percents of the strip. A day with any sale at all stands clearly above one without. */
export function barHeights(week: readonly MoneyAmount[]): number[] {
  const scale = Math.max(1, ...week)
  return week.map((sales) =>
    sales > 0 ? Math.max(LEAST_PERCENT, roundHalfUp((sales / scale) * 100)) : STUB_PERCENT,
  )
}

/** The card shows no sign, so the label tells a loss from a profit. */
export function profitStat({ profit, profitIsEstimate }: DayProfit): ProfitStat | undefined {
  if (profit === undefined) return undefined
  if (profit < 0) return { label: profitIsEstimate ? 'خسارة تقديرية' : 'خسارة اليوم', value: profit }
  return { label: profitIsEstimate ? 'ربح تقديري' : 'ربح اليوم', value: profit }
}
