/**
 * Money: how amounts enter the books, are rounded, and are written out again.
 * No settings are read here; the caller passes the business's decimals (3 for the dinar).
 */
import {
  clamp,
  formatNumber,
  isFiniteNumber,
  roundHalfAway,
  roundHalfUp,
  roundTo,
  withoutDust,
} from './numbers'
import { parseQty } from './typedNumbers'

/**
 * A signed whole number of thousandths of the currency unit.
 * Only a unit price or unit cost may carry a fraction of one (goods sold by the pack, or counted in grams).
 */
export type MoneyAmount = number

/** Thousandths in one currency unit. */
export const SCALE = 1000

const UNIT_DECIMALS = 6

/** No bill prices its goods more finely: a cost of one or more with further decimals was averaged or divided. */
const TYPED_DECIMALS = 4

/** So many that half a thousandth for each shows in the worth of a shelf. */
const MANY = 25

/** Brings thousandths to the smallest amount the currency keeps; a tie goes away from zero. */
export function quantise(amount: number, decimals: number): MoneyAmount {
  if (decimals >= 3) return roundHalfAway(amount)
  const step = SCALE / 10 ** decimals
  return roundHalfAway(amount / step) * step
}

/** A stored document was rounded to the decimals of its day, and the business may show others by now. */
export function writtenWith(shown: number, comesOut: (decimals: number) => boolean): number {
  return [shown, 3, 2, 0].find(comesOut) ?? shown
}

/**
 * Turns a share, rate or percentage of an amount back into money:
 * first to a whole thousandth with a tie going up, then to the business's decimals.
 */
export function roundShare(share: number, decimals: number): MoneyAmount {
  return quantise(roundHalfUp(withoutDust(share)), decimals)
}

/**
 * What one of so many units costs, where that is averaged or shared out. A gram or a pill costs so little that its whole
 * thousandths would lose a part of the shelf, and so would those of a kilo where there are tons.
 */
export function roundUnitCost(cost: number, units = 1): MoneyAmount {
  if (Math.abs(cost) < SCALE) return roundTo(cost, 6)
  return units < MANY ? roundHalfUp(cost) : roundTo(cost, 3)
}

/** By how much so many may differ in worth from what was paid for them, once the cost of one is rounded. */
export const lostByRounding = (units: number): MoneyAmount => Math.max(1, Math.min(units, MANY) / 2)

/** By how much averages of one unit's cost may differ that were rounded on their way: of a small cost, as small a part. */
export function unitCostSlack(cost: MoneyAmount): MoneyAmount {
  return clamp(Math.abs(cost) / SCALE, 0.000001, 1)
}

/** Whether both are one cost, of which one may have been rounded on its way: for a pack of these goods, or in older books. */
export const isSameUnitCost = (one: MoneyAmount, other: MoneyAmount): boolean =>
  Math.abs(one - other) < unitCostSlack(other)

/** A percent of an amount, as money. The percent is kept from 0 to 100; what is no number counts as 0. */
export function percentOf(amount: MoneyAmount, pct: number | undefined, decimals: number): MoneyAmount {
  return isFiniteNumber(pct) ? roundShare((amount * clamp(pct, 0, 100)) / 100, decimals) : 0
}

export function lineTotal(unitPrice: MoneyAmount, qty: number, decimals = 3): MoneyAmount {
  return quantise(roundHalfAway(unitPrice * qty), decimals)
}

/** What one unit costs on a line that comes to so much: its own price, unless that was rounded on the way. */
export function priceWithin(
  worth: MoneyAmount,
  { unitPrice, qty }: { readonly unitPrice: MoneyAmount; readonly qty: number },
  decimals = 3,
): MoneyAmount {
  return lineTotal(unitPrice, qty, decimals) === worth ? unitPrice : worth / qty
}

/** Reads typed units as an amount; 0 for anything unreadable. */
export function parseMoney(input: string | number | null | undefined, decimals = 3): MoneyAmount {
  const thousandths = parseQty(input) * SCALE
  return Number.isFinite(thousandths) ? quantise(roundHalfAway(thousandths), decimals) : 0
}

/** With how many decimals one unit's cost or price is shown: of a gram or a pill the usual ones would lose a part. */
export const unitDecimals = (cost: MoneyAmount, decimals: number): number =>
  Math.abs(cost) < SCALE / 10 ? UNIT_DECIMALS : decimals

