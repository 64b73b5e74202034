/*
 * Merges one product into another in a test business and checks what becomes of the documents,
 * stock, costs, prices and names that belonged to it, then mostly takes the merge back and expects
 * the earlier state. A case opens the books, calls `mergeProducts` with the id that stays and the
 * id that goes, and undoes it with `undoMergeOf` or by restoring the trash item that the merge
 * gave. Another phone is played by `seed`, which lays documents under the old id into the books,
 * and a broken connection by `setDatabaseLine`. `pointLateReferences` then has to catch up with
 * what still names the product that went.
 */
import { deleteProducts } from '@/books/catalogue/deleteProducts'
import { saveProduct } from '@/books/catalogue/saveProduct'
import { savePurchase } from '@/books/purchases/savePurchase'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { expectStockToHold } from '@/books/stock/testing/laws'
import { restoreTrash } from '@/books/trash/restoreTrash'
import { setListPrices } from '@/books/wholesale/prices'
import { COLLECTIONS, type CollectionName } from '@/core/books'
import { aPromotion, aStyle } from '@/core/catalogue/testing/fixtures'
import { aRecurringInvoice } from '@/core/expenses/testing/fixtures'
import { anOrder } from '@/core/food/testing/fixtures'
import { aSiteIssue } from '@/core/projects/testing/fixtures'
import type { PurchaseItem } from '@/core/purchases/purchase'
import type { StoredRecord } from '@/core/records/record'
import { anAttachment } from '@/core/records/testing/fixtures'
import { productCalled } from '@/core/sales/search'
import { anInvoice, anInvoiceLine } from '@/core/sales/testing/fixtures'
import { DEFAULT_SETTINGS } from '@/core/settings/settings'
import {
  aBatch,
  aMenuEntry,
  aModifierGroup,
  aModifierOption,
  aProduct,
  aPurchase,
  aPurchaseItem,
  aPurchaseReturn,
  aRecipe,
  aSerialUnit,
  aStockMove,
} from '@/core/stock/testing/fixtures'
import { aPriceList, aWorkOrder } from '@/core/trade/testing/fixtures'
import { compareText } from '@/core/values/arabicText'
import { isoDay, isoTime } from '@/core/values/days'
import { setDatabaseLine } from '@/platform/local/database/builtInDatabase'
import { markShotsBuild, setDemoFlag } from '@/store/demo/demoMode'
import { seedStore } from '@/store/live/sync'
import { getData, storedRow, whenData } from '@/store/state/snapshot'
import {
  auditEvents,
  continueAs,
  openTestBusiness,
  type Seed,
  seed,
  takeRefusedWrites,
  writesAnswered,
} from '@/store/testing/testBusiness'
import { productNow } from '@/store/views/kept/products'
import { retryRefused, syncJournal } from '@/store/writes/journal'
import { pointLateReferences } from './lateReferences'
import { mergeProducts } from './mergeProducts'
import { undoMergeOf } from './unmergeProducts'

/**
 * All 10 pieces are in the anchor, which is what the shelf held before the first move, so this
 * product needs no moves to have its stock explained.
 */
const KEPT = aProduct({ id: 'kept', name: 'سكر', costAnchor: { qty: 10, cost: 2_000 }, usageCount: 4 })
/**
 * The anchor is empty, so the 3 pieces must come from moves: 6 bought less 2 and 1 sold in
 * `BOOKS`, or the one move in `MOVES`. Cases that want the goods without moves put another anchor
 * in.
 */
const DROPPED = aProduct({
  id: 'dropped',
  name: 'سكّر',
  barcode: '123',
  stock: 3,
  costPrice: 3_500,
  costAnchor: { qty: 0, cost: 0 },
  usageCount: 1,
})

const sold = anInvoiceLine({ productId: 'dropped', qty: 2 })
/**
 * The line itself names only the cake. The dropped product stands one level deeper, among what the
 * recipe used up, where a merge that looked at the `productId` of lines alone would leave it.
 */
const dish = anInvoiceLine({
  productId: 'cake',
  recipe: { uses: [{ productId: 'dropped', qty: 1, cost: 3_500 }], absorbed: 0 },
})

