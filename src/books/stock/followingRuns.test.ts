/*
 * Checks that goods, production runs, sales and site materials end up at the cost their bill
 * really had once a mistyped bill is corrected, deleted or restored. Random histories are replayed
 * twice, with the right price from the start and with a tenfold one put right at the end, and the
 * figures of both books are compared within a tolerance for rounding. Fixed histories then cover
 * materials on a site, and one case pins how a run's cost is rounded. The helpers write to and
 * read from the business that is open, so one has to be opened first.
 */
import fc from 'fast-check'

import { deleteSiteIssue, saveSiteIssue } from '@/books/projects/siteIssues'
import { deletePurchase } from '@/books/purchases/deletePurchase'
import { savePurchase } from '@/books/purchases/savePurchase'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { restoreTrash } from '@/books/trash/restoreTrash'
import { storedTrash } from '@/books/trash/testing/testTrash'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf } from '@/core/accounting/testing/laws'
import { siteIssueSheetView } from '@/core/projects/site/siteIssueSheet'
import { siteMaterials } from '@/core/projects/site/siteMaterials'
import { aProject } from '@/core/projects/testing/fixtures'
import { stockValue } from '@/core/reports/stockFigures'
import { anInvoiceLine } from '@/core/sales/testing/fixtures'
import { aProduct, aPurchase, aPurchaseItem, aRecipe } from '@/core/stock/testing/fixtures'
import { addDays, isoDay } from '@/core/values/days'
import { LedgerRefusal } from '@/core/values/refusal'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { deleteProduction } from './deleteProduction'
import { saveProduction } from './production'
import { expectStockToHold, productNow } from './testing/laws'

const projectId = 'villa'

/** Flour becomes dough, and dough bread. Nobody follows the quantity of the yeast. */
const CATALOG = [
  aProduct({ id: 'flour', stock: 0, costPrice: 0 }),
  aProduct({ id: 'sugar', stock: 10, costPrice: 7_000 }),
  aProduct({ id: 'yeast', trackStock: false, costPrice: 110 }),
  aProduct({ id: 'dough', stock: 9, costPrice: 2_500, recipe: aRecipe({ flour: 0.7, yeast: 1 }) }),
  aProduct({
    id: 'bread',
    stock: 0,
    costPrice: 0,
    recipe: aRecipe({ dough: 2, sugar: 0.1 }, { yields: 3, extra: 50 }),
  }),
]

/**
 * Saving again under the default id replaces the earlier bill, which is how the tests correct a
 * price. Flour and sugar come in hundreds at one price, hence 200 units in the total.
 */
const bill = (unitCost: number, id = 'bill', date = isoDay()) => {
  const goods = { qty: 100, unitCost, landedUnitCost: unitCost }
  const items = ['flour', 'sugar'].map((productId) => aPurchaseItem({ productId, ...goods }))
  return savePurchase(aPurchase({ id, date, items, goodsTotal: 200 * unitCost }))
}

const move = (direction: 'out' | 'back') => (productId: string, qty: number) =>
  saveSiteIssue({ projectId, direction, lines: [{ productId, qty }] })

const WORK = {
  produce: (productId: string, qty: number) => saveProduction({ productId, qty }),
  issue: move('out'),
  bringBack: move('back'),
  // The line takes the product's cost of that moment, so a sale made after a mistyped bill starts
  // with a wrong cost that has to be put right later.
  sell: (productId: string, qty: number) => {
    const items = [anInvoiceLine({ productId, qty, costAtSale: productNow(productId)?.costPrice })]
    return saveInvoice(anInvoiceInput({ customerId: undefined, customerName: '', date: isoDay(), items }))
  },
  // The drawn product is ignored. The quantity sets both price and id, so 4 drawn twice saves
  // `bill-4` at 4,000 again instead of adding a second bill.
  buy: (_: string, qty: number) => bill(qty * 1_000, `bill-${qty}`),
  buyYesterday: (_: string, qty: number) => bill(qty * 1_000, `late-${qty}`, addDays(isoDay(), -1)),
}

const stepOf = (...names: readonly (keyof typeof WORK)[]) =>
  fc.record({
    does: fc.constantFrom(...names),
    productId: fc.constantFrom('flour', 'sugar', 'dough', 'bread'),
    qty: fc.integer({ min: 1, max: 9 }),
  })

/**
 * Random work may ask for what the books refuse. That skips the step, while another kind of error
 * still fails the test.
 */
function passRefusal(error: unknown): void {
  if (!(error instanceof LedgerRefusal)) throw error
}

const onSite = () => siteMaterials(projectId, getData()).net

