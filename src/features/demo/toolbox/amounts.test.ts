/*
 * Holds the demo script's small tools to fixed examples: amounts, seeded numbers, month ends and
 * phone numbers.
 */
import { d, imei, monthEnd, rng } from './amounts'

test('writes dinars in thousandths', () => {
  // Half a thousandth rounds up to 1.
  expect([d(12.5), d(0.0005), d(-3)]).toEqual([12_500, 1, -3_000])
})

test('draws the same numbers again from the same seed', () => {
  const [first, second] = [rng(7), rng(7)]
  const drawn = Array.from({ length: 5 }, () => first())
  expect(Array.from({ length: 5 }, () => second())).toEqual(drawn)
  expect(new Set(drawn).size).toBe(5)
  expect(drawn.every((number) => number >= 0 && number < 1)).toBe(true)
})

// The cases cover a leap year, a 31st counted back into a shorter month, and the turn of the year.
test.each([
  [0, '2028-02-10', '2028-02-29'],
  [-1, '2027-03-31', '2027-02-28'],
  [1, '2026-12-31', '2027-01-31'],
])('ends the month %i months from %s', (months, today, end) => {
  expect(monthEnd(months, today)).toBe(end)
})

test('gives a phone number of its own that passes the check', () => {
  expect(imei('35693803564380')).toBe('356938035643809')
})
