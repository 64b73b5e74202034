/*
 * Tries out how a bill being entered is matched with stored ones. One set of purchases and one
 * probe serve the table of cases, each laying its own fields over the probe. The other tests cover
 * the cleaned form of bill numbers, and account entries matched by amount and day.
 */
import { aPartyEntry } from '@/core/sales/testing/fixtures'
import { aPurchase } from '@/core/stock/testing/fixtures'
import { addDays } from '@/core/values/days'
import { billsByAmount, cleanBillRef, purchaseDuplicates } from './duplicates'

/**
 * `a`, `c` and `d` carry one number once it is cleaned. `c` has no supplier, so that number alone
 * can find it.
 */
const stored = [
  aPurchase({ id: 'a', supplierRef: '# ١٢ ب' }),
  aPurchase({ id: 'b' }),
  aPurchase({ id: 'c', supplierId: undefined, supplierRef: '12ب', date: '2020-01-01' }),
  aPurchase({ id: 'd', supplierId: 'other', supplierRef: '12ب' }),
  aPurchase({ id: 'e', goodsTotal: 0, total: 0 }),
]
const [{ date, supplierId }] = stored as [(typeof stored)[0]]
/**
 * The goods must equal the `goodsTotal` that the fixture gives, or `a` and `b` would not be found
 * as alike.
 */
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
  // A case that names `supplierId` as undefined takes the probe's supplier away; leaving it out
  // keeps it.
  const duplicates = purchaseDuplicates({ ...probe, ...fields }, stored)
  expect(duplicates.map(({ id }) => id).join('')).toBe(found)
  expect(purchaseDuplicates({ ...probe, ...fields }, undefined)).toEqual([])
})

// Dashes count between figures alone: without them `INV-1-12` and `INV-11-2` would both end in
// 1112.
it.each([
  { a: 'INV 77', b: 'inv-77', isSame: true },
  { a: '# INV – ٧٧', b: 'INV77', isSame: true },
  { a: '77-ب', b: '٧٧ ب', isSame: true },
  { a: '2024–15', b: '٢٠٢٤ - ١٥', isSame: true },
  { a: 'INV-7', b: 'INV-77', isSame: false },
  { a: 'INV-1-12', b: 'INV-11-2', isSame: false },
  { a: '1-12', b: '112', isSame: false },
])('takes the numbers $a and $b for one: $isSame', ({ a, b, isSame }) =>
  expect(cleanBillRef(a) === cleanBillRef(b)).toBe(isSame),
)

it('takes a lone dash for no number', () => expect(cleanBillRef(' - ')).toBe(''))

it('finds what the supplier billed for the same goods by their amount alone, within three days either way', () => {
  const billed = { party: 'supplier', partyId: 'supplier', kind: 'bill', amount: 10_000, date } as const
  // After the first two, each entry breaks one condition alone, so a lost filter shows by its id.
  const entries = [
    aPartyEntry({ ...billed, id: 'before', date: addDays(date, -3) }),
    aPartyEntry({ ...billed, id: 'after', date: addDays(date, 3) }),
    aPartyEntry({ ...billed, id: 'next week', date: addDays(date, 4) }),
    aPartyEntry({ ...billed, id: 'another sum', amount: 10_001 }),
    aPartyEntry({ ...billed, id: 'a correction', kind: 'adjustment' }),
    aPartyEntry({ ...billed, id: 'a customer under the same id', party: 'customer' }),
    aPartyEntry({ ...billed, id: 'of another', partyId: 'other' }),
  ]
  expect(billsByAmount(probe, entries).map(({ id }) => id)).toEqual(['before', 'after'])
})
