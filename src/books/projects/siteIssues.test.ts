/*
 * Sends goods from the store to a project's site and brings them back, then checks stock, average
 * cost and the value that the site holds. Each test starts with 20 bags at an average of 3,000,
 * because 10 at 2,000 are followed by 10 at 4,000. An issue dated before that second lot therefore
 * costs 2,000 a bag, and a later one 3,000. Some tests then change the past with a merge, a late
 * bill, a new unit or a late cost, and check that the site's figures follow.
 */
import { mergeProducts } from '@/books/catalogue/merge/mergeProducts'
import { undoMergeOf } from '@/books/catalogue/merge/unmergeProducts'
import { saveProduct } from '@/books/catalogue/saveProduct'
import { savePurchase } from '@/books/purchases/savePurchase'
import { putLateSoldCosts } from '@/books/stock/soldCosts'
import { expectStockToHold, productNow } from '@/books/stock/testing/laws'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf } from '@/core/accounting/testing/laws'
import { ACCOUNT } from '@/core/money/chart'
import { siteMaterials } from '@/core/projects/site/siteMaterials'
import { aProject, aSiteIssue } from '@/core/projects/testing/fixtures'
import { stockValue } from '@/core/reports/stockFigures'
import { aProduct, aPurchase, aPurchaseItem, aStockMove } from '@/core/stock/testing/fixtures'
import { addDays, isoDay } from '@/core/values/days'
import { getData, storedRow } from '@/store/state/snapshot'
import { continueAs, openTestBusiness, seed } from '@/store/testing/testBusiness'
import { deleteSiteIssue, type SiteIssueInput, saveSiteIssue } from './siteIssues'

const bags = (qty: number) => ({ productId: 'product', qty })

/**
 * Fields given here replace the defaults whole, `lines` included. Without a date the issue falls
 * on today, after the June lot.
 */
const issue = (fields: Partial<SiteIssueInput>) =>
  saveSiteIssue({ projectId: 'villa', direction: 'out', lines: [bags(1)], ...fields })

// Ten bags at 2 to begin with, and ten more at 4 on the first of June.
beforeEach(() =>
  openTestBusiness({
    projects: [aProject({ id: 'villa', name: 'الفيلا' })],
    catalog: [
      aProduct({ stock: 20, costPrice: 3_000, costAnchor: { qty: 10, cost: 2_000 } }),
      aProduct({ id: 'service', name: 'نقل', trackStock: false }),
    ],
    stockMoves: [aStockMove({ reason: 'count', qty: 10, unitCost: 4_000, date: '2024-06-01' })],
  }),
)

it("merges an accountant's lines, and sends more than the store holds", async () => {
  await continueAs('accountant')
  const id = await issue({ lines: [bags(20), bags(0), bags(3)] })
  // Lines of one product are summed and the zero is dropped, so 20 + 3 gives one line of 23. The
  // store has only 20, which leaves -3, since sending is not checked against stock.
  expect(storedRow('siteIssues', id)?.lines).toEqual([{ ...bags(23), name: 'أرز', unitCost: 3_000 }])
  expect(productNow()?.stock).toBe(-3)
  await expectStockToHold()
})

it('sends at the cost of its own day, takes back at that cost, and deletes the return first', async () => {
  const sent = await issue({ lines: [bags(10)], date: '2024-05-15' })
  const back = await issue({ lines: [bags(4)], direction: 'back' })
  // The return is dated today, when a bag averages more, yet it carries the 2,000 at which the
  // site holds the goods.
  expect(getData().stockMoves).toContainEqual(
    expect.objectContaining({ siteIssueId: back, qty: 4, unitCost: 2_000, note: 'إرجاع من مشروع الفيلا' }),
  )
  // The May issue empties the first lot, so June starts again with 10 at 4,000. Four back at 2,000
  // give (40,000 + 8,000) / 14, rounded to 3,429.
  expect(productNow()).toMatchObject({ stock: 14, costPrice: 3_429 })
  await expectStockToHold()

  await expect(issue({ lines: [bags(7)], direction: 'back' })).rejects.toThrow('في الموقع (6).')
  // The site holds 6 of the 10 sent. Without this sending it would hold -4, so the return has to
  // be deleted first.
  await expect(deleteSiteIssue(sent)).rejects.toThrow('رجع من هذا الصرف جزء للمخزن. احذف الإرجاع أولًا.')
  await deleteSiteIssue(back)
  await deleteSiteIssue(sent)
  expect(productNow()).toMatchObject({ stock: 20, costPrice: 3_000 })
  // Each of the two deletions leaves a row in the trail.
  expect([getData().siteIssues?.length, getData().trail?.length]).toEqual([0, 2])
})

it('has taken back the goods of the product with which they were sent, once a merge is taken back', async () => {
  await seed({ catalog: [aProduct({ id: 'other', name: 'رز', stock: 10, costPrice: 9_000 })] })
  await issue({ lines: [{ productId: 'other', qty: 6 }, bags(1)] })
  await mergeProducts('product', 'other')
  // After the merge the site holds 6 that were sent as `other` and 1 of the product's own. The
  // return draws on the merged goods first, so all 4 are marked as coming from `other`.
  await issue({ lines: [bags(4)], direction: 'back' })
  await undoMergeOf('other')
  // Of `other`, 6 - 4 = 2 remain at 9,000, and the single bag stays at 3,000, which makes 21,000.
  expect(siteMaterials('villa', getData())).toMatchObject({
    net: 21_000,
    held: [
      { productId: 'other', qty: 2, value: 18_000 },
      { productId: 'product', qty: 1, value: 3_000 },
    ],
  })
  expect([productNow()?.stock, productNow('other')?.stock]).toEqual([19, 8])
  await expectStockToHold()
})

