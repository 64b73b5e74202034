/** One phone rewrites the lines of many papers at once while another edits some of them, and neither hears of the other yet. */
import fc from 'fast-check'

import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { PATIENCE_MS, type Phone } from '@/books/testing/handset'
import { stockShown } from '@/books/testing/laws'
import { NETWORKS, type Network } from '@/books/testing/networks'
import { nextMoment } from '@/books/testing/nextMoment'
import { openSharedShop, type SharedShop } from '@/books/testing/sharedShop'
import { aHistoryOf, fields } from '@/books/testing/steps'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf } from '@/core/accounting/testing/laws'
import { ACCOUNT } from '@/core/money/chart'
import { stockValue } from '@/core/reports/stockFigures'
import type { InvoiceLine } from '@/core/sales/invoice'
import { anInvoiceLine, aSupplier } from '@/core/sales/testing/fixtures'
import { aProduct, aPurchase, aPurchaseItem, aRecipe } from '@/core/stock/testing/fixtures'
import { addDays, isoDay } from '@/core/values/days'
import type { StoreSnapshot } from '@/store/state/snapshot'

jest.setTimeout(3 * PATIENCE_MS)

/**
 * The product id is required here, while a line of an invoice may lack one, so that the sums
 * further down can go by it.
 */
type Sold = Pick<InvoiceLine, 'qty'> & { readonly productId: string }

type Work = (phone: Phone) => Promise<unknown>

/**
 * Rice, oil and sugar all begin at this cost, so a merge among them leaves the average as it is.
 * Tests that need an average to move bring in salt at 3,000 or first give the oil another cost.
 */
const COST = 2_000
const ON_SHELF = 100

/**
 * Sales are numbered 0 to 2 for each person, so number 0 hits the invoice that openShop has
 * already saved, and a repeated number edits or deletes an earlier sale instead of adding one.
 */
const anEvent = fields({
  who: fc.constantFrom('owner', 'manager'),
  /** Which of his sales. */
  sale: fc.nat(2),
  /** Without any, it is deleted. */
  lines: fc.array(
    fields({ productId: fc.constantFrom('rice', 'oil', 'sugar'), qty: fc.integer({ min: 1, max: 5 }) }),
    { maxLength: 3 },
  ),
})

/**
 * Saving under an id that exists replaces that invoice, which is how the tests correct a sale.
 * Leaving out the cost, or passing undefined, gives COST by the default, so goods sold at an
 * unknown cost have to pass 0 here.
 */
const save = (phone: Phone, id: string, lines: readonly Sold[], costAtSale: number | undefined = COST) =>
  phone.saveInvoice(
    anInvoiceInput({
      id,
      date: isoDay(),
      items: lines.map((line) => anInvoiceLine({ ...line, name: line.productId, costAtSale })),
    }),
  )

/**
 * The bill gets no id of its own, so it keeps the one from the fixture, by which the tests delete
 * it as 'purchase'. A second call with another cost therefore corrects the same bill and doesn't
 * add 50 more.
 */
const buySalt = (phone: Phone, unitCost: number) =>
  phone.savePurchase(
    aPurchase({
      date: isoDay(),
      items: [aPurchaseItem({ productId: 'salt', qty: 50, unitCost })],
      goodsTotal: 50 * unitCost,
    }),
  )

/** To the last thousandth, but for the rounding of an average. */
const expectWorthInBooks = (books: StoreSnapshot) => {
  // The balance of the inventory account and the worth of the shelves are reached by separate
  // ways, one through the journal and one through stock times cost. Goods counted twice or costed
  // wrongly on one side show up as a gap. An account that was never posted to counts as 0.
  const account = balancesOf(journalOfLedger(books)).get(ACCOUNT.inventory) ?? 0
  expect(Math.abs(stockValue(books.catalog) - account)).toBeLessThan(20)
}

/**
 * Both are set once in beforeAll and shared by all tests below. What a test leaves behind is
 * cleared by openShop, not by a new network.
 */
let network: Network
let shop: SharedShop

/** Each step a moment after the one before, and then what the owner's phone puts right once it hears of all. */
async function settledAfter(steps: readonly (() => Promise<unknown>)[]): Promise<StoreSnapshot> {
  const { owner } = shop.phones
  // The steps run strictly one after another, and the pause keeps two of them from sharing a
  // moment, since what comes out can depend on which was first.
  for (const step of steps) {
    await step()
    await nextMoment()
  }
  // The owner's phone can only put right what it has heard of, so this comes before the repairs.
  // References move to the product that stayed before the costs are worked out, and the last sync
  // carries both repairs to the other phones.
  await shop.sync()
  await owner.pointLateReferences()
  await owner.putLateSoldCosts()
  return shop.sync()
}

beforeAll(async () => {
  network = await NETWORKS[0].start()
  shop = await openSharedShop(network)
})
afterAll(() => network.stop())

// The function is declared further down, which works because function declarations are hoisted. It
// runs once before each test, so the property test, which plays many histories within one test,
// calls it again by itself.
beforeEach(openShop)

