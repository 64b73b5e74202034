/*
 * Runs the pure card rules on tables of plain numbers, with no gesture or view: whether a released
 * card leaves, where a pulled card stands, and how fast a finger was.
 */
import { draggedOffset, leavesOnRelease, releaseSpeed } from './cardRules'

// The line lies at 0.45 * 400 = 180. From 150, a speed of 300 projects to 150 + 0.12 * 300 = 186
// and leaves; 200 projects to 174 and stays.
it.each([
  { card: 'at rest, however fast', offset: 0, speed: 5000, leaves: false },
  { card: 'flicked', offset: 10, speed: 1200, leaves: true },
  { card: 'far down but moving up', offset: 240, speed: -300, leaves: false },
  { card: 'heading past the line', offset: 150, speed: 300, leaves: true },
  { card: 'stopping short of the line', offset: 150, speed: 200, leaves: false },
])('a card of 400 released $card leaves: $leaves', ({ offset, speed, leaves }) => {
  expect(leavesOnRelease(offset, speed, 400)).toBe(leaves)
})

it.each([
  { pull: 'down', to: 120, isOnList: true, offset: 120 },
  { pull: 'up', to: -90, isOnList: false, offset: -31.9 },
  { pull: 'far up', to: -500, isOnList: false, offset: -67.8 },
  { pull: 'up over its list', to: -90, isOnList: true, offset: 0 },
])('a card pulled $pull stands at $offset', ({ to, isOnList, offset }) => {
  expect(draggedOffset(to, isOnList)).toBeCloseTo(offset, 1)
})

// Released at 560, the window keeps the places at 500 and 550: 100 points in 50 ms make 2000. At
// 800 it keeps none.
it.each([
  { finger: 'that ends in a flick', releasedAt: 560, speed: 2000 },
  { finger: 'that rests before it lets go', releasedAt: 800, speed: 0 },
])('a finger $finger has the speed $speed', ({ releasedAt, speed }) => {
  const trail = [
    { y: 0, ms: 0 },
    { y: 10, ms: 500 },
    { y: 110, ms: 550 },
  ]
  expect(releaseSpeed(trail, releasedAt)).toBe(speed)
})
