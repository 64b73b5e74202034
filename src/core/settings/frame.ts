/**
 * A rectangle inside an area, moved by its sides and corners. Left and right are those of the paper or the photo,
 * whatever the reading direction. The unit is the caller's: percent of a photo, millimetres of a sheet.
 */
import { clamp, roundHalfUp, roundTo } from '@/core/values/numbers'

/** How far each side lies inside the area's own. */
export type Insets = {
  readonly top: number
  readonly right: number
  readonly bottom: number
  readonly left: number
}

export type Side = keyof Insets

export type Size = { readonly w: number; readonly h: number }

export type FrameLimits = Size & {
  /** The least width and height that the frame keeps. */
  readonly min: number
  /** Sides come to rest on multiples of it. */
  readonly step: number
}

/** In the order in which they are drawn. */
export const EDGE_GRIPS = ['top', 'bottom', 'right', 'left'] as const
export const CORNER_GRIPS = ['top-right', 'top-left', 'bottom-right', 'bottom-left'] as const

export type Grip = (typeof EDGE_GRIPS)[number] | (typeof CORNER_GRIPS)[number] | 'move'

/** The frame after a grip was moved, to the right and down. It stays inside the area. */
export function dragFrame(frame: Insets, grip: Grip, dx: number, dy: number, limits: FrameLimits): Insets {
  const { top, right, bottom, left } = frame
  const { w, h, min, step } = limits
  const snap = (value: number) => roundTo(roundHalfUp(value / step) * step, 4)
  if (grip === 'move') {
    const x = clamp(snap(dx), -left, Math.max(-left, right))
    const y = clamp(snap(dy), -top, Math.max(-top, bottom))
    return { top: top + y, right: right - x, bottom: bottom - y, left: left + x }
  }

  const inset = (value: number, opposite: number, length: number) =>
    clamp(snap(value), 0, Math.max(0, length - opposite - min))
  return {
    top: grip.startsWith('top') ? inset(top + dy, bottom, h) : top,
    right: grip.endsWith('right') ? inset(right - dx, left, w) : right,
    bottom: grip.startsWith('bottom') ? inset(bottom - dy, top, h) : bottom,
    left: grip.endsWith('left') ? inset(left + dx, right, w) : left,
  }
}

/** From the area's upper left corner. */
export function gripPoint({ top, right, bottom, left }: Insets, grip: Grip, { w, h }: Size) {
  const middle = { x: (left + w - right) / 2, y: (top + h - bottom) / 2 }
  return {
    x: grip.endsWith('left') ? left : grip.endsWith('right') ? w - right : middle.x,
    y: grip.startsWith('top') ? top : grip.startsWith('bottom') ? h - bottom : middle.y,
  }
}