async function openShop() {
  await shop.startOver()
  // The anchor repeats the stock and the cost of the shelf, so the opening goods have a known
  // worth of 100 × 2,000 = 200,000 for each of the three products.
  const shelf = { stock: ON_SHELF, costPrice: COST, costAnchor: { qty: ON_SHELF, cost: COST } }
  const uncounted = { trackStock: false, stock: 0, costPrice: 0 }
  // These records go straight into the owner's documents in one transaction and not through a
  // phone, so no phone has done any work of its own yet when the first sales are saved.
  await network.documents.transact((writer) => {
    for (const id of ['rice', 'oil', 'sugar'])
      writer.set(`users/owner/catalog/${id}`, aProduct({ id, name: id, ...shelf }))
    // Bread is here for its recipe: it names rice, so a merge that drops rice has to rewrite it.
    // Bread and tea have no quantity of their own and show a stock of 0.
    const bread = aProduct({ id: 'bread', name: 'bread', ...uncounted, recipe: aRecipe({ rice: 1 }) })
    writer.set('users/owner/catalog/bread', bread)
    writer.set('users/owner/catalog/tea', aProduct({ id: 'tea', name: 'tea', ...uncounted }))
    // Oil has no price in the list. Where rice is merged into it, the 2,500 must turn up under
    // oil, which tells a moved price from one that was there before.
    const prices = { rice: 2_500, sugar: 900 }
    writer.set('users/owner/priceLists/list', { id: 'list', name: 'جملة', kind: 'group', prices })
  })
  // These two sales leave 100 - 2 - 2 = 96 of rice, the ON_SHELF - 4 that many expectations below
  // start from. They are synced, so both phones know them before anybody goes offline.
  for (const who of ['owner', 'manager'] as const)
    await save(shop.phones[who], `${who}-0`, [{ productId: 'rice', qty: 2 }])
  await shop.sync()
}

it('keeps the sales that two people type around a merge, their goods and what these are worth', () =>
  fc.assert(
    fc.asyncProperty(
      aHistoryOf(anEvent, 6),
      aHistoryOf(anEvent, 6),
      fc.subarray(['owner', 'manager'] as const, { minLength: 1 }),
      fc.boolean(),
      async (before, after, offline, isLineJustDead) => {
        // Each generated history needs a fresh shop, or the sales of the run before would still
        // weigh on the stock.
        await openShop()
        const { owner } = shop.phones
        // A plain model of what was typed last under each id, against which the books are compared
        // at the end. An empty list marks an invoice that was deleted, and an absent id one that
        // was never saved.
        const typed = new Map<string, readonly Sold[]>(
          ['owner-0', 'manager-0'].map((id) => [id, [{ productId: 'rice', qty: 2 }]]),
        )
        async function work(history: typeof before) {
          for (const { who, sale, lines } of history) {
            const id = `${who}-${sale}`
            // A deleted id is left alone from then on, so the model doesn't have to say what
            // saving it anew would mean.
            if (typed.get(id)?.length === 0) continue
            // With lines the sale is saved anew. Without, it is deleted if it exists, and
            // otherwise there is nothing to do, and the model must not record a deletion that
            // never took place.
            if (lines.length > 0) await save(shop.phones[who], id, lines)
            else if (typed.has(id)) await shop.phones[who].deleteInvoice(id)
            else continue
            typed.set(id, lines)
          }
        }
        for (const who of offline) await shop.phones[who].goOffline()
        await work(before)
        if (isLineJustDead) await owner.trustsItsBooks()
        // The merge falls between the two histories. Sales typed afterwards may still name rice,
        // on the owner's phone too, and these have to end up under oil like the earlier ones.
        await owner.mergeProducts('oil', 'rice')
        await work(after)
        await shop.sync()
        await owner.pointLateReferences()

        const books = await shop.sync()
        // What was typed for rice is expected under oil, with its quantity unchanged.
        const sold = [...typed.values()].flat().map(({ productId, qty }) => ({
          productId: productId === 'rice' ? 'oil' : productId,
          qty,
        }))
        const linesNow = books.invoices?.flatMap(({ items }) => items) ?? []
        // Lines are compared as sorted texts such as "oil 3", because the order in which papers
        // arrive says nothing about whether one was lost or doubled.
        const inOrder = (lines: readonly { readonly productId?: string; readonly qty: number }[]) =>
          lines.map(({ productId, qty }) => `${productId} ${qty}`).sort()
        expect(inOrder(linesNow)).toEqual(inOrder(sold))
        // Takes off the stock whatever the model says was sold. With just the two opening sales,
        // oil comes to 200 - 2 - 2 = 196 and sugar stays at 100.
        const left = (id: string, stock: number) =>
          sold.reduce((rest, { productId, qty }) => (productId === id ? rest - qty : rest), stock)
        expect(stockShown(books)).toMatchObject({
          oil: left('oil', 2 * ON_SHELF),
          sugar: left('sugar', ON_SHELF),
        })
        const account = balancesOf(journalOfLedger(books)).get(ACCOUNT.inventory) ?? 0
        expect(Math.abs(stockValue(books.catalog) - account)).toBeLessThan(20)
      },
    ),
    { numRuns: 15 },
  ))

// The merge touches the same price list and the same recipe as the manager does, but other entries
// of them. Had either side written the whole record back from its own copy, the sugar at 950 or
// the two sugar in the bread would be gone.
it('keeps the price and the recipe that another types while one merges without a line', async () => {
  const { owner, manager } = shop.phones
  await owner.goOffline()
  await owner.mergeProducts('oil', 'rice')
  await manager.setListPrices('list', [{ productId: 'sugar', price: 950 }])
  await manager.saveProduct({ id: 'bread', name: 'bread', recipe: aRecipe({ rice: 1, sugar: 2 }) })
  await shop.sync()
  await owner.pointLateReferences()

  const { catalog, priceLists } = await shop.sync()
  expect(priceLists).toMatchObject([{ prices: { oil: 2_500, sugar: 950 } }])
  // The manager's recipe still said rice and now says oil. One oil and two sugar at 2,000 each
  // make the bread cost 6,000.
  expect(catalog?.find(({ id }) => id === 'bread')).toMatchObject({
    recipe: aRecipe({ oil: 1, sugar: 2 }),
    costPrice: 3 * COST,
  })
})

