import { aPurchase } from '@/core/stock/testing/fixtures'
import { purchaseDuplicates } from './duplicates'

const stored = [
  aPurchase({ id: 'a', supplierRef: '# ١٢ ب' }),
  aPurchase({ id: 'b' }),
  aPurchase({ id: 'c', supplierId: undefined, supplierRef: '12ب', date: '2020-01-01' }),
  aPurchase({ id: 'd', supplierId: 'other', supplierRef: '12ب' }),
  aPurchase({ id: 'e', goodsTotal: 0, total: 0 }),
]
const [{ date, supplierId }] = stored as [(typeof stored)[0]]
const probe = { supplierId, date, goods: 10_000 }

it.each([
  { why: 'his number decides alone, and a missing one does not speak against it', ref: '12 ب', found: 'abc' },
  { why: 'another number is another bill', ref: '13', found: 'b' },
  { why: 'without a number: his, of that day, over the same amount', found: 'ab' },
  { why: 'a bill is not its own duplicate', id: 'b', found: 'a' },
  { why: 'two bills over nothing are not alike', goods: 0, found: '' },
  { why: 'without a supplier only the number tells', supplierId: undefined, ref: '12ب', found: 'acd' },
  { why: 'without either nothing does', supplierId: undefined, found: '' },
])('$why', ({ why: _why, found, ...fields }) => {
  const duplicates = purchaseDuplicates({ ...probe, ...fields }, stored)
  expect(duplicates.map(({ id }) => id).join('')).toBe(found)
  expect(purchaseDuplicates({ ...probe, ...fields }, undefined)).toEqual([])
})
