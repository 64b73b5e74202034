/*
 * Drags a frame on an A4 sheet, in millimetres, and places its grips. `moved` names the changed
 * sides alone and is laid over the starting frame, so a side that shifts unasked fails the case.
 */
import { dragFrame, type Grip, gripPoint, type Insets } from './frame'

const A4 = { w: 210, h: 297, min: 40, step: 0.5 }
const FRAME = { top: 10, right: 12, bottom: 20, left: 12 }

// The lowest top is 237: 297 less the bottom's 20 and the 40 that must remain. A move snaps the
// shift itself, 1.26 to 1.5.
it.each<{ drag: string; grip: Grip; by: [number, number]; moved: Partial<Insets> }>([
  { drag: 'down, to the next half millimetre', grip: 'top', by: [9, 1.26], moved: { top: 11.5 } },
  { drag: 'past the edge', grip: 'top', by: [0, -30], moved: { top: 0 } },
  { drag: 'until the frame is as low as it may be', grip: 'top', by: [0, 400], moved: { top: 237 } },
  { drag: 'of a corner', grip: 'bottom-left', by: [3, -5], moved: { bottom: 25, left: 15 } },
  { drag: 'of the right side', grip: 'right', by: [-2, 7], moved: { right: 14 } },
  { drag: 'of the whole frame', grip: 'move', by: [0, 1.26], moved: { top: 11.5, bottom: 18.5 } },
  { drag: 'of the whole frame out of the page', grip: 'move', by: [50, 0], moved: { right: 0, left: 24 } },
])('follows a drag $drag', ({ grip, by: [dx, dy], moved }) => {
  expect(dragFrame(FRAME, grip, dx, dy, A4)).toEqual({ ...FRAME, ...moved })
})

it('has its grips on the sides and corners', () => {
  const grips = ['top', 'bottom-right', 'left', 'move'] as const
  expect(grips.map((grip) => gripPoint(FRAME, grip, A4))).toEqual([
    { x: 105, y: 10 },
    { x: 198, y: 277 },
    { x: 12, y: 143.5 },
    { x: 105, y: 143.5 },
  ])
})
