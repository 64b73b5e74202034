/** How far a surface follows a finger that has pulled it past its end: ever less, and never up to `limit`. */
export function rubberBand(overshoot: number, limit: number): number {
  'worklet'
  return overshoot <= 0 ? 0 : (1 - 1 / ((overshoot * 0.55) / limit + 1)) * limit
}
