/*
 * These tests build small books by hand and check two results drawn from them: the opening figures
 * that products imply, and the purchases offered to goods typed in now. Both weigh the worth of
 * products against goods bought by amount, day by day.
 */
import { anExpense } from '@/core/money/testing/fixtures'
import { rewritten } from '@/core/records/testing/rewritten'
import { aProduct, aStockMove } from '@/core/stock/testing/fixtures'
import { openingOf, purchasesToName } from './firstGoods'

/**
 * Five units at the default cost make each product worth 10,000, entered on the day of its
 * `createdAt`.
 */
const typedOn = (id: string, day: string, cost = 2_000) =>
  aProduct({ id, createdAt: `${day}T08:00:00.000Z`, costAnchor: { qty: 5, cost } })

it('begins with the first goods that are still there, whether or not others were known before', () => {
  const catalog = [typedOn('mistaken', '2024-01-05'), typedOn('rice', '2024-02-05')]
  expect(openingOf({}, { catalog })).toMatchObject({ date: '2024-01-05', stock: 20_000 })
  const left = rewritten(catalog, { removed: ['mistaken'] })
  expect(openingOf({}, { catalog: left })).toMatchObject({ date: '2024-02-05', stock: 10_000 })
})

it('begins with goods of which no cost is known yet, so that a closing writes them down before there is one', () => {
  const catalog = [typedOn('rice', '2024-01-05', 0)]
  // No day has any worth here, so the search for one falls back to the earliest day named.
  expect(openingOf({}, { catalog })).toMatchObject({ date: '2024-01-05', stock: 0 })
})

it('leaves a period alone that was closed before anybody wrote the opening figures down', () => {
  const catalog = [typedOn('rice', '2022-01-05')]
  // The day after the closing is later than the product's own, and the later of the two wins.
  expect(openingOf({ booksClosedThrough: '2023-12-31' }, { catalog })).toMatchObject({ date: '2024-01-01' })
})

it.each([
  { opening: undefined, are: 'the products tell what was there' },
  { opening: { date: '2024-01-01', cash: 0, bank: 0, stock: 0 }, are: 'nothing was there' },
])('tells what new products have taken of the purchases that goods may name, where $are', ({ opening }) => {
  const spend = (date: string) => anExpense({ id: date, date, amount: 8_000, stockPurchase: true })
  const books = {
    catalog: [typedOn('rice', '2024-02-05')],
    expenses: ['2023-12-05', '2024-02-02', '2024-02-03', '2024-02-04', '2024-02-06'].map(spend),
  }
  // Thirty days back reaches 2024-01-21, so the December purchase isn't offered, yet its 8,000
  // still counts. Of 40,000 bought, the rice names 10,000. The remaining 30,000 covers the newest
  // three in full and leaves 6,000 for the last.
  const offered = purchasesToName(books, opening, '2024-02-20')
  expect(offered.map(({ purchase, left, ofNewProducts }) => [purchase.id, left, ofNewProducts])).toEqual([
    ['2024-02-06', 8_000, 0],
    ['2024-02-04', 8_000, 0],
    ['2024-02-03', 8_000, 0],
    // The rice is worth 10,000, and the first purchase has paid 8,000 of that.
    ['2024-02-02', 8_000, 2_000],
  ])
})

it('takes a purchase for used up whose goods lack only what the rounded cost of one has lost', () => {
  const expenses = [anExpense({ id: 'bought', stockPurchase: true, amount: 1_000_000, date: '2024-02-02' })]
  const offeredBeside = (qty: number) => {
    const stockMoves = [aStockMove({ boughtBy: 'bought', qty, unitCost: 43_478 })]
    return purchasesToName({ expenses, stockMoves }, undefined, '2024-02-20').map(({ left }) => left)
  }
  // 22 pieces come to 956,516 and leave 43,484. 23 come to 999,994, and the 6 left over are within
  // the rounding allowance.
  expect([22, 23].map(offeredBeside)).toEqual([[43_484], []])
})
