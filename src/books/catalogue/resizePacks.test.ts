/*
 * Checks what becomes of stock, cost, books and older papers when a box turns out to hold another
 * number of pieces than was believed. A test opens a business, posts papers with the old size,
 * corrects the size through saveProduct, often posts or undoes something more, and then compares
 * the shelf with the journal. The steps share one store and build on each other, so each is
 * awaited before the next, mostly with laterMoment in between. Since a box has one fixed cost, the
 * expected figures can be worked out in whole boxes and then turned into pieces of the size that
 * is true by then.
 */
import { deleteSiteIssue, saveSiteIssue } from '@/books/projects/siteIssues'
import { deletePurchase } from '@/books/purchases/deletePurchase'
import { savePurchaseReturn } from '@/books/purchases/purchaseReturns'
import { savePurchase } from '@/books/purchases/savePurchase'
import { convertQuote, duplicateInvoice } from '@/books/sales/copyInvoice'
import { createCustomerReturn } from '@/books/sales/customerReturn'
import { deleteInvoice } from '@/books/sales/deleteInvoice'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { saveCount } from '@/books/stock/adjustments'
import { liveBatchesNow, saveBatch } from '@/books/stock/batches'
import { putLateSoldCosts } from '@/books/stock/soldCosts'
import { expectStockToHold, productNow } from '@/books/stock/testing/laws'
import { writeOffStock } from '@/books/stock/writeOffs'
import { exchangeAtTill } from '@/books/till/exchangeAtTill'
import { sellAtTill } from '@/books/till/sellAtTill'
import { restoreTrash } from '@/books/trash/restoreTrash'
import { storedTrash } from '@/books/trash/testing/testTrash'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { costInDoubt } from '@/core/accounting/mistypedCost'
import { balancesOf } from '@/core/accounting/testing/laws'
import { findPackByBarcode, type PackSize } from '@/core/catalogue/packs'
import type { Product } from '@/core/catalogue/product'
import { type IssueDirection, siteMaterials } from '@/core/projects/site/siteMaterials'
import { aProject } from '@/core/projects/testing/fixtures'
import { billedGoods } from '@/core/purchases/billedGoods'
import { latestMoves, productFile } from '@/core/reports/productFile'
import { stockValue } from '@/core/reports/stockFigures'
import { allocateReturn } from '@/core/sales/returns'
import { anInvoiceLine, aSupplier } from '@/core/sales/testing/fixtures'
import { foundBefore } from '@/core/stock/foundGoods'
import { shelfCorrected } from '@/core/stock/packsCorrected'
import { type CountedPack, moveIdAt, movesOfProduct } from '@/core/stock/stockMove'
import { aProduct, aPurchase, aPurchaseItem, aStockMove } from '@/core/stock/testing/fixtures'
import { EMPTY_CART } from '@/core/till/cart'
import { addPack } from '@/core/till/cartLines'
import { addDays, DAY_MS, type IsoDay, isoDay, isoTime } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import type { UnitName } from '@/core/values/units'
import { setDatabaseLine } from '@/platform/local/database/builtInDatabase'
import { getData, storedRow } from '@/store/state/snapshot'
import { beginFirstLoad } from '@/store/sync/progress'
import {
  continueAs,
  openTestBusiness,
  seed,
  takeRefusedWrites,
  writesAnswered,
} from '@/store/testing/testBusiness'
import { getHeld, getPosCart, holdCart, recallHeld, setPosCart } from '@/store/till/carts'
import { useReturnable } from '@/store/views/returns'
import { mergeProducts } from './merge/mergeProducts'
import { undoMergeOf } from './merge/unmergeProducts'
import { laterMoment, saveProduct } from './saveProduct'

/**
 * The real clock is held here before a spy takes its place. passDays adds its days to this one; if
 * its mock asked Date.now instead, it would call itself without end.
 */
const clock = Date.now

// Puts Date.now back, so that a test that moved the day on leaves the true time to the next one.
afterEach(() => jest.restoreAllMocks())

/**
 * What a box costs stays the same whatever it is said to hold, so a correction moves only the cost
 * of a piece: 4,000 at 12 pieces, 2,400 at 20, 2,000 at 24 and 1,600 at 30.
 */
const BOX_COST = 48_000
/**
 * A line bears its pieces and its boxes side by side: inBoxes(2, 20) is 40 pieces in 2 boxes. From
 * that pair follows what a box was taken to hold when the line was written.
 */
const inBoxes = (count: number, per: number) => ({ qty: count * per, packUnit: 'علبة', packQty: count })
/** While boxes are the unit itself, each is one of them. */
const AS_UNIT = 1

/** A bill that is stored already is put right. */
async function bill(
  id: string,
  boxes: number,
  per: number,
  productId = 'product',
  expiresAt?: IsoDay,
  date = isoDay(),
) {
  const unitCost = BOX_COST / per
  const cost = { unitCost, landedUnitCost: unitCost }
  // Where the box is the unit itself there is no pack to name, so the line has a quantity alone:
  // 10 boxes are a `qty` of 10 at 48,000 each.
  const goods = per === AS_UNIT ? { qty: boxes } : inBoxes(boxes, per)
  const item = aPurchaseItem({ productId, ...goods, ...cost, expiresAt })
  // The total goes by boxes and not by pieces. Five boxes of 20 are 100 pieces at 2,400, which
  // makes 240,000, and five of 24 come to the same.
  const total = boxes * BOX_COST
  await savePurchase(aPurchase({ id, date, items: [item], goodsTotal: total, total, createdAt: undefined }))
  await laterMoment()
}

/**
 * The tests give `growth` where a wrong size is corrected, and leave it out where a pack only gets
 * another name or is of another size from now on. Older papers are to be read anew in the first
 * case alone.
 */
const packsAre = (packs: readonly PackSize[], options?: Parameters<typeof saveProduct>[2]) =>
  saveProduct({ id: 'product', name: 'أكواب', packs }, undefined, options).then(laterMoment)

/** From now on a box holds `per`, and so many pieces stand there. */
const resize = (per: number, pieces: number, unit = 'علبة') =>
  packsAre([{ unit, per }], { growth: pieces - (productNow()?.stock ?? 0) })

async function sell(goods: { readonly qty: number }, id = 'sale'): Promise<void> {
  // The line takes the cost that the product has at this moment. Saved again under the same id it
  // puts the first sale right, so a test with two sales gives the second its own id. takeBack
  // looks for 'sale' and 'later'.
  const line = anInvoiceLine({ productId: 'product', ...goods, costAtSale: productNow()?.costPrice })
  await saveInvoice(anInvoiceInput({ id, date: isoDay(), items: [line] }))
  await laterMoment()
}

/** With so many of a later sale. */
const takeBack = (qty: number, ofLater = 0, isDamaged = false) =>
  createCustomerReturn(
    { customerId: 'customer-1', customerName: 'سالم' },
    {
      ...(isDamaged && { restock: { 'sale#0': false } }),
      allocations: [
        { invoiceId: 'sale', lineIndex: 0, qty },
        ...(ofLater ? [{ invoiceId: 'later', lineIndex: 0, qty: ofLater }] : []),
      ],
    },
  )

const open = (per: number, stock = 0) =>
  openTestBusiness({
    catalog: ['product', 'other'].map((id) => {
      // Both products have the same pack and no cost, so a cost comes only from what is billed or
      // typed afterwards. The product 'other' starts empty and serves the merges.
      const packs = [{ unit: 'علبة', per }]
      return aProduct({
        id,
        unit: 'حبة',
        stock: id === 'product' ? stock : 0,
        costPrice: 0,
        packs,
      })
    }),
  })

/**
 * Five boxes of 20 are 100 pieces. Two boxes sold leave 60, which are 72 once a box holds 24.
 */
const boughtAndSold = async (goods: { readonly qty: number }) => {
  await bill('a', 5, 20)
  await sell(goods)
}

// In a row, `first` stands on the shelf before any paper, `pieces` is the shelf right after the
// correction to 24, and `left` is what must stand there in the end. In the first row 20 and 100
// boxes of 20 are 101 boxes, so 2,424 pieces. With the bill gone one box remains, which is 24.
it.each([
  {
    what: 'older goods once the bill beside them is deleted, and their cost is typed',
    first: 20,
    before: () => bill('a', 100, 20),
    pieces: 2_424,
    after: async () => {
      await deletePurchase('a')
      await saveProduct({ id: 'product', name: 'أكواب', costPrice: 2_000 })
    },
    left: 24,
  },
  {
    what: 'as many boxes as the bill has had in truth',
    first: 20,
    before: () => bill('a', 100, 20),
    pieces: 2_424,
    // The bill falls from 100 boxes to 10, still written with 20 in each. Its boxes count 24 by
    // now, so 24 + 240 = 264 remain, and not 24 + 200.
    after: () => bill('a', 10, 20),
    left: 264,
  },
  {
    what: 'the boxes of the other bill',
    before: () => bill('a', 5, 20).then(() => bill('b', 3, 20)),
    pieces: 192,
    // Eight boxes stood there as 192 pieces. The bill that goes takes 5 × 24 = 120 with it, though
    // it was written as 100.
    after: () => deletePurchase('a'),
    left: 72,
  },
  {
    what: 'those also where boxes hold fewer',
    per: 30,
    before: () => bill('a', 4, 30).then(() => bill('b', 1, 30)),
    pieces: 120,
    // The correction goes downwards here: five boxes of 30 were 150 pieces and are 120. The bill
    // of four takes 96 along, not the 120 that it was written with, which would leave nothing.
    after: () => deletePurchase('a'),
    left: 24,
  },
  {
    what: 'what the bill says that is put right in number and size',
    before: () => bill('a', 5, 20),
    pieces: 120,
    // This time the bill is typed with the true size. Its 6 × 24 = 144 pieces must be taken as
    // they are and not be raised once more.
    after: () => bill('a', 6, 24),
    left: 144,
  },
  {
    what: 'whole boxes once their sale is deleted',
    before: () => boughtAndSold(inBoxes(2, 20)),
    pieces: 72,
    after: () => deleteInvoice('sale'),
    left: 120,
  },
  {
    what: 'whole boxes that come back',
    before: () => boughtAndSold(inBoxes(2, 20)),
    pieces: 72,
    // The return names 40 pieces of a sale from before, which were two boxes. They come back as
    // 48, so 72 becomes 120.
    after: () => takeBack(40),
    left: 120,
  },
  {
    what: 'as many pieces more as come back',
    before: () => boughtAndSold({ qty: 10 }),
    pieces: 110,
    // Single pieces are no boxes, so the 10 that were sold stay 10: the shelf was 120 − 10 = 110
    // and is 120 again.
    after: () => takeBack(10),
    left: 120,
  },
  {
    what: 'a box from before and one from after that come back together',
    first: 100,
    before: () => sell(inBoxes(1, 20)),
    pieces: 96,
    // The later sale is written with 24 and leaves 72. Then 20 of the old sale and 24 of the new
    // one come back, and each stands for one box: 72 + 24 + 24 = 120.
    after: async () => {
      await sell(inBoxes(1, 24), 'later')
      await takeBack(20, 24)
    },
    left: 120,
  },
  {
    what: 'the same once a return of a box and of single pieces is saved again',
    before: async () => {
      await boughtAndSold(inBoxes(2, 20))
      await sell({ qty: 10 }, 'later')
    },
    pieces: 62,
    // The first saving brings 24 for the old box and 5 for the single pieces, so 62 becomes 91.
    // Saving the stored return again with a note must not count the box a second time.
    after: async () => {
      const back = storedRow('invoices', (await takeBack(20, 5)) ?? '')
      await saveInvoice({ ...anInvoiceInput(), ...back, notes: 'سليمة' })
    },
    left: 91,
  },
  {
    what: 'all that was there, once a bill comes back that had gone before boxes were bought and corrected again',
    before: () => bill('a', 5, 20),
    pieces: 120,
    // The bill lies in the trash while the size goes from 20 to 24 and then to 36. Restored, its
    // five boxes must take both steps at once: 108 + 5 × 36 = 288.
    after: async () => {
      await deletePurchase('a')
      await bill('b', 3, 24)
      await resize(36, 108)
      await restoreTrash(await storedTrash())
    },
    left: 288,
  },
])(
  'leaves on the shelf of corrected packs $what',
  async ({ first, per = 20, before, pieces, after, left }) => {
    await open(per, first)
    await before()
    await resize(24, pieces)
    await after()
    expect(productNow()?.stock).toBe(left)
    const inventory = balancesOf(journalOfLedger(getData())).get('inventory')
    // With -1 as its precision toBeCloseTo allows a difference below 5. Costs of a piece may be
    // fractions, so the worth of the shelf and the journal can part by a little through rounding.
    expect(stockValue(getData().catalog)).toBeCloseTo(inventory ?? 0, -1)
    await expectStockToHold()
  },
)