it('costs what a bill says that is dated back, though some have come back before it', async () => {
  await seed({ catalog: [aProduct({ id: 'sand', stock: 0, costPrice: 0 })] })
  const sand = (qty: number) => ({ lines: [{ productId: 'sand', qty }], date: addDays(isoDay(), -2) })
  const buy = (qty: number, daysAgo: number) => {
    const items = [aPurchaseItem({ productId: 'sand', qty, unitCost: 1_000 })]
    const date = addDays(isoDay(), -daysAgo)
    return savePurchase(aPurchase({ id: 'bill', date, items, goodsTotal: qty * 1_000 }))
  }
  await issue(sand(5))
  await issue({ ...sand(4), direction: 'back' })
  // Both purchases are saved under the id `bill`. The first is dated after the issue; the second
  // save changes it to 6 units dated a day before the issue, which can then take its cost.
  await buy(3, 1)
  await buy(6, 3)
  const { issued } = siteMaterials('villa', getData())
  // All 5 that were sent count at 1,000, including the 4 that came back. Settling late costs
  // afterwards must not change the figure.
  expect(issued).toBe(5_000)
  await putLateSoldCosts()
  expect(siteMaterials('villa', getData())).toMatchObject({ issued })
})

it('sends no older goods than those of the day on which they began to be counted in another unit', async () => {
  await saveProduct({ id: 'product', name: 'أرز', unit: 'كيلو', stock: 200, costPrice: 300 })
  await issue({ lines: [bags(50)], date: '2024-05-15' })
  // The issue is dated before the product was counted in the new unit, yet it costs 50 × 300 and
  // not the 2,000 of the old unit's first lot.
  expect(siteMaterials('villa', getData())).toMatchObject({ issued: 15_000 })
  await issue({ lines: [bags(50)], direction: 'back' })
  expect(productNow()).toMatchObject({ stock: 200, costPrice: 300 })
})

it.each([
  { unit: 'in their unit', units: 1 },
  { unit: 'by the carton', units: 0.1 },
])(
  'costs its project as much as somebody types later for goods that had no cost, $unit',
  async ({ units }) => {
    const tiles = { id: 'tiles', name: 'بلاط' }
    await saveProduct({ ...tiles, unit: 'قطعة', trackStock: true, stock: 40 })
    await issue({ lines: [{ productId: 'tiles', qty: 3 }] })
    await issue({ lines: [{ productId: 'tiles', qty: 1 }], direction: 'back' })
    if (units !== 1) await saveProduct({ ...tiles, unit: 'كرتونة' }, undefined, { unitsInOne: units })
    // With 0.1 carton to a piece, the typed cost is 30,000 a carton. Three pieces are then 0.3 ×
    // 30,000 = 9,000, the same as by the piece, and the two still on site are worth 6,000.
    await saveProduct({ ...tiles, costPrice: 3_000 / units })
    expect(siteMaterials('villa', getData())).toMatchObject({ issued: 9_000, net: 6_000 })
    const inventory = balancesOf(journalOfLedger(getData())).get(ACCOUNT.inventory)
    // The cost typed late has to reach the journal too, or its inventory account would part from
    // the value of the catalog.
    expect(inventory).toBe(stockValue(getData().catalog))
  },
)

it('takes back all that was sent for what it was sent at, whatever decimals are shown', async () => {
  await seed({ settings: { decimals: 2 }, catalog: [aProduct({ costAnchor: { qty: 20, cost: 1_507 } })] })
  await issue({ date: '2024-05-15' })
  await issue({ date: '2024-05-16' })
  await issue({ lines: [bags(2)], direction: 'back' })
  // Two issues of one bag at 1,507 make 3,014, and the return has to take off exactly that, with
  // no remainder from rounding.
  expect(siteMaterials('villa', getData())).toMatchObject({ issued: 3_014, net: 0 })
})

it('takes back all of a part that is told to the thousandth', async () => {
  await issue({ lines: [bags(10 / 1.44)] })
  // 10 / 1.44 is 6.9444…, which the form can only tell as 6.944. The two count as the same stock,
  // so the full quantity on site comes back and no sliver stays there.
  await issue({ lines: [bags(6.944)], direction: 'back' })
  expect(siteMaterials('villa', getData())).toMatchObject({ net: 0, held: [] })
  expect(productNow()?.stock).toBe(20)
})

it.each([
  { input: { projectId: 'deleted' }, sentence: 'هذا المشروع غير موجود.' },
  { input: { lines: [{ productId: 'deleted', qty: 1 }] }, sentence: 'هذا الصنف غير موجود في الأصناف.' },
  {
    input: { lines: [{ productId: 'service', qty: 1 }] },
    sentence: '«نقل» لا تُتابع كميته في المخزن، فلا يُصرف منه.',
  },
  { input: { lines: [bags(2), bags(-2), { qty: 1 }] }, sentence: 'اختر الأصناف المصروفة وكمياتها.' },
])('refuses with $sentence', async ({ input, sentence }) => {
  await expect(issue(input)).rejects.toThrow(sentence)
  expect(getData().siteIssues).toEqual([])
})

it('leaves the issue of a purchase to that purchase', async () => {
  await seed({ purchases: [aPurchase()], siteIssues: [aSiteIssue({ id: 'direct', purchaseId: 'purchase' })] })
  // The issue names a purchase that is still stored, and that alone blocks its deletion, whether
  // or not goods have come back.
  await expect(deleteSiteIssue('direct')).rejects.toThrow('هذا وارد للموقع مباشرة.')
})
