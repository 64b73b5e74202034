/** Plain numbers: how they are rounded, added up and written. No result is a zero with a minus sign. */

/** Turns -0 into 0, which would otherwise be shown and stored with its sign. */
export function unsignedZero(value: number): number {
  return value === 0 ? 0 : value
}

/** The nearest whole number; a tie goes up (2.5 gives 3, -2.5 gives -2). */
export function roundHalfUp(value: number): number {
  return unsignedZero(Math.round(value))
}

/** The nearest whole number; a tie goes away from zero (2.5 gives 3, -2.5 gives -3). */
export function roundHalfAway(value: number): number {
  return unsignedZero(value < 0 ? -Math.round(-value) : Math.round(value))
}

/** Rounds to a count of decimal places; a tie goes up. */
export function roundTo(value: number, places: number): number {
  const factor = 10 ** places
  return roundHalfUp(value * factor) / factor
}

/** A part of a whole as it is on paper. Its binary fraction may lack a half by a trifle: 64.6 percent of 250 is 161.5. */
export const withoutDust = (share: number): number => roundTo(share, 6)

export function clamp(value: number, lowest: number, highest: number): number {
  return Math.min(Math.max(value, lowest), highest)
}

/** How many times as much the greater of the two is. */
export const timesApart = (one: number, other: number): number => Math.max(one / other, other / one)

/** No price changes by this much in a month. Such a figure is that of another unit, or has a digit too many. */
const FAR_OFF = 3

/** Whether a figure is so much more than another. Where that one isn't known, nothing tells. */
export const isFarMore = (figure: number, than: number): boolean => than > 0 && figure >= than * FAR_OFF

/** The same, whichever of the two is more. */
export const areFarApart = (one: number, other = 0): boolean => isFarMore(one, other) || isFarMore(other, one)

export function isFiniteNumber(value: unknown): value is number {
  return Number.isFinite(value)
}

/** A finite number above 0, as an amount, a price or a rate must be to count. */
export function isPositive(value: unknown): value is number {
  return isFiniteNumber(value) && value > 0
}

/** Both bounds are included. */
export function isWholeBetween(value: unknown, lowest: number, highest: number): value is number {
  return isFiniteNumber(value) && Number.isInteger(value) && value >= lowest && value <= highest
}

/** Adds up one figure of every row. An absent list is empty. */
export function sumOf<Row>(rows: Iterable<Row> | undefined, figureOf: (row: Row) => number): number {
  let sum = 0
  // By index, as the phone's engine takes a list that way in half the time.
  if (Array.isArray(rows)) for (let at = 0; at < rows.length; at += 1) sum += figureOf(rows[at])
  else for (const row of rows ?? []) sum += figureOf(row)
  return sum
}

const formats = new Map<number, Intl.NumberFormat>()

/** Latin digits, a comma between thousands, a point before the fraction and no trailing zeros. */
export function formatNumber(value: number, maximumFractionDigits = 3): string {
  let format = formats.get(maximumFractionDigits)
  if (!format) {
    // Never the user's own locale: Libya's swaps the point and the comma.
    format = new Intl.NumberFormat('en-US', { maximumFractionDigits })
    formats.set(maximumFractionDigits, format)
  }
  const text = format.format(value)
  return text === '-0' ? '0' : text
}
