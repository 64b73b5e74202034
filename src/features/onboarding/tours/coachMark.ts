/** Where a coach mark's hole and card stand. Pure: all of it in window coordinates, in points. */
import type { TourStep } from './texts/tour'

export type Rect = { readonly x: number; readonly y: number; readonly w: number; readonly h: number }

/** `r` is the radius of its corners. */
export type Target = Rect & { readonly r: number }

export type CoachMarkStep = Pick<TourStep, 'title' | 'body'> & {
  readonly key: string
  readonly target: () => Promise<Target | undefined>
}

const ANCHOR_RADIUS = 18
/** An anchor that begins lower than this above the window's foot shows too little of itself. */
const LEAST_IN_VIEW = 120
const FOOT_ROOM = 24

/** The part of an anchor that the tour lights up. Nothing for one that is out of view. */
export function anchorTarget(box: Rect | undefined, windowHeight: number): Target | undefined {
  if (!box || box.y < 0 || box.y > windowHeight - LEAST_IN_VIEW) return undefined
  return { ...box, h: Math.min(box.h, windowHeight - box.y - FOOT_ROOM), r: ANCHOR_RADIUS }
}

const SPOT_MARGIN = 8

export function spotOf({ x, y, w, h, r }: Target): Target {
  const m = SPOT_MARGIN
  return { x: x - m, y: y - m, w: w + 2 * m, h: h + 2 * m, r: r + m }
}

/**
 * The spot as it is drawn on the page, which a wide window shows in its middle. Round what is as wide as the page, its
 * frame would be cut off at both sides.
 */
export function drawnSpot(spot: Target, windowWidth: number, pageWidth = windowWidth): Target {
  const left = spot.x - (windowWidth - pageWidth) / 2
  const x = Math.max(left, EDGE_ROOM)
  return { ...spot, x, w: Math.min(left + spot.w, pageWidth - EDGE_ROOM) - x }
}

const EDGE_ROOM = 4

const CARD_GAP = 14
const CARD_ROOM = 190

type Window = {
  readonly height: number
  /** How much larger than usual the phone writes. */
  readonly fontScale?: number
  /** What the card keeps clear of at the window's edges. */
  readonly topMargin: number
  readonly bottomMargin: number
}

/** The card's edge, measured from the window's own: the top one from its top, the bottom one from its foot. */
export type CardPlace = { readonly top: number } | { readonly bottom: number }

/** Below the spot or above it, wherever there is more room; over it only where the spot fills the window. */
export function cardPlace(spot: Rect | undefined, window: Window): CardPlace {
  const { height, fontScale = 1, topMargin, bottomMargin } = window
  if (!spot) return { top: height * 0.35 }
  const below = height - bottomMargin - (spot.y + spot.h + CARD_GAP)
  const above = spot.y - CARD_GAP - topMargin
  if (Math.max(below, above) < CARD_ROOM * fontScale) {
    return spot.y + spot.h / 2 < height / 2 ? { bottom: bottomMargin } : { top: topMargin }
  }
  return below >= above ? { top: spot.y + spot.h + CARD_GAP } : { bottom: height - (spot.y - CARD_GAP) }
}
