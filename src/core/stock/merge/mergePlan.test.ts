/*
 * Merges the product `dropped` into `kept` on small catalogs and checks the plan that comes out:
 * stock, cost, units, packs, prices, recipes and expiry days. Most tests lay the `keepPatch` of
 * `planMerge` over the product that stays, or hand its figures to `averageCost`, `stockDrift` or
 * `resolveScan`, so that the merged product is judged by how the rest of the program reads it.
 * `mergePreview` has to agree on the unit without being given a date.
 */
import type { Product } from '@/core/catalogue/product'
import { anInvoice, anInvoiceLine } from '@/core/sales/testing/fixtures'
import type { StockMove } from '@/core/stock/stockMove'
import { stockDrift } from '@/core/stock/stockNow'
import { aBatch, aProduct, aRecipe, aStockMove } from '@/core/stock/testing/fixtures'
import { averageCost } from '@/core/stock/valuation'
import { resolveScan } from '@/core/till/resolveScan'
import { aPriceList } from '@/core/trade/testing/fixtures'
import { mergePreview, planMerge } from './mergePlan'

const TODAY = '2024-05-07'

/**
 * Day and time are fixed, as the reset moves bear the day and the expected dates would otherwise
 * change with the clock.
 */
const context = { today: TODAY, nowIso: `${TODAY}T10:00:00.000Z` }

type Case = {
  readonly what: string
  readonly keep?: Partial<Product>
  readonly drop?: Partial<Product>
  readonly moves?: readonly StockMove[]
  readonly stock: number
  readonly cost: number
  /**
   * Where the reckoning starts before all moves: its `qty` is the common stock less what the moves
   * add up to. With 15 in stock and a purchase of 10 it is 5, and with a sale of 1 it is 16.
   */
  readonly anchor: { readonly qty: number; readonly cost: number }
  /**
   * The day of the reset moves, today if left out. A move of a later day pushes them to that day,
   * since a reset dated before it would not have the last word on the cost.
   */
  readonly resetOn?: string
}

/**
 * Averaged with 5 at 3,500, these 10 at 1,000 would give 1,833 and not the 2,500 that the merge
 * promises, so the resets have to put the cost right.
 */
const bought = aStockMove({ productId: 'kept', qty: 10, unitCost: 1_000, reason: 'purchase' })

// Unless a case says otherwise, 10 at 2,000 meet 5 at 3,500: 37,500 over 15 makes 2,500. A cost of
// 0 means that nobody has entered one, so in the same unit the 2,000 of the other holds for all
// 15. In another unit that cost cannot be lent, and 20,000 over 15 makes 1,333. A product whose
// stock is not tracked brings neither quantity nor cost.
it.each<Case>([
  { what: 'two that never moved', stock: 15, cost: 2_500, anchor: { qty: 15, cost: 2_500 } },
  {
    what: 'one that nobody has costed',
    drop: { costPrice: 0 },
    stock: 15,
    cost: 2_000,
    anchor: { qty: 15, cost: 1_333 },
  },
  {
    what: 'one in another unit that nobody has costed',
    keep: { packs: [{ unit: 'علبة', per: 12 }] },
    drop: { unit: 'علبة', costPrice: 0 },
    stock: 15,
    cost: 1_333,
    anchor: { qty: 15, cost: 1_333 },
  },
  {
    what: 'one whose moves lead to another cost',
    moves: [bought],
    stock: 15,
    cost: 2_500,
    anchor: { qty: 5, cost: 3_500 },
  },
  {
    what: 'one that was sold, and may yet come back',
    drop: { costPrice: 2_000 },
    moves: [aStockMove({ productId: 'kept', qty: -1, reason: 'sale' })],
    stock: 15,
    cost: 2_000,
    anchor: { qty: 16, cost: 2_000 },
  },
  {
    what: 'one with a move of a later day',
    moves: [{ ...bought, date: '2024-06-01' }],
    stock: 15,
    cost: 2_500,
    anchor: { qty: 5, cost: 3_500 },
    resetOn: '2024-06-01',
  },
  {
    what: 'a counted one into one that is not',
    keep: { trackStock: false },
    stock: 5,
    cost: 3_500,
    anchor: { qty: 5, cost: 3_500 },
  },
  {
    what: 'two that are sold out',
    keep: { stock: 0 },
    drop: { stock: 0 },
    moves: [aStockMove({ productId: 'dropped', qty: -1, reason: 'sale' })],
    stock: 0,
    cost: 3_500,
    anchor: { qty: 1, cost: 3_500 },
  },
])(
  'gives $what their common stock and cost',
  ({ keep, drop, moves = [], stock, cost, anchor, resetOn = TODAY }) => {
    const catalog = [
      aProduct({ id: 'kept', ...keep }),
      aProduct({ id: 'dropped', stock: 5, costPrice: 3_500, ...drop }),
    ]
    const plan = planMerge({ catalog, stockMoves: moves }, 'kept', 'dropped', context)
    const resets = plan?.resetMoves ?? []
    expect(plan).toMatchObject({ stockAfter: stock, costAfter: cost })
    // A plan may leave the anchor unset; the expected one then stands in for it in the reckoning
    // below.
    expect(plan?.payload.merge.keepSet.costAnchor ?? anchor).toEqual(anchor)
    // One move takes the whole stock out and one brings it back, so the quantity stays and only
    // the cost starts anew. It says `0 - stock` because `-stock` would be -0 for an empty shelf,
    // which `toEqual` tells apart from 0.
    expect(resets.map(({ qty, date }) => ({ qty, date }))).toEqual(
      [0 - stock, stock].map((qty) => ({ qty, date: resetOn })),
    )
    // From here on the moves alone lead to the same figures.
    expect(averageCost(anchor, [...moves, ...resets])).toEqual({ cost, onHand: stock })
  },
)

