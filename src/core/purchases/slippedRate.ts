import { groupedBy, type Rows } from '@/core/records/lists'
import { newestFirst } from '@/core/records/record'
import { areFarApart } from '@/core/values/numbers'
import type { Purchase } from './purchase'

const byCurrency = groupedBy(({ currency }: Purchase) => currency, newestFirst)

/**
 * The rate of the last other bill in the same currency, where this one's is so far from it that its point or a digit must have
 * slipped: each product on the bill would cost as many times too much.
 */
export function rateSlippedFrom(
  { id, currency, rate }: Pick<Purchase, 'currency' | 'rate'> & Partial<Pick<Purchase, 'id'>>,
  purchases: Rows<Purchase>,
): number | undefined {
  const last = byCurrency(purchases)
    .get(currency)
    ?.find((bill) => bill.id !== id)
  return last && areFarApart(rate, last.rate) ? last.rate : undefined
}
