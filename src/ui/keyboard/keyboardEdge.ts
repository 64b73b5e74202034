/** Where the on-screen keyboard stands, and how much of something it covers. Lengths are points. */

export type KeyboardEdge = {
  readonly visible: boolean
  /** Measured from the top of the screen; infinite while the keyboard is down. */
  readonly top: number
}

export const KEYBOARD_DOWN: KeyboardEdge = { visible: false, top: Number.POSITIVE_INFINITY }

type KeyboardFrame = { readonly height: number; readonly screenY: number }

/** Reads the frame that the platform reports. A hardware keyboard is reported too: flat, or below the screen. */
export function keyboardEdgeOf({ height, screenY }: KeyboardFrame, screenHeight: number): KeyboardEdge {
  if (height <= 0 || screenY >= screenHeight) return KEYBOARD_DOWN
  const isUsable = Number.isFinite(screenY) && screenY > 0
  return { visible: true, top: isUsable ? screenY : screenHeight - height }
}

/** How far the keyboard reaches above a bottom edge, in whole points. */
export function coveredAbove(bottom: number, keyboard: KeyboardEdge): number {
  return Math.max(0, Math.round(bottom - keyboard.top))
}
