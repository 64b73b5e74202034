/*
 * Runs product merges and their undoing against a test business, checking that goods end up at the
 * cost of their own product. Each test opens a business with known shelves, moves goods before or
 * during a merge, and then reads the result from the stored state. The closing check in each is
 * that the catalogue's stock value equals the inventory balance of the journal built from the same
 * data, so a cost corrected on one side alone fails.
 */
import { saveSiteIssue } from '@/books/projects/siteIssues'
import { deletePurchase } from '@/books/purchases/deletePurchase'
import { savePurchase } from '@/books/purchases/savePurchase'
import { adjustStock } from '@/books/stock/adjustments'
import { saveProduction } from '@/books/stock/production'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf } from '@/core/accounting/testing/laws'
import { ACCOUNT } from '@/core/money/chart'
import { aProject } from '@/core/projects/testing/fixtures'
import { stockValue } from '@/core/reports/stockFigures'
import { aBatch, aProduct, aPurchase, aPurchaseItem, aRecipe } from '@/core/stock/testing/fixtures'
import { addDays, isoDay } from '@/core/values/days'
import { getData, storedRow } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { mergeProducts } from './mergeProducts'
import { undoMergeOf } from './unmergeProducts'

/**
 * Kept outside the hook so that it goes on rising from test to test. Undoing asks whether
 * createdAt is greater than mergedAt, so a move stamped equal to the merge would count as older.
 */
let now = Date.now()
// What is written within one millisecond has no order.
beforeEach(() => jest.spyOn(Date, 'now').mockImplementation(() => ++now))

const inBooks = () => balancesOf(journalOfLedger(getData())).get(ACCOUNT.inventory) ?? 0
/**
 * The anchor repeats the opening stock and cost, so each shelf starts with one known unit cost.
 */
const shelf = (id: string, stock: number, costPrice: number) =>
  aProduct({ id, name: id, stock, costPrice, costAnchor: { qty: stock, cost: costPrice } })
/**
 * Needs a project with the id villa in the opened business.
 */
const toSite = (productId: string, qty: number) =>
  saveSiteIssue({ projectId: 'villa', direction: 'out', lines: [{ productId, qty }] })

it('gives bread the cost of its own flour, which came from two batches while another was merged into it', async () => {
  await openTestBusiness({
    catalog: [
      shelf('flour', 40, 2_000),
      shelf('again', 40, 3_000),
      { ...shelf('bread', 0, 0), recipe: aRecipe({ flour: 1 }) },
    ],
    batches: [aBatch({ productId: 'flour', opening: 10, expiresAt: '2099-01-01' })],
  })
  await mergeProducts('flour', 'again')
  // Baked while both flours share a shelf at (40 × 2,000 + 40 × 3,000) / 80 = 2,500, a cost the
  // bread must lose again.
  await saveProduction({ productId: 'bread', qty: 20 })
  await undoMergeOf('again')
  expect(storedRow('catalog', 'bread')?.costPrice).toBe(2_000)
  expect(stockValue(getData().catalog)).toBe(inBooks())
})

// Both ways take a positive quantity; the count negates it, because adjustStock is given a signed
// change.
describe.each([
  { went: 'to a site', take: toSite },
  { went: 'with a count', take: (id: string, qty: number) => adjustStock(id, -qty) },
])('goods that went $went before a merge', ({ take }) => {
  it.each([
    ['cement', 'again'],
    ['again', 'cement'],
  ] as const)(
    'cost what they did once it is undone, also beyond their shelf: %s stays',
    async (keepId, dropId) => {
      await openTestBusiness({
        catalog: [shelf('cement', 100, 12_000), shelf('again', 10, 9_000)],
        projects: [aProject({ id: 'villa' })],
      })
      // Takes 40 from a shelf of 10, leaving -30 that must stay at 9,000 each whichever product is
      // kept.
      await take('again', 40)
      await mergeProducts(keepId, dropId)
      await undoMergeOf(dropId)
      expect(inBooks()).toBe(100 * 12_000 - 30 * 9_000)
      expect(stockValue(getData().catalog)).toBe(inBooks())
    },
  )

  it('keep their cost where an older bill is typed for both', async () => {
    await openTestBusiness({
      catalog: [shelf('cement', 60, 2_000), shelf('again', 60, 4_000)],
      projects: [aProject({ id: 'villa' })],
    })
    // Leaves -60 here and 20 of cement after the next step, so the merged shelf stands at -40 and
    // the bill for 40 brings it to zero.
    await adjustStock('again', -120)
    await take('cement', 40)
    await mergeProducts('cement', 'again')
    const items = [aPurchaseItem({ productId: 'cement', qty: 40, unitCost: 3_000 })]
    await savePurchase(aPurchase({ date: addDays(isoDay(), -2), items, goodsTotal: 40 * 3_000 }))
    expect(stockValue(getData().catalog)).toBe(inBooks())
  })

  it('follow their own shelf again where a bill from before them is deleted, which waits until then', async () => {
    await openTestBusiness({
      catalog: [shelf('cement', 60, 2_000), shelf('again', 60, 4_000)],
      projects: [aProject({ id: 'villa' })],
    })
    await take('cement', 20)
    const items = [aPurchaseItem({ productId: 'cement', qty: 20, unitCost: 3_000 })]
    await savePurchase(aPurchase({ id: 'late', date: addDays(isoDay(), -2), items, goodsTotal: 20 * 3_000 }))
    await mergeProducts('cement', 'again')
    // The refusal must leave the bill in place, since the same deletion has to succeed after the
    // undo.
    await expect(deletePurchase('late')).rejects.toThrow('تراجع عن الدمج')
    await undoMergeOf('again')
    await deletePurchase('late')
    // With the bill gone, the 20 taken cost 2,000 each again: 80,000 for cement plus 240,000 for
    // the other.
    expect(inBooks()).toBe(40 * 2_000 + 60 * 4_000)
    expect(stockValue(getData().catalog)).toBe(inBooks())
  })
})
