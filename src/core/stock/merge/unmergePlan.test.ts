/*
 * Plans the undo of a merge over small made-up books and checks what goes back, what stays and
 * what is worked out anew. Each case states only the fields it is about: these go through one
 * helper, which adds the kept product to the catalogue and completes the merge record. Nothing is
 * written anywhere, so every expectation is about the returned plan. Most cases match only part of
 * it, and what must be absent needs a check of its own.
 */
import type { Product } from '@/core/catalogue/product'
import { aPromotion } from '@/core/catalogue/testing/fixtures'
import { anInvoice, anInvoiceLine } from '@/core/sales/testing/fixtures'
import { aMenuEntry, aProduct, aRecipe, aStockMove } from '@/core/stock/testing/fixtures'
import { aPriceList } from '@/core/trade/testing/fixtures'
import type { MergeBooks, MergeRecord } from './mergeRecord'
import { aMergeRecord } from './testing/fixtures'
import { planUnmerge } from './unmergePlan'

/**
 * Its cost comes back only where the goods are as they were at the merge. The stock of 3 is not
 * what a counted product gets: that follows from anchor and moves.
 */
const product = aProduct({ id: 'dropped', stock: 3, costPrice: 3_500 })

/** What the undo does to books in which something has changed since the merge. */
function planAfter(books: MergeBooks, merge: Partial<MergeRecord>, keep: Partial<Product> = {}) {
  const catalog = [aProduct({ id: 'kept', stock: 13, ...keep }), ...(books.catalog ?? [])]
  return planUnmerge({ ...books, catalog }, { product, merge: aMergeRecord(merge) })
}

it('works stock and cost out from the moves that are left', () => {
  // The second was written after the merge and is not noted in it, so it stays with the kept
  // product.
  const moves = [
    aStockMove({ id: 'first', productId: 'kept', qty: 2, unitCost: 1_000, reason: 'purchase' }),
    aStockMove({
      id: 'since',
      productId: 'kept',
      qty: 10,
      unitCost: 4_000,
      reason: 'purchase',
      createdAt: '2024-05-08T08:00:00.000Z',
    }),
  ]
  // Two noted moves, of which one is left: the 3,500 of the dropped product no longer holds, and
  // its cost is replayed.
  const merge = {
    moves: ['first', 'deleted'],
    resetMoves: ['deleted too'],
    keepBefore: { costPrice: 2_000 },
    keepAnchor: { qty: 10, cost: 2_000 },
    dropAnchor: { qty: 2, cost: 3_000 },
  }
  // Dropped: 2 at 3,000 and 2 at 1,000 make 4 at 2,000. Kept: 10 at 2,000 and 10 at 4,000 make
  // 3,000 each. A reset move that is gone already is not to be removed again.
  expect(planAfter({ stockMoves: moves }, merge)).toMatchObject({
    drop: { stock: 4, costPrice: 2_000 },
    moves: ['first'],
    removeMoves: [],
    stockBy: -4,
    keepPatch: { costPrice: 3_000 },
  })
})

it('gives the kept product the cost of the goods that did not go back to their supplier since', () => {
  const free = { productId: 'kept', unitCost: 0, reason: 'purchase' } as const
  const moves = [
    aStockMove({ ...free, id: 'bought', qty: 1 }),
    aStockMove({
      ...free,
      id: 'sent back',
      purchaseReturnId: 'return',
      qty: -1,
      createdAt: '2024-05-08T08:00:00.000Z',
    }),
  ]
  // With the free piece, 20,000 over 11 pieces gave 1,818. Without it, 10 are left at 2,000,
  // though nothing was bought since.
  const merge = { keepBefore: { costPrice: 1_818 }, keepAnchor: { qty: 10, cost: 2_000 } }
  expect(planAfter({ stockMoves: moves }, merge)?.keepPatch).toMatchObject({ costPrice: 2_000 })
})

