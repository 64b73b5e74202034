/*
 * Checks how a style's size grid turns into one purchase, and which message stops a grid that
 * can't. The cases spread their own changes over one shared run, so a new number there shifts the
 * expected totals of several tests.
 */
import { aStyle } from '@/core/catalogue/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { type SizeRunInput, sizeRunProblem, sizeRunPurchase } from './sizeRun'

const sizes = ['S', 'M', 'L']

/**
 * The sizes, variants and cells differ in order on purpose: the lines must come out as S, then L,
 * in the order of `sizes`. M drops out at 0, and the belt because it is no variant of the style.
 */
const run: SizeRunInput = {
  style: aStyle({ sizes, variants: ['L', 'S', 'M'].map((size) => ({ productId: size, size })) }),
  catalog: sizes.map((size) => aProduct({ id: size, name: `قميص، مقاس ${size}` })),
  cells: [
    { productId: 'L', qty: 2 },
    { productId: 'S', qty: 1, unitCost: 9_000 },
    { productId: 'M', qty: 0 },
    { productId: 'belt', qty: 5 },
  ],
  unitCost: 10_000,
  date: '2024-05-07',
  decimals: 3,
}

// S keeps its own 9,000 and L takes the common 10,000: 9,000 + 2 × 10,000 = 29,000. Without a
// supplier all of it counts as paid, though 1 was given.
it('becomes one bill with a line for each size that came, paid where nobody is owed', () => {
  const purchase = sizeRunPurchase({ ...run, method: 'card', bankAccountId: 'bank', paid: 1 })
  expect(purchase).toEqual({
    date: '2024-05-07',
    currency: 'LYD',
    rate: 1,
    items: [
      { productId: 'S', name: 'قميص، مقاس S', qty: 1, unitCost: 9_000, landedUnitCost: 9_000 },
      { productId: 'L', name: 'قميص، مقاس L', qty: 2, unitCost: 10_000, landedUnitCost: 10_000 },
    ],
    goodsTotal: 29_000,
    extrasTotal: 0,
    total: 29_000,
    owedForeign: 29_000,
    paid: 29_000,
    method: 'card',
    bankAccountId: 'bank',
  })
})

it.each([8.333, 1_062.5])('keeps what is finer than a thousandth of a piece that cost %p', (unitCost) => {
  const [bead] = sizeRunPurchase({ ...run, cells: [{ productId: 'S', qty: 3 }], unitCost }).items
  expect(bead).toMatchObject({ unitCost })
})

// What is paid stops at the total, so 90,000 becomes 29,000.
it.each([
  { given: undefined, paid: 0, method: undefined },
  { given: 5_000, paid: 5_000, method: 'cash' },
  { given: 90_000, paid: 29_000, method: 'cash' },
])('owes a supplier what is left of it after $given', ({ given, paid, method }) => {
  const purchase = sizeRunPurchase({ ...run, supplier: { id: 'supplier', name: 'النور' }, paid: given })
  expect(purchase).toMatchObject({ supplierId: 'supplier', supplierName: 'النور', paid })
  // Checked apart, since `toBe` also accepts a method that is absent.
  expect(purchase.method).toBe(method)
})

// A missing common price matters only while some size that came lacks its own, as L does; a price
// of 0 is valid.
it.each([
  { problem: null, change: {} },
  { problem: 'الكميات يجب ألا تكون سالبة.', change: { cells: [{ productId: 'S', qty: Number.NaN }] } },
  { problem: 'الكمية بالقطعة، بلا كسور.', change: { cells: [{ productId: 'S', qty: 2.5 }] } },
  { problem: 'اكتب كمية مقاس واحد على الأقل.', change: { cells: [{ productId: 'belt', qty: 2 }] } },
  { problem: 'اكتب سعر القطعة.', change: { unitCost: -1 } },
  { problem: 'اكتب سعر القطعة.', change: { unitCost: undefined } },
  { problem: null, change: { unitCost: undefined, cells: [{ productId: 'S', qty: 1, unitCost: 0 }] } },
])('says $problem', ({ problem, change }) => {
  expect(sizeRunProblem({ ...run, ...change })).toBe(problem)
})
