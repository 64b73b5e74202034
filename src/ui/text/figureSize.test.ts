/*
 * Pins how far a figure shrinks from size 15 to fit its room.
 */
import { figureSize } from './figureSize'

// At 12.5 the date's ten characters count 8 points each, too wide for 75.2; at 12 they take 72.
it.each([
  { figure: '12.355', room: 60, size: 15 },
  { figure: '1,234,567.891', room: 60, size: 9 },
  { figure: '1,234,567.891', room: 100, size: 12 },
  { figure: '27/12/2026', room: 75.2, size: 12 },
  { figure: '27/12/2026', room: 80, size: 13 },
  { figure: '', room: 0, size: 15 },
])('draws "$figure" in $room points at $size', ({ figure, room, size }) => {
  expect(figureSize(figure, 15, room)).toBe(size)
})