it('takes a cost that older books keep with the first goods for a typed one, not for another merge', () => {
  const merge = {
    keepAnchor: { qty: 100, cost: 2_000 },
    dropAnchor: { qty: 100, cost: 5_000 },
    keepSet: { costAnchor: { qty: 200, cost: 3_500 } },
  }
  // The quantity is still the 200 of the merge and only the cost differs, which tells a typed
  // cost. Taken for another merge's anchor, it would leave (200 × 2,500 − 100 × 5,000) / 100 = 0.
  const plan = planAfter({}, merge, { costAnchor: { qty: 200, cost: 2_500 }, mergedIds: ['dropped'] })
  expect(plan).toMatchObject({
    keepPatch: { costPrice: 2_500, costAnchor: { qty: 100, cost: 2_500 } },
    drop: { costPrice: 3_500 },
  })
})

it('finds the lines of an older merge, which say nothing themselves, by their places', () => {
  const items = [anInvoiceLine({ productId: 'kept' }), anInvoiceLine({ productId: 'kept' })]
  // Places count from zero: only the second line goes back, though both name the same product.
  const merge = { invoices: [{ id: 'sale', lines: [1], uses: [] }] }
  const plan = planAfter({ invoices: [anInvoice({ id: 'sale', items })] }, merge)
  expect(plan?.invoices).toEqual([{ id: 'sale', items: [items[0], { ...items[1], productId: 'dropped' }] }])
})

it('takes back only its own ingredient of a recipe in which another is a merged one by now', () => {
  const catalog = [aProduct({ id: 'syrup', recipe: aRecipe({ kept: 3, 'other sugar': 1 }) })]
  // Its own lines, 1 and 2, fold into the 3 that the recipe still has, so they may replace it. The
  // sugar noted here has another name by now and is not looked at.
  const merge = { recipes: [{ id: 'syrup', lines: aRecipe({ kept: 1, sugar: 1, dropped: 2 }).lines }] }
  const recipe = aRecipe({ kept: 1, dropped: 2, 'other sugar': 1 })
  expect(planAfter({ catalog }, merge)?.recipes).toEqual([{ id: 'syrup', recipe }])
})

it('leaves alone what was changed since', () => {
  const keepBefore = { barcode: null, unit: null, usageCount: 4 }
  const keepSet = { barcode: '123', unit: 'كيس', usageCount: 6 }
  const books: MergeBooks = {
    catalog: [aProduct({ id: 'cake', recipe: aRecipe({ kept: 5 }) })],
    promotions: [aPromotion({ id: 'again', scope: { productIds: ['kept', 'dropped'] } })],
    menu: [aMenuEntry({ id: 'kept', station: 'bar' })],
    priceLists: [aPriceList({ id: 'list', prices: { kept: 950 } })],
  }
  // The cake would have to hold 2 of the kept product to be split again, but holds 5.
  const merge: Partial<MergeRecord> = {
    keepBefore,
    keepSet,
    recipes: [{ id: 'cake', lines: aRecipe({ dropped: 1, kept: 1 }).lines }],
    promotions: [{ id: 'again', keepToo: false }],
    menuRow: aMenuEntry({ id: 'dropped', station: 'grill' }),
    menuMoved: true,
    priceLists: [{ id: 'list', price: 900, priceMoved: true }],
  }
  // The barcode is no longer the one that the merge set, so it stays out of the patch. The merge
  // added 2 uses, and 1 less 2 stops at 0.
  const plan = planAfter(books, merge, { barcode: '456', unit: 'كيس', usageCount: 1 })
  expect(plan?.keepPatch).toEqual({ unit: undefined, usageCount: 0, costPrice: 2_000 })
  // An undefined value says that the field is to be deleted, and toEqual does not tell it from a
  // missing one.
  expect(plan?.keepPatch).toHaveProperty('unit')
  expect(plan).toMatchObject({
    recipes: [],
    menuPut: { id: 'dropped', station: 'grill' },
    patches: [{ coll: 'priceLists', patch: { prices: { kept: 950, dropped: 900 } } }],
  })
  expect(plan).not.toHaveProperty('menuRemove')
})
