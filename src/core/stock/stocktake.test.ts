/*
 * Checks that only shelves that were counted and differ are kept, and that their differences are
 * valued at unit cost and summed.
 */
import { countValue, countVariances } from './stocktake'

it('values what was counted and differs, an empty shelf included', () => {
  // `undefined` was never counted, while 0 was.
  const rows = [undefined, 4, 0, 4.5].map((counted) => ({
    productId: 'rice',
    name: 'أرز',
    expected: 4,
    counted,
    unitCost: 1_250,
  }))
  const variances = countVariances(rows)
  expect(variances).toMatchObject([
    { counted: 0, delta: -4, value: -5_000 },
    { counted: 4.5, delta: 0.5, value: 625 },
  ])
  expect(countValue(variances)).toBe(-4_375)
})