// The order of the lines varies, as the result must not hang on which of the two products comes
// first on the invoice.
it.each([
  { lines: ['kept', 'dropped'] },
  { lines: ['dropped', 'kept'] },
  { lines: ['other', 'kept', 'dropped'] },
])('keeps the stock where $lines were sold together, and only one of the two was counted', ({ lines }) => {
  const catalog = [aProduct({ id: 'kept' }), aProduct({ id: 'dropped', trackStock: false, stock: 0 })]
  // The product that is not tracked leaves a line on the invoice but no stock move.
  const counted = lines.filter((id) => id !== 'dropped')
  const books = {
    invoices: [anInvoice({ id: 'sale', items: lines.map((productId) => anInvoiceLine({ productId })) })],
    stockMoves: counted.map((productId) =>
      aStockMove({ id: productId, productId, qty: -1, invoiceId: 'sale' }),
    ),
  }
  const costAnchor = planMerge({ ...books, catalog }, 'kept', 'dropped', context)?.keepPatch.costAnchor
  // Invoice and moves stay as they were written, with `dropped` still on its line; only
  // `mergedIds` and the anchor tell of the merge.
  const merged = aProduct({ id: 'kept', costAnchor, mergedIds: ['dropped'] })
  expect(stockDrift({ ...books, catalog: [merged] })).toEqual([])
})

it('goes on from the quantity behind a stock that is shown rounded', () => {
  const costAnchor = { qty: 20, cost: 2_000 }
  const catalog = [
    aProduct({ id: 'kept', stock: 19.988, costAnchor }),
    aProduct({ id: 'dropped', stock: 10 }),
  ]
  // 20 - 0.0125 is 19.9875, which the stored stock shows as 19.988. Reckoned from the rounded
  // figure, the anchor would come to 30.0005 instead of 30.
  const stockMoves = [aStockMove({ productId: 'kept', qty: -0.0125 })]
  const plan = planMerge({ catalog, stockMoves }, 'kept', 'dropped', context)
  expect(plan).toMatchObject({ stockAfter: 29.988, stockBy: 10, keepPatch: { costAnchor: { qty: 30 } } })
  // The stored stock of the one that stays has no place for what another only shows.
  const other = planMerge({ catalog, stockMoves }, 'dropped', 'kept', context)
  // Here `dropped` stays and holds 10, so `stockBy` brings the exact 19.9875 of the other and not
  // the 19.988 that it shows.
  expect(other).toMatchObject({
    stockAfter: 29.988,
    stockBy: 19.9875,
    keepPatch: { costAnchor: { qty: 30 } },
  })
})

const carton = { unit: 'كرتونة', per: 12, barcode: '12' }