/** The dropped product is named wherever a product can be. */
const BOOKS: Seed = {
  catalog: [
    KEPT,
    DROPPED,
    aProduct({
      id: 'cake',
      costPrice: 9_000,
      trackStock: false,
      stock: 0,
      recipe: aRecipe({ dropped: 2, kept: 1 }),
    }),
  ],
  purchases: [aPurchase({ items: [aPurchaseItem({ productId: 'dropped', qty: 6, unitCost: 3_500 })] })],
  invoices: [anInvoice({ id: 'sale', items: [sold, dish] })],
  stockMoves: [
    aStockMove({
      id: 'bought',
      productId: 'dropped',
      qty: 6,
      reason: 'purchase',
      purchaseId: 'purchase',
      unitCost: 3_500,
    }),
    aStockMove({ id: 'sale-0', productId: 'dropped', qty: -2, reason: 'sale', invoiceId: 'sale' }),
    aStockMove({ id: 'sale-1', productId: 'dropped', qty: -1, reason: 'sale', invoiceId: 'sale' }),
  ],
  recurring: [
    aRecurringInvoice({ lines: [{ productId: 'dropped', name: 'سكّر', qty: 1, unitPrice: 1_000 }] }),
  ],
  batches: [aBatch({ productId: 'dropped' })],
  serialUnits: [aSerialUnit({ productId: 'dropped' })],
  styles: [aStyle({ variants: [{ productId: 'dropped', size: 'L' }] })],
  promotions: [
    aPromotion({ id: 'one', scope: { productIds: ['dropped'] } }),
    aPromotion({ id: 'both', scope: { productIds: ['kept', 'dropped'] } }),
  ],
  priceLists: [
    aPriceList({ prices: { dropped: 900, kept: 800 }, packPrices: { dropped: { كرتونة: 9_000 } } }),
    aPriceList({ id: 'gap', prices: { dropped: 900 }, packPrices: undefined }),
  ],
  vanLoads: [
    { id: 'van', repUid: 'rep', date: '2024-05-07', load: { dropped: 2, kept: 1 }, back: { dropped: 1 } },
  ],
  menu: [
    aMenuEntry({ id: 'dropped', station: 'grill' }),
    aMenuEntry({ id: 'cake', sizes: [{ label: 'كبير', productId: 'dropped' }] }),
  ],
  modifierGroups: [
    aModifierGroup({
      options: [aModifierOption({ productId: 'dropped' }), aModifierOption({ id: 'no', omit: 'dropped' })],
    }),
  ],
  purchaseReturns: [aPurchaseReturn({ items: [{ productId: 'dropped', name: 'سكّر', qty: 1, unitCost: 1 }] })],
  siteIssues: [aSiteIssue({ lines: [{ productId: 'dropped', name: 'سكّر', qty: 1, unitCost: 1 }] })],
  workOrders: [
    aWorkOrder({ lines: [{ productId: 'dropped', name: 'سكّر', qty: 1, unitPrice: 1, kind: 'part' }] }),
  ],
  documents: [anAttachment({ refs: ['product:dropped'] })],
}

/** All that the books say, without the stamps of who wrote it. */
function booksNow() {
  // Merging and parting write the rows again, so the stamps of who wrote them and when differ even
  // where everything else is back as it was.
  const plain = (row: object) =>
    Object.fromEntries(Object.entries(row).filter(([field]) => !/^(created|updated)/.test(field)))
  const rowsOf = (name: CollectionName): readonly StoredRecord[] => getData()[name] ?? []
  // Rows that come back from the trash need not stand where they stood, so they are compared in
  // the order of their ids.
  const inOrder = (name: CollectionName) => [...rowsOf(name)].sort((a, b) => compareText(a.id, b.id))
  return Object.fromEntries(COLLECTIONS.map((name) => [name, inOrder(name).map(plain)]))
}

it('leaves nothing that names the dropped product, and brings all of it back from the trash', async () => {
  await openTestBusiness(BOOKS)
  const before = booksNow()
  const { item } = await mergeProducts('kept', 'dropped')

  // The trail is looked at apart, because it is meant to go on naming the product that was removed
  // from the catalogue.
  const { trail, ...others } = getData()
  // In these fields, and in values with a `mergeId`, the merge itself notes the old id. The search
  // below leaves them out, so a hit means a reference that was not moved.
  const isOfMerge = (field: string) => ['mergedIds', 'mergedFrom', 'firstCosts'].includes(field)
  expect(
    JSON.stringify(others, (field, value) => (isOfMerge(field) || value?.mergeId ? undefined : value)),
  ).not.toContain('dropped')
  expect(trail).toMatchObject([{ coll: 'catalog', docId: 'dropped' }])
  // 10 at 2.000 and 3 at 3.500.
  expect(productNow('kept')).toMatchObject({ stock: 13, costPrice: 2_346, barcode: '123', usageCount: 5 })
  // The cake took 2 of the dropped product and 1 of the kept one. Both now have the same key, so
  // the amounts must be added up; if one overwrote the other, the cake would use too little.
  expect(storedRow('catalog', 'cake')?.recipe).toEqual(aRecipe({ kept: 3 }))
  expect(storedRow('vanLoads', 'van')).toMatchObject({ load: { kept: 3 }, back: { kept: 1 } })
  expect(item).toMatchObject({ id: 'product-dropped', label: 'دمج «سكّر» في «سكر»', date: isoDay() })
  expect(await auditEvents()).toMatchObject([
    { label: item.label, before: { keepStock: 10, dropStock: 3 }, after: { stock: 13, costPrice: 2_346 } },
  ])

  expect(await restoreTrash([item])).toMatchObject({ done: [item], refused: [] })
  expect(booksNow()).toEqual(before)
  // Nothing is merged any more at this point, and undoing once more passes quietly instead of
  // failing.
  await undoMergeOf('dropped')
  await expect(mergeProducts('kept', 'kept')).rejects.toThrow('اختر صنفين مختلفين للدمج.')
})