/** Every figure by its name. */
function books(): ReadonlyMap<string, number> {
  const { siteIssues = [], catalog = [] } = getData()
  // Totals are sorted and named by their place, so two replays can be compared without their notes
  // sharing ids.
  const notes = siteIssues.map(({ id }) => siteIssueSheetView(id, getData())?.total ?? 0)
  return new Map([
    ...balancesOf(journalOfLedger(getData())),
    ['shelf', stockValue(catalog)],
    ['site', onSite()],
    ...catalog.map(({ id, costPrice }) => [`cost of ${id}`, costPrice] as const),
    ...notes.sort((a, b) => a - b).map((total, at) => [`note ${at}`, total] as const),
  ])
}

/** Each run rounds the cost of what it makes, and hundreds of pieces share that. */
const roundingOf = (name: string) => (name.startsWith('cost of') ? 30 : 1_000)

function expectBooks(right: ReadonlyMap<string, number>) {
  const now = books()
  // The names of both sides are joined and a missing figure counts as 0, so an account that stands
  // on one side alone is noticed too.
  const names = new Set([...right.keys(), ...now.keys()])
  const wrong = [...names].filter(
    (name) => Math.abs((now.get(name) ?? 0) - (right.get(name) ?? 0)) > roundingOf(name),
  )
  expect(wrong).toEqual([])
}

beforeEach(() => {
  // What is written within one millisecond has no order.
  let now = Date.now()
  jest.spyOn(Date, 'now').mockImplementation(() => ++now)
})

it.each([
  { what: 'made, sold and built', step: stepOf('produce', 'issue', 'bringBack', 'sell', 'buy') },
  { what: 'made and sold before older bills', step: stepOf('produce', 'sell', 'buy', 'buyYesterday') },
])('leaves what was $what with mistyped goods as if their bill had been right from the start', ({ step }) =>
  fc.assert(
    fc.asyncProperty(fc.array(step, { minLength: 2, maxLength: 12 }), async (history) => {
      const workAfter = async (unitCost: number) => {
        // Opening the business anew drops the former replay, so both start from the same
        // catalogue.
        await openTestBusiness({ catalog: CATALOG, projects: [aProject({ id: projectId })] })
        await bill(unitCost)
        for (const { does, productId, qty } of history) await WORK[does](productId, qty).catch(passRefusal)
      }
      await workAfter(3_000)
      const right = books()
      await workAfter(30_000)
      await bill(3_000)
      expectBooks(right)
      await expectStockToHold()

      await deletePurchase('bill')
      await restoreTrash(await storedTrash())
      expectBooks(right)
    }),
    { numRuns: 30 },
  ),
)

it.each([
  {
    what: 'the run that had made them is deleted',
    async play() {
      const run = await WORK.produce('bread', 9)
      await WORK.issue('bread', 6)
      // Nine loaves take 6 of dough and 0.3 of sugar. The worth is read before the run is deleted,
      // as nothing tells it afterwards.
      const expected = onSite()
      await deleteProduction(String(run))
      return expected
    },
  },
  {
    what: 'their bill turns out to be of a later day',
    async play() {
      await WORK.issue('flour', 50)
      await bill(3_000, 'bill', addDays(isoDay(), 1))
      return 50 * 3_000
    },
  },
  {
    what: 'their bill is deleted and comes back',
    async play() {
      await WORK.issue('sugar', 3)
      await WORK.sell('sugar', 9)
      await WORK.bringBack('sugar', 1)
      // Sugar mixes 10 at 7,000 with 100 at 3,000, so the average is read from the books and not
      // written out. On the site are 3 - 1 = 2.
      const expected = onSite()
      await deletePurchase('bill')
      await restoreTrash(await storedTrash())
      return expected
    },
  },
  {
    what: 'the first of them are said never to have gone there',
    async play() {
      const first = await WORK.issue('flour', 40)
      await WORK.bringBack('flour', 10)
      await WORK.issue('flour', 30)
      await deleteSiteIssue(first)
      // Without the first 40, what is left there is 30 - 10 = 20.
      return 20 * 3_000
    },
  },
])('leaves materials on a site what they had cost when $what', async ({ play }) => {
  await openTestBusiness({ catalog: CATALOG, projects: [aProject({ id: projectId })] })
  await bill(3_000)
  const expected = await play()
  // Two zeros would agree as well, and would prove nothing about the cost.
  expect(expected).toBeGreaterThan(0)
  expect(onSite()).toBe(expected)
})

it('costs boxes again to the thousandth where the price of what is in them was mistyped', async () => {
  const recipe = aRecipe({ flour: 4 }, { yields: 3 })
  await openTestBusiness({ catalog: [...CATALOG, aProduct({ id: 'box', stock: 0, costPrice: 0, recipe })] })
  await bill(5_000)
  await WORK.produce('box', 9)
  expect(productNow('box')?.costPrice).toBe(6_667)
  await bill(4_000)
  // Nine boxes take 12 of flour: 12 × 4,000 / 9 = 5,333.3. If what rounding had added to 6,666.7
  // were kept as another ingredient's cost, 5,334 would come out.
  expect(productNow('box')?.costPrice).toBe(5_333)
})