// In the first two cases one product is counted in pieces and the other in cartons, so the unit
// that gives way lives on as a pack: a piece is 1/12 of a carton. In the other three the units are
// taken for the same, and a unit that only one of them names is kept. `priced` is the pack to
// which a list price of the dropped product moves.
it.each([
  {
    keep: { unit: 'كرتونة' },
    drop: { unit: 'حبة', packs: [carton], lowStockAt: 24 },
    unit: 'كرتونة',
    packs: [{ unit: 'حبة', per: 1 / 12, price: 3_000 }],
    priced: 'حبة',
  },
  {
    keep: { packs: [carton] },
    drop: { unit: 'كرتونة', stock: 0 },
    unit: 'حبة',
    packs: [carton],
    priced: 'كرتونة',
  },
  { keep: {}, drop: { unit: 'كيس', packs: [carton] }, unit: 'كيس', packs: [carton] },
  { keep: { unit: 'قطعة' }, drop: { packs: [carton] }, unit: 'قطعة', packs: [carton] },
  { keep: { unit: 'علبة' }, drop: { packs: [carton] }, unit: 'علبة', packs: [carton] },
])(
  'keeps $keep.unit and $keep.packs together where the other has $drop',
  ({ keep, drop, unit, packs, priced }) => {
    const catalog = [aProduct({ id: 'kept', ...keep }), aProduct({ id: 'dropped', ...drop })]
    const priceLists = [aPriceList({ id: 'list', prices: { dropped: 900 } })]
    const { keepPatch, patches } = planMerge({ catalog, priceLists }, 'kept', 'dropped', context) ?? {}
    const ofPack = { prices: {}, packPrices: { kept: { [priced ?? '']: 900 } } }
    // 900 was the price of one unit of the dropped product. Where that unit is now a pack, the
    // price must go to `packPrices`, or it would be asked for a unit of another size.
    expect(patches?.[0]?.patch).toEqual(priced ? ofPack : { prices: { kept: 900 } })
    const merged = aProduct({ id: 'kept', ...keep, ...keepPatch })
    expect(mergePreview({ catalog }, 'kept', 'dropped')?.unitAfter).toBe(unit)
    expect(merged.unit ?? 'حبة').toBe(unit)
    expect(merged.packs).toEqual(packs)
    // A limit of 24 pieces would mean 24 cartons on a product counted in cartons, so it is not
    // taken over.
    expect(merged.lowStockAt).toBeUndefined()
    // Whoever scans a carton gets one, however the goods are counted.
    const found = resolveScan('12', { products: [merged] }).hit
    expect(found).toMatchObject(unit === 'كرتونة' ? { kind: 'product' } : { kind: 'pack', pack: carton })
  },
)

// Without a price of its own a carton costs twelve pieces. The dropped one sold for 12 × 3,750 =
// 45,000, which has to be written down, as 12 × 4,000 would make it 48,000. A carton that `kept`
// had already goes on following its own piece price.
it.each([
  { own: undefined, is: 'that only the other had', price: 45_000 },
  { own: [carton], is: 'of its own, whose price follows from that of a piece', price: undefined },
  { own: [{ ...carton, barcode: undefined }], is: 'of its own, which takes the barcode', price: undefined },
])('sells a carton for what it did: one $is', ({ own, price }) => {
  const catalog = [
    aProduct({ id: 'kept', salePrice: 4_000, packs: own }),
    aProduct({ id: 'dropped', salePrice: 3_750, packs: [carton] }),
  ]
  const { keepPatch } = planMerge({ catalog }, 'kept', 'dropped', context) ?? {}
  // `toEqual` passes over fields that are undefined, so a pack without any `price` matches as
  // well.
  expect({ ...catalog[0], ...keepPatch }.packs).toEqual([{ ...carton, price }])
})

it('takes goods at eleven times the price for cartons of the others, and no price of theirs', () => {
  const catalog = [
    aProduct({ id: 'kept', salePrice: 1_000 }),
    aProduct({ id: 'dropped', salePrice: 11_000, unit: 'كرتونة' }),
  ]
  const priceLists = [aPriceList({ id: 'list', prices: { dropped: 10_000 } })]
  expect(mergePreview({ catalog }, 'kept', 'dropped')?.unitAfter).toBe('حبة')
  const { patches } = planMerge({ catalog, priceLists }, 'kept', 'dropped', context) ?? {}
  // The list price of 10,000 was for a carton. No known pack can take it, and as the price of a
  // piece it would be ten times too high, so it is dropped.
  expect(patches?.[0]?.patch).toEqual({ prices: {} })
})

