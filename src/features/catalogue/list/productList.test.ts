/*
 * Runs a small catalogue through filterProducts on a fixed day, with filters alone and combined,
 * and compares the ids left in their order.
 */
import { aProduct } from '@/core/stock/testing/fixtures'
import { filterProducts, NO_FILTERS, type ProductFilters } from './productList'

/**
 * Chosen to sit on the edges: a stock equal to its warning level, a negative stock that is not
 * counted, and two expiries a day apart.
 */
const products = [
  aProduct({ id: 'low', stock: 2, lowStockAt: 2, categoryId: 'c' }),
  aProduct({ id: 'oversold', name: 'زيت', stock: -1, categoryId: 'c' }),
  aProduct({ id: 'uncounted', trackStock: false, stock: -1, barcode: '622' }),
  aProduct({ id: 'old', expiresAt: '2024-05-20' }),
  aProduct({ id: 'fresh', expiresAt: '2024-05-21' }),
]

it.each<{ filters: Partial<ProductFilters>; ids: string }>([
  { filters: {}, ids: 'low oversold uncounted old fresh' },
  { filters: { shelf: 'low' }, ids: 'low oversold' },
  { filters: { shelf: 'negative' }, ids: 'oversold' },
  { filters: { shelf: 'expiring' }, ids: 'old' },
  { filters: { shelf: 'low', categoryId: 'c', text: ' ارز' }, ids: 'low' },
  { filters: { text: '٦٢٢' }, ids: 'uncounted' },
])('lists $ids under $filters', ({ filters, ids }) => {
  // Ten days from 10 May reach 20 May, so that day is listed and the 21st is not.
  const listed = filterProducts(
    products,
    { ...NO_FILTERS, ...filters },
    { today: '2024-05-10', warnDays: 10 },
  )
  expect(listed.map(({ id }) => id).join(' ')).toBe(ids)
})
