/**
 * How large a typed figure may be. A barcode read into the field of a price would spoil every sum that it enters,
 * so it is refused in words. Records that are stored already are read whatever they hold.
 */
import { type MoneyAmount, SCALE } from './money'
import { formatNumber } from './numbers'

const MOST_UNITS = 999_999_999
const MOST_PIECES = 9_999_999

const refusalOf = (what: string, most: number) =>
  `${what} أكبر من أن يُكتب. الحد الأقصى ${formatNumber(most)}.`

/** `what` names the figure in the sentence. */
export function amountLimitProblem(amount: MoneyAmount, what = 'المبلغ'): string | null {
  return Math.abs(amount) > MOST_UNITS * SCALE ? refusalOf(what, MOST_UNITS) : null
}

export function quantityLimitProblem(qty: number, what = 'العدد'): string | null {
  return Math.abs(qty) > MOST_PIECES ? refusalOf(what, MOST_PIECES) : null
}
