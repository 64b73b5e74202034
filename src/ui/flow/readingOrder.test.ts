/*
 * Checks the geometry of the walk with boxes in window coordinates: the order of reading, the step
 * after a picker closes, and the scroll that shows a field. Expected orders are indices into the
 * boxes as given, not positions on the screen.
 */
import { afterChoice, type Box, readingOrder, revealShift } from './readingOrder'

/**
 * With one width for all, the right edges rank just as `x` does.
 */
const at = (x: number, y: number, h = 40): Box => ({ x, y, w: 150, h })

// Boxes 40 high need an overlap of 20: a start at 120 against 100 gives exactly that, 121 only 19.
it.each([
  {
    why: 'a row from the right, though that box is lower',
    boxes: [at(20, 100), at(200, 104), at(20, 160)],
    order: [1, 0, 2],
  },
  { why: 'an overlap of exactly half as one row', boxes: [at(20, 100), at(200, 120)], order: [1, 0] },
  { why: 'a little less as two rows', boxes: [at(20, 100), at(200, 121)], order: [0, 1] },
  {
    why: 'short boxes beside a tall one as its row',
    boxes: [at(20, 0, 100), at(200, 0), at(200, 50), at(200, 90)],
    order: [1, 2, 0, 3],
  },
  { why: 'equal right edges as they were given', boxes: [at(20, 110), at(20, 100)], order: [0, 1] },
])('reads $why', ({ boxes, order }) => {
  expect(readingOrder(boxes)).toEqual(order)
})

describe('afterChoice', () => {
  const candidates = [
    { box: at(20, 300), empty: true },
    { box: at(20, 0), empty: true },
    { box: at(20, 200), empty: false },
  ]

  it.each([
    { why: 'passes filled fields after a choice', anchorY: 100, reason: 'picked', next: 0 },
    { why: 'takes the very next field after a skip', anchorY: 100, reason: 'skipped', next: 2 },
    { why: 'never turns back to an empty field above', anchorY: 400, reason: 'picked', next: -1 },
  ] as const)('$why', ({ anchorY, reason, next }) => {
    expect(afterChoice(at(20, anchorY), candidates, reason)).toBe(next)
  })
})

it.each([
  { field: 'in view', y: 300, shift: 0 },
  { field: 'under the keyboard', y: 480, shift: 36 },
  { field: 'whose label is cut off', y: 120, shift: -16 },
])('scrolls a field $field by $shift', ({ y, shift }) => {
  // Between 100 and 500, a field at 480 needs 480 + 40 + 16 - 500 = 36.
  expect(revealShift(at(20, y), 100, 500)).toBe(shift)
})