// The load is known to both before the merge, while what came back is typed for the same person
// and day after it, still under rice. Both halves have to move, or the van would seem to have kept
// 10 oil and returned 10 of something else.
it('gives what another counts on a van and prices, without having heard of a merge, to the goods that it left', async () => {
  const { owner, manager } = shop.phones
  const van = { repUid: 'manager', date: isoDay() }
  await manager.saveVanLoad({ ...van, load: { rice: 10, sugar: 5 } })
  await shop.sync()
  await manager.goOffline()
  await owner.mergeProducts('oil', 'rice')
  await manager.saveVanLoad({ ...van, back: { rice: 10, sugar: 5 } })
  await manager.setListPrices('list', [{ productId: 'rice', price: 2_600 }])
  await shop.sync()
  await owner.pointLateReferences()

  const { vanLoads, priceLists } = await shop.sync()
  const counted = { oil: 10, sugar: 5 }
  expect(vanLoads).toMatchObject([{ load: counted, back: counted }])
  // The 2,600 was typed after the merge had moved 2,500 to oil, and the later price wins. The
  // exact comparison also makes sure that no entry for rice is left.
  expect(priceLists?.[0]?.prices).toEqual({ oil: 2_600, sugar: 900 })

  // Parting gives rice what was typed in its name after the merge as well: its 10 on the way back
  // and its newer price, not the 2,500 from before.
  await owner.undoMergeOf('rice')
  const parted = await shop.sync()
  const apart = { rice: 10, sugar: 5 }
  expect(parted.vanLoads?.map(({ load, back }) => ({ load, back }))).toEqual([{ load: apart, back: apart }])
  expect(parted.priceLists?.[0]?.prices).toEqual({ rice: 2_600, sugar: 900 })
})

// A count already reflects what had left the shelf, even if the books hear of that sale later. The
// late sale of 5 rice must therefore not lower the 91 again, whichever product stays. In the last
// case a count of 188 after the merge covers both shelves, so the 2 oil are behind it too.
it.each([
  { merged: 'oil takes over rice', pair: ['oil', 'rice'], counted: undefined },
  { merged: 'rice takes over oil', pair: ['rice', 'oil'], counted: undefined },
  { merged: 'both are counted as one', pair: ['rice', 'oil'], counted: 188 },
] as const)(
  'leaves rice as it was counted where $merged before older sales come in',
  async ({ pair: [kept, other], counted }) => {
    const { owner, manager } = shop.phones
    await manager.goOffline()
    await save(manager, 'late', [
      { productId: 'rice', qty: 5 },
      { productId: 'oil', qty: 2 },
    ])
    // The sale has to be older than the count, and the count older than the merge. Without these
    // pauses it would be open whether the 91 already include the late sale.
    await nextMoment()
    await owner.saveCount([{ productId: 'rice', counted: 91 }])
    await nextMoment()
    await owner.mergeProducts(kept, other)
    if (counted) await owner.saveCount([{ productId: kept, counted }])
    await shop.sync()
    await owner.pointLateReferences()
    await owner.settleCounts()

    const books = await shop.sync()
    // Nobody had looked at the oil before it was sold.
    expect(stockShown(books)[kept]).toBe(counted ?? 91 + 98)
    expectWorthInBooks(books)
  },
)

// Tea is sold at a cost of 0, since nobody counts it. Once it is one with rice, the 4 and the 2
// come off the shelf: 96 - 6 = 90. They also take its cost, so with the 4 rice the cost of goods
// sold is 10 × 2,000 = 20,000.
it.each([
  ['rice', 'tea'],
  ['tea', 'rice'],
] as const)(
  'gives what another has sold under a name that nobody counts the cost of the shelf, where %s stays',
  async (keepId, dropId) => {
    const { owner, manager } = shop.phones
    await manager.goOffline()
    await settledAfter([
      () => save(owner, 'known', [{ productId: 'tea', qty: 4 }], 0),
      () => save(manager, 'late', [{ productId: 'tea', qty: 2 }], 0),
      () => owner.mergeProducts(keepId, dropId),
    ])
    await owner.settleCounts()
    const books = await shop.sync()
    expect(books.catalog?.find(({ id }) => id === keepId)).toMatchObject({ stock: 90, costPrice: COST })
    expect(balancesOf(journalOfLedger(books)).get(ACCOUNT.cogs)).toBe(10 * COST)
    expectWorthInBooks(books)
  },
)

// The bill arrives under a name that has gone by then, and its goods must join the shelf together
// with the earlier sale of tea: 96 - 4 + 5 = 97. Were the bill dropped, 92 would be left.
it.each([
  ['rice', 'tea'],
  ['tea', 'rice'],
] as const)(
  'keeps all on the shelf where another types the first bill of goods that are merged by then, and %s stays',
  async (keepId, dropId) => {
    const { owner, manager } = shop.phones
    await save(owner, 'known', [{ productId: 'tea', qty: 4 }], 0)
    await shop.sync()
    await manager.goOffline()
    const items = [aPurchaseItem({ productId: 'tea', qty: 5, unitCost: COST })]
    await settledAfter([
      () => owner.mergeProducts(keepId, dropId),
      () => manager.billFirst(aPurchase({ date: isoDay(), items, goodsTotal: 5 * COST })),
    ])
    await owner.settleCounts()
    const books = await shop.sync()
    expect(books.catalog?.find(({ id }) => id === keepId)).toMatchObject({ stock: 97, costPrice: COST })
    expectWorthInBooks(books)
  },
)

