/*
 * Checks scaleToFit in a roomy, a narrow and a low room.
 */
import { scaleToFit } from './stage'

// The last gives 170 / 272 = 0.625, below the least scale.
it.each([
  { room: 'larger than the stage', width: 500, height: 400, scale: 1 },
  { room: 'too narrow for its full size', width: 300, height: 272, scale: 300 / 358 },
  { room: 'too low to read it in', width: 358, height: 170, scale: null },
])('fits the reel into a room $room', ({ width, height, scale }) => {
  expect(scaleToFit({ width, height })).toBe(scale)
})
