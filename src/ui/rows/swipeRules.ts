/**
 * What a sideways drag of a row means. `lead` is the row's offset towards the reading end: above 0 it uncovers
 * the leading actions, below 0 the trailing ones. These run on the UI thread.
 */
import type { RowAction } from './rowRecord'

/** The width of one uncovered action. */
export const ACTION_W = 78

/** The share of the row's width past which letting go runs the outermost action. */
export const FULL_AT = 0.56

export const SPRING = { damping: 24, stiffness: 260, mass: 0.9 }

/** How far ahead a release looks along its speed. */
const FLING_SECONDS = 0.08

export type SwipeSide = { readonly width: number; readonly allowsFull: boolean }

export type SwipeSides = { readonly leading: SwipeSide; readonly trailing: SwipeSide }

export function sideOf(actions: readonly RowAction[]): SwipeSide {
  return { width: actions.length * ACTION_W, allowsFull: actions.length > 0 && actions[0]?.full !== false }
}

/** Towards a side without actions the row only gives a little. */
export function followFinger(pulled: number, sides: SwipeSides, rowWidth: number) {
  'worklet'
  const side = pulled > 0 ? sides.leading : sides.trailing
  const lead = side.width > 0 ? pulled : pulled / 8
  return { lead, isArmed: side.allowsFull && Math.abs(lead) > rowWidth * FULL_AT }
}

/** Where a row that is let go comes to rest: open on one side, or closed at 0. */
export function restingLead(lead: number, speed: number, { leading, trailing }: SwipeSides): number {
  'worklet'
  const reach = lead + speed * FLING_SECONDS
  if (leading.width > 0 && reach > leading.width / 2) return leading.width
  if (trailing.width > 0 && reach < -trailing.width / 2) return -trailing.width
  return 0
}