// The kept product has no sale price of its own. Counted in the same unit, it takes the other's
// 5,000 and 4,000. Where the other is counted in cartons, 5,000 is the price of 12 pieces, so the
// kept product stays without a price.
it.each([
  { what: 'for what the others were', unit: undefined, price: 5_000, wholesale: 4_000 },
  { what: 'for nothing yet where the others are cartons of them', unit: 'كرتونة', price: 0 },
])(
  'sells goods that were only bought $what, until they are apart again',
  async ({ unit, price, wholesale }) => {
    // The pack says that a carton holds 12 of these, which is how goods counted in cartons can be
    // merged into goods counted by the piece.
    const bought = { ...KEPT, salePrice: 0, packs: [{ unit: 'كرتونة', per: 12 }] }
    await openTestBusiness({
      catalog: [bought, { ...DROPPED, unit, salePrice: 5_000, wholesalePrice: 4_000 }],
    })
    const prices = () => [productNow('kept')?.salePrice, productNow('kept')?.wholesalePrice]
    await mergeProducts('kept', 'dropped')
    expect(prices()).toEqual([price, wholesale])
    await undoMergeOf('dropped')
    expect(prices()).toEqual([0, undefined])
  },
)

it('gives no carton the price that a list has for a smaller one of the other product', async () => {
  // Both products call their larger pack by the same name, but it holds 24 in one and 12 in the
  // other. The smaller pack holds 6 in both.
  const inPacks = (per: number) => [
    { unit: 'كرتونة', per },
    { unit: 'علبة', per: 6 },
  ]
  const packPrices = { dropped: { كرتونة: 9_000, علبة: 5_000 } }
  await openTestBusiness({
    catalog: [
      { ...KEPT, packs: inPacks(24) },
      { ...DROPPED, packs: inPacks(12) },
    ],
    priceLists: [aPriceList({ id: 'list', packPrices })],
  })
  const { item } = await mergeProducts('kept', 'dropped')
  // Only the pack of 6 means the same goods on both sides, so its price moves over. 9,000 was
  // asked for 12 pieces and would be wrong for a carton of 24, so it waits in the merge until the
  // products are apart.
  expect(storedRow('priceLists', 'list')?.packPrices).toEqual({ kept: { علبة: 5_000 } })
  await restoreTrash([item])
  expect(storedRow('priceLists', 'list')?.packPrices).toEqual(packPrices)
})

it('keeps the price of a can on a list when cartons of them are merged into cans, and gives the list back', async () => {
  const cans = { ...KEPT, unit: 'علبة', salePrice: 1_250, wholesalePrice: 750 }
  // The product is counted in cartons, so a can is a pack of one twenty-fourth. The list prices
  // that pack alone and says nothing of the carton.
  const cartons = { ...DROPPED, unit: 'كرتونة', salePrice: 30_000, packs: [{ unit: 'علبة', per: 1 / 24 }] }
  const packPrices = { dropped: { علبة: 1_000 } }
  await openTestBusiness({
    settings: { wholesalePrices: true },
    catalog: [cans, cartons, aProduct({ id: 'other' })],
    priceLists: [aPriceList({ id: 'list', packPrices })],
  })
  await mergeProducts('kept', 'dropped')
  // Of the cartons he paid the sale price.
  const merged = { prices: { kept: 1_000 }, packPrices: { kept: { كرتونة: 30_000 } } }
  // A can is the kept product's own unit, so the price of 1,000 moves from the packs to the plain
  // prices. The carton's 30,000 is written out, since 24 cans at the list price would come to
  // 24,000, which is not what the customer paid.
  expect(storedRow('priceLists', 'list')).toMatchObject(merged)

  // A phone that hasn't heard of the merge asks another price, and this one prices other goods.
  await seed({
    priceLists: [
      aPriceList({ id: 'list', ...merged, packPrices: { ...merged.packPrices, dropped: { علبة: 1_100 } } }),
    ],
  })
  // The price that the other phone wrote under the old id is the newer one, so 1,100 takes the
  // place of 1,000 for the kept product.
  await pointLateReferences()
  await setListPrices('list', [{ productId: 'other', price: 500 }])
  const prices = { kept: 1_100, other: 500 }
  expect(storedRow('priceLists', 'list')).toMatchObject({ ...merged, prices })
  // What happened during the merge has to be sorted out: the later price of 1,100 goes back with
  // the dropped product, and the price of the third product, which has nothing to do with the
  // merge, stays.
  await undoMergeOf('dropped')
  expect(storedRow('priceLists', 'list')).toMatchObject({
    prices: { other: 500 },
    packPrices: { dropped: { علبة: 1_100 } },
  })
  // The match above allows for further keys, so a price left behind under the kept product would
  // show only here.
  expect(JSON.stringify(storedRow('priceLists', 'list'))).not.toContain('kept')
})