// A batch typed for rice has to follow the goods to oil, and the product has to show its day as
// well, so both records are checked.
it('takes the expiry day that another types for goods which are merged by then', async () => {
  const { owner, manager } = shop.phones
  await manager.goOffline()
  await owner.mergeProducts('oil', 'rice')
  const expiresAt = addDays(isoDay(), 9)
  await manager.saveBatch({ productId: 'rice', expiresAt, opening: 10 })
  await shop.sync()
  await owner.pointLateReferences()

  const { catalog, batches } = await shop.sync()
  expect(batches).toMatchObject([{ productId: 'oil', expiresAt }])
  expect(catalog?.find(({ id }) => id === 'oil')).toMatchObject({ expiresAt })
})

// The sale of 36 comes off the merged shelf in each case, 200 - 4 - 36 = 160. A deletion that the
// merge hadn't heard of must not take the other 60 rice with it, and a new cost must not leave the
// account and the shelves apart.
it.each([
  { offline: 'owner', does: 'deletes as the double' },
  { offline: 'manager', does: 'deletes as the double' },
  { offline: 'owner', does: 'says to cost more' },
  { offline: 'manager', does: 'says to cost more' },
] as const)(
  'keeps the worth of goods that one merges and another $does, $offline without a line',
  async (each) => {
    const { owner, manager } = shop.phones
    await shop.phones[each.offline].goOffline()
    await save(manager, 'manager-1', [{ productId: 'rice', qty: 36 }])
    if (each.does === 'deletes as the double') await manager.deleteProducts(['rice'])
    else await manager.saveProduct({ id: 'rice', name: 'rice', costPrice: 2 * COST })
    await nextMoment()
    await owner.mergeProducts('oil', 'rice')
    await shop.sync()
    await owner.pointLateReferences()

    const books = await shop.sync()
    expect(stockShown(books)).toMatchObject({ oil: 2 * ON_SHELF - 40 })
    expect(balancesOf(journalOfLedger(books)).get(ACCOUNT.inventory)).toBe(stockValue(books.catalog))
  },
)

// Both averages follow from what oil was worth before the merge. Buying gives 100 × 2,000 + 98 ×
// 5,000 + 96 × 2,000 = 882,000 over 294, which is 3,000. Typing a cost gives 100 × 2,196 + 96 ×
// 2,000 = 411,600 over 196, which is 2,100.
it.each([
  { offline: 'owner', does: 'buys more', stock: 294, costPrice: 3_000 },
  { offline: 'manager', does: 'buys more', stock: 294, costPrice: 3_000 },
  { offline: 'owner', does: 'says to cost more', stock: 196, costPrice: 2_100 },
  { offline: 'manager', does: 'says to cost more', stock: 196, costPrice: 2_100 },
] as const)(
  'counts in goods of which another $does before they take over others, $offline without a line',
  async ({ offline, does, stock, costPrice }) => {
    const { owner, manager } = shop.phones
    await shop.phones[offline].goOffline()
    if (does === 'says to cost more') await manager.saveProduct({ id: 'oil', name: 'oil', costPrice: 2_196 })
    else {
      const items = [aPurchaseItem({ productId: 'oil', qty: 98, unitCost: 5_000 })]
      await manager.savePurchase(aPurchase({ date: isoDay(), items, goodsTotal: 490_000 }))
    }
    await nextMoment()
    await owner.mergeProducts('oil', 'rice')
    await shop.sync()
    await owner.putLateSoldCosts()

    const books = await shop.sync()
    expect(books.catalog?.find(({ id }) => id === 'oil')).toMatchObject({ stock, costPrice })
    expect(balancesOf(journalOfLedger(books)).get(ACCOUNT.inventory)).toBe(stockValue(books.catalog))
  },
)

type AroundMerge = {
  readonly does: string
  /** What all know. */
  readonly known?: Work
  /**
   * Done by the manager when he is already offline, but before the merge. The owner merges without
   * knowing of it.
   */
  readonly before?: Work
  /**
   * Done after the merge, which the manager has not heard of yet, unless the step syncs first.
   */
  readonly after?: Work
  readonly shelf: object
}

