/** What was touched or reached last, so that a picker without a trigger of its own knows what opened it. */
import { now } from '@/platform/device/clock'
import type { Measurable } from './measure'

type Touch = {
  readonly node: Measurable
  readonly at: number
  /** The walk came to it, not a finger. */
  readonly reached: boolean
}

export const RECENT_TOUCH_MS = 2000

let lastTouch: Touch | undefined

export function noteTouch(node: Measurable, reached = false): void {
  lastTouch = { node, at: now(), reached }
}

export function recentTouch(): Touch | undefined {
  return lastTouch && now() - lastTouch.at < RECENT_TOUCH_MS ? lastTouch : undefined
}
