/** What is left of a client's fund, as its panel, its statements and the home say it. */
import type { FundFigures } from '@/core/projects/fund/fundFigures'
import { formatMoney, type MoneyAmount } from '@/core/values/money'
import { clamp } from '@/core/values/numbers'

export const OVERSPENT = 'صرفت أكثر من العهدة بـ'

/** Without a sign: the words tell whose money it is. The tone names a colour of the palette. */
export function fundReading(left: MoneyAmount, { low = false, label = 'الباقي من العهدة' } = {}) {
  if (left < 0) return { label: OVERSPENT, amount: -left, tone: 'debt' } as const
  return { label, amount: left, tone: low ? 'warn' : undefined } as const
}

/** How much of what the client gave, and did not get back, is used: from 0 to 1. */
export function usedShare({
  received,
  returned,
  left,
}: Pick<FundFigures, 'received' | 'returned' | 'left'>): number {
  const given = received - returned
  if (given > 0) return clamp((given - left) / given, 0, 1)
  return left < 0 ? 1 : 0
}

/** In one line of a list, without the currency. */
export function fundWords({ batches, left }: FundFigures, decimals: number): string {
  if (batches.length === 0) return 'عهدة من العميل · لم تُستلم بعد'
  const { label, amount } = fundReading(left)
  return `${label} ${formatMoney(amount, decimals)}`
}