/**
 * Bills made here share one id, so saving a second one changes the first. The total is worked out
 * from the unit cost; a caller who sets another `unitCost` must give the same `landedUnitCost`
 * with it.
 */
function aBillFor(qty: number, fields: Partial<PurchaseItem> = {}) {
  const item = aPurchaseItem({ productId: 'dropped', qty, unitCost: 3_500, landedUnitCost: 3_500, ...fields })
  return aPurchase({ items: [item], goodsTotal: qty * item.unitCost })
}

const THREE = [KEPT, DROPPED, aProduct({ id: 'third', stock: 5, costAnchor: { qty: 5, cost: 2_000 } })]
const MOVES = [aStockMove({ productId: 'dropped', qty: 3 })]

// Handed over together, the items come with the earlier merge first, though the later one has to
// be undone before it. That nothing is refused shows that `restoreTrash` finds the right order by
// itself.
it.each([
  { order: 'together', undo: [['dropped', 'third']] },
  { order: 'one after the other', undo: [['third'], ['dropped']] },
])('gives three products their own stock back, undone $order', async ({ undo }) => {
  await openTestBusiness({ catalog: THREE, stockMoves: MOVES })
  const items = new Map<string, Awaited<ReturnType<typeof mergeProducts>>['item']>()
  for (const id of ['dropped', 'third']) items.set(id, (await mergeProducts('kept', id)).item)
  // 10, 3 and 5 pieces.
  expect(productNow('kept')?.stock).toBe(18)

  for (const ids of undo) {
    const { refused } = await restoreTrash(ids.flatMap((id) => items.get(id) ?? []))
    expect(refused).toEqual([])
    await expectStockToHold()
  }
  expect(['kept', 'dropped', 'third'].map((id) => productNow(id)?.stock)).toEqual([10, 3, 5])
})

// The anchors hold all the goods, so the costs can be followed by hand: 10 at 2,000, 10 at 4,000
// and 20 at 5,000 are worth 160,000, which is 4,000 for each of the 40.
it('takes no more than its own goods out of the cost while another product stays merged', async () => {
  const aKind = (id: string, stock: number, cost: number) =>
    aProduct({ id, stock, costPrice: cost, costAnchor: { qty: stock, cost } })
  await openTestBusiness({
    catalog: [aKind('kept', 10, 2_000), aKind('dropped', 10, 4_000), aKind('third', 20, 5_000)],
  })
  const { item } = await mergeProducts('kept', 'dropped')
  const { item: laterItem } = await mergeProducts('kept', 'third')
  expect(productNow('kept')).toMatchObject({ stock: 40, costPrice: 4_000 })

  await restoreTrash([laterItem])
  // The 20 pieces leave at their own 5,000, so 60,000 stays for the other 20, or 3,000 each. Taken
  // out at the common cost they would leave the average at 4,000.
  expect(productNow('kept')).toMatchObject({ stock: 20, costPrice: 3_000 })
  await restoreTrash([item])
  expect(productNow('kept')).toMatchObject({ stock: 10, costPrice: 2_000 })
})

it('counts for the kept product what another phone sells of the dropped one before it hears of the merge', async () => {
  await openTestBusiness({ catalog: [KEPT, DROPPED], stockMoves: MOVES })
  await mergeProducts('kept', 'dropped')
  await seed({
    invoices: [anInvoice({ id: 'late', items: [sold] })],
    stockMoves: [
      aStockMove({ id: 'late-0', productId: 'dropped', invoiceId: 'late', qty: -2, reason: 'sale' }),
    ],
  })
  // 13 less the 2 sold elsewhere, even before anything is pointed anew: the stock shown already
  // counts moves under the old id for the product that took it over. Pointing must therefore not
  // take them off a second time.
  expect(productNow('kept')?.stock).toBe(11)

  expect(await pointLateReferences()).toEqual(['dropped'])
  expect(storedRow('invoices', 'late')?.items).toMatchObject([{ productId: 'kept', qty: 2 }])
  expect(productNow('kept')?.stock).toBe(11)
  await expectStockToHold()
  // The second call finds no old id any more. It can run again and again without changing the
  // books.
  expect(await pointLateReferences()).toEqual([])
})

it('takes what another phone has sold since the merge at the common cost, and at its own once they are apart', async () => {
  await openTestBusiness({ catalog: [KEPT, { ...DROPPED, costAnchor: { qty: 3, cost: 3_500 } }] })
  await mergeProducts('kept', 'dropped')
  // Later than the merge, because only goods that went out after it are given the common cost. An
  // earlier sale under the old id would belong to the time when the product had its own.
  const createdAt = isoTime(Date.now() + 1_000)
  await seed({
    invoices: [anInvoice({ id: 'late', date: isoDay(), createdAt, items: [{ ...sold, costAtSale: 3_500 }] })],
    stockMoves: [
      aStockMove({
        id: 'late-0',
        productId: 'dropped',
        invoiceId: 'late',
        qty: -2,
        reason: 'sale',
        date: isoDay(),
        createdAt,
      }),
    ],
  })
  const cost = () => storedRow('invoices', 'late')?.items[0]?.costAtSale
  await pointLateReferences()
  // The other phone wrote down 3,500, the cost it knew. The goods came from the common shelf,
  // where (10 × 2,000 + 3 × 3,500) / 13 gives 2,346.
  expect(cost()).toBe(2_346)
  await undoMergeOf('dropped')
  expect(cost()).toBe(3_500)
})

