/*
 * Runs `isMisled` over a table of second taps, each laid over the same first tap. A row names only
 * what differs; otherwise the tap hits "stop" on the very same spot, 120 ms after the answer.
 */
import { isMisled } from './misledTaps'

const FIRST = { x: 100, y: 700, control: 'import' }

it.each([
  { tap: 'on what took the place of the first control', lies: 'stop', misled: true },
  { tap: 'by a thumb that has moved a little', lies: 'stop', second: { x: 110, y: 712 }, misled: true },
  { tap: 'of a double click', lies: 'stop', second: { clicks: 2 }, misled: true },
  { tap: 'of a mouse that has moved on', lies: 'stop', second: { x: 110, clicks: 1 }, misled: false },
  { tap: 'on what has been in sight for a while', lies: 'stop', ms: 400, misled: false },
  { tap: 'elsewhere on the new page', lies: 'stop', second: { y: 640 }, misled: false },
  { tap: 'on the same control', lies: 'import', second: { control: 'import' }, misled: false },
  { tap: 'on that control, slid aside', lies: 'stop', second: { control: 'import' }, misled: false },
  { tap: 'on its neighbour', lies: 'import', second: { y: 720 }, misled: false },
])('a second tap $tap is misled: $misled', ({ lies, second, ms = 120, misled }) => {
  // The stub ignores coordinates, so `lies` stands for the first tap's place. There (110, 712) is
  // about 15.6 away, within the reach of 24.
  expect(isMisled({ ...FIRST, control: 'stop', ...second }, FIRST, ms, () => lies)).toBe(misled)
})
