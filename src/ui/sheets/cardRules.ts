/**
 * How the card of a bottom sheet answers a finger. An offset is points below the card's resting place, a
 * speed is points a second downwards. The rules also run on the UI thread.
 */
import { rubberBand } from '@/ui/motion/rubberBand'

export const DISMISS_SHARE = 0.45
export const FLICK = 1000
export const RUBBER_LIMIT = 90
const UPWARD_VETO = -250
const PROJECTION_SECONDS = 0.12

/** A list scrolled further than this is away from its top, and a card lower than this is pulled down. */
export const MOVED_MARK = 0.5

/** Downwards the card follows the finger. Upwards it resists, or leaves the move to the list under the finger. */
export function draggedOffset(pulledTo: number, isOnList: boolean): number {
  'worklet'
  if (pulledTo >= 0) return pulledTo
  return isOnList ? 0 : -rubberBand(-pulledTo, RUBBER_LIMIT)
}

export function leavesOnRelease(offset: number, speed: number, height: number): boolean {
  'worklet'
  if (offset <= 0 || speed <= UPWARD_VETO) return false
  return speed > FLICK || offset + PROJECTION_SECONDS * speed > DISMISS_SHARE * height
}

/** The exit aims past the line at which the card is gone, and so crosses it at speed. */
export function exitTarget(goneAt: number): number {
  'worklet'
  return goneAt + Math.max(48, 0.25 * goneAt)
}

export function scrimOpacity(offset: number, goneAt: number): number {
  'worklet'
  return Math.min(1, Math.max(0, 1 - offset / goneAt))
}

export type FingerPlace = { readonly y: number; readonly ms: number }

const SPEED_WINDOW_MS = 100

/** The speed of the last tenth of a second. A finger that rested before it let go has none. */
export function releaseSpeed(trail: readonly FingerPlace[], releasedAtMs: number): number {
  const recent = trail.filter(({ ms }) => releasedAtMs - ms <= SPEED_WINDOW_MS)
  const [first, last] = [recent[0], recent.at(-1)]
  if (!first || !last || first.ms === last.ms) return 0
  return ((last.y - first.y) / (last.ms - first.ms)) * 1000
}