it('has in the common cost of three products what another phone bought of the first that was merged', async () => {
  await openTestBusiness({ catalog: THREE, stockMoves: MOVES })
  await mergeProducts('kept', 'dropped')
  const bought = { purchaseId: 'late', qty: 10, unitCost: 8_000, reason: 'purchase' } as const
  // The purchase arrives between the two merges and nothing calls `pointLateReferences`, so the
  // second merge itself has to count goods that are still written under the first dropped id.
  // Without any rounding the average would be 120,500 / 28, about 4,303.571.
  await seed({
    purchases: [{ ...aBillFor(10, { unitCost: 8_000, landedUnitCost: 8_000 }), id: 'late' }],
    stockMoves: [aStockMove({ id: 'late-0', productId: 'dropped', ...bought })],
  })
  await mergeProducts('kept', 'third')
  // 15 at 2.000, 3 at 3.500 and 10 at 8.000, and each merge rounds their average.
  expect(productNow('kept')).toMatchObject({ stock: 28, costPrice: 4_303.286 })
  await expectStockToHold()
})

// The form still holds the old id when it is saved. The 13 pieces become 11 by the sale of 2 or 15
// by the purchase of 2, instead of the goods going to a product that is no longer there.
it.each([
  { form: 'a sale', save: () => saveInvoice(anInvoiceInput({ items: [sold] })), left: 11 },
  { form: 'a purchase', save: () => savePurchase(aBillFor(2)), left: 15 },
])(
  'counts for the kept product what $form brings whose form was open before the merge',
  async ({ save, left }) => {
    await openTestBusiness({ catalog: [KEPT, DROPPED], stockMoves: MOVES })
    await mergeProducts('kept', 'dropped')
    await save()
    expect(productNow('kept')?.stock).toBe(left)
    await expectStockToHold()
  },
)

it('leaves the goods of a purchase in stock that is saved again after a merge without a line', async () => {
  await openTestBusiness({ catalog: [KEPT, DROPPED], stockMoves: MOVES })
  await savePurchase(aBillFor(6))
  await setDatabaseLine({ state: 'unreachable' })
  // Without a connection the merge leaves the lines of documents as they are, so the bill opened
  // next still names the dropped product.
  await mergeProducts('kept', 'dropped')
  const opened = storedRow('purchases', 'purchase')
  expect(opened).toMatchObject({ items: [{ productId: 'dropped' }] })

  await savePurchase({ ...aBillFor(7), opened })
  // 10 + 3 + 6 pieces were merged, and the bill now says 7 instead of 6, so there is one more.
  // `opened` is the bill as the form found it; the 6 it brought must be replaced by the 7, not
  // lost or counted beside them.
  expect(productNow('kept')?.stock).toBe(20)
  await setDatabaseLine({ state: 'reachable' })
  await expectStockToHold()
})

it('gives a product that was first bought while it was merged a cost from which the next purchase goes on', async () => {
  // The anchor is left out, so the kept product has no noted beginning of its own when the merge
  // and the first purchase come.
  const { costAnchor: _, ...untouched } = KEPT
  await openTestBusiness({ catalog: [untouched, DROPPED], stockMoves: MOVES })
  const { item } = await mergeProducts('kept', 'dropped')
  const purchase = aBillFor(10, { productId: 'kept', unitCost: 4_000, landedUnitCost: 4_000 })
  await savePurchase(purchase)
  await restoreTrash([item])
  // After parting, the kept product has its 10 at 2,000 and the 10 bought at 4,000, which average
  // 3,000. Saving the same bill again must give the same figures, not average the purchase in
  // twice.
  expect(productNow('kept')).toMatchObject({ stock: 20, costPrice: 3_000 })

  await savePurchase(purchase)
  expect(productNow('kept')).toMatchObject({ stock: 20, costPrice: 3_000 })
})