it.each<AroundMerge>([
  {
    does: 'sells some',
    // Sold before the merge, so the 50 leave at their own 3,000: 50 × 3,000 + 100 × 2,000 =
    // 350,000 over 150.
    before: (manager) => save(manager, 'sale', [{ productId: 'salt', qty: 50 }], 3_000),
    shelf: { stock: 150, costPrice: 2_333.333 },
  },
  {
    does: 'sells some, and corrects that',
    before: (manager) => save(manager, 'sale', [{ productId: 'salt', qty: 36 }], 3_000),
    // Counts as though 2 had been sold from the start: 98 × 3,000 + 100 × 2,000 = 494,000 over
    // 198.
    after: (manager) => save(manager, 'sale', [{ productId: 'salt', qty: 2 }], 3_000),
    shelf: { stock: 198, costPrice: 2_494.949 },
  },
  {
    does: 'buys some, and deletes the bill once it is there',
    before: (manager) => buySalt(manager, 5_000),
    after: async (manager) => {
      // Here both know of the bill and of the merge before the deletion, unlike in the next case,
      // where the manager deletes it without knowing that salt has taken over oil.
      await shop.sync()
      await manager.deletePurchase('purchase')
    },
    shelf: { stock: 200, costPrice: 2_500 },
  },
  {
    does: 'deletes a bill',
    known: (owner) => buySalt(owner, 5_000),
    after: (manager) => manager.deletePurchase('purchase'),
    shelf: { stock: 200, costPrice: 2_500 },
  },
  {
    does: 'corrects the price on a bill',
    known: (owner) => buySalt(owner, 5_000),
    // Rewrites the bill that all know, so 150 salt at 3,000 and 100 oil at 2,000 make 650,000 over
    // 250.
    after: (manager) => buySalt(manager, 3_000),
    shelf: { stock: 250, costPrice: 2_600 },
  },
  {
    does: 'corrects a sale',
    known: (owner) => save(owner, 'sale', [{ productId: 'salt', qty: 36 }], 3_000),
    // The same goods as in the earlier correction, yet the last digit differs. Merging after the
    // known sale gives 392,000 over 164, rounded to 2,390.244, and bringing 34 back at 3,000 to
    // that rounded average ends at 2,494.95.
    after: (manager) => save(manager, 'sale', [{ productId: 'salt', qty: 2 }], 3_000),
    shelf: { stock: 198, costPrice: 2_494.95 },
  },
  {
    does: 'sells some at their old cost, yet to notice that it is',
    // These are sold after the merge, so they must leave at the average of 2,500 although the line
    // says 3,000. Taking them off at 3,000 would push the rest down to 2,333.333, the result for a
    // sale made before it.
    after: async (manager) => {
      await manager.trustsItsBooks()
      await save(manager, 'sale', [{ productId: 'salt', qty: 50 }], 3_000)
    },
    shelf: { stock: 150, costPrice: 2_500 },
  },
  {
    does: 'types that there are fewer',
    // The 40 that are missing lower the quantity and leave the average at 2,500. Taken off at
    // 3,000, they would bring it to 2,375.
    before: (manager) => manager.saveProduct({ id: 'salt', name: 'salt', stock: 60 }),
    shelf: { stock: 160, costPrice: 2_500 },
  },
  {
    does: 'says what they cost',
    // The late 3,400 is not mixed in, which would give 2,700. The anchor is checked too, because
    // it has to agree with the stock and the price.
    before: (manager) => manager.saveProduct({ id: 'salt', name: 'salt', costPrice: 3_400 }),
    shelf: { stock: 200, costPrice: 2_500, costAnchor: { qty: 200, cost: 2_500 } },
  },
])('brings merged goods in step when another $does without a line', async (each) => {
  const { owner, manager } = shop.phones
  await owner.saveProduct({ id: 'salt', name: 'salt', trackStock: true, stock: ON_SHELF, costPrice: 3_000 })
  await each.known?.(owner)
  await shop.sync()
  await manager.goOffline()
  await each.before?.(manager)
  await nextMoment()
  // Salt stays here and oil goes, so what the manager types for salt keeps a valid name, and the
  // test is about quantities and costs rather than references.
  await owner.mergeProducts('salt', 'oil')
  await nextMoment()
  await each.after?.(manager)
  await shop.sync()
  await owner.putLateSoldCosts()

  const books = await shop.sync()
  expect(books.catalog?.find(({ id }) => id === 'salt')).toMatchObject(each.shelf)
  const account = balancesOf(journalOfLedger(books)).get(ACCOUNT.inventory) ?? 0
  expect(Math.abs(stockValue(books.catalog) - account)).toBeLessThan(ON_SHELF)
})

// Salt has 100 on the shelf and no cost. If the bill comes first, its 5,000 holds for all 150, and
// the merge makes 950,000 over 250, or 3,800. If the merge comes first, the 100 have taken the
// 2,000 of oil, and the bill adds just its own 250,000: 650,000 over 250, or 2,600.
it.each([
  { when: 'before', costPrice: 3_800 },
  { when: 'after', costPrice: 2_600 },
])('costs goods once whose first bill another types right $when a merge, without a line', async (each) => {
  const { owner, manager } = shop.phones
  await owner.saveProduct({ id: 'salt', name: 'salt', trackStock: true, stock: ON_SHELF })
  await shop.sync()
  await manager.goOffline()
  const work = [() => buySalt(manager, 5_000), () => owner.mergeProducts('oil', 'salt')]
  const books = await settledAfter(each.when === 'before' ? work : work.reverse())
  expect(books.catalog?.find(({ id }) => id === 'oil')).toMatchObject({
    stock: 250,
    costPrice: each.costPrice,
  })
  expectWorthInBooks(books)
})

// Salt starts at 0, so what the other phone does is all that may be left: 6 sold give -6 at the
// old cost, and 50 bought give 50 at 5,000. Two phones repair at the same time here, and that must
// not apply a correction twice.
it.each([
  { undoes: 'a merge', does: 'sells', left: { stock: -6, costPrice: COST } },
  { undoes: 'a merge', does: 'buys', left: { stock: 50, costPrice: 5_000 } },
  { undoes: 'a deletion', does: 'buys', left: { stock: 50, costPrice: 5_000 } },
])(
  'leaves goods as if nothing had been done where one undoes $undoes without a line, and another $does some meanwhile',
  async ({ undoes, does, left }) => {
    const { owner, manager } = shop.phones
    await owner.saveProduct({ id: 'salt', name: 'salt', trackStock: true, stock: 0, costPrice: COST })
    await shop.sync()
    await owner.goOffline()
    if (does === 'buys') await buySalt(manager, 5_000)
    else await save(manager, 'sale', [{ productId: 'salt', qty: 6 }])
    if (undoes === 'a merge') {
      await owner.mergeProducts('sugar', 'salt')
      await owner.undoMergeOf('salt')
    } else await owner.undoDeleteProducts(await owner.deleteProducts(['salt']))
    await shop.sync()
    // Both notice.
    await Promise.all([owner.putLateSoldCosts(), manager.putLateSoldCosts()])

    const books = await shop.sync()
    expect(books.catalog?.find(({ id }) => id === 'salt')).toMatchObject(left)
    expectWorthInBooks(books)
  },
)

