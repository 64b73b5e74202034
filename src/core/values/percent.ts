import { isPositive, roundHalfUp } from './numbers'

/** A share of a whole, as a sentence writes it. A little is never rounded to nothing. */
export function percent(share: number): string {
  if (!isPositive(share)) return '0٪'
  const rounded = roundHalfUp(share * 100)
  return rounded < 1 ? 'أقل من 1٪' : `${rounded}٪`
}