it.each([
  {
    what: 'a bill that was put right',
    // The bill now has four boxes, listed as 96 pieces, though it was saved with 80. The sale of
    // two shows 48, and each purchased piece costs 2,000.
    after: () => bill('a', 4, 20),
    listed: [
      ['sale', -48, undefined],
      ['purchase', 96, BOX_COST / 24],
    ],
  },
  { what: 'no bill that is gone', after: () => deletePurchase('a'), listed: [['sale', -48, undefined]] },
  {
    what: 'a box that came back',
    // A box of 20 from the old sale is listed as a return of 24. The list tells 24 − 48 + 120 =
    // 96, which are the four boxes that stand there.
    after: () => takeBack(20),
    listed: [
      ['return', 24, BOX_COST / 24],
      ['sale', -48, undefined],
      ['purchase', 120, BOX_COST / 24],
    ],
  },
  {
    what: 'what the correction tells beside them',
    first: 20,
    // The 20 pieces from the beginning stay listed as 20, so a line of 4 without cost makes their
    // box full. Together 4 − 48 + 96 + 20 = 72, which are three boxes of 24.
    after: () => bill('a', 4, 20),
    listed: [
      ['adjust', 4, 0],
      ['sale', -48, undefined],
      ['purchase', 96, BOX_COST / 24],
      ['adjust', 20, undefined],
    ],
  },
])(
  'lists papers from before with all that their boxes hold, and $what',
  async ({ first = 0, after, listed }) => {
    await open(20, first)
    await boughtAndSold(inBoxes(2, 20))
    // Five boxes were bought and two sold, so three are left. A box from the beginning makes them
    // four.
    await resize(24, (first ? 4 : 3) * 24)
    await after()
    const moves = latestMoves('product', getData())
    expect(moves.map(({ reason, qty, unitCost }) => [reason, qty, unitCost])).toEqual(listed)
  },
)

// Papers name their pack by the word that was used then. When the name has changed, by its
// spelling or wholly, the old lines must still be known as lines of this pack. Otherwise the
// deleted bill would take 100 pieces off a shelf of 120 and leave 20 that never were.
it.each([
  { how: 'is spelled otherwise', unit: 'علبه' },
  { how: 'gets another name with its size', unit: 'كرتونة' },
  { how: 'had got another name before', renamed: 'صندوق', unit: 'صندوق' },
])(
  'takes whole boxes off the shelf with a bill from before, where their pack $how',
  async ({ renamed, unit }) => {
    await open(20)
    await bill('a', 5, 20)
    // Here the name changes first and the size later, in two savings, so the correction finds no
    // line that bears the name it is given.
    if (renamed) await packsAre([{ unit: renamed, per: 20 }])
    await resize(24, 120, unit)
    await deletePurchase('a')
    expect(productNow()?.stock).toBe(0)
    await expectStockToHold()
  },
)

// `qty` is all that was sold, of which the first `was` pieces are one box and the rest single
// ones. In the second row two boxes of 12 are 24 pieces, and 27 sold make −3. With 30 in a box
// they are 60 − 30 − 15 = 15, which is `left`.
it.each([
  { what: 'the shelf had been counted', boxes: 10, was: 24, per: 12, qty: 29, counted: 101, left: 101 },
  { what: 'some were missing', boxes: 2, was: 12, per: 30, qty: 27, left: 15 },
  { what: 'as many as were there had been sold', boxes: 2, was: 12, per: 30, qty: 24, left: 18 },
])('lets a box cost what it did where $what, and takes it back whole', async (row) => {
  const { boxes, was, per, counted, left } = row
  await open(was)
  await bill('a', boxes, was)
  await sell(inBoxes(1, was))
  await sell({ qty: row.qty - was }, 'later')
  if (counted) await saveProduct({ id: 'product', name: 'أكواب', stock: counted }).then(laterMoment)
  await resize(per, left)
  expect(productNow()).toMatchObject({ stock: left, costPrice: BOX_COST / per })
  const inventory = balancesOf(journalOfLedger(getData())).get('inventory')
  expect(stockValue(getData().catalog)).toBeCloseTo(inventory ?? 0, -1)
  // The return names the box by its old number of pieces, and the shelf must grow by the new one.
  // In the first row 24 are typed and 12 come back, so 101 becomes 113.
  await takeBack(was)
  expect(productNow()?.stock).toBe(left + per)
  await expectStockToHold()
})

it('costs what was sold by what each pack truly holds, and calls nothing lost that was never there', async () => {
  await open(24)
  await bill('a', 4, 24)
  const line = (goods: { readonly qty: number }) =>
    anInvoiceLine({ productId: 'product', ...goods, costAtSale: productNow()?.costPrice })
  // One sale has a box and five single pieces, since the two are to be costed differently once the
  // size is corrected.
  const items = [line(inBoxes(1, 24)), line({ qty: 5 })]
  await saveInvoice(anInvoiceInput({ id: 'sale', date: isoDay(), items }))
  await laterMoment()
  await saveCount([{ productId: 'product', counted: 30 }]).then(laterMoment)
  await resize(12, 30)
  expect(productNow()).toMatchObject({ stock: 30, costPrice: 4_000 })
  // The box line still says 24 pieces, so 2,000 for each makes up the 48,000 that a box costs. The
  // five single pieces are true pieces and cost 4,000 each.
  expect(storedRow('invoices', 'sale')?.items).toMatchObject([{ costAtSale: 2_000 }, { costAtSale: 4_000 }])
  // The count first took 37 off, from 67 to 30. With 12 in a box there were 48 − 12 − 5 = 31, so
  // only one piece was ever missing.
  expect(getData().stockMoves?.filter(({ reason }) => reason === 'count')).toMatchObject([{ qty: -1 }])
  // One that had been forgotten is still to come.
  await bill('late', 2, 12, 'product', undefined, addDays(isoDay(), -1))
  // The bill is dated before the count, yet its goods were not among the 30 that were counted. All
  // its 24 pieces are added.
  expect(productNow()).toMatchObject({ stock: 54, costPrice: 4_000 })
  await expectStockToHold()
})

// `left` and `lost` are numbers of boxes, and a loss below zero means that goods were found. In
// the last row two boxes were bought and 100 pieces typed, which were five boxes as they were
// counted then, so three were found.
it.each([
  { what: 'came with the product', first: 100, before: () => sell(inBoxes(4, 20)), left: 1, lost: 0 },
  {
    what: 'came with the product, of which a half was thrown away before another was bought',
    first: 200,
    // The 12 pieces were thrown away as pieces and are half a box of 24. Ten boxes and one more,
    // less that half, are 10.5.
    before: async () => {
      await writeOffStock({ productId: 'product', qty: 12, kind: 'damaged' }).then(laterMoment)
      await bill('a', 1, 20)
    },
    left: 10.5,
    lost: 0.5,
  },
  {
    what: 'were counted, and two are missing',
    before: () => bill('a', 10, 20).then(() => saveCount([{ productId: 'product', counted: 160 }])),
    left: 8,
    lost: 2,
  },
  {
    what: 'were typed over fewer',
    async before() {
      await bill('a', 2, 20)
      await saveProduct({ id: 'product', name: 'أكواب', stock: 100 })
    },
    left: 5,
    lost: -3,
  },
])(
  'leaves boxes at their cost, sold, lost or found, that $what',
  async ({ first = 0, before, left, lost }) => {
    const packs = [{ unit: 'علبة', per: 20 }]
    // Goods that are there from the beginning need a cost of their own. Without them the product
    // starts at 0 and takes its cost from the bill.
    const costPrice = first && BOX_COST / 20
    await openTestBusiness({ catalog: [aProduct({ unit: 'حبة', stock: first, costPrice, packs })] })
    await before()
    await laterMoment()
    // `countedAs` says that the shelf was counted in boxes, so the growth is what brings it to the
    // same number of boxes at 24. One box that was 20 pieces grows by 4.
    const growth = left * 24 - (productNow()?.stock ?? 0)
    await packsAre([{ unit: 'علبة', per: 24 }], { growth, countedAs: 'علبة' })
    expect(productNow()).toMatchObject({ stock: left * 24, costPrice: BOX_COST / 24 })
    const balances = balancesOf(journalOfLedger(getData()))
    expect(balances.get('inventory')).toBe(left * BOX_COST)
    expect(balances.get('inventoryLoss') ?? 0).toBe(lost * BOX_COST)
    await expectStockToHold()
  },
)