// The manager meant to delete oil alone, without knowing that rice had gone into it. So rice comes
// back with its 96, its sales and its price, while oil stays deleted.
it.each(['owner', 'manager'] as const)(
  'brings a merged product back when another deletes the one that stayed, %s without a line',
  async (offline) => {
    const { owner, manager } = shop.phones
    await shop.phones[offline].goOffline()
    await owner.mergeProducts('oil', 'rice')
    await manager.deleteProducts(['oil'])
    await shop.sync()
    await owner.restoreDeletedUnseen()

    const books = await shop.sync()
    expect(stockShown(books)).toEqual({ bread: 0, rice: ON_SHELF - 4, sugar: ON_SHELF, tea: 0 })
    expect(books.invoices?.map(({ items }) => items[0]?.productId)).toEqual(['rice', 'rice'])
    expect(books.priceLists?.[0]?.prices).toEqual({ rice: 2_500, sugar: 900 })
    expect(balancesOf(journalOfLedger(books)).get(ACCOUNT.inventory)).toBe(stockValue(books.catalog))

    // Whoever knows of a merge deletes the goods of both.
    await owner.mergeProducts('sugar', 'rice')
    // This time the manager hears of the merge first. His deletion then covers the rice within the
    // sugar, and looking for goods deleted unseen must bring nothing back.
    await shop.sync()
    await manager.deleteProducts(['sugar'])
    await shop.sync()
    await owner.restoreDeletedUnseen()
    expect(stockShown(await shop.sync())).toEqual({ bread: 0, tea: 0 })
  },
)

// The manager deletes 99 oil at 2,000 while the owner's books hold them mixed with 64 salt at
// 3,000. They have to be written off at their own cost and not at the mixed average, or the salt
// that comes back would no longer match the account.
it.each([
  { deleted: ['oil'], left: { salt: ON_SHELF - 36 } },
  { deleted: ['oil', 'salt'], left: {} },
])(
  'writes off what the goods of $deleted had cost by themselves, whatever had been merged by then',
  async ({ deleted, left }) => {
    const { owner, manager } = shop.phones
    await owner.saveProduct({ id: 'salt', name: 'salt', trackStock: true, stock: ON_SHELF, costPrice: 3_000 })
    await save(owner, 'salt', [{ productId: 'salt', qty: 36 }], 3_000)
    await save(owner, 'oil', [{ productId: 'oil', qty: 1 }])
    await shop.sync()
    await owner.goOffline()
    await owner.mergeProducts('oil', 'salt')
    await manager.deleteProducts(deleted)
    await shop.sync()
    await owner.putLateSoldCosts()
    await owner.writeOffLate()
    await owner.restoreDeletedUnseen()

    const books = await shop.sync()
    expect(stockShown(books)).toEqual({ bread: 0, rice: ON_SHELF - 4, sugar: ON_SHELF, tea: 0, ...left })
    expect(balancesOf(journalOfLedger(books)).get(ACCOUNT.inventory)).toBe(stockValue(books.catalog))
  },
)

// Neither phone knows what the other does. The sale, the bill, the baking and the loss all concern
// salt, which is gone in the end, so their worth must leave the books too. What remains of them is
// 10 cakes and the 10 sugar that these took.
it.each([
  { who: 'owner', when: 'before' },
  { who: 'owner', when: 'after' },
  { who: 'manager', when: 'before' },
  { who: 'manager', when: 'after' },
] as const)(
  'writes off what another sold, bought, baked and threw away $when the $who deleted what these goods had become',
  async ({ who, when }) => {
    const { owner, manager } = shop.phones
    const [one, other] = who === 'owner' ? [owner, manager] : [manager, owner]
    await owner.saveProduct({ id: 'salt', name: 'salt', trackStock: true, stock: ON_SHELF, costPrice: 3_000 })
    const cake = { id: 'cake', name: 'cake', trackStock: true, recipe: aRecipe({ salt: 1, sugar: 1 }) }
    await owner.saveProduct(cake)
    await shop.sync()
    await one.goOffline()
    await other.goOffline()
    const steps = [
      async () => {
        await save(other, 'late', [{ productId: 'salt', qty: 36 }], 3_000)
        await buySalt(other, 5_000)
        await other.saveProduction({ productId: 'cake', qty: 10 })
        await other.writeOffStock({ productId: 'salt', qty: 5, kind: 'damaged' })
      },
      async () => {
        await one.mergeProducts('oil', 'salt')
        await one.deleteProducts(['oil'])
      },
    ]
    const books = await settledAfter(when === 'before' ? steps : steps.reverse())
    const left = { bread: 0, cake: 10, rice: ON_SHELF - 4, sugar: ON_SHELF - 10, tea: 0 }
    expect(stockShown(books)).toEqual(left)
    expectWorthInBooks(books)
  },
)

