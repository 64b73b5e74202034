/*
 * Checks how stock is worked out from an anchor and the moves since, and what is reported where
 * the stored figure disagrees. The first cases call `stockDrift` with moves alone. The next
 * compare the shown stock with the exact one for the same books. The last give it documents too,
 * so that moves which their document doesn't bear out are taken off before the drift is measured.
 */
import { anInvoice, anInvoiceLine } from '@/core/sales/testing/fixtures'
import { invoiceMoves } from './invoiceMoves'
import { moveIdAt, type StockMove } from './stockMove'
import { stockDrift, withExactStock, withStockNow } from './stockNow'
import { aProduct, aPurchase, aPurchaseItem, aStockMove } from './testing/fixtures'

const anchored = { costAnchor: { qty: 10, cost: 2_000 } }

describe('stockDrift', () => {
  // Only the first should count: 10 - 2.5 = 7.5. The 100 of another product must not leak in.
  const stockMoves = [aStockMove({ qty: -2.5 }), aStockMove({ productId: 'another', qty: 100 })]

  it.each([
    { of: 'stock that disagrees', fields: { ...anchored, stock: 7.501 }, should: [7.5] },
    { of: 'a product without moves', fields: { ...anchored, id: 'idle', stock: 9 }, should: [10] },
    { of: 'a speck', fields: { ...anchored, stock: 7.5004 }, should: [] },
    { of: 'an untracked product', fields: { ...anchored, trackStock: false }, should: [] },
    { of: 'a product without an anchor', fields: {}, should: [] },
  ])('of $of', ({ fields, should }) => {
    expect(stockDrift({ catalog: [aProduct(fields)], stockMoves }).map((row) => row.should)).toEqual(should)
  })
})

// Where no `costAnchor` is given, the first stock is derived from the stored one: 9.792 + 5/24
// rounds to 10, and 10 - 5/24 is 235/24. The tie is 9.938 + 1/16 = 10.0005, which has to give 10
// and not 10.001.
it.each([
  { of: 'cans that were sold out of cartons', stock: 9.792, moved: -5 / 24, shown: 9.792, exact: 235 / 24 },
  { of: 'a stock that was rounded up from a tie', stock: 9.938, moved: -1 / 16, shown: 9.938, exact: 9.9375 },
  { of: 'a counted shelf', costAnchor: { qty: 10, cost: 1 }, moved: -5 / 24, shown: 9.792, exact: 235 / 24 },
  { of: 'cartons of which all cans have left', stock: 0, moved: -1.000004, shown: 0, exact: 0 },
  { of: 'more than there was', stock: -0.208, moved: -5 / 24, shown: -0.208, exact: -5 / 24 },
])(
  'shows the stock of $of to the thousandth, and values it exactly',
  ({ moved, shown, exact, ...fields }) => {
    const books = { catalog: [aProduct(fields)], stockMoves: [aStockMove({ qty: moved })], strays: [] }
    expect(withStockNow(books)[0]?.stock).toBe(shown)
    expect(withExactStock(books)[0]?.stock).toBeCloseTo(exact, 12)
  },
)

describe('what two phones left behind that changed one document unseen by each other', () => {
  const product = (qty: number, id = 'rice') => anInvoiceLine({ productId: id, qty })
  const sale = anInvoice({ items: [product(2), product(1, 'oil')] })

  /** The moves of a version of the sale that another one has since replaced, from this place on. */
  function leftOf(items: readonly ReturnType<typeof product>[], from: number): StockMove[] {
    // Ids go by place, so the stored version has overwritten the moves before `from`, and only the
    // later ones survive.
    return invoiceMoves({ ...sale, items }, () => true)
      .map((move, at) => aStockMove({ ...move, id: moveIdAt(sale.id, at) }))
      .slice(from)
  }
  const ownMoves = leftOf(sale.items, 0)
  // Its first two places match the sale. Left over are 4 of rice and 5 of salt, which must not
  // count: rice stays at 10 - 2 = 8.
  const lost = [...sale.items, product(4), product(5, 'salt')]
  // One meal takes 3 of rice, so its move names no product of the line itself, and the moves of
  // the invoice have to be planned to match it.
  const dish = anInvoiceLine({
    productId: 'meal',
    recipe: { uses: [{ productId: 'rice', qty: 3, cost: 0 }], absorbed: 0 },
  })

  it.each([
    { case: 'nothing was left', books: { invoices: [sale], stockMoves: ownMoves }, rice: 8 },
    {
      case: 'lines of the lost version',
      books: { invoices: [sale], stockMoves: [...ownMoves, ...leftOf(lost, 2)] },
      rice: 8,
    },
    { case: 'the sale was deleted', books: { invoices: [], stockMoves: leftOf(lost, 2) }, rice: 10 },
    {
      case: 'it is a quote now',
      books: { invoices: [{ ...sale, type: 'quote' as const }], stockMoves: ownMoves },
      rice: 10,
    },
    { case: 'the sales are still loading', books: { stockMoves: ownMoves }, rice: 8 },
    {
      case: 'its goods are ingredients',
      books: { invoices: [{ ...sale, items: [dish] }], stockMoves: leftOf([dish], 0) },
      rice: 7,
    },
    {
      case: 'a purchase was changed',
      books: {
        purchases: [aPurchase({ id: 'p', items: [aPurchaseItem({ productId: 'rice', qty: 5 })] })],
        stockMoves: [5, 3].map((qty, at) =>
          aStockMove({ id: moveIdAt('p', at), productId: 'rice', qty, purchaseId: 'p' }),
        ),
      },
      rice: 15,
    },
  ])('does not count: $case', ({ books, rice }) => {
    // No case comes to -1, so each yields a row whose `should` can be read.
    const catalog = [aProduct({ id: 'rice', ...anchored, stock: -1 })]
    expect(stockDrift({ ...books, catalog })).toMatchObject([{ should: rice }])
  })
})