it('never writes over the lines that another phone has changed while this one had no line', async () => {
  const part = { productId: 'dropped', name: 'سكّر', qty: 1, unitPrice: 1_000, kind: 'part' } as const
  await openTestBusiness({
    catalog: [KEPT, DROPPED],
    stockMoves: [
      ...MOVES,
      aStockMove({ id: 'sale-0', productId: 'dropped', invoiceId: 'sale', qty: -2, reason: 'sale' }),
    ],
    invoices: [anInvoice({ id: 'sale', items: [sold] })],
    workOrders: [aWorkOrder({ lines: [part] })],
    recurring: [aRecurringInvoice({ lines: [part] })],
  })
  await setDatabaseLine({ state: 'unreachable' })
  // Another phone's changes are laid into the books while this one is cut off, so the merge is
  // made from lines that are already out of date: here the sale has 2 pieces, there it has 1 and a
  // second line.
  await seed({
    invoices: [anInvoice({ id: 'sale', items: [{ ...sold, qty: 1 }, anInvoiceLine()] })],
    workOrders: [aWorkOrder({ lines: [{ ...part, qty: 5 }] })],
    recurring: [aRecurringInvoice({ lines: [{ ...part, qty: 5 }] })],
  })
  await mergeProducts('kept', 'dropped')
  // 10 + 3 − 2: the stock is right at once, though the lines of the documents wait until the
  // connection is back.
  expect(productNow('kept')?.stock).toBe(11)

  await setDatabaseLine({ state: 'reachable' })
  await writesAnswered()
  // The other phone's sale has to have arrived first. Run any earlier, the pointing would work on
  // the old single line.
  await whenData(({ invoices }) => invoices?.[0]?.items.length === 2)
  await pointLateReferences()
  // The quantity and the second line are those of the other phone; only the product was changed.
  // `mergedFrom` keeps the old id on the line, so that undoing the merge can tell whose goods they
  // were.
  expect(storedRow('invoices', 'sale')?.items).toEqual([
    { ...sold, qty: 1, productId: 'kept', mergedFrom: 'dropped' },
    anInvoiceLine(),
  ])
  const lines = [{ productId: 'kept', qty: 5 }]
  expect(getData()).toMatchObject({ workOrders: [{ lines }], recurring: [{ lines }] })
})

// Some rows have no `problem`: they stand beside the refused ones to show where the limit lies,
// and expect the merge to go through.
describe('refuses', () => {
  it.each([
    { who: 'a cashier', role: 'cashier', problem: 'دمج الأصناف متاح للمالك والشريك والمدير فقط.' },
    {
      who: 'no manager, though a van that he may not see carries the product',
      role: 'manager',
      problem: null,
    },
  ] as const)('$who', async ({ role, problem }) => {
    await openTestBusiness(BOOKS)
    await continueAs(role, { grants: { seeReports: false } })
    const merging = mergeProducts('kept', 'dropped')
    if (problem) await expect(merging).rejects.toThrow(problem)
    else await expect(merging).resolves.toBeTruthy()
    // The manager lacks the right to see some of the books. The merge must not send a write that
    // the database turns down, which would leave it half done.
    expect(await takeRefusedWrites()).toEqual([])
  })

  // A bill that covers line `a`, but whose sale `gone` is not in the books. For a delivery the
  // order then counts as unpaid again and blocks the merge; at the counter the bill is enough for
  // it to count as paid.
  const bills = { gone: { at: '2024-05-07T10:00:00.000Z', lineKeys: ['a'] } }
  it.each([
    { order: 'that is yet to be paid', fields: {}, problem: 'في الطلب المفتوح رقم 7' },
    { order: 'whose sale was deleted', fields: { bills, channel: 'delivery' }, problem: 'رقم 7' },
    { order: 'that was paid at the counter', fields: { bills }, problem: null },
  ] as const)('a product in an open order $order, though no screen shows the orders', async (asked) => {
    const line = {
      name: 'سكّر',
      qty: 1,
      unitPrice: 1,
      station: '',
      round: 1,
      addedAt: '2024-05-07T10:00:00.000Z',
    }
    await openTestBusiness({
      ...BOOKS,
      orders: [anOrder({ number: '7', lines: { a: { ...line, productId: 'dropped' } }, ...asked.fields })],
    })
    const merging = mergeProducts('kept', 'dropped')
    if (asked.problem) await expect(merging).rejects.toThrow(asked.problem)
    else await expect(merging).resolves.toBeTruthy()
  })

  it('to undo a merge into a product that is gone, or twice', async () => {
    await openTestBusiness(BOOKS)
    const { item } = await mergeProducts('kept', 'dropped')
    await undoMergeOf('dropped')
    expect((await restoreTrash([item])).refused).toMatchObject([{ message: 'الصنف موجود في الأصناف بالفعل' }])

    // Once undone, the same two products can be merged again, and that merge has a trash item of
    // its own.
    const again = await mergeProducts('kept', 'dropped')
    await deleteProducts(['kept'])
    expect((await restoreTrash([again.item])).refused).toMatchObject([{ message: 'الصنف الذي دُمج فيه حُذف' }])
  })

  it('to undo the first of two merges in a row, and says which comes before it', async () => {
    await openTestBusiness({ catalog: THREE })
    const { item } = await mergeProducts('kept', 'dropped')
    // The product that took over the first one is now merged away itself, so the first merge has
    // nothing to be taken out of until this one is undone. Given both items, the restoring sorts
    // that out, whatever their order.
    const { item: later } = await mergeProducts('third', 'kept')
    expect((await restoreTrash([item])).refused).toMatchObject([
      { message: 'الصنف الذي دُمج فيه حُذف بدمجه في صنف آخر، استعد «سكر» أولًا' },
    ])
    expect((await restoreTrash([item, later])).refused).toEqual([])
  })

  it('to part goods that have become one with others since, or are counted in another unit', async () => {
    await openTestBusiness({ catalog: THREE.map((product) => ({ ...product, unit: 'كرتونة' })) })
    const { item } = await mergeProducts('kept', 'dropped')
    const { item: later } = await mergeProducts('kept', 'third')
    const problem = async () => (await restoreTrash([item])).refused.map(({ message }) => message).join()
    // The goods of the third product came into the same shelf later, so they have to leave it
    // first.
    expect(await problem()).toContain('استعد ذلك الصنف أولًا')
    await restoreTrash([later])
    // One new unit holds 12 of the old, so the quantities noted by the merge no longer count the
    // same thing as the stock does.
    await saveProduct({ id: 'kept', name: 'سكر', unit: 'كيس' }, undefined, { unitsInOne: 12 })
    const { stock } = productNow('kept') ?? {}
    expect(await problem()).toContain('تغيّرت وحدة «سكر»')
    // A refused undo must leave the stock as it was, not stop with part of the goods taken out.
    expect(productNow('kept')?.stock).toBe(stock)
  })

  it('to part them without a line once some were sold, whose cost could not follow', async () => {
    await openTestBusiness({ catalog: [KEPT, DROPPED] })
    const { item } = await mergeProducts('kept', 'dropped')
    // This sale takes the common cost. Parting the products gives the kept one its own cost again,
    // and the sale has to follow, which is refused here without a connection instead of being left
    // undone.
    await saveInvoice(anInvoiceInput({ items: [anInvoiceLine({ productId: 'kept' })] }))
    await setDatabaseLine({ state: 'unreachable' })
    expect((await restoreTrash([item])).refused).toMatchObject([
      { message: expect.stringContaining('اتصل بالإنترنت') },
    ])
  })
})

