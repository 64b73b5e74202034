/** The reel's measures in points, and its timing in milliseconds. */
export const REEL_WIDTH = 358
export const REEL_HEIGHT = 272

/** Any smaller and its words could not be read. */
const LEAST_SCALE = 0.66

/** When each slot begins to roll, counted from the start of a change. */
export const MOMENTS = {
  head: 0,
  customer: 80,
  lines: [140, 185, 230],
  total: 290,
  words: 330,
  chip: 380,
} as const

/** Counted from a slot's moment. */
export const ROLL = { leftBy: 170, entersAt: 210, settledBy: 510 } as const

export const CHANGE_MS = MOMENTS.chip + ROLL.settledBy
export const ENTRANCE_MS = 700

const POINTS_OF_A_CURVE = 12

export const easeIn = (part: number) => part ** 3
export const easeOut = (part: number) => 1 - (1 - part) ** 3

/** The scale at which the stage fits into a room, or null where it does not. */
export function scaleToFit({ width, height }: { width: number; height: number }): number | null {
  const scale = Math.min(1, width / REEL_WIDTH, height / REEL_HEIGHT)
  return scale < LEAST_SCALE ? null : scale
}

export type Segment = {
  readonly during: readonly [start: number, end: number]
  readonly values: readonly [from: number, to: number]
  readonly ease: (part: number) => number
}

/** An eased segment of an animation as a table over its linear progress: the native driver knows no curves. */
export function curveOf({ during: [start, end], values: [from, to], ease }: Segment, lengthMs: number) {
  const parts = Array.from({ length: POINTS_OF_A_CURVE + 1 }, (_, point) => point / POINTS_OF_A_CURVE)
  return {
    inputRange: parts.map((part) => (start + part * (end - start)) / lengthMs),
    outputRange: parts.map((part) => from + ease(part) * (to - from)),
    extrapolate: 'clamp' as const,
  }
}