it.each([
  { how: 'typed', tell: (stock: number) => saveProduct({ id: 'product', name: 'أكواب', stock }) },
  { how: 'counted', tell: (counted: number) => saveCount([{ productId: 'product', counted }]) },
])(
  'values boxes on their shelf as the books do whose first number was $how after the product',
  async (first) => {
    const packs = [{ unit: 'علبة', per: 20 }]
    // The books open with no stock, and the first quantity is told only after that day. The 100
    // pieces must enter the journal at the same worth as they have on the shelf, also when five
    // boxes grow to 120.
    const opening = { date: '2024-01-01', cash: 0, bank: 0, stock: 0 }
    await openTestBusiness({
      catalog: [aProduct({ unit: 'حبة', stock: 0, costPrice: BOX_COST / 20, packs })],
      settings: { opening },
    })
    await first.tell(100)
    await laterMoment()
    await packsAre([{ unit: 'علبة', per: 24 }], { growth: 20, countedAs: 'علبة' })
    expect(productNow()?.stock).toBe(120)
    expect(balancesOf(journalOfLedger(getData())).get('inventory')).toBe(stockValue(getData().catalog))
  },
)

describe('tells the same as if a box had always been of its size', () => {
  /** As the editor does, where he says what he had counted. */
  async function correct(per: number, countedAs?: UnitName) {
    // Everything is read before the saving, since the growth is worked out from the shelf and the
    // moves as they stand with the old size. Only the first pack of the product is corrected.
    const [stored, { stockMoves }] = [productNow(), getData()]
    const { unit = '', per: was } = stored?.packs?.[0] ?? {}
    const own = movesOfProduct('product', stockMoves)
    const packsNow = [{ unit, per, was }]
    // shelfCorrected foretells the shelf, and its growth is what is then saved. The forecast is
    // returned, so a test can hold it against what is truly stored.
    const shown = shelfCorrected(stored ?? aProduct(), own, packsNow, countedAs, Date.now())
    await packsAre([{ unit, per }], { growth: shown.growth, countedAs })
    return shown
  }
  const count = (counted: number, packs?: readonly CountedPack[]) =>
    saveCount([{ productId: 'product', counted, packs }]).then(laterMoment)
  const throwAway = (qty: number, batchId?: string) =>
    writeOffStock({ productId: 'product', qty, kind: 'damaged', batchId }).then(laterMoment)
  // The goods go back as bare pieces, with no pack on the line, at the cost that the product has
  // by then. The supplier is seeded first, because the return names it.
  async function sendBack(pieces: number) {
    await seed({ suppliers: [aSupplier({ id: 'supplier' })] })
    const cost = { unitCost: productNow()?.costPrice ?? 0, landedUnitCost: 0 }
    const items = [aPurchaseItem({ productId: 'product', qty: pieces, ...cost })]
    await savePurchaseReturn({ id: 'back', date: isoDay(), supplierId: 'supplier', items }).then(laterMoment)
  }

  // In these rows `sizes` gives what a box was said to hold and what it truly holds. The shelf
  // must end with `boxes` of the true size and `pieces` beside them, and `lost` is told in boxes.
  // For 19 boxes of 12 that means 228 pieces.
  it.each<{
    what: string
    sizes: readonly [was: number, per: number]
    before: () => Promise<unknown>
    countedAs?: UnitName
    after?: () => Promise<unknown>
    boxes: number
    pieces?: number
    lost?: number
  }>([
    {
      what: 'boxes were counted while they were the unit',
      sizes: [24, 12],
      // Twenty boxes were bought and 19 counted while the unit was the box. The change of unit
      // makes them 19 × 24 pieces, and the correction halves that. The missing one stays one box
      // in the books.
      async before() {
        await openTestBusiness({ catalog: [aProduct({ unit: 'علبة', stock: 0, costPrice: 0 })] })
        await bill('a', 20, AS_UNIT)
        await count(19)
        await saveProduct({ id: 'product', name: 'أكواب', unit: 'حبة' }, undefined, { unitsInOne: 24 })
        await laterMoment()
      },
      boxes: 19,
      lost: 1,
    },
    {
      what: 'a bill was deleted since a count, and is typed anew',
      sizes: [24, 12],
      // The count of 96 was right in pieces: eight boxes of 12. Deleting the bill takes them away,
      // and the bill typed anew brings them back, so nothing was lost or found.
      before: async () => {
        await bill('a', 8, 24)
        await count(96)
        await deletePurchase('a').then(laterMoment)
      },
      after: () => bill('anew', 8, 12),
      boxes: 8,
    },
    {
      what: 'a bill was put right since a count',
      sizes: [12, 24],
      // The 144 were counted as true pieces, six boxes of 24. The bill then gets two boxes more,
      // which came in as 12 each and must count 24, so eight boxes are 192.
      before: async () => {
        await bill('a', 6, 12)
        await count(144)
        await bill('a', 8, 12)
      },
      boxes: 8,
    },
    {
      what: 'a bill was put right since a count, and their size was mistyped at first',
      sizes: [12, 24],
      // The same course as in the row before, with a wrong correction to 6 on the way. The second
      // correction has to reach the same 192 pieces and may not build on the mistake.
      before: async () => {
        await bill('a', 6, 12)
        await count(144)
        await bill('a', 8, 12)
        await correct(6)
      },
      boxes: 8,
    },
    {
      what: 'they were counted before a double that had one more was merged into them',
      sizes: [12, 24],
      // Five boxes were counted as 120 true pieces. The sixth comes from the other product after
      // that count, as 12 pieces, and must still grow to 24: the end is 144.
      before: async () => {
        await bill('b', 1, 12, 'other')
        await bill('a', 5, 12)
        await count(120)
        await mergeProducts('product', 'other').then(laterMoment)
      },
      boxes: 6,
    },
    {
      what: 'they were counted before a merge and after it',
      sizes: [12, 10],
      // Each count holds for what was there at its time: 30 are three boxes of 10, and 50 are
      // five. The merge between them may not make the first count speak for the later boxes.
      before: async () => {
        await bill('a', 3, 12)
        await count(30)
        await mergeProducts('product', 'other').then(laterMoment)
        await bill('b', 2, 12)
        await count(50)
      },
      boxes: 5,
    },
    {
      what: 'the true quantity had been typed before',
      sizes: [10, 12],
      // 96 was typed over 80 and is just eight boxes of 12. The correction finds the shelf right
      // already and must not let it grow again.
      before: async () => {
        await bill('a', 8, 10)
        await saveProduct({ id: 'product', name: 'أكواب', stock: 96 }).then(laterMoment)
      },
      boxes: 8,
    },
    {
      what: 'boxes and single pieces were counted',
      sizes: [20, 50],
      // The count names three boxes and 40 loose pieces. At 50 in a box the four that were bought
      // are 200, and 150 + 40 = 190 are there, so ten pieces are lost, a fifth of a box.
      before: () => bill('a', 4, 20).then(() => count(100, [{ unit: 'علبة', per: 20, count: 3 }])),
      boxes: 3,
      pieces: 40,
      lost: 10 / 50,
    },
    {
      what: 'three boxes had gone back as so many pieces',
      sizes: [12, 24],
      // The 36 pieces that went back carry no pack. Said to have been counted in boxes, they are
      // three, so two of the five remain: 48 pieces and not 120 − 36 = 84.
      before: () => bill('a', 5, 12).then(() => sendBack(36)),
      countedAs: 'علبة',
      boxes: 2,
    },
    {
      what: 'a box came back whole that had been sold in a third size',
      sizes: [12, 6],
      // The box was sold as 12 and came back when it was said to hold 24. At the last size it must
      // be the same box going out and coming in, so five boxes of 6 are 30.
      before: async () => {
        await bill('a', 5, 12)
        await sell(inBoxes(1, 12))
        await correct(24)
        await takeBack(12).then(laterMoment)
      },
      boxes: 5,
    },
    {
      what: 'two boxes were thrown away as so many pieces',
      sizes: [24, 12],
      // Counted in boxes, the 48 pieces are two whole ones, also after a box turns out to hold 12.
      // Three boxes are left, and two are lost at their full cost.
      before: () => bill('a', 5, 24).then(() => throwAway(48)),
      countedAs: 'علبة',
      boxes: 3,
      lost: 2,
    },
    {
      what: 'all that was left had been thrown away',
      sizes: [12, 24],
      // Nothing is said of boxes here, so the 12 that were sold stay 12 pieces. Three boxes of 24
      // are 72, of which 60 must have been thrown away: two and a half boxes.
      before: async () => {
        await bill('a', 3, 12)
        await sell({ qty: 12 })
        await throwAway(24)
      },
      after: () => bill('b', 1, 24),
      boxes: 1,
      lost: 2.5,
    },
  ])('where $what', async ({ sizes: [was, per], before, countedAs, after, boxes, pieces = 0, lost = 0 }) => {
    await open(was)
    await before()
    await correct(per, countedAs)
    // Some rows stop at the correction. The others go on with a bill that comes only once the true
    // size is known.
    await after?.()
    const left = boxes * per + pieces
    expect(productNow()).toMatchObject({ stock: left, costPrice: BOX_COST / per })
    const balances = balancesOf(journalOfLedger(getData()))
    expect(balances.get('inventory')).toBe((left * BOX_COST) / per)
    expect(balances.get('inventoryLoss') ?? 0).toBe(lost * BOX_COST)
    await expectStockToHold()
  })

  // Each row lives through the same days twice, once with the right cost from the start and once
  // with 24,000 in its place that is put right at the end. 16,000 for a piece at 6 in a box is
  // 96,000 for the box, which is 12,000 for a piece at 8.
  it.each([
    { what: 'that of its first goods', right: 16_000 },
    { what: 'that of its first goods, and their quantity before it', right: 16_000, times: 10 },
    { what: 'one that was typed for all of them', right: 12_000, later: {} },
    { what: 'one that was typed with more, which there were not', right: 12_000, later: { stock: 150 } },
  ])('once a mistyped cost is put right after that: $what', async ({ right, later, times = 1 }) => {
    const passDays = (days: number) =>
      jest.spyOn(Date, 'now').mockImplementation(() => clock() + days * DAY_MS)
    const type = (fields: Partial<Product>, isCostMistyped = false) =>
      saveProduct({ id: 'product', name: 'أكواب', ...fields }, undefined, { isCostMistyped }).then(
        laterMoment,
      )
    const ends = []
    for (const cost of [right, 24_000]) {
      // The time is set before the business opens, so both runs have the same distance between the
      // first goods, the sale and the correction.
      passDays(0)
      await openTestBusiness()
      // With `times` the first quantity is wrong as well, 1,200 in place of 120, but only in the
      // run that begins with the wrong cost.
      const stock = cost === right ? 120 : 120 * times
      await type({ unit: 'حبة', trackStock: true, stock, costPrice: later ? 15_000 : cost })
      await packsAre([{ unit: 'علبة', per: 6 }])
      passDays(1)
      if (later) await type({ ...later, costPrice: cost })
      await sell(inBoxes(2, 6))
      passDays(2)
      await correct(8, later?.stock ? undefined : 'علبة')
      // 120 pieces were 20 boxes of 6. Two were sold, and 18 of 8 are 144, so this puts the
      // tenfold quantity right as a mistyped one and not as a loss.
      if (stock !== 120) {
        await saveProduct({ id: 'product', name: 'أكواب', stock: 144 }, undefined, { isMistyped: true })
        await laterMoment()
      }
      if (cost !== right) {
        // Before the cost is put right, typing 12,000 must raise the doubt about the cost that is
        // stored now. That is what lets the editor's saving be marked as the correction of a
        // mistake.
        const inDoubt = costInDoubt(productNow() ?? aProduct(), 12_000, getData(), isoDay(), {})
        expect(inDoubt).toBe(productNow()?.costPrice)
        await type({ costPrice: 12_000 }, true)
      }
      // The accounts are sorted by name, since two runs may first touch them in another order and
      // would then differ as lists.
      ends.push([productNow()?.costPrice, [...balancesOf(journalOfLedger(getData()))].sort()])
    }
    expect(ends[1]).toEqual(ends[0])
    expect(ends[0]?.[0]).toBe(12_000)
  })

  it.each([
    { unit: 'علبة', next: 'حبة', first: 'typed' },
    { unit: 'علبة', next: 'حبة', first: 'counted' },
    { unit: 'علبة', next: 'حبة', first: 'billed' },
    { unit: 'حبة', next: 'علبة', first: 'typed' },
    { unit: 'حبة', next: 'علبة', first: 'counted' },
  ])(
    'of goods that were $first by the $unit, and are counted by the $next since',
    async ({ first, ...row }) => {
      const { unit, next } = row
      // Gives a number of boxes in the unit that the goods have at first. Six boxes of 12 are 72
      // where pieces are counted, and 6 where boxes are.
      const inUnit = (boxes: number, per: number) => (unit === 'حبة' ? boxes * per : boxes)
      const ends = []
      // The run with 12 is right from the start, and the one with 24 is corrected to 12 later.
      // Both must end with the same shelf, cost and accounts.
      for (const size of [12, 24]) {
        await openTestBusiness()
        const goods = { unit, trackStock: true, costPrice: BOX_COST / inUnit(1, 12) }
        const stock = inUnit(30, 12)
        const id = 'product'
        await saveProduct({ id, name: 'أكواب', ...goods, stock: first === 'typed' ? stock : 0 })
        await laterMoment()
        if (first === 'counted') await count(stock)
        if (first === 'billed') await bill('a', 30, AS_UNIT)
        await sell({ qty: inUnit(6, 12) })
        await throwAway(inUnit(2, 12))
        // It stands for a box, too.
        if (first === 'billed') await saveProduct({ id, name: 'أكواب', costPrice: 60_000 }).then(laterMoment)
        // `unitsInOne` tells how many of the new unit one of the old is. From box to piece that is
        // the size, and from piece to box its inverse, 1/24 for a box of 24.
        await saveProduct({ id, name: 'أكواب', unit: next }, undefined, {
          unitsInOne: unit === 'حبة' ? 1 / size : size,
        })
        await laterMoment()
        const [pack] = productNow()?.packs ?? []
        // When boxes have become the unit, the pack holds a part of one, so the true size is 1/12
        // and not 12. 264 pieces left are 11 boxes at 24, and 22 after this.
        if (pack && size !== 12) await correct(pack.per > 1 ? 12 : 1 / 12)
        const { stock: left, costPrice = 0 } = productNow() ?? {}
        // The cost is rounded because a twelfth or a twenty-fourth has no exact form as a number,
        // and the two runs take different ways to it.
        ends.push([left, Math.round(costPrice), [...balancesOf(journalOfLedger(getData()))].sort()])
        await expectStockToHold()
      }
      expect(ends[1]).toEqual(ends[0])
      // Six boxes were sold, and they cost 48,000 each in every case, also where 60,000 was typed
      // for what was left afterwards.
      expect(balancesOf(journalOfLedger(getData())).get('cogs')).toBe(6 * BOX_COST)
    },
  )

  it('where a part of a box came back together with as many single pieces', async () => {
    await open(6)
    await bill('a', 10, 6)
    const sold = [inBoxes(1, 6), { qty: 3 }].map((goods) =>
      anInvoiceLine({ productId: 'product', ...goods, costAtSale: BOX_COST / 6 }),
    )
    await saveInvoice(anInvoiceInput({ id: 'sale', date: isoDay(), items: sold }))
    // Two pieces come back from each line. Ten boxes of 12 less a box and 3 are 105, and the four
    // that came back make 109. Nothing is doubled, because a part of a box counts as single
    // pieces.
    const allocations = [0, 1].map((lineIndex) => ({ invoiceId: 'sale', lineIndex, qty: 2 }))
    await createCustomerReturn({ customerId: 'customer-1', customerName: 'سالم' }, { allocations })
    const right = { stock: 109, costPrice: BOX_COST / 12 }
    // The forecast and the stored product are held to the same figures, so what the editor shows
    // is what the saving does.
    expect(await correct(12)).toMatchObject(right)
    expect(productNow()).toMatchObject(right)
    await expectStockToHold()
  })

  it('on the paper of pieces that went back and had been boxes', async () => {
    await open(12)
    await bill('a', 5, 12)
    await sendBack(36)
    await correct(24, 'علبة')
    // The quantity stays at the 36 that was typed. What is added is that they were three boxes, by
    // which the paper is read from then on.
    expect(storedRow('purchaseReturns', 'back')?.items).toMatchObject([
      { qty: 36, packUnit: 'علبة', packQty: 3 },
    ])
  })

  // The first goods have no cost until the bill tells one. Left as 72 pieces they are worth three
  // boxes of 24; counted as three boxes of 12 they become 72. Both ways the shelf holds 144
  // pieces, worth six boxes.
  it.each([
    { what: 'pieces', first: 72 },
    { what: 'boxes', first: 36, countedAs: 'علبة' },
  ])('in the cost that a first bill tells of $what that were there without one', async (row) => {
    await open(12, row.first)
    await bill('a', 3, 12)
    await correct(24, row.countedAs)
    expect(productNow()).toMatchObject({ stock: 144, costPrice: BOX_COST / 24 })
    expect(balancesOf(journalOfLedger(getData())).get('inventory')).toBe(6 * BOX_COST)
    await expectStockToHold()
  })

  /** Three boxes, each typed as its 12 pieces. */
  async function billPieces() {
    const cost = { unitCost: BOX_COST / 12, landedUnitCost: BOX_COST / 12 }
    const items = [aPurchaseItem({ productId: 'product', qty: 36, ...cost })]
    const total = 3 * BOX_COST
    const typed = aPurchase({ id: 'a', date: isoDay(), items, goodsTotal: total, total })
    await savePurchase({ ...typed, createdAt: undefined }).then(laterMoment)
    return storedRow('purchases', 'a') ?? typed
  }

  it('where loose pieces came back of a box that was sold beside single ones', async () => {
    await open(12)
    await billPieces()
    const sold = [{ qty: 3 }, inBoxes(1, 12)].map((goods) =>
      anInvoiceLine({ productId: 'product', ...goods, costAtSale: BOX_COST / 12 }),
    )
    await saveInvoice(anInvoiceInput({ id: 'sale', date: isoDay(), items: sold })).then(laterMoment)
    // This points at the second line, the box. Of it two loose pieces come back, while the single
    // line stays as it was sold.
    const allocations = [{ invoiceId: 'sale', lineIndex: 1, qty: 2 }]
    await createCustomerReturn({ customerId: 'customer-1', customerName: 'سالم' }, { allocations })
    await laterMoment()
    await correct(8)
    // Before the correction 36 − 3 − 12 + 2 = 23 pieces are there. The box that was sold took 8
    // and not 12, so four more are on the shelf. The bill was typed in pieces and keeps its 4,000.
    expect(productNow()).toMatchObject({ stock: 27, costPrice: BOX_COST / 12 })
    // Three single pieces and a box of 8, less the two that came back, leave nine that were sold
    // for good.
    expect(balancesOf(journalOfLedger(getData())).get('cogs')).toBe((9 * BOX_COST) / 12)
    await expectStockToHold()
  })

  it('on a bill of pieces that had been boxes, also once its note is put right', async () => {
    await open(12)
    const typed = await billPieces()
    await correct(24, 'علبة')
    const stored = storedRow('purchases', 'a') ?? typed
    // The line keeps its 36 pieces and gets the three boxes that they were. Saving the bill again
    // with a note must read them as 72 and neither fall back to 36 nor grow further.
    expect(stored.items).toMatchObject([{ qty: 36, packUnit: 'علبة', packQty: 3 }])
    await expectStockToHold()
    await savePurchase({ ...stored, note: 'من الباب الخلفي' })
    await expectStockToHold()
    expect(productNow()).toMatchObject({ stock: 72, costPrice: BOX_COST / 24 })
  })

  it('beside the line that such a bill got on another phone while this one had no line', async () => {
    await open(12)
    const typed = await billPieces()
    const items = [...typed.items, aPurchaseItem({ productId: 'other' })]
    // While this device is cut off, the seeded bill with a second line stands for what another
    // phone has saved. The correction is made without having read it.
    await setDatabaseLine({ state: 'unreachable' })
    await seed({ purchases: [{ ...typed, items, updatedAt: isoTime() }] })
    await correct(24, 'علبة')
    await setDatabaseLine({ state: 'reachable' })
    await writesAnswered()
    // The correction may not write its own lines over those of the other phone, or the second one
    // would be lost. The shelf still gets its three boxes of 24.
    expect(storedRow('purchases', 'a')?.items).toEqual(items)
    expect(productNow()).toMatchObject({ stock: 72, costPrice: BOX_COST / 24 })
  })

  it('in a batch that was sold out beside boxes without a day, which stays empty', async () => {
    await open(20, 160)
    await bill('a', 4, 20, 'product', addDays(isoDay(), 90))
    await sell(inBoxes(4, 20))
    await correct(24, 'علبة')
    // The four boxes of the batch were all sold. The growth belongs to the eight boxes without a
    // day, so no pieces may appear in the empty batch.
    expect(liveBatchesNow('product')).toEqual([])
    expect(productNow()?.stock).toBe(8 * 24)
    await expectStockToHold()
  })

  describe('in the batch of the first goods', () => {
    const [may, june] = [90, 120].map((days) => addDays(isoDay(), days))
    const tellDay = () => saveProduct({ id: 'product', name: 'أكواب', expiresAt: may }).then(laterMoment)
    it.each([
      { what: 'some were sold', before: () => tellDay().then(() => sell(inBoxes(5, 6))), held: [5] },
      {
        what: 'some were sold before its day was told',
        before: () => sell(inBoxes(5, 6)).then(tellDay),
        held: [5],
      },
      {
        what: 'others came with their own day',
        // `held` gives the boxes in each batch, and `others` those that are in none. Here ten
        // boxes of the first goods and four of the bill stand in two batches with their own days.
        before: () => tellDay().then(() => bill('a', 4, 6, 'product', june)),
        held: [10, 4],
      },
      {
        what: 'others came without one',
        before: () => tellDay().then(() => bill('a', 4, 6)),
        held: [10],
        others: 4,
      },
      {
        what: 'it had only some of them',
        // Only 24 of the 60 pieces are told to have this day. That is four boxes of 6 in the batch
        // and six beside it, a split that must outlast each correction.
        before: () => saveBatch({ productId: 'product', expiresAt: may, opening: 24 }).then(laterMoment),
        held: [4],
        others: 6,
      },
    ])('where $what, and once that is taken back', async ({ before, held, others = 0 }) => {
      await open(6, 60)
      await before()
      // The size goes to 12, back to 6 and to 12 again. A number that was rounded or moved to
      // another batch on the way would show at the second or third step.
      for (const per of [12, 6, 12]) {
        await correct(per, 'علبة')
        expect(liveBatchesNow('product').map(({ left }) => left / per)).toEqual(held)
        expect(productNow()).toMatchObject({ stock: (sumOf(held, Number) + others) * per, expiresAt: may })
        await expectStockToHold()
      }
    })
  })

  it('at each correction, where boxes had been the unit itself', async () => {
    const boxes = aProduct({ unit: 'علبة', stock: 10, costPrice: BOX_COST, lowStockAt: 2 })
    await openTestBusiness({ catalog: [boxes] })
    await sell({ qty: 2 })
    await saveProduct({ id: 'product', name: 'أكواب', unit: 'حبة' }, undefined, { unitsInOne: 6 })
    await laterMoment()
    // Each size follows a wrong one, yet what counts is the eight boxes that are left. The limit
    // for low stock was two boxes and must go along: 48, then 12, then 24 pieces.
    for (const per of [24, 6, 12]) {
      const lowStockAt = 2 * per
      expect(await correct(per)).toMatchObject({ lowStockAt })
      expect(productNow()).toMatchObject({ stock: 8 * per, costPrice: BOX_COST / per, lowStockAt })
      await expectStockToHold()
    }
  })

  it.each([
    { what: 'as many as there truly were', typed: 109, sizes: [12, 10] },
    { what: 'fewer, as one box had never been there', typed: 98, sizes: [12, 10] },
    { what: 'as many as whole boxes of before, and sold most since', typed: 119, since: 110, sizes: [10] },
  ])('where he had counted pieces over the first quantity: $what', async ({ typed, since = 0, sizes }) => {
    // The same course is taken with and without an opening of the books, and with and without the
    // word that boxes were counted. The outcome on the shelf may depend on neither.
    const opening = { date: '2024-01-01', cash: 0, bank: 0, stock: 0 }
    for (const settings of [{}, { opening }]) {
      for (const countedAs of [undefined, 'علبة']) {
        await openTestBusiness({ settings })
        const goods = { unit: 'حبة', trackStock: true, stock: 240, costPrice: BOX_COST / 20 }
        await saveProduct({ id: 'product', name: 'أكواب', ...goods })
        await packsAre([{ unit: 'علبة', per: 20 }])
        if (!since) await sell(inBoxes(1, 20))
        await sell({ qty: 1 }, 'single')
        await saveProduct({ id: 'product', name: 'أكواب', stock: typed }).then(laterMoment)
        if (since) await sell({ qty: since }, 'since')
        for (const per of sizes) {
          await correct(per, countedAs)
          // The pieces were counted one by one, so no box size may change their number. In the
          // first row 12 boxes of 10, less one box and one piece, are the 109 that were typed.
          expect(productNow()?.stock).toBe(typed - since)
          const inventory = balancesOf(journalOfLedger(getData())).get('inventory')
          expect(stockValue(getData().catalog)).toBeCloseTo(inventory ?? 0, -1)
          await expectStockToHold()
        }
      }
    }
  })

  it('where he had typed as many pieces as there truly were over the first quantity', async () => {
    await openTestBusiness()
    const goods = { unit: 'حبة', trackStock: true, stock: 4 * 20, costPrice: BOX_COST / 20 }
    await saveProduct({ id: 'product', name: 'أكواب', ...goods, packs: [{ unit: 'علبة', per: 20 }] })
    await laterMoment()
    // 48 is four boxes of 12, typed while 80 were believed to be there. The correction then has
    // nothing to add, and a box still costs 48,000.
    await saveProduct({ id: 'product', name: 'أكواب', stock: 4 * 12 }).then(laterMoment)
    await correct(12)
    expect(productNow()).toMatchObject({ stock: 4 * 12, costPrice: BOX_COST / 12 })
  })

  it('in a batch that was thrown away, which stays empty', async () => {
    const [may, june] = [90, 120].map((days) => addDays(isoDay(), days))
    await open(12)
    await bill('a', 3, 12, 'product', may)
    await bill('b', 2, 12, 'product', june)
    // The first live batch is the one with the nearer day, and its three boxes go entirely. Only
    // the two of the other batch may grow, from 24 to 48.
    await throwAway(36, liveBatchesNow('product')[0]?.batch.id)
    await correct(24)
    expect(liveBatchesNow('product')).toMatchObject([{ left: 48, batch: { expiresAt: june } }])
    expect(productNow()?.stock).toBe(48)
    await expectStockToHold()
  })
})