it.each([
  {
    where: 'on a line that does not answer',
    open: async () => {
      await openTestBusiness(BOOKS)
      // An answer would take an hour, far longer than the test may run, so it passes only if
      // neither merging nor parting waits for the database.
      await setDatabaseLine({ state: 'slow', delayMs: 3_600_000 })
    },
  },
  {
    where: 'in a demo',
    open: async () => {
      markShotsBuild()
      setDemoFlag(true)
      // Each collection gets a list, so those that `BOOKS` leaves out are empty instead of not
      // loaded.
      const empty = Object.fromEntries(COLLECTIONS.map((name) => [name, []]))
      const { settings: _, orders: __, ...books } = BOOKS
      seedStore({ ...empty, ...books, settings: DEFAULT_SETTINGS })
    },
  },
])('merges and parts $where', async ({ open }) => {
  await open()
  // Taken after `open`, since the two cases fill the store in different ways and each is compared
  // with its own beginning.
  const before = booksNow()
  const { item } = await mergeProducts('kept', 'dropped')
  expect(productNow('kept')?.stock).toBe(13)
  expect((await restoreTrash([item])).refused).toEqual([])
  expect(booksNow()).toEqual(before)
})

// The basket is made to order from 3 soaps at 2 each, hence its cost of 6, while its double is
// counted on the shelf and empty. Whichever id stays must behave like the basket; if the empty
// shelf won, sales would stop using up soap.
it.each([
  ['basket', 'double'],
  ['double', 'basket'],
] as const)('goes on making to order what has an empty double: %s stays', async (keepId, dropId) => {
  await openTestBusiness({
    catalog: [
      aProduct({ id: 'soap', stock: 100, costPrice: 2 }),
      aProduct({ id: 'basket', stock: 0, costPrice: 6, trackStock: false, recipe: aRecipe({ soap: 3 }) }),
      aProduct({ id: 'double', stock: 0, costPrice: 0 }),
    ],
  })
  await mergeProducts(keepId, dropId)
  expect(productNow(keepId)).toMatchObject({ trackStock: false, costPrice: 6 })
  await saveInvoice(anInvoiceInput({ items: [anInvoiceLine({ productId: keepId, qty: 5 })] }))
  expect(productNow('soap')?.stock).toBe(100 - 5 * 3)
  await undoMergeOf(dropId)
  // The way of counting belongs to each product again: the double is back on the shelf with
  // nothing on it, and the 5 baskets sold have not become its debt.
  expect(productNow('double')).toMatchObject({ trackStock: true, stock: 0 })
  await expectStockToHold()
})

it('keeps selling the merged product by its moves', async () => {
  await openTestBusiness({ catalog: [KEPT, DROPPED], stockMoves: MOVES })
  await mergeProducts('kept', 'dropped')
  await saveInvoice(anInvoiceInput({ items: [anInvoiceLine({ productId: 'kept', qty: 4 })] }))
  // 13 less 4. What goes out at the average leaves the average as it is, so the cost stays at
  // 2,346.
  expect(productNow('kept')).toMatchObject({ stock: 9, costPrice: 2_346 })
  await expectStockToHold()
})

