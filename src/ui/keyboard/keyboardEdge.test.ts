/*
 * Turns reported frames into an edge on an 800-point screen, then into the height covered at its
 * bottom.
 */
import { coveredAbove, keyboardEdgeOf } from './keyboardEdge'

const SCREEN = 800

// Without a usable top, the height decides: 800 - 280 = 520, a lift of 280.
it.each([
  { keyboard: 'that is up', height: 300, screenY: 500, lift: 300 },
  { keyboard: 'without a usable top edge', height: 280, screenY: 0, lift: 280 },
  { keyboard: 'whose top edge is no number', height: 280, screenY: Number.NaN, lift: 280 },
  { keyboard: 'of no height', height: 0, screenY: 500, lift: 0 },
  { keyboard: 'below the screen', height: 300, screenY: SCREEN, lift: 0 },
])('a keyboard $keyboard lifts by $lift', ({ lift, ...frame }) => {
  const edge = keyboardEdgeOf(frame, SCREEN)
  expect([edge.visible, coveredAbove(SCREEN, edge)]).toEqual([lift > 0, lift])
})
