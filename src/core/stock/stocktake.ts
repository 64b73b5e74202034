/** A stocktake: where the shelf differs from the books, and what the difference is worth. */
import { roundStock } from '@/core/catalogue/product'
import type { Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { type MoneyAmount, roundShare } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { exactQty, type Quantity } from '@/core/values/units'
import { movesOfProduct, type StockMove } from './stockMove'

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

/**
 * What counts have put right in the books of one product. No goods moved by it: whoever asks what has come and gone
 * since a shelf was counted leaves it out.
 */
export function correctedByCounts(productId: RecordId, moves: Rows<StockMove>): Quantity {
  return sumOf(movesOfProduct(productId, moves), ({ reason, qty }) => (reason === 'count' ? qty : 0))
}

/** Whether both are shown as one figure: stock is told to the thousandth. */
export const isSameStock = (a: Quantity, b: Quantity) => roundStock(a) === roundStock(b)

export function countVariances(rows: readonly CountRow[]): CountVariance[] {
  return rows.flatMap(({ productId, name, expected, counted, unitCost }) => {
    if (counted === undefined || isSameStock(counted, expected)) return []
    const delta = exactQty(counted - expected)
    return { productId, name, expected, counted, delta, value: roundShare(delta * unitCost, 3) }
  })
}

export function countValue(variances: readonly Pick<CountVariance, 'value'>[]): MoneyAmount {
  return sumOf(variances, (variance) => variance.value)
}
