import { isPositive, roundHalfUp, withoutDust } from './numbers'

/** As a percent is stored: in hundredths, of which a half goes up. */
export const roundPercent = (pct: number): number => roundHalfUp(withoutDust(pct * 100)) / 100

/** A share of a whole, as a sentence writes it. A little is never rounded to nothing. */
export function percent(share: number): string {
  if (!isPositive(share)) return '0٪'
  const rounded = roundHalfUp(share * 100)
  return rounded < 1 ? 'أقل من 1٪' : `${rounded}٪`
}
