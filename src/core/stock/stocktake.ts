/** A stocktake: where the shelf differs from the books, and what the difference is worth. */
import type { RecordId } from '@/core/records/record'
import { type MoneyAmount, roundShare } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'

export type CountRow = {
  readonly productId: RecordId
  readonly name: string
  readonly expected: number
  /** Absent while the product has not been counted. */
  readonly counted?: number
  readonly unitCost: MoneyAmount
}

export type CountVariance = Omit<Required<CountRow>, 'unitCost'> & {
  readonly delta: number
  /** Negative for a loss. */
  readonly value: MoneyAmount
}

export function countVariances(rows: readonly CountRow[], decimals: number): CountVariance[] {
  return rows.flatMap(({ productId, name, expected, counted, unitCost }) => {
    if (counted === undefined || counted === expected) return []
    const delta = counted - expected
    return { productId, name, expected, counted, delta, value: roundShare(delta * unitCost, decimals) }
  })
}

export function countValue(variances: readonly Pick<CountVariance, 'value'>[]): MoneyAmount {
  return sumOf(variances, (variance) => variance.value)
}