it.each(['batches', 'invoices', 'purchases', 'purchaseReturns'])(
  'waits for %s, which hold or took as many more',
  async (name) => {
    await open(20)
    await bill('a', 5, 20, 'product', addDays(isoDay(), 90))
    // The collection counts as not yet read in full. A correction that went on would miss papers
    // or batches that need the new size, so it is refused and both stock and pack stay as they
    // were.
    beginFirstLoad([name])
    await expect(resize(24, 120)).rejects.toThrow('لم تكتمل قراءة')
    expect(productNow()).toMatchObject({ stock: 100, packs: [{ per: 20 }] })
  },
)

const countOf = (counted: number) => () =>
  open(24)
    .then(() => bill('a', 5, 24))
    .then(() => saveCount([{ productId: 'product', counted }]))

// Two times the shelf is counted, once it follows from a sale, and the growth is −36 for three
// boxes each time. With 78 counted, six loose pieces stay beside them: 36 + 6 = 42.
it.each([
  { what: 'had counted them', begin: countOf(72), left: 36 },
  { what: 'had counted them, with six pieces beside', begin: countOf(78), left: 42 },
  {
    what: 'had begun with five boxes and sold two',
    async begin() {
      // The two boxes sold out of five leave 72 pieces. The anchor says that the 120 from the
      // beginning cost 2,000 each, which must turn into 4,000 when a box holds 12.
      const goods = { stock: 120, costPrice: 2_000, costAnchor: { qty: 120, cost: 2_000 } }
      await openTestBusiness({
        catalog: [aProduct({ unit: 'حبة', ...goods, packs: [{ unit: 'علبة', per: 24 }] })],
      })
      await sell(inBoxes(2, 24))
    },
  },
])('lets three boxes be worth as much as they were where he $what', async ({ begin, left = 36 }) => {
  await begin()
  await laterMoment()
  await packsAre([{ unit: 'علبة', per: 12 }], { growth: -36, countedAs: 'علبة' })
  expect(productNow()).toMatchObject({ stock: left, costPrice: 4_000 })
  expect(balancesOf(journalOfLedger(getData())).get('inventory')).toBe(left * 4_000)
  await expectStockToHold()
})

