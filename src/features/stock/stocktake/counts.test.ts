import { aProduct, aStockMove } from '@/core/stock/testing/fixtures'
import { countedProducts, countLines, countRows, NO_COUNTS, withCount } from './counts'

const rice = aProduct({ id: 'rice', name: 'أرز', stock: 0.1 + 0.2 })

it.each([
  { text: '', counted: [] },
  { text: '.', counted: [] },
  { text: '0', counted: [0] },
  { text: '٢.٥', counted: [2.5] },
])('reads the count "$text" as $counted', ({ text, counted }) => {
  const counts = withCount(withCount(NO_COUNTS, rice, '7', []), rice, text, [])
  expect(countRows([rice], counts, []).map((row) => row.counted)).toEqual(counted)
  expect(countLines([rice], counts).map((line) => line.counted)).toEqual(counted)
  expect(countedProducts([rice], counts)).toBe(counted.length)
})

it('sets a count beside the stock of its moment, as a colleague has corrected that since', () => {
  const counts = withCount(withCount(NO_COUNTS, rice, '1', []), aProduct({ id: 'gone' }), '4', [])
  const soldSince = { ...rice, stock: -2 }
  expect(countRows([soldSince], counts, [])).toMatchObject([{ productId: 'rice', expected: 0.3, counted: 1 }])
  const correction = aStockMove({ productId: 'rice', reason: 'count', qty: 0.7 })
  expect(countRows([soldSince], counts, [correction])).toMatchObject([{ expected: 1 }])
  expect(countedProducts([soldSince], counts)).toBe(1)
})