// Unlike where just the product that stayed is deleted, the manager names both here. Tea was meant
// to go as well, so parting the merge must not bring it back.
it('leaves gone what another deletes beside the product into which it was merged', async () => {
  const { owner, manager } = shop.phones
  await manager.goOffline()
  await owner.mergeProducts('oil', 'tea')
  await manager.deleteProducts(['oil', 'tea'])
  await shop.sync()
  await owner.restoreDeletedUnseen()
  expect(stockShown(await shop.sync())).toEqual({ bread: 0, rice: ON_SHELF - 4, sugar: ON_SHELF })
})

// The first deletion of oil was undone and lies before both merges. Taken for one that had missed
// them, it would bring rice or oil back, although whoever deleted sugar knew of both merges.
it('leaves gone what was merged twice, though the first product that stayed had been deleted and brought back', async () => {
  const { owner } = shop.phones
  await owner.undoDeleteProducts(await owner.deleteProducts(['oil']))
  await owner.mergeProducts('oil', 'rice')
  await owner.mergeProducts('sugar', 'oil')
  await owner.deleteProducts(['sugar'])
  await owner.restoreDeletedUnseen()
  expect(stockShown(await shop.sync())).toEqual({ bread: 0, tea: 0 })
})

// Undoing the deletion puts back oil as the manager knew it, with 100 and no rice in it. If rice
// stayed merged away, its 96 would be on no shelf, so the two are parted.
it('parts two products again where another deletes the one that stayed, and brings it back as it was', async () => {
  const { owner, manager } = shop.phones
  await manager.goOffline()
  const deleted = await manager.deleteProducts(['oil'])
  await owner.mergeProducts('oil', 'rice')
  await manager.undoDeleteProducts(deleted)
  await shop.sync()
  await owner.restoreDeletedUnseen()

  const books = await shop.sync()
  expect(stockShown(books)).toMatchObject({ oil: ON_SHELF, rice: ON_SHELF - 4 })
  expect(balancesOf(journalOfLedger(books)).get(ACCOUNT.inventory)).toBe(stockValue(books.catalog))
})

// The names kept and dropped are the owner's view, and the manager merges the other way round. Oil
// stays in both cases, so the outcome doesn't hang on who was offline. Together the sales are 4 +
// 6 + 10 = 20, which leaves 180.
it.each([
  { offline: 'owner', kept: 'oil', dropped: 'rice' },
  { offline: 'manager', kept: 'rice', dropped: 'oil' },
] as const)(
  'leaves one of two products that are merged into each other, with all of both, $offline without a line',
  async ({ offline, kept, dropped }) => {
    const { owner, manager } = shop.phones
    await owner.saveProduct({ id: 'oil', name: 'oil', barcode: '111', costPrice: 3_000 })
    await owner.saveProduct({ id: 'rice', name: 'rice', barcode: '222' })
    await shop.sync()
    await shop.phones[offline].goOffline()
    await owner.mergeProducts(kept, dropped)
    await manager.mergeProducts(dropped, kept)
    await save(owner, 'owner-1', [{ productId: kept, qty: 6 }])
    await save(manager, 'manager-1', [{ productId: dropped, qty: 10 }])
    await shop.sync()
    await owner.restoreDeletedUnseen()
    await owner.pointLateReferences()
    await owner.putLateSoldCosts()

    const books = await shop.sync()
    expect(stockShown(books)).toEqual({ bread: 0, oil: 2 * ON_SHELF - 20, sugar: ON_SHELF, tea: 0 })
    expect(books.catalog?.find(({ id }) => id === 'oil')).toMatchObject({
      barcode: '111',
      altNames: ['rice', '222'],
    })
    expect(books.invoices?.map(({ items }) => items[0]?.productId)).toEqual(['oil', 'oil', 'oil', 'oil'])
    expect(books.priceLists?.[0]?.prices).toEqual({ oil: 2_500, sugar: 900 })
    expectWorthInBooks(books)

    await owner.undoMergeOf('rice')
    const parted = await shop.sync()
    // Each sale returns to the product it was typed for. The owner sold 6 of the one he kept and
    // the manager 10 of the other, and the 4 opening sales belong to rice, hence 10 + 4 = 14 or 6
    // + 4 = 10.
    const sold = kept === 'oil' ? { oil: 6, rice: 14 } : { oil: 10, rice: 10 }
    expect(stockShown(parted)).toMatchObject({ oil: ON_SHELF - sold.oil, rice: ON_SHELF - sold.rice })
    expectWorthInBooks(parted)
  },
)