describe.each([true, false])(
  "tells on the product's page how many pieces came back, damaged: %s",
  (isDamaged) => {
    // A quantity is given in the measure of the sale's own line. For a box that was sold as 12 and
    // holds 24, 2.5 stands for five true pieces.
    const back = (qty: number, ofLater?: number) => takeBack(qty, ofLater, isDamaged).then(laterMoment)
    // Scales the whole shelf by the change in size. This suits the rows as nothing but boxes was
    // bought, and the figures under test are those of the product's page.
    const boxIsOf = (per: number) =>
      resize(per, ((productNow()?.stock ?? 0) * per) / (productNow()?.packs?.[0]?.per ?? 1))

    // A whole box follows its size at each correction, and loose pieces stay as many as they were
    // when they came. So 12 becomes 24 and then 36, but 2.5 becomes 5 and stays 5.
    it.each([
      { what: 'of a box from before', after: () => back(2.5), returned: 5 },
      { what: 'with a whole box from before', after: () => back(12), returned: 24 },
      { what: 'with both', after: () => back(12).then(() => back(2.5)), returned: 29 },
      { what: 'with all that was sold', after: () => back(24), returned: 48 },
      { what: 'with a box before its correction', before: () => back(12), returned: 24 },
      { what: 'loose before its correction', before: () => back(2), returned: 2 },
      {
        what: 'of a box that is corrected again',
        after: () => back(2.5).then(() => boxIsOf(36)),
        returned: 5,
      },
      {
        what: 'with a box that is corrected again',
        after: () => back(12).then(() => boxIsOf(36)),
        returned: 36,
      },
      {
        what: 'with a box from before and one from after',
        after: async () => {
          await sell(inBoxes(1, 24), 'later')
          await back(12, 24)
        },
        returned: 48,
      },
    ])('$what', async ({ before, after, returned }) => {
      await open(12)
      await bill('a', 10, 12)
      await sell(inBoxes(2, 12))
      await before?.()
      await boxIsOf(24)
      await after?.()
      const { sales, qtyReturned, qtySold } = productFile('product', getData(), isoDay())
      // What was sold is added up from the sales on the page, so the figure for goods sold can be
      // checked to be net of what came back.
      const sold = sumOf(sales, ({ type, qty }) => (type === 'sale' ? qty : 0))
      expect([qtyReturned, qtySold]).toEqual([returned, sold - returned])
    })
  },
)

