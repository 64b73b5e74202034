/*
 * Puts products and stock moves into a test business, renders the hook with a typed quantity and
 * cost, and reads its result once. The product comes in as an argument, but what was typed before
 * is looked up in the books by its id, so the business has to be open before the hook renders. No
 * setter is called, so `isMistyped` and `isCostMistyped` are what the hook proposes before he has
 * answered. An empty quantity makes the step 0, which leaves the cost alone to be judged.
 */
import { renderHook } from '@testing-library/react-native'

import { mergeProducts } from '@/books/catalogue/merge/mergeProducts'
import { saveProduct } from '@/books/catalogue/saveProduct'
import { aProduct, aStockMove } from '@/core/stock/testing/fixtures'
import { DAY_MS, isoDay, isoTime } from '@/core/values/days'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { productNow } from '@/store/views/kept/products'
import { useBoughtGoods } from './useBoughtGoods'

it.each([
  { cost: 2_000, typed: 'today', days: 0, asked: 200, isSaid: true },
  { cost: 220, typed: 'today', days: 0, asked: 200, isSaid: false },
  { cost: 2_000, typed: 'days ago, with one piece missing', days: 2, asked: undefined, isSaid: false },
])(
  'takes $cost for what 200 should have been: $isSaid, beside another quantity of a product typed $typed',
  async ({ cost, days, asked, isSaid }) => {
    const createdAt = isoTime(Date.now() - days * DAY_MS)
    // The average after the bill: 600 at 200 and 8 at 2,000 make 136,000, which over 608 is 224
    // when rounded.
    const rice = aProduct({ createdAt, stock: 608, costPrice: 224, costAnchor: { qty: 600, cost: 200 } })
    const bill = { purchaseId: 'bill', reason: 'purchase', qty: 8, unitCost: 2_000 } as const
    await openTestBusiness({ catalog: [rice], stockMoves: [aStockMove({ productId: rice.id, ...bill })] })
    // 68 is the 8 of the bill and 60 where 600 had been typed. Any quantity will do on the first
    // day, but two days later a step of -1 is no correction, so the cost is not asked of either.
    const typed = days ? '607' : '68'
    const { costInDoubt, answer } = renderHook(() => useBoughtGoods(rice, typed, cost)).result.current
    expect([costInDoubt, answer.isCostMistyped]).toEqual([asked, isSaid])
  },
)

it('asks of the cost that was typed, and not of the average since, once its cartons are counted by the piece', async () => {
  // 20 at 24,000 and 20 at 30,000 average 27,000. Only the 24,000 was typed.
  const costs = { costPrice: 27_000, costAnchor: { qty: 20, cost: 24_000 } }
  const cartons = aProduct({ createdAt: isoTime(), stock: 40, ...costs })
  const bill = { purchaseId: 'bill', reason: 'purchase', qty: 20, unitCost: 30_000 } as const
  await openTestBusiness({ catalog: [cartons], stockMoves: [aStockMove({ productId: cartons.id, ...bill })] })
  // The same goods by the piece, 12 to a carton, while the books still hold cartons. As 480 is
  // what this product has, the step is 0.
  const pieces = { ...cartons, stock: 480, costPrice: 2_250 }
  // The typed 24,000 over 12 gives 2,000; the average would have given 2,250.
  expect(renderHook(() => useBoughtGoods(pieces, '480', 2_500, 12)).result.current.costInDoubt).toBe(2_000)
})

it.each([
  { cost: 2_000, asked: 20_000, isSaid: true },
  { cost: 18_000, asked: undefined, isSaid: false },
])(
  'asks whether 20 had been a slip for $cost while all of the goods are there: $isSaid',
  async ({ cost, asked, isSaid }) => {
    const createdAt = isoTime(Date.now() - 2 * DAY_MS)
    const first = aProduct({ createdAt, stock: 50, costPrice: 20_000, costAnchor: { qty: 50, cost: 20_000 } })
    const later = aProduct({
      id: 'later',
      stock: 50,
      costPrice: 20_000,
      costAnchor: { qty: 50, cost: 9_000 },
    })
    // A move of no goods that only types a cost: it takes the place of the 9,000, so both products
    // are asked of 20,000.
    const typed = { productId: later.id, qty: 0, typedCost: 20_000, date: isoDay(), createdAt: isoTime() }
    await openTestBusiness({ catalog: [first, later], stockMoves: [aStockMove(typed)] })
    for (const product of [first, later]) {
      const { costInDoubt, answer } = renderHook(() => useBoughtGoods(product, '', cost)).result.current
      expect([costInDoubt, answer.isCostMistyped]).toEqual([asked, isSaid])
    }
  },
)