/** Each merge names the product that stays, and the other. */
it.each([
  { his: 'oil rice', others: 'oil sugar', left: { oil: 2 * ON_SHELF - 4, sugar: ON_SHELF } },
  { his: 'oil rice', others: 'sugar oil', left: { sugar: 2 * ON_SHELF, rice: ON_SHELF - 4 } },
  { his: 'oil rice', others: 'sugar rice', left: { oil: ON_SHELF, sugar: 2 * ON_SHELF - 4 } },
  { his: 'oil rice', others: 'rice oil, sugar rice', left: { sugar: 3 * ON_SHELF - 4 } },
  { his: 'sugar rice, oil sugar', others: 'oil rice', left: { oil: 3 * ON_SHELF - 4 } },
  { his: 'sugar rice', others: 'rice oil, sugar rice', left: { oil: ON_SHELF, sugar: 2 * ON_SHELF - 4 } },
])('counts all goods once where one merges $his and another $others', async ({ his, others, left }) => {
  const { owner, manager } = shop.phones
  const merge = async (phone: Phone, merges: string) => {
    // Reads "rice oil, sugar rice" as two merges in that order, the product that stays first in
    // each pair. The defaults just satisfy the type, since each pair in the table has two names.
    for (const [keepId = '', dropId = ''] of merges.split(', ').map((pair) => pair.split(' ')))
      await phone.mergeProducts(keepId, dropId)
  }
  await owner.saveProduct({ id: 'oil', name: 'oil', costPrice: 3_000 })
  await shop.sync()
  await owner.goOffline()
  await merge(manager, others)
  await nextMoment()
  await merge(owner, his)
  await shop.sync()
  await owner.restoreDeletedUnseen()
  await owner.pointLateReferences()
  await owner.putLateSoldCosts()

  const books = await shop.sync()
  // Whichever merges hold in the end, the shelves of a case add up to 300 - 4 = 296, so no goods
  // are lost or counted twice. The comparison is exact, so a product that should be gone may not
  // show up either.
  expect(stockShown(books)).toEqual({ bread: 0, tea: 0, ...left })
  expectWorthInBooks(books)
})

// Both phones add the same 100 salt to oil, which must happen once: 200 - 16 = 184, not 284. Two
// phones of the owner then look for what to repair at the same time, and that must not change the
// quantity again.
it.each(['owner', 'manager'] as const)(
  'counts goods once that two merge into the same product, and parts them again, %s without a line',
  async (offline) => {
    const { owner, manager, ownersOther } = shop.phones
    await owner.saveProduct({ id: 'salt', name: 'salt', trackStock: true, stock: ON_SHELF, costPrice: 3_000 })
    await shop.sync()
    await shop.phones[offline].goOffline()
    await save(owner, 'owner-1', [{ productId: 'salt', qty: 6 }], 3_000)
    await save(manager, 'manager-1', [{ productId: 'oil', qty: 10 }])
    for (const phone of [owner, manager]) await phone.mergeProducts('oil', 'salt')
    await shop.sync()
    await Promise.all([owner, ownersOther].map((phone) => phone.restoreDeletedUnseen()))

    const merged = await shop.sync()
    expect(stockShown(merged)).toMatchObject({ oil: 2 * ON_SHELF - 16 })
    await owner.putLateSoldCosts()
    expectWorthInBooks(await shop.sync())

    await owner.undoMergeOf('salt')
    const parted = await shop.sync()
    // The list is compared in full and in order, so parting may neither leave out salt nor bring
    // it back twice. Each takes its own sales and cost again: 90 at 2,000 and 94 at 3,000.
    expect(parted.catalog).toMatchObject([
      { id: 'bread' },
      { id: 'oil', stock: ON_SHELF - 10, costPrice: COST },
      { id: 'rice' },
      { id: 'salt', stock: ON_SHELF - 6, costPrice: 3_000 },
      { id: 'sugar' },
      { id: 'tea' },
    ])
    expectWorthInBooks(parted)
  },
)

// All 96 rice go back to the supplier, so the 100 oil that remain must still cost 2,000. Taking
// the refund off the merged worth of 392,000 would leave them at 2,480 for the lower price and at
// 1,520 for the higher one.
it.each([
  { price: 'less than they had cost', unitCost: COST - 500 },
  { price: 'more than all were worth', unitCost: COST + 500 },
])('keeps the worth of the others when goods that are merged by then go back for $price', async (each) => {
  const { owner, manager } = shop.phones
  const supplier = aSupplier({ id: 'supplier' })
  await network.documents.transact((writer) => writer.set('users/owner/suppliers/supplier', supplier))
  await shop.sync()
  await manager.goOffline()
  const items = [aPurchaseItem({ productId: 'rice', qty: ON_SHELF - 4, unitCost: each.unitCost })]
  await manager.savePurchaseReturn({ supplierId: 'supplier', date: isoDay(), items })
  await owner.mergeProducts('oil', 'rice')
  await shop.sync()
  await owner.pointLateReferences()

  const books = await shop.sync()
  expect(books.catalog?.find(({ id }) => id === 'oil')).toMatchObject({ stock: ON_SHELF, costPrice: COST })
  expect(balancesOf(journalOfLedger(books)).get(ACCOUNT.inventory)).toBe(stockValue(books.catalog))
})

// Filling in the cost rewrites the same line that the manager is editing. His quantity of 5 has to
// survive that, and the second filling then gives the edited line its 700.
it('keeps the edit of a sale while the cost of its goods is filled in on past ones', async () => {
  const { owner, manager } = shop.phones
  // Calls saveInvoice directly, because the save helper would turn an undefined cost into COST and
  // leave nothing to fill in.
  await owner.saveInvoice(
    anInvoiceInput({ id: 'tea', items: [anInvoiceLine({ productId: 'tea', costAtSale: undefined })] }),
  )
  await shop.sync()
  await owner.goOffline()
  await owner.trustsItsBooks()
  await owner.applyCostToPastSales('tea', 700)
  await manager.saveInvoice(
    anInvoiceInput({
      id: 'tea',
      items: [anInvoiceLine({ productId: 'tea', qty: 5, costAtSale: undefined })],
    }),
  )
  await shop.sync()
  await owner.applyCostToPastSales('tea', 700)

  const { invoices } = await shop.sync()
  expect(invoices?.find(({ id }) => id === 'tea')?.items).toMatchObject([{ qty: 5, costAtSale: 700 }])
})