it('takes back loose pieces of a box from before as as many, at their part of its price', async () => {
  await open(24)
  await bill('a', 5, 24)
  await sell(inBoxes(2, 24))
  await resize(12, 36)
  // The paper still says 48 pieces for two boxes. They are 24 in truth, so the part of the price
  // that falls to one true piece is twice what the line says.
  const price = storedRow('invoices', 'sale')?.items[0]?.unitPrice ?? 0
  const group = useReturnable.read('customer-1', 'sale')?.[0]?.group
  expect(group).toMatchObject({ unit: 'حبة', unitPrice: 2 * price, remaining: 24, pack: { per: 12 } })
  const buyer = { customerId: 'customer-1', customerName: 'سالم' }
  await createCustomerReturn(buyer, { allocations: group ? allocateReturn(group, 5) : [] })
  // Five true pieces come back onto the 36, each at 4,000. Read in the old measure they would have
  // been two and a half.
  expect(productNow()).toMatchObject({ stock: 41, costPrice: 4_000 })
  await expectStockToHold()
})

it.each([
  { was: 6, per: 12 },
  { was: 12, per: 6 },
  { was: 10, per: 12 },
  { was: 10, mistyped: 15, per: 12 },
])(
  'takes two pieces for a part of their box that came back while it was said to hold $was, and is $per',
  async ({ was, mistyped, per }) => {
    await open(was)
    await bill('a', 10, was)
    await sell(inBoxes(1, was))
    await takeBack(2)
    // What the customer was credited for two pieces is fixed at that time. The corrections change
    // how much the goods cost, not what was paid back.
    const credited = balancesOf(journalOfLedger(getData())).get('salesReturns')
    // In one row the size is first corrected to a wrong 15. The two pieces must stay two through
    // both steps.
    if (mistyped) await resize(mistyped, 9 * mistyped + 2)
    await resize(per, 9 * per + 2)
    expect(productNow()).toMatchObject({ stock: 9 * per + 2, costPrice: BOX_COST / per })
    const balances = balancesOf(journalOfLedger(getData()))
    // One box was sold and two pieces of it came back. At 12 that leaves ten twelfths of 48,000,
    // which is 40,000.
    expect(balances.get('cogs')).toBeCloseTo((BOX_COST * (per - 2)) / per, -1)
    expect(balances.get('salesReturns')).toBe(credited)
    const group = useReturnable.read('customer-1', 'sale')?.[0]?.group
    expect(group).toMatchObject({ unit: 'حبة', remaining: per - 2 })
    await expectStockToHold()
    const back = getData().invoices?.find(({ type }) => type === 'return')
    // Saving the return again with a note must leave its two pieces alone, although its line was
    // written when a box was said to hold another number.
    await saveInvoice({ ...anInvoiceInput(), ...back, notes: 'سليمة' })
    expect(productNow()?.stock).toBe(9 * per + 2)
    // The rest of the box comes back, ten pieces at 12, and all ten boxes are whole again. Without
    // the first return two pieces are missing once more.
    await createCustomerReturn(
      { customerId: 'customer-1', customerName: 'سالم' },
      { allocations: group ? allocateReturn(group, per - 2) : [] },
    )
    expect(productNow()?.stock).toBe(10 * per)
    await deleteInvoice(back?.id ?? '')
    expect(productNow()?.stock).toBe(10 * per - 2)
    await expectStockToHold()
  },
)

it('sells a box by its second barcode as what it truly holds', async () => {
  const packs = [{ unit: 'علبة', per: 20, barcode: '1' }]
  // The second barcode keeps a size of its own beside the pack. The correction has to reach it
  // too, or the till would go on selling 20 pieces by this code.
  const codes = { packCodes: [{ unit: 'علبة', per: 20, barcode: '2' }], altNames: ['2'] }
  await openTestBusiness({ catalog: [aProduct({ unit: 'حبة', stock: 100, packs, ...codes })] })
  await resize(24, 120)
  expect(findPackByBarcode(getData().catalog, '2')?.pack).toMatchObject({ per: 24 })
})

it('exchanges a box from before for all that its batch holds by now', async () => {
  await open(20)
  await bill('a', 2, 20, 'product', addDays(isoDay(), 90))
  await sell(inBoxes(1, 20))
  await resize(24, 24)
  const out = [{ productId: 'product', qty: 48, unitPrice: 5_000 }]
  // One box is left in the batch and one comes back, named by its old 20 pieces. Only if it counts
  // as 24 does the batch hold the 48 that go out.
  await exchangeAtTill({ id: 'x', saleId: 'sale', back: [{ lineIndex: 0, qty: 20 }], out, method: 'cash' })
  expect(storedRow('invoices', 'x-sale')?.items).toMatchObject([{ batches: [{ qty: 48 }] }])
  await expectStockToHold()
})

it('takes as much out of a batch as boxes truly hold, where a sale from before gets more of them', async () => {
  await open(12)
  await bill('a', 6, 12, 'product', addDays(isoDay(), 90))
  await sell(inBoxes(2, 12))
  await sell({ qty: 5 }, 'later')
  await resize(10, 35)
  // No id is given, so this changes the first sale from two boxes to five. They are written as 12
  // and take 10 each: 60 − 50 − 5 = 5.
  await sell(inBoxes(5, 12))
  expect(liveBatchesNow('product')).toMatchObject([{ left: 5 }])
  await expectStockToHold()
})

it('leaves a batch at its cost when its bill is put right', async () => {
  const expiresAt = addDays(isoDay(), 90)
  await open(20)
  await bill('a', 5, 20, 'product', expiresAt)
  await resize(24, 120)
  await bill('a', 4, 20, 'product', expiresAt)
  // The bill is written with 20 once more and would tell 2,400 for a piece. The batch holds four
  // boxes of 24 and must keep 2,000.
  expect(liveBatchesNow('product')).toMatchObject([{ left: 96, batch: { unitCost: BOX_COST / 24 } }])
})

it('keeps boxes whole in the batches beside the one that is open, also where their goods were told twice', async () => {
  await open(20, 80)
  const [may, june] = [90, 120].map((days) => addDays(isoDay(), days))
  // The second saving has the same id and puts the first right, so the batch holds 80 and not 140.
  for (const opening of [60, 80]) {
    await saveBatch({ id: 'told', productId: 'product', expiresAt: june, opening }).then(laterMoment)
  }
  await bill('a', 10, 20, 'product', may)
  // The batch with the nearer day gives all its 200 pieces, and one comes out of the other. That
  // opened box is the only one that may end up not whole: 4 × 24 − 1 = 95, beside five full ones
  // of 120.
  await sell({ qty: 201 })
  await bill('b', 5, 20, 'product', may)
  await resize(24, 9 * 24 - 1)
  expect(liveBatchesNow('product').map(({ left }) => left)).toEqual([120, 95])
  await expectStockToHold()
})

it('takes a new bill for a product whose boxes had turned out to hold fewer before a merge', async () => {
  await open(30)
  await bill('a', 2, 30, 'other')
  await deletePurchase('a')
  await bill('b', 2, 30)
  await resize(24, 48)
  // The corrected product goes into the other one, which lives on and has a deleted bill with
  // boxes of 30 in its past.
  await mergeProducts('other', 'product')
  await laterMoment()
  await bill('c', 9, 20, 'other')
  // A box of 20 is neither the old size nor the true one, so it is taken at its word: 48 + 9 × 20
  // = 228.
  expect(productNow('other')?.stock).toBe(228)
  await expectStockToHold()
})

it('keeps products together whose packs were corrected since they are one', async () => {
  await open(40)
  await bill('a', 2, 40)
  await bill('b', 4, 40, 'other')
  await mergeProducts('product', 'other')
  await laterMoment()
  await resize(24, 144)
  expect(productNow()).toMatchObject({ stock: 144, costPrice: BOX_COST / 24 })
  // The correction has changed papers of both former products, so the merge can no longer be taken
  // apart.
  await expect(undoMergeOf('other')).rejects.toThrow('بعد الدمج')
  // This bill was written for the other product, with 40 in a box. Its four boxes now take 96 off
  // the shelf and leave two of 24.
  await deletePurchase('b')
  expect(productNow()?.stock).toBe(48)
  await expectStockToHold()
})

it.each([
  { what: 'typed anew', correct: () => deletePurchase('a').then(() => bill('anew', 2, 24)) },
  { what: 'put right', correct: () => bill('a', 2, 24) },
  { what: 'saved as it was', correct: () => bill('a', 2, 20) },
])(
  'takes a box that was sent back for what it cost, though it turned out to hold more and its bill is $what',
  async ({ correct }) => {
    await open(20)
    await seed({ suppliers: [aSupplier({ id: 'supplier' })] })
    await bill('a', 2, 20)
    const cost = { unitCost: BOX_COST / 20, landedUnitCost: BOX_COST / 20 }
    const items = [aPurchaseItem({ productId: 'product', ...inBoxes(1, 20), ...cost })]
    await savePurchaseReturn({ id: 'back', date: isoDay(), supplierId: 'supplier', items })
    await laterMoment()
    await resize(24, 24)
    await correct()
    // The supplier owes what the box cost when it went back. Neither its new size nor the bill
    // that is saved again may move that sum.
    expect(storedRow('purchaseReturns', 'back')?.total).toBe(BOX_COST)
    expect(productNow()).toMatchObject({ stock: 24, costPrice: BOX_COST / 24 })
    expect(balancesOf(journalOfLedger(getData())).get('inventory')).toBe(BOX_COST)
  },
)

it.each([
  { what: 'hold more', was: 12, per: 24, boxes: 4, sold: { qty: 10 }, left: 182, cost: 2_000 },
  {
    what: 'hold fewer, and too many were',
    was: 24,
    per: 12,
    boxes: 2,
    sold: inBoxes(2, 24),
    left: 24,
    cost: 4_000,
  },
])('lets what was sold before a merge follow the cost of boxes that turn out to $what', async (row) => {
  const { was, per, boxes, sold, left, cost } = row
  await open(was)
  // Of two boxes of 12, the books take 48.
  await bill('a', boxes, 12)
  await bill('b', boxes, 12, 'other')
  await sell(sold)
  await mergeProducts('product', 'other')
  await laterMoment()
  // In the first row eight boxes of 24 are 192, less the ten that were sold: 182. In the second,
  // four boxes were bought and two sold, so 24 remain.
  await resize(per, left)
  await putLateSoldCosts()
  expect(productNow()?.costPrice).toBeCloseTo(cost, 2)
  const bought = 2 * boxes * BOX_COST
  expect(balancesOf(journalOfLedger(getData())).get('inventory')).toBe(left * cost)
  // What was paid for both products must be found whole in stock and sales. In the first row
  // 384,000 was paid and 364,000 is left on the shelf, so ten pieces cost 20,000.
  expect(balancesOf(journalOfLedger(getData())).get('cogs')).toBe(bought - left * cost)
  await expectStockToHold()
})

