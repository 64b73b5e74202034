/** Landed cost: a supplier's bill in the home currency, with its extra charges spread over its lines. */
import { currencyInfo, isHome } from '@/core/money/currencies'
import { type MoneyAmount, roundShare, roundUnitCost, writtenWith } from '@/core/values/money'
import { roundHalfUp, sumOf } from '@/core/values/numbers'
import type { Purchase, PurchaseExtra, PurchaseItem } from './purchase'

type BillLine = Pick<PurchaseItem, 'unitCost' | 'qty'>

type Bill = {
  readonly lines: readonly BillLine[]
  /** Home units for one unit of the bill's currency. */
  readonly rate: number
  readonly extras?: readonly Pick<PurchaseExtra, 'amount' | 'rate'>[]
}

export type LandedLine = {
  /** The one figure that stays in the bill's currency. */
  readonly value: MoneyAmount
  readonly extraShare: MoneyAmount
  readonly total: MoneyAmount
  readonly unitCost: MoneyAmount
}

export type LandedCostSplit = {
  readonly goods: MoneyAmount
  readonly extras: MoneyAmount
  readonly landed: MoneyAmount
  readonly lines: readonly LandedLine[]
}

export function lineValue({ unitCost, qty }: BillLine, decimals: number): MoneyAmount {
  return roundShare(unitCost * qty, decimals)
}

/** With how many decimals of the home currency a stored bill comes to its total. */
export function decimalsOn({ items: lines, total, ...bill }: Purchase, shown: number): number {
  const billDecimals = isHome(bill.currency) ? undefined : currencyInfo(bill.currency).decimals
  return writtenWith(
    shown,
    (decimals) => landedCost({ ...bill, lines }, decimals, billDecimals).landed === total,
  )
}

/** `decimals` are those of the home currency, `billDecimals` those of the bill's. */
export function landedCost(bill: Bill, decimals: number, billDecimals = decimals): LandedCostSplit {
  const billedFor = (line: BillLine) => lineValue(line, billDecimals)
  const billed = sumOf(bill.lines, billedFor)
  const goods = roundShare(billed * bill.rate, decimals)
  const charged = sumOf(bill.extras, ({ amount, rate }) => roundHalfUp(amount * rate))
  const extras = roundShare(charged, decimals)

  // Goods that came free still cost their carriage: it is then spread by quantity.
  const weights = bill.lines.map((line) => (billed > 0 ? billedFor(line) : Math.max(0, line.qty)))
  const goodsParts = spread(goods, weights)
  const extraShares = spread(extras, weights)

  const lines = bill.lines.map((line, at) => {
    const extraShare = extraShares[at] ?? 0
    const total = (goodsParts[at] ?? 0) + extraShare
    const unitCost = line.qty > 0 ? roundUnitCost(total / line.qty, line.qty) : 0
    return { value: billedFor(line), extraShare, total, unitCost }
  })
  return { goods, extras, landed: goods + extras, lines }
}

/**
 * The parts of an amount, which add up to it. They are in thousandths, whatever is shown: goods for a few cents would else cost
 * nothing. Each is what it adds to those before it, so that none is left with the roundings of them all.
 */
function spread(amount: MoneyAmount, weights: readonly number[]): MoneyAmount[] {
  const whole = sumOf(weights, (weight) => weight)
  let [reached, given] = [0, 0]
  return weights.map((weight, at) => {
    reached += weight
    const before = given
    if (at === weights.length - 1) given = amount
    else if (whole > 0) given = roundShare((amount * reached) / whole, 3)
    return given - before
  })
}