/** The same where a typed cost is shown whole: 800 at 1.125 come to 900, and would not at 1.13. */
export const typedDecimals = (cost: MoneyAmount, decimals: number): number =>
  roundTo(cost, UNIT_DECIMALS - 3) === roundTo(cost, TYPED_DECIMALS - 3)
    ? TYPED_DECIMALS
    : unitDecimals(cost, decimals)

/** Display text in units, grouped and without a symbol: 1234500 is "1,234.5". */
export function formatMoney(amount: MoneyAmount, maximumFractionDigits = 3): string {
  if (maximumFractionDigits > 3)
    return formatNumber(roundTo(amount, maximumFractionDigits - 3) / SCALE, maximumFractionDigits)
  // Rounded while still whole: as a fraction, 1.005 would lose its half.
  return formatNumber(quantise(amount, maximumFractionDigits) / SCALE)
}

export function formatMoneyWithSymbol(
  amount: MoneyAmount,
  maximumFractionDigits: number | undefined,
  symbol: string,
): string {
  return `${formatMoney(amount, maximumFractionDigits)} ${symbol}`
}

/** The text with which an amount field is filled: 1234500 is "1234.5". */
export function toDecimalString(amount: MoneyAmount, decimals = 3): string {
  return formatMoney(amount, decimals).replaceAll(',', '')
}

/**
 * Reads a field that may have been filled with one of these amounts. Until its text is changed it is that very
 * amount: a debt can be finer than the decimals write, and could else never be paid off.
 */
export function parseFilled(
  text: string,
  decimals: number,
  ...filled: (MoneyAmount | undefined)[]
): MoneyAmount {
  return writtenAs(text, filled, (amount) => toDecimalString(amount, decimals)) ?? parseMoney(text, decimals)
}

function writtenAs(
  text: string,
  filled: readonly (MoneyAmount | undefined)[],
  write: (amount: MoneyAmount) => string,
): MoneyAmount | undefined {
  return filled.find((amount) => amount !== undefined && write(amount) === text)
}

/** The text with which the field of one unit's cost is filled. It keeps all of a can's cost where a dozen was bought for 10. */
export const unitCostText = (cost: MoneyAmount, decimals: number): string =>
  toDecimalString(cost, Math.abs(cost) < SCALE ? UNIT_DECIMALS : typedDecimals(cost, decimals))

/**
 * Reads such a field, as finely as it was typed: only what a line comes to is rounded to the `decimals` of money. As long as its text
 * is that of one of the `filled` costs, it is that very cost.
 */
export function parseUnitCost(
  text: string,
  decimals: number,
  ...filled: (MoneyAmount | undefined)[]
): MoneyAmount {
  const known = writtenAs(text, filled, (cost) => unitCostText(cost, decimals))
  return known ?? roundTo(parseQty(text) * SCALE, UNIT_DECIMALS - 3)
}

const AS_WIDE_AS_A_DIGIT = '\u00A0'

/**
 * Writes the amounts of one column, so that they stand unit under unit in a face whose digits are equally wide:
 * each has as many decimals as any of them needs, and the short ones begin with blanks.
 */
export function moneyColumn(
  amounts: readonly MoneyAmount[],
  maximumFractionDigits = 3,
): (amount: MoneyAmount) => string {
  let [lowest, highest, fractionDigits] = [0, 0, 0]
  for (const amount of amounts) {
    const kept = quantise(amount, maximumFractionDigits)
    lowest = Math.min(lowest, kept)
    highest = Math.max(highest, kept)
    while (fractionDigits < 3 && kept % (SCALE / 10 ** fractionDigits) !== 0) fractionDigits += 1
  }
  const write = (amount: MoneyAmount) => {
    const [whole = '', fraction = ''] = formatMoney(amount, maximumFractionDigits).split('.')
    // One from beside the column may be finer.
    const padded = fraction.padEnd(fractionDigits, '0')
    return padded ? `${whole}.${padded}` : whole
  }
  const width = Math.max(write(lowest).length, write(highest).length)
  return (amount) => write(amount).padStart(width, AS_WIDE_AS_A_DIGIT)
}