it.each([
  { what: 'typed', stock: 60 },
  { what: 'counted', stock: 0 },
  { what: 'counted, and two were missing since,', stock: 0, left: 58 },
  { what: 'typed in a month that is closed now', stock: 60, isClosed: true },
])(
  'costs what their bill says where 60 were $what before it came, and its boxes hold more',
  async ({ stock, left = 60, isClosed = false }) => {
    await openTestBusiness({})
    const packs = [{ unit: 'علبة', per: 12 }]
    const id = await saveProduct({
      name: 'خيط',
      unit: 'حبة',
      costPrice: 5_000,
      trackStock: true,
      stock,
      packs,
    })
    await laterMoment()
    if (stock === 0) await saveCount([{ productId: id, counted: 60 }])
    await laterMoment()
    const { stockMoves } = getData()
    const bill = { id: 'late', date: addDays(isoDay(), stock === 0 ? 0 : -1) }
    const product = productNow(id)
    // The 60 pieces stood there before their bill was typed. This finds the moment at which they
    // were told, and the line bears it, so the bill gives those pieces their cost and does not add
    // them again.
    const foundAt = product && foundBefore(bill, { product, qty: 120 }, stockMoves, isoDay())?.at
    const cost = { unitCost: BOX_COST / 12, landedUnitCost: BOX_COST / 12 }
    const items = [aPurchaseItem({ productId: id, ...inBoxes(10, 12), ...cost, foundAt })]
    await savePurchase(
      aPurchase({ ...bill, items, goodsTotal: 480_000, total: 480_000, createdAt: undefined }),
    )
    await laterMoment()
    if (left !== 60) await saveCount([{ productId: id, counted: left }]).then(laterMoment)
    // The month of the bill is closed after the goods were posted and before the size is
    // corrected, so the correction meets a paper that may not be changed.
    if (isClosed) await seed({ settings: { booksClosedThrough: bill.date } })
    await continueAs('manager')
    // The pieces on the shelf were counted, so the growth is 0. Only the bill has to change, from
    // 120 pieces to 240 for its ten boxes.
    await saveProduct({ id, name: 'خيط', packs: [{ unit: 'علبة', per: 24 }] }, undefined, { growth: 0 })
    await laterMoment()
    // The correction is made as a manager, and not one of its writes may be turned down. A refused
    // write would leave shelf and papers apart.
    expect(await takeRefusedWrites()).toEqual([])
    expect(storedRow('purchases', bill.id)?.items[0]?.qty).toBe(isClosed ? 120 : 240)
    if (isClosed) return
    expect(productNow(id)).toMatchObject({ stock: left, costPrice: BOX_COST / 24 })
    expect(balancesOf(journalOfLedger(getData())).get('inventory')).toBe((left * BOX_COST) / 24)
    await expectStockToHold()
  },
)

it('loses and finds nothing where boxes had come with the product, and their pieces were counted since', async () => {
  const shelf = { stock: 36, costPrice: BOX_COST / 12, packs: [{ unit: 'علبة', per: 12 }] }
  await openTestBusiness({ catalog: [aProduct({ ...shelf, unit: 'حبة' })] })
  await saveCount([{ productId: 'product', counted: 72 }])
  await laterMoment()
  // The count of 72 had found three boxes of 24 where 36 pieces were believed. The shelf stays at
  // 72, and what looked like goods found is taken back: it is worth three boxes as before.
  await resize(24, 72)
  expect(productNow()).toMatchObject({ stock: 72, costPrice: BOX_COST / 24 })
  expect(balancesOf(journalOfLedger(getData())).get('inventory')).toBe(3 * BOX_COST)
  await expectStockToHold()
})

it('leaves a shelf as it is when only the note changes on a bill from before its moves knew their pack', async () => {
  const [createdAt, date] = [isoTime(Date.now() - DAY_MS), isoDay(Date.now() - DAY_MS)]
  const item = aPurchaseItem({ ...inBoxes(6, 20), unitCost: 2_400, landedUnitCost: 2_400 })
  const old = aPurchase({ id: 'a', date, createdAt, items: [item], goodsTotal: 288_000, total: 288_000 })
  // This move names no pack, though the line of its bill does. Its id is that of the first line,
  // by which the two belong together.
  const move = aStockMove({ purchaseId: 'a', reason: 'purchase', qty: 120, unitCost: 2_400 })
  await openTestBusiness({
    catalog: [aProduct({ unit: 'حبة', stock: 120, costPrice: 2_400, packs: [{ unit: 'علبة', per: 20 }] })],
    purchases: [old],
    stockMoves: [{ ...move, id: moveIdAt('a', 0), date, createdAt }],
  })
  await resize(24, 144)
  // Saving the note brings the bill to be posted again. Its six boxes must count as 144, as the
  // correction left them, and not as the 120 of the stored line.
  await savePurchase({ ...old, note: 'من الباب الخلفي' })
  expect(productNow()).toMatchObject({ stock: 144, costPrice: 2_000 })
  await expectStockToHold()
})

it('keeps a sane cost where a loose piece came back of a box that turned out to hold more, and its bill is gone', async () => {
  await open(20)
  await bill('a', 6, 20)
  await sell(inBoxes(1, 20))
  await resize(24, 120)
  // One true piece is 20/24 of a piece in the measure of the old sale. It makes 121, and the bill
  // takes all six boxes of 24: 121 − 144 = −23.
  await takeBack(20 / 24)
  await deletePurchase('a')
  const { stock, costPrice = 0 } = productNow() ?? {}
  expect(stock).toBe(-23)
  // With the bill gone no exact cost is left to compare. The bounds only make sure that a stock
  // below zero does not drive the cost far from 2,000.
  expect(costPrice).toBeGreaterThan(1_500)
  expect(costPrice).toBeLessThan(4_000)
})

it.each([
  { what: 'is gone', correct: () => deletePurchase('a') },
  { what: 'had fewer boxes', correct: () => bill('a', 1, 12) },
])('lets no cost grow with each piece that comes back where the bill $what', async (row) => {
  await open(12)
  await bill('a', 6, 12)
  await sell({ qty: 40 })
  await resize(30, 140)
  await takeBack(1)
  await row.correct()
  // Two more pieces come back one after the other when the shelf may be below zero. If each return
  // changed the cost a little, the next would start from that and carry it further.
  await takeBack(1)
  await takeBack(1)
  expect(Math.round(productNow()?.costPrice ?? 0)).toBe(BOX_COST / 30)
  const costs = getData().invoices?.map(({ items }) => Math.round(items[0]?.costAtSale ?? 0))
  // There are four papers, the sale and its three returns, and all must bear 1,600 for a piece.
  expect(costs).toEqual(Array(4).fill(BOX_COST / 30))
  await expectStockToHold()
})

// One box of 30 is all that remains on the bill. With 20 sold ten are left, and with 31 sold the
// shelf stands at −1, where books and shelf must still agree.
it.each([{ sold: 20 }, { sold: 31 }])(
  'tells the same worth as the shelf where $sold pieces were sold of one box of 30',
  async (row) => {
    await open(12)
    await bill('a', 6, 12)
    await sell({ qty: row.sold })
    await resize(30, 180 - row.sold)
    await bill('a', 1, 12)
    expect(productNow()).toMatchObject({ stock: 30 - row.sold, costPrice: 1_600 })
    expect(storedRow('invoices', 'sale')?.items[0]?.costAtSale).toBe(1_600)
    const inventory = balancesOf(journalOfLedger(getData())).get('inventory')
    expect(stockValue(getData().catalog)).toBeCloseTo(inventory ?? 0, -1)
  },
)

it.each([
  { what: 'comes back', after: () => takeBack(12), left: 180 },
  { what: 'is sold again', after: () => duplicateInvoice('sale'), left: 156 },
  { what: 'has its bill deleted', after: () => deletePurchase('a'), left: 108 },
])(
  'leaves a box of 12 as it was that $what since boxes of 20 turned out to hold 24',
  async ({ after, left }) => {
    await open(12)
    await bill('a', 5, 12)
    await sell(inBoxes(1, 12))
    // The size changes without a growth, so boxes bought until now truly held 12. Only those of
    // the next bill are believed to hold 20.
    await packsAre([{ unit: 'علبة', per: 20 }])
    await bill('b', 5, 20)
    // The four boxes of 12 that are left stay 48 pieces. The five of the second bill go from 100
    // to 120.
    await resize(24, 48 + 120)
    await after()
    expect(productNow()?.stock).toBe(left)
    await expectStockToHold()
  },
)

it.each([
  { bill: 'is put right', after: () => bill('a', 10, 24), left: 1 },
  { bill: 'is typed anew', after: () => deletePurchase('a').then(() => bill('anew', 10, 24)), left: 1 },
  {
    bill: 'of an earlier day comes late',
    // The bill bears yesterday's date and is typed with the true size. It adds five boxes to the
    // one that is left and may not change the cost of those sold.
    after: () => bill('late', 5, 24, 'product', undefined, addDays(isoDay(), -1)),
    left: 6,
  },
  {
    bill: 'is put right after another correction',
    after: () => resize(36, 36).then(() => bill('a', 10, 36)),
    per: 36,
    left: 1,
  },
])('leaves each box at its cost, sold or not, once a bill $bill', async ({ after, per = 24, left }) => {
  await open(20)
  await bill('a', 10, 20)
  await sell(inBoxes(9, 20))
  await resize(24, 24)
  await after()
  const { stock, costPrice = 0 } = productNow() ?? {}
  expect(stock).toBe(left * per)
  expect(costPrice * per).toBeCloseTo(BOX_COST, 0)
  // The sale keeps its 180 pieces at 2,400, which is 432,000 and so nine boxes at their cost.
  // Changing either figure alone would break that product.
  expect(storedRow('invoices', 'sale')?.items).toMatchObject([{ qty: 180, costAtSale: 2_400 }])
  await expectStockToHold()
})

