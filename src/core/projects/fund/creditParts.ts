/** What a client's credit is made of, for whoever pays it back: the money of each of his funds, and all the rest. */
import type { RecordId } from '@/core/records/record'
import type { MoneyAmount } from '@/core/values/money'
import { clamp, sumOf } from '@/core/values/numbers'
import { type FundFigures, heldFundMoney, spentFundMoney } from './fundFigures'

export type CreditPart = {
  /** Whose fund it is. Absent for the rest. */
  readonly projectId?: RecordId
  readonly amount: MoneyAmount
  /** Less what his projects still need. */
  readonly free: MoneyAmount
}

/**
 * `tied` is the credit that all his projects still need. A sale may have eaten into it: then a part comes to less than
 * its fund holds, and none has more to give than all of them together.
 */
export function creditParts(
  credit: MoneyAmount,
  tied: MoneyAmount,
  funds: ReadonlyMap<RecordId, Pick<FundFigures, 'received' | 'returned' | 'settled' | 'left'>>,
): readonly CreditPart[] {
  const free = Math.max(0, credit - tied)
  const ofFunds = Array.from(funds, ([projectId, fund]) => {
    const held = heldFundMoney(fund)
    return {
      projectId,
      amount: Math.min(held, credit),
      free: Math.min(held - spentFundMoney(fund), free),
    }
  }).filter(({ amount }) => amount > 0)

  const amount = credit - sumOf(funds.values(), heldFundMoney)
  const needed = tied - sumOf(funds.values(), spentFundMoney)
  return amount > 0 ? [{ amount, free: clamp(amount - needed, 0, free) }, ...ofFunds] : ofFunds
}