it.each([
  { first: 45_000, asked: 45_000 },
  { first: 4_000, asked: undefined },
])(
  'lets him say that $first was a slip once a bill shows 4,500 by itself: $asked',
  async ({ first, asked }) => {
    // 4,500 is both the stored cost and the one passed in, so nothing new is typed. Then the first
    // cost is asked of only if the two look like a slip, as 45,000 does with its tenfold.
    const cans = aProduct({ createdAt: isoTime(), costPrice: 4_500, costAnchor: { qty: 10, cost: first } })
    const sale = aStockMove({ id: 'sold', productId: cans.id, qty: -10, reason: 'sale', invoiceId: 'sale' })
    const bill = { purchaseId: 'bill', reason: 'purchase', qty: 20, unitCost: 4_500 } as const
    await openTestBusiness({
      catalog: [cans],
      stockMoves: [sale, aStockMove({ productId: cans.id, ...bill })],
    })
    const { costInDoubt, answer } = renderHook(() => useBoughtGoods(cans, '', 4_500)).result.current
    // Never proposed, as that needs another cost than the stored one.
    expect([costInDoubt, answer.isCostMistyped]).toEqual([asked, false])
  },
)

it.each([
  { typed: '20', isSaid: true },
  { typed: '35', isSaid: false },
])(
  'proposes that a double was counted twice where $typed of 40 are left: $isSaid',
  async ({ typed, isSaid }) => {
    await openTestBusiness({ catalog: [aProduct({ id: 'rice', stock: 20 })] })
    await saveProduct({ id: 'double', name: 'أرز بسمتي', trackStock: true, stock: 20, costPrice: 2_000 })
    await mergeProducts('rice', 'double')
    const { result } = renderHook(() => useBoughtGoods(productNow('rice'), typed, 2_000))
    // The merged product has 40. Typing 20 takes away just what the double had brought; 35 takes
    // away 5, which may still be a correction but is not proposed as one.
    expect(result.current).toMatchObject({ mayBeMistyped: true, answer: { isMistyped: isSaid } })
  },
)

const bundle = { unit: 'ربطة', per: 6 }

// In the second case a bundle of 6 at 15,000 each turns out to hold 8, so one piece had cost
// 15,000 * 6 / 8 = 11,250. The bill's 14,250 doesn't change that.
it.each([
  {
    when: 'another was typed',
    costPrice: 20_000,
    moves: [{ typedCost: 20_000, qty: 0 }],
    asked: 20_000,
  },
  {
    when: 'a bill has come, though their bundles had turned out to hold more',
    costPrice: 12_000,
    moves: [
      { packsNow: [{ ...bundle, per: 8, was: 6 }], untold: 40, qty: 40, countedAnew: true as const },
      { purchaseId: 'bill', reason: 'purchase' as const, qty: 50, unitCost: 14_250 },
    ],
    asked: 11_250,
  },
])('takes the first cost for a new price once $when', async (row) => {
  const { costPrice, moves, asked } = row
  const at = (days: number) => ({ createdAt: isoTime(Date.now() - days * DAY_MS) })
  const sacks = aProduct({ ...at(9), costPrice, packs: [bundle], costAnchor: { qty: 120, cost: 15_000 } })
  const sold = { qty: -10, reason: 'sale', invoiceId: 'sale', ...at(1) } as const
  // The moves are dated five and four days ago by their place in the row, and the sale comes last,
  // yesterday.
  const stockMoves = [...moves.map((move, day) => ({ ...move, ...at(5 - day) })), sold]
  await openTestBusiness({
    catalog: [sacks],
    stockMoves: stockMoves.map((move, id) => aStockMove({ productId: sacks.id, id: String(id), ...move })),
  })
  const { costInDoubt, answer } = renderHook(() => useBoughtGoods(sacks, '', 15_000)).result.current
  // 15,000 is the very first cost, yet it doesn't count as typed back here, or `isCostMistyped`
  // would be true.
  expect([costInDoubt, answer.isCostMistyped]).toEqual([asked, false])
})