it.each([
  { what: 'pieces beside its boxes', keeps: true, added: { qty: 44 }, left: 4 },
  { what: 'boxes of today in place of those', keeps: false, added: inBoxes(5, 24), left: 24 },
])('leaves goods at their cost when an older sale gets $what', async ({ keeps, added, left }) => {
  await open(20)
  await bill('a', 6, 20)
  await sell(inBoxes(4, 20))
  await resize(24, 48)
  const sale = storedRow('invoices', 'sale')
  const line = anInvoiceLine({ productId: 'product', ...added, costAtSale: 2_000 })
  // In the first row the old line stays and 44 pieces are added: 144 − 96 − 44 = 4. In the second,
  // five boxes written with 24 replace it, which leaves 24.
  if (sale) await saveInvoice({ ...sale, items: [...(keeps ? sale.items : []), line] })
  expect(productNow()).toMatchObject({ stock: left, costPrice: 2_000 })
  await expectStockToHold()
})

describe('two boxes from before that are sold now', () => {
  const BOX_PRICE = 60_000
  const line = anInvoiceLine({ productId: 'product', ...inBoxes(2, 20), unitPrice: BOX_PRICE / 20 })
  const write = (type: 'quote' | 'sale') =>
    saveInvoice(anInvoiceInput({ id: 'paper', type, date: isoDay(), items: [line] }))
  const putOnBill = (per: number) => {
    const box = { unit: 'علبة', per, price: BOX_PRICE }
    // The pack on the bill has its price for the box, so the box must cost 60,000 at the till
    // whatever number of pieces it stands for.
    setPosCart({ ...EMPTY_CART, lines: addPack([], { ...aProduct(), ...productNow() }, box, 2).lines })
  }
  beforeEach(async () => {
    await open(20)
    await bill('a', 10, 20)
  })

  it.each([
    { what: 'a quote', begin: () => write('quote'), sellNow: () => convertQuote('paper') },
    { what: 'a sale that is copied', begin: () => write('sale'), sellNow: () => duplicateInvoice('paper') },
    {
      what: 'a bill that was held at the till',
      begin() {
        putOnBill(20)
        holdCart()
      },
      async sellNow() {
        recallHeld(getHeld()[0]?.id ?? '')
        const tenders = [{ method: 'cash', amount: 2 * BOX_PRICE }]
        return (await sellAtTill({ cart: getPosCart(), tenders, taxRate: 0 })).id
      },
    },
  ])(
    'are whole ones at their price on $what, whatever they are called by then',
    async ({ begin, sellNow }) => {
      await begin()
      await laterMoment()
      // 1.2 is 24 over 20, so the shelf grows by the same share whether the paper has already
      // taken goods or not: 200 becomes 240, and 160 becomes 192. The box gets a new name too, and
      // another one in the next step.
      await resize(24, (productNow()?.stock ?? 0) * 1.2, 'كرتونة')
      await packsAre([{ unit: 'صندوق', per: 24 }])
      const sale = storedRow('invoices', (await sellNow()) ?? '')
      // Two boxes are now 48 pieces, and the total stays at 120,000. A price kept for each piece
      // would have made it 144,000.
      expect(sale).toMatchObject({ total: 2 * BOX_PRICE, items: [{ qty: 48, packQty: 2 }] })
      await expectStockToHold()
    },
  )

  it('are of their own size where the maker has changed it since a correction', async () => {
    await resize(24, 240)
    await packsAre([{ unit: 'علبة', per: 12 }])
    putOnBill(12)
    holdCart()
    await packsAre([{ unit: 'علبة', per: 10 }])
    recallHeld(getHeld()[0]?.id ?? '')
    // Neither change of size after the first was given a growth, so boxes of 12 really exist. The
    // bill that was held keeps its own size and is not turned into 10.
    expect(getPosCart().lines).toMatchObject([{ qty: 2, pack: { per: 12 } }])
  })
})

// Eleven boxes are bought and two sold, so nine are left when the unit becomes the piece. `boxes`
// counts from there: with one less on a bill eight remain, and with the sale deleted eleven.
describe('where boxes were the unit itself, then held 6 pieces, and turn out to hold 12', () => {
  it.each([
    { what: 'a bill has one less', after: () => bill('a', 9, AS_UNIT), boxes: 8 },
    { what: 'a bill is deleted', after: () => deletePurchase('b'), boxes: 8 },
    { what: 'their sale is deleted', after: () => deleteInvoice('sale'), boxes: 11 },
    { what: 'their sale is made again', after: () => duplicateInvoice('sale'), boxes: 7 },
    { what: 'one comes back', after: () => takeBack(1), boxes: 10 },
    { what: 'three pieces come back', after: () => takeBack(3 / 12), boxes: 9.25 },
    {
      what: 'one that had come back before never did',
      before: () => takeBack(1).then(laterMoment),
      after: () => deleteInvoice(getData().invoices?.find(({ type }) => type === 'return')?.id ?? ''),
      boxes: 9,
    },
    {
      what: 'a bill has one less, and they had got another name',
      before: () => packsAre([{ unit: 'صندوق', per: 6 }]),
      unit: 'صندوق',
      after: () => bill('a', 9, AS_UNIT),
      boxes: 8,
    },
  ])('counts each whole, at its cost, when $what', async ({ before, unit, after, boxes }) => {
    await openTestBusiness({ catalog: [aProduct({ unit: 'علبة', stock: 0, costPrice: 0 })] })
    await bill('a', 10, AS_UNIT)
    await bill('b', 1, AS_UNIT)
    await sell({ qty: 2 })
    await saveProduct({ id: 'product', name: 'أكواب', unit: 'حبة' }, undefined, { unitsInOne: 6 })
    await laterMoment()
    await before?.()
    // Boxes of 6 turn into boxes of 12, so the shelf doubles. The papers were written with the box
    // as the unit and have no pack to go by.
    await resize(12, 2 * (productNow()?.stock ?? 0), unit)
    await after()
    const { stock, costPrice = 0 } = productNow() ?? {}
    expect(stock).toBe(boxes * 12)
    expect(costPrice * 12).toBeCloseTo(BOX_COST, -1)
    const [billed] = billedGoods(getData(), { productId: 'product', qty: 12 })
    expect(billed).toMatchObject({ qty: 12, unitCost: BOX_COST / 12 })
    // Its papers tell all that came and went, and no correction is left to list.
    const listed = latestMoves('product', getData())
    // The listed quantities must add up to the shelf, which holds only if each old paper is shown
    // in pieces of today. A box that was sold as 1 has to be listed as 12.
    expect(sumOf(listed, ({ qty }) => qty)).toBe(stock)
    expect(listed.filter(({ reason }) => reason === 'adjust')).toEqual([])
    const { qtyBought, qtySold } = productFile('product', getData(), isoDay())
    expect(qtyBought - qtySold).toBe(stock)
    await expectStockToHold()
  })
})

describe("boxes on a project's site that turn out to hold 24", () => {
  const project = aProject({ id: 'villa' })
  const onSite = () => siteMaterials(project.id, getData())
  async function carry(direction: IssueDirection, count: number, per: number) {
    // Where the box is the unit the line names no pack, as on a bill. A correction then has to
    // know such lines by the unit that they were written in.
    const pack = per === AS_UNIT ? undefined : { unit: 'علبة', per }
    const lines = [{ productId: 'product', qty: count * per, pack }]
    const id = await saveSiteIssue({ projectId: project.id, direction, lines })
    await laterMoment()
    return id
  }

  it.each([
    { what: 'since they were sent', correct: () => resize(24, 48) },
    { what: 'at the second correction', correct: () => resize(30, 60).then(() => resize(24, 48)) },
    {
      what: 'once one has come back',
      // One of the three boxes is back before the correction, so the shelf has three and the site
      // two. Both issues were written with 20 and must grow alike.
      correct: () => carry('back', 1, 20).then(() => resize(24, 72)),
      left: 2,
    },
    {
      what: 'though they had been the unit itself',
      per: AS_UNIT,
      async correct() {
        await saveProduct({ id: 'product', name: 'أكواب', unit: 'حبة' }, undefined, { unitsInOne: 20 })
        await laterMoment()
        await resize(24, 48)
      },
    },
  ])('all come back at their cost $what', async ({ per = 20, correct, left = 3 }) => {
    const boxes = { unit: 'علبة', stock: 0, costPrice: 0 }
    await open(per)
    await seed({ projects: [project], ...(per === AS_UNIT && { catalog: [aProduct(boxes)] }) })
    await bill('a', 5, per)
    await carry('out', 3, per)
    await correct()
    // What is on the site grows with the shelf, three boxes to 72 pieces, while their worth stays
    // at 144,000.
    expect(onSite()).toMatchObject({ held: [{ qty: left * 24 }], net: left * BOX_COST })
    await carry('back', left, 24)
    expect(onSite()).toMatchObject({ held: [], net: 0 })
    expect(productNow()?.stock).toBe(120)
    await expectStockToHold()
  })

  it('cost what somebody types later, and are whole ones on the shelf where they were never sent', async () => {
    await open(20, 100)
    await seed({ projects: [project] })
    const sent = await carry('out', 3, 20)
    await resize(24, 48)
    const back = await carry('back', 1, 24)
    await saveProduct({ id: 'product', name: 'أكواب', costPrice: 2_000 })
    // The goods had no cost when they were sent. The 2,000 that is typed later is what the 48
    // pieces on the site are worth as well, two boxes at 48,000.
    expect(onSite()).toMatchObject({ held: [{ qty: 48 }], net: 2 * BOX_COST })
    // The return is deleted first, which takes 24 off again, and then the issue, which gives back
    // three whole boxes: 48 + 72 = 120.
    await deleteSiteIssue(back)
    await deleteSiteIssue(sent)
    expect(productNow()).toMatchObject({ stock: 120, costPrice: 2_000 })
    await expectStockToHold()
  })

  it('come back at what their bill says once it is put right', async () => {
    await open(20)
    await seed({ projects: [project] })
    await bill('a', 5, 20)
    await carry('out', 3, 20)
    await resize(24, 48)
    await carry('back', 3, 24)
    const cost = { unitCost: 4_800, landedUnitCost: 4_800 }
    const items = [aPurchaseItem({ productId: 'product', ...inBoxes(5, 20), ...cost })]
    await savePurchase(aPurchase({ id: 'a', date: isoDay(), items, goodsTotal: 480_000, total: 480_000 }))
    // The bill turns out to say 4,800 for a piece of 20, so a box cost 96,000. Three were sent at
    // 288,000 and came back at the same, though they left and returned before this was known.
    expect(onSite()).toMatchObject({ issued: 288_000, net: 0 })
    await expectStockToHold()
  })
})