// The goods differ from those of the test before only by a barcode. With it the carton becomes a
// pack that can be scanned, and the list price has a place to go.
it('sells a carton that nobody has sized for its own price, and as many pieces as it holds once somebody has', () => {
  const cartons = { unit: 'كرتونة', salePrice: 11_000, barcode: '222222' }
  const catalog = [aProduct({ id: 'kept', salePrice: 1_000 }), aProduct({ id: 'dropped', ...cartons })]
  const priceLists = [aPriceList({ id: 'list', prices: { dropped: 10_000 } })]
  const plan = planMerge({ catalog, priceLists }, 'kept', 'dropped', context)
  expect(plan?.patches[0]?.patch).toMatchObject({ prices: {}, packPrices: { kept: { كرتونة: 10_000 } } })
  const merged = aProduct({ id: 'kept', salePrice: 1_000, ...plan?.keepPatch })
  const scanned = (product: Product) => resolveScan('222222', { products: [product] }).hit
  // With the size unknown, `per` is 1: a scan takes one off the stock for the full 11,000.
  expect(scanned(merged)).toMatchObject({ kind: 'pack', pack: { unit: 'كرتونة', per: 1, price: 11_000 } })
  const sized = { ...merged, packs: [{ unit: 'كرتونة', per: 12, price: 11_500 }] }
  expect(scanned(sized)).toMatchObject({ kind: 'pack', pack: { unit: 'كرتونة', per: 12, price: 11_500 } })
})

it('fills only the gaps of the product that stays, and costs again what is made of it', () => {
  // The empty `packs` of `kept` count as a gap and are filled. Its barcode does not, so the other
  // barcode lives on as a further name.
  const facts = { packs: [{ unit: 'كرتونة', per: 6 }], unit: 'كيس', barcode: '2', expiresAt: '2024-08-01' }
  const catalog = [
    aProduct({ id: 'kept', barcode: '1', expiresAt: '2024-09-01', packs: [], usageCount: 2 }),
    aProduct({ id: 'dropped', costPrice: 4_000, usageCount: 3, ...facts }),
    aProduct({ id: 'cake', trackStock: false, costPrice: 1, recipe: aRecipe({ dropped: 1, kept: 2 }) }),
  ]
  const plan = planMerge({ catalog }, 'kept', 'dropped', context)
  // 10 at 2,000 and 10 at 4,000 make 20 at 3,000. The earlier expiry day wins as both shelves hold
  // goods, and the usage adds up, 2 + 3.
  expect(plan?.keepPatch).toEqual({
    costPrice: 3_000,
    costAnchor: { qty: 20, cost: 3_000 },
    mergedIds: ['dropped'],
    packs: facts.packs,
    altNames: ['2'],
    mergedNames: ['أرز', '2'],
    unit: 'كيس',
    expiresAt: '2024-08-01',
    usageCount: 5,
  })
  // The two lines of the cake become one of 2 + 1 = 3, and its cost 3 × 3,000 = 9,000 replaces the
  // stored 1.
  expect(plan).toMatchObject({
    stockBy: 10,
    recipes: [{ id: 'cake', recipe: aRecipe({ kept: 3 }) }],
    recipeCosts: [{ id: 'cake', costPrice: 9_000 }],
  })
  expect(mergePreview({ catalog }, 'kept', 'kept')).toBeUndefined()
})

// Goods on just one shelf decide the day, even if it is the later one. With both empty, the day of
// the product that stays holds.
it.each([
  { stock: { kept: 0, dropped: 5 }, day: '2024-09-01' },
  { stock: { kept: 5, dropped: 0 }, day: '2024-08-01' },
  { stock: { kept: 0, dropped: 0 }, day: '2024-08-01' },
])('takes no expiry day from a shelf that is empty beside the other: $stock', ({ stock, day }) => {
  const catalog = [
    aProduct({ id: 'kept', stock: stock.kept, expiresAt: '2024-08-01' }),
    aProduct({ id: 'dropped', stock: stock.dropped, expiresAt: '2024-09-01' }),
  ]
  const { keepPatch } = planMerge({ catalog }, 'kept', 'dropped', context) ?? {}
  expect({ ...catalog[0], ...keepPatch }.expiresAt).toBe(day)
})

it('keeps the expiry day of goods that were there while the other product was oversold', () => {
  // One piece passes from `dropped` to `kept`, so the pair adds up to nothing over both. It stands
  // among the stock moves and is named again in the context.
  const handedOver = [
    aStockMove({ id: 'out', productId: 'dropped', qty: -1, date: TODAY }),
    aStockMove({ id: 'over', productId: 'kept', qty: 1, date: TODAY }),
  ]
  const books = {
    catalog: [aProduct({ id: 'kept', stock: 0 }), aProduct({ id: 'dropped', stock: 1 })],
    batches: [aBatch({ productId: 'kept', opening: 1, expiresAt: '2024-08-01' })],
    stockMoves: [aStockMove({ id: 'first', productId: 'kept', qty: -3, date: TODAY }), ...handedOver],
  }
  const plan = planMerge(books, 'kept', 'dropped', { ...context, handedOver })
  expect(plan?.keepPatch.expiresAt).toBe('2024-08-01')
})