// The dropped product's 3 pieces are told once by the anchor and once by a move, as the merge has
// to work out the common cost from either.
it.each([
  { goods: 'came with it', stockMoves: [], costAnchor: { qty: 3, cost: 3_500 } },
  { goods: 'were bought', stockMoves: MOVES, costAnchor: DROPPED.costAnchor },
])(
  'merges anew, not as planned, once the cost of goods that $goods has changed',
  async ({ stockMoves, costAnchor }) => {
    await openTestBusiness({ catalog: [KEPT, { ...DROPPED, costAnchor }], stockMoves })
    // The database turns the merge down, but the writes stay in the journal with the figures
    // planned at this moment, an average of 2,346.
    await setDatabaseLine({ state: 'refusing' })
    await mergeProducts('kept', 'dropped')
    await takeRefusedWrites()
    await setDatabaseLine({ state: 'reachable' })

    // A new cost of 3,000 makes the planned average wrong before the writes are tried again.
    await saveProduct({ id: 'kept', name: 'سكر', costPrice: 3_000 })
    for (const { id } of syncJournal().refused) await retryRefused(id)
    await expectStockToHold()
    // Trying again must not put the old plan over the cost typed since, so both products are still
    // apart with their own stock. Only a new merge, which reads the costs afresh, joins them.
    expect(storedRow('catalog', 'kept')).toMatchObject({ stock: 10, costPrice: 3_000 })
    expect(storedRow('catalog', 'dropped')).toMatchObject({ stock: 3 })

    await mergeProducts('kept', 'dropped')
    // 10 at 3.000 and 3 at 3.500.
    expect(productNow('kept')).toMatchObject({ stock: 13, costPrice: 3_115 })
    await expectStockToHold()
  },
)

describe('the kept product', () => {
  const paper = aProduct({ id: 'kept', name: 'ورق A4', barcode: '555', altNames: ['قرطاس'] })
  // One of the other names is shared with the kept product and one is not, so the cases show both
  // that nothing is listed twice and that new words are taken over.
  const goneNames = { id: 'dropped', name: 'ورق ايه فور', barcode: '777', altNames: ['قرطاس', 'رزمة'] }

  it('is called as the other one was too until the merge is taken back, whatever names were typed since', async () => {
    const longName = 'ورق أبيض للطابعات 80 غ، 5 رزم في الكرتونة، 500 ورقة في الرزمة، مقاس A4'
    await openTestBusiness({
      catalog: [paper, aProduct(goneNames), aProduct({ id: 'third', name: longName, barcode: '555' })],
    })
    await mergeProducts('kept', 'third')
    const { item } = await mergeProducts('kept', 'dropped')
    // The barcode of the third product is not added, because it is the kept product's own. From
    // the other one come its name, its barcode and the one word that was not there yet.
    expect(storedRow('catalog', 'kept')?.altNames).toEqual(['قرطاس', longName, 'ورق ايه فور', '777', 'رزمة'])

    const altNames = ['دوبل', longName, 'ورق ايه فور', '777']
    await saveProduct({ id: 'kept', name: 'ورق A4', altNames })
    await restoreTrash([item])
    // Undoing takes out the name and barcode that this merge brought. The name typed by hand
    // stays, and so does the long one, since the third product is still merged.
    expect(storedRow('catalog', 'kept')?.altNames).toEqual(['دوبل', longName])
    expect(storedRow('catalog', 'dropped')).toMatchObject(goneNames)
  })

  it('gives up none of its own names for those of the other, and no barcode of either', async () => {
    // Seven names of its own leave no room for everything. The name and the barcode of the other
    // product are still added, while its two search words, one of which was taken over above, are
    // given up.
    const altNames = [...'1234567'].map((name) => `اسم ${name}`)
    await openTestBusiness({ catalog: [{ ...paper, altNames }, aProduct(goneNames)] })
    await mergeProducts('kept', 'dropped')
    expect(storedRow('catalog', 'kept')?.altNames).toEqual([...altNames, 'ورق ايه فور', '777'])
  })

  it('is meant by the name and the barcode of the other, and by no word that only helped to find one of them', async () => {
    await openTestBusiness({ catalog: [paper, aProduct(goneNames)] })
    // Gives those of the four texts that by themselves mean the kept product. Two are the other
    // product's name and barcode, two are words that merely help a search.
    const meant = () =>
      ['ورق ايه فور', '777', 'قرطاس', 'رزمة'].filter(
        (text) => productCalled(getData().catalog, text)?.id === 'kept',
      )
    const { item } = await mergeProducts('kept', 'dropped')
    expect(meant()).toEqual(['ورق ايه فور', '777'])
    await restoreTrash([item])
    expect(meant()).toEqual([])
    // The field goes altogether, so that the product is stored as it was before any merge.
    expect(storedRow('catalog', 'kept')).not.toHaveProperty('mergedNames')
  })
})
