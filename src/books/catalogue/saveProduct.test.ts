/*
 * Saves products in a test business and reads back what became of the product, its moves and
 * batches, and of the recipes and price lists that speak of it. Before a test a business with one
 * product is opened, and tests that need other goods open their own in its place or seed rows into
 * it. A save that spreads `rice` edits that product, while one without an id makes a new one. The
 * saves of a test share one state, read through `getData` and `productNow`, so each builds on the
 * one before and their order matters.
 */
import { together } from '@/books/frame/together'
import { savePurchase } from '@/books/purchases/savePurchase'
import { expectStockToHold, productNow } from '@/books/stock/testing/laws'
import { writeOffStock } from '@/books/stock/writeOffs'
import { goodsOfOpening } from '@/core/accounting/firstGoods'
import { aRecurringInvoice } from '@/core/expenses/testing/fixtures'
import { unitPriceFor } from '@/core/sales/customerPrices'
import {
  aBatch,
  aModifierGroup,
  aModifierOption,
  aProduct,
  aPurchase,
  aPurchaseItem,
  aRecipe,
} from '@/core/stock/testing/fixtures'
import { aPriceList } from '@/core/trade/testing/fixtures'
import { setDatabaseLine } from '@/platform/local/database/builtInDatabase'
import { getData, publishData } from '@/store/state/snapshot'
import { beginFirstLoad, cancelFirstLoad } from '@/store/sync/progress'
import { auditEvents, continueAs, openTestBusiness, seed, writesAnswered } from '@/store/testing/testBusiness'
import { batchesLeftNow, batchesNow } from '@/store/views/kept/batches'
import { deleteProducts, undoDeleteProducts } from './deleteProducts'
import { plannedProduct, saveProduct } from './saveProduct'

/**
 * The id is that of the product opened below. Edits spread this and add only the fields they are
 * about, so whatever they leave out must survive.
 */
const rice = { id: 'product', name: 'أرز' }

// Ten sacks at 2,000 make a shelf worth 20,000, and the sums in the tests below start from these
// numbers. Fields not given here come from the fixture, such as the sale price of 3,000 that the
// audit test expects.
beforeEach(() =>
  openTestBusiness({
    catalog: [
      aProduct({ stock: 10, costPrice: 2_000, barcode: '123', note: 'مصري', unit: 'كيس', usageCount: 4 }),
    ],
  }),
)

it("stores a cashier's new product cleaned, with its opening stock and no move", async () => {
  await continueAs('cashier')
  const id = await saveProduct({
    name: ' شاي ',
    stock: 5,
    code: ' ١٢ ',
    barcode: '٦٢٢٣٤٥',
    warrantyMonths: 150,
    wholesalePrice: 0,
  })
  // Spaces around the name go, Arabic digits are stored as Latin ones, and a warranty of 150
  // months is cut to 120.
  expect(productNow(id)).toMatchObject({
    name: 'شاي',
    stock: 5,
    code: '12',
    barcode: '622345',
    warrantyMonths: 120,
    trackStock: false,
  })
  // A wholesale price of 0 means none, so the field is absent and not 0.
  expect(productNow(id)).not.toHaveProperty('wholesalePrice')
  expect(getData().stockMoves).toEqual([])
})

it('clears what an edit names without a value and keeps what it does not name', async () => {
  await saveProduct({
    ...rice,
    barcode: ' ',
    stock: 12,
    packs: [
      { unit: 'كيس', per: 2 },
      { unit: 'كرتونة', per: 6 },
    ],
  })
  // The pack named like the product's own unit is dropped, whatever size was typed for it. The
  // note and the usage count were not named by the edit and stay.
  expect(productNow()).toMatchObject({
    stock: 12,
    note: 'مصري',
    usageCount: 4,
    packs: [{ unit: 'كرتونة', per: 6 }],
  })
  expect(productNow()).not.toHaveProperty('barcode')
  // The form says 12 where 10 were held, so one move of 2 is written. The blank barcode was named,
  // and is therefore cleared.
  expect(getData().stockMoves).toMatchObject([{ productId: 'product', qty: 2, reason: 'adjust' }])
})

it('makes no profit of boxes that are counted in strips from now on', async () => {
  // Moves of quantity 0 are left out, so that only those that change the stock are compared.
  const written = () => getData().stockMoves?.flatMap(({ qty, unitCost }) => (qty ? [[qty, unitCost]] : []))
  await saveProduct({ ...rice, unit: 'شريط', stock: 30, costPrice: 667 })
  // Ten boxes at 2,000 and thirty strips at 667 are worth the same but for rounding: 20,000 and
  // 20,010. So the 20 more come in at a cost of 0, and the goods of the opening stay at 20,000.
  expect(written()).toEqual([[20, 0]])
  expect(goodsOfOpening(getData())).toBe(20_000)
  // A shelf that is worth less than before has lost goods, whatever they are counted in.
  await saveProduct({ ...rice, unit: 'حبة', stock: 20, costPrice: 667 })
  // Twenty at 667 are worth only 13,340. The unit has another name again, but the value did not
  // hold, so 10 are lost at their cost of 667.
  expect(written()).toContainEqual([-10, 667])
  expect(productNow()).toMatchObject({ stock: 20, costPrice: 667 })
})

it('goes on from the cost of a strip when more are bought', async () => {
  const buy = (qty: number, landedUnitCost: number) =>
    savePurchase(
      aPurchase({ id: `of ${qty}`, items: [aPurchaseItem({ productId: rice.id, qty, landedUnitCost })] }),
    )
  // Ten at 2,000 and ten at 4,000 are 20 boxes worth 60,000, which is just what 60 strips at 1,000
  // are worth. Sixty more at 2,000 make it 180,000 for 120 strips, or 1,500 each.
  await buy(10, 4_000)
  await saveProduct({ ...rice, unit: 'شريط', stock: 60, costPrice: 1_000 })
  await buy(60, 2_000)
  expect(productNow()).toMatchObject({ stock: 120, costPrice: 1_500 })
  await saveProduct({ ...rice, unit: 'علبة', stock: 40, costPrice: 4_500 })
  // A save that changes only the name must not disturb the cost. The 40 boxes at 4,500 are still
  // worth 180,000, and 40 more at 5,500 bring 80 boxes to 400,000, or 5,000 each.
  await saveProduct({ ...rice, name: 'أرز مصري', unit: 'علبة' })
  await buy(40, 5_500)
  // The cost of a strip is rounded.
  expect(productNow()).toMatchObject({ stock: 80, costPrice: expect.closeTo(5_000) })
})

it('does not write over what another phone sold and priced meanwhile', async () => {
  // While the database cannot be reached, the form still sees a stock of 10, though 7 are left and
  // the price has risen.
  await setDatabaseLine({ state: 'unreachable' })
  await seed({ catalog: [aProduct({ stock: 7, salePrice: 3_500 })] })
  await saveProduct({ ...rice, name: 'أرز حبة قصيرة', stock: 12 })
  await setDatabaseLine({ state: 'reachable' })
  await writesAnswered()
  // Typing 12 over the 10 that were seen means 2 more, and 7 with 2 more are 9. The price was not
  // typed, so the other phone's stays.
  expect(productNow()).toMatchObject({ name: 'أرز حبة قصيرة', stock: 9, salePrice: 3_500 })
})

it('costs a dish from its recipe and follows its ingredient, unless the dish is tracked', async () => {
  const dish = { name: 'طبق', costPrice: 1, recipe: aRecipe({ product: 2 }) }
  const ids = [await saveProduct(dish), await saveProduct({ ...dish, trackStock: true })]
  const costs = () => ids.map((id) => productNow(id)?.costPrice)
  // The dish takes 2 of the product at 2,000, so the typed cost of 1 gives way to 4,000. The
  // tracked dish keeps what was typed, and goes on keeping it when the ingredient rises to 2,500.
  expect(costs()).toEqual([4_000, 1])
  await saveProduct({ ...rice, costPrice: 2_500 })
  expect(costs()).toEqual([5_000, 1])
})

it('keeps the expiry day of what is on the shelf when later goods are bought', async () => {
  await openTestBusiness({ settings: { businessType: 'grocery' }, catalog: [aProduct({ stock: 10 })] })
  const milk = { name: 'حليب', trackStock: true }
  const id = await saveProduct({ ...milk, expiresAt: '2026-11-05' })
  // With nothing on the shelf there is no batch to hold the expiry day yet. The day is kept all
  // the same, and the first goods counted get it.
  expect(getData().batches).toEqual([])
  // The second save types the same count again and must add nothing: the batch below still opens
  // with 30.
  for (const stock of [30, 30]) await saveProduct({ ...milk, id, stock })
  await saveProduct({ ...rice, stock: 12, expiresAt: '2026-11-09' })
  const shelves = getData().batches?.map(({ productId, opening, expiresAt }) => [
    productId,
    opening,
    expiresAt,
  ])
  expect(shelves).toHaveLength(2)
  expect(shelves).toContainEqual([id, 30, '2026-11-05'])
  // The day is given to all 12 on the shelf and not just to the 2 that were added.
  expect(shelves).toContainEqual([rice.id, 12, '2026-11-09'])

  const later = aPurchaseItem({ productId: id, qty: 24, expiresAt: '2026-11-12' })
  await savePurchase(aPurchase({ items: [later] }))
  // Of the two days the product shows the nearer one, though the later goods were bought last.
  expect(productNow(id)).toMatchObject({ stock: 54, expiresAt: '2026-11-05' })
})

it('leaves the goods in the batches of their bills, also while these are still on their way', async () => {
  await openTestBusiness({ settings: { businessType: 'pharmacy' }, catalog: [aProduct({ stock: 0 })] })
  await savePurchase(aPurchase({ items: [aPurchaseItem({ qty: 5, expiresAt: '2024-06-01' })] }))
  const { batches = [] } = getData()
  // The batches are made to look as if still being read: the list is empty, but not because there
  // are none. A save that took it for complete would make a batch of its own for the 5 pieces.
  beginFirstLoad(['batches'])
  publishData({ batches: [] })
  await saveProduct({ ...rice, expiresAt: '2099-01-01' })
  // Anything the save had made is put beside the batch of the bill, so a batch too many would show
  // up in the last check.
  publishData({ batches: [...batches, ...(getData().batches ?? [])] })
  cancelFirstLoad()
  expect(batchesNow()).toMatchObject([{ batch: { expiresAt: '2024-06-01' }, left: 5 }])
})

it('counts goods in no other unit while their batches, which would go on speaking of the old, are still on their way', async () => {
  await openTestBusiness({ catalog: [aProduct({ unit: 'علبة' })] })
  beginFirstLoad(['batches'])
  const strips = saveProduct({ ...rice, unit: 'شريط' }, undefined, { unitsInOne: 3 })
  // The refusal comes before anything is written, as the unit and the stock below are still the
  // old ones.
  await expect(strips).rejects.toThrow('لم تكتمل قراءة')
  cancelFirstLoad()
  expect(productNow()).toMatchObject({ unit: 'علبة', stock: 10 })
})

it('gives all that a later list counts its new expiry day, also where the goods before it are gone', async () => {
  await openTestBusiness({ settings: { businessType: 'grocery' } })
  const milk = { name: 'حليب', trackStock: true }
  const id = await saveProduct({ ...milk, stock: 30, expiresAt: '2026-11-05' })
  const [batch] = getData().batches ?? []
  // Takes all 30 out of the batch, so that the count that follows finds a batch with nothing left
  // in it.
  await writeOffStock({ productId: id, qty: 30, kind: 'expired', batchId: batch?.id })
  await saveProduct({ ...milk, id, stock: 20, expiresAt: '2026-12-05' })
  expect(productNow(id)).toMatchObject({ stock: 20, expiresAt: '2026-12-05' })
  // The 20 that were counted are in the same batch as before, and the new day is theirs.
  expect(batchesLeftNow().get(batch?.id ?? '')).toBe(20)
})

it('counts the batches anew with the goods, whichever unit they are counted in', async () => {
  await openTestBusiness({
    settings: { businessType: 'pharmacy' },
    catalog: [aProduct({ stock: 0, unit: 'علبة', costPrice: 6_000 })],
  })
  const bought = (id: string, qty: number, expiresAt: string) =>
    savePurchase(
      aPurchase({
        id,
        items: [aPurchaseItem({ productId: rice.id, qty, expiresAt, landedUnitCost: 6_000 })],
      }),
    )
  await bought('soon', 10, '2026-11-05')
  await bought('later', 20, '2026-12-05')
  const soon = getData().batches?.find(({ purchaseId }) => purchaseId === 'soon')
  await writeOffStock({ productId: rice.id, qty: 4, kind: 'damaged', batchId: soon?.id })
  const shelf = () => batchesNow().map(({ batch, left }) => [left, batch.unitCost])
  // Of the 10 that expire first, 4 were written off, which leaves 6 beside the 20.
  expect(shelf()).toEqual([
    [6, 6_000],
    [20, 6_000],
  ])

  // The cost falls from 6,000 to 2,000, so a box has 3 strips, and 26 boxes are 78 strips. Nothing
  // is missing, and both batches are simply multiplied by 3.
  await saveProduct({ ...rice, unit: 'شريط', stock: 78, costPrice: 2_000 })
  expect(shelf()).toEqual([
    [18, 2_000],
    [60, 2_000],
  ])
  await saveProduct({ ...rice, unit: 'شريط', stock: 77 })
  await saveProduct({ ...rice, unit: 'علبة', stock: 25.667, costPrice: 6_000 })
  // One strip went missing in between, and it came out of the batch that expires first: 17 strips
  // are 5.667 boxes, while the other 60 are 20 boxes again.
  expect(shelf().map(([left]) => left)).toEqual([5.667, 20])
})

it('makes no set with a device, whose number no sale of the set would ask for, but goes on with old ones', async () => {
  const recipe = aRecipe({ phone: 1 })
  await seed({
    settings: { modules: ['serials'] },
    catalog: [
      aProduct({ id: 'phone', name: 'هاتف', serialized: true }),
      aProduct({ id: 'old', trackStock: false, recipe }),
      aProduct({ id: 'made ahead', recipe }),
    ],
  })
  const refusal = 'لأجهزة «هاتف» أرقام'
  // The device is refused as a direct part, then as a part of a part, and then where a set that
  // was made ahead is to be put together at the sale.
  await expect(saveProduct({ name: 'طقم', recipe })).rejects.toThrow(refusal)
  await expect(saveProduct({ name: 'طقم الطقم', recipe: aRecipe({ old: 1 }) })).rejects.toThrow(refusal)
  await expect(saveProduct({ id: 'made ahead', name: 'طقم', trackStock: false })).rejects.toThrow(refusal)
  // This set held the device before, so it may still be edited, even with another part added to
  // its recipe.
  await saveProduct({ id: 'old', name: 'طقم', salePrice: 9_000, recipe: aRecipe({ phone: 1, product: 1 }) })
  expect(productNow('old')?.salePrice).toBe(9_000)
})

it('says in the new unit what recipes, price lists and recurring sales take of the goods', async () => {
  const line = { productId: rice.id, name: 'دقيق', qty: 2, unitPrice: 90_000 }
  await openTestBusiness({
    catalog: [
      aProduct({
        unit: 'كيس',
        costPrice: 75_000,
        stock: 10,
        lowStockAt: 4,
        packs: [
          { unit: 'طن', per: 40, price: 3_000_000 },
          { unit: 'كغ', per: 2, price: 3_100 },
        ],
      }),
      aProduct({
        id: 'pizza',
        trackStock: false,
        costPrice: 750,
        recipe: aRecipe({ product: 0.01, salt: 1 }),
      }),
    ],
    modifierGroups: [
      aModifierGroup({ options: [aModifierOption({ productId: rice.id, qty: 0.002, price: 250_000 })] }),
    ],
    priceLists: [aPriceList({ prices: { product: 90_000, salt: 500 } })],
    recurring: [aRecurringInvoice({ lines: [line] })],
  })
  // Two kilos had been spilt, and the cost tells how many a sack holds.
  await saveProduct({ ...rice, unit: 'كغ', stock: 248, costPrice: 3_000 })
  // A hundredth of a sack at 75,000 and a quarter of a kilo at 3,000 both cost 750, so the dish
  // costs what it did. The salt is measured on its own and keeps its 1.
  expect(productNow('pizza')).toMatchObject({ costPrice: 750, recipe: aRecipe({ product: 0.25, salt: 1 }) })
  const packs = [
    { per: 1_000, price: 3_000_000 },
    { unit: 'كيس', per: 25 },
  ]
  // The mark of 4 sacks becomes 100 kilos and the ton of 40 sacks becomes 1,000. The pack that had
  // the name of the new unit is gone, and the old unit has become a pack of 25.
  expect(productNow()).toMatchObject({ lowStockAt: 100, packs })
  // Quantities are multiplied by 25 and prices divided by it, so the sums stay the same: 2 sacks
  // at 90,000 and 50 kilos at 3,600 are both 180,000.
  expect(getData()).toMatchObject({
    modifierGroups: [{ options: [{ qty: 0.05, price: 10_000 }] }],
    priceLists: [{ prices: { product: 3_600, salt: 500 } }],
    recurring: [{ lines: [{ ...line, qty: 50, unitPrice: 3_600 }] }],
  })

  await saveProduct({ ...rice, unit: 'كيس', stock: 9.92, costPrice: 75_000 })
  // The way back divides by the same 25, and the recipe has exactly its old numbers again.
  expect(productNow('pizza')?.recipe).toEqual(aRecipe({ product: 0.01, salt: 1 }))
  // More of them, not another unit.
  await saveProduct({ ...rice, unit: 'شوال', stock: 20 })
  expect(productNow('pizza')?.recipe).toEqual(aRecipe({ product: 0.01, salt: 1 }))
})

it('says so of two ingredients of one dish that come in another unit together', async () => {
  const sack = { unit: 'كيس', costPrice: 75_000, stock: 10 }
  await openTestBusiness({
    catalog: [
      aProduct({ id: 'flour', ...sack }),
      aProduct({ id: 'sugar', ...sack }),
      aProduct({ id: 'cake', trackStock: false, recipe: aRecipe({ flour: 0.01, sugar: 0.02 }) }),
    ],
  })
  const kilos = { unit: 'كغ', costPrice: 3_000, stock: 250 }
  // Both plans are made before either is written, so neither can see in the stored recipe what the
  // other will do to it.
  const planned = [
    await plannedProduct({ id: 'flour', name: 'دقيق', ...kilos }, undefined, { unitsInOne: 25 }),
    await plannedProduct({ id: 'sugar', name: 'سكر', ...kilos }, undefined, { unitsInOne: 25 }),
  ]
  await together((writes) => {
    for (const { write } of planned) write(writes)
  })
  // Both lines are multiplied by 25. If each product wrote the recipe back as it had read it, the
  // later one would undo the line of the earlier.
  expect(productNow('cake')?.recipe).toEqual(aRecipe({ flour: 0.25, sugar: 0.5 }))
})

// In the first case the cost holds, so only the word is new, and the 2 that are missing go from
// the batch that expires first. In the second there is no cost to tell the size by, and 120 for 40
// makes it 3 for both batches.
it.each([
  {
    goods: 'counted under another word for their unit',
    unitCost: 6_000,
    unit: 'باكيت',
    stock: 38,
    left: [8, 30],
  },
  { goods: 'without a cost, in another unit', unitCost: 0, unit: 'شريط', stock: 120, left: [30, 90] },
])('keeps the batches of goods $goods', async ({ unitCost, unit, stock, left }) => {
  await openTestBusiness({
    settings: { businessType: 'pharmacy' },
    catalog: [aProduct({ unit: 'علبة', costPrice: unitCost, stock: 40 })],
    batches: [
      aBatch({ id: 'soon', opening: 10, expiresAt: '2026-11-05', unitCost }),
      aBatch({ id: 'later', opening: 30, expiresAt: '2026-12-05', unitCost }),
    ],
  })
  await saveProduct({ ...rice, unit, stock })
  expect(batchesNow().map((held) => held.left)).toEqual(left)
  expect(batchesNow().map(({ batch }) => batch.unitCost)).toEqual([unitCost, unitCost])
})

it('counts what is typed for a product that was deleted while its form was open', async () => {
  const fresh = { ...rice, id: 'fresh', trackStock: true, costPrice: 1_000 }
  await saveProduct({ ...fresh, stock: 20 })
  const deleted = await deleteProducts(['fresh'])
  await saveProduct({ ...fresh, stock: 5 })
  // The 5 are counted as they are typed, and the 20 from before the deletion are not added to
  // them.
  expect(productNow('fresh')?.stock).toBe(5)
  await expectStockToHold()

  await undoDeleteProducts(deleted)
  // Undoing the deletion must not bring back the 20 either, since the product has been saved again
  // in the meantime.
  expect(productNow('fresh')?.stock).toBe(5)
  await expectStockToHold()
})

// The last name is not empty as a string: it has a mark of writing direction and a space, and
// neither can be seen.
it.each([
  { what: 'as its own ingredient', typed: { recipe: aRecipe({ product: 1 }) }, problem: 'من مكوناته' },
  { what: 'with a cost below 0', typed: { costPrice: -2_000 }, problem: 'لا يكون بالسالب' },
  { what: 'whose name cannot be seen', typed: { name: '\u200f ' }, problem: 'اكتب اسم الصنف.' },
])('refuses a product $what', async ({ typed, problem }) => {
  await expect(saveProduct({ ...rice, ...typed })).rejects.toThrow(problem)
})

it('audits a change of price under the name it had, and no change of name', async () => {
  await saveProduct({ ...rice, name: 'أرز مصري' })
  await saveProduct({ ...rice, salePrice: 3_500 })
  // The second save also turns the name back to that of `rice`, yet the entry has the name stored
  // before it. The first save changed only the name, and left no entry.
  expect(await auditEvents()).toMatchObject([
    { action: 'price', label: 'صنف أرز مصري', before: { salePrice: 3_000 }, after: { salePrice: 3_500 } },
  ])
})

it('begins to track anew at the stock that there is', async () => {
  const track = (trackStock: boolean, stock?: number) => saveProduct({ ...rice, trackStock, stock })
  // The 4 are typed while the product is not tracked. Tracking then begins without a typed stock,
  // and has to start from these 4 for the moves and the stock to agree.
  await track(false, 4)
  await track(true)
  expect(productNow()).toMatchObject({ trackStock: true, stock: 4 })
  await expectStockToHold()
})

it('puts a product into the category that was named, which it makes once', async () => {
  const fruit = { id: 'fruit', name: 'فواكه مجففة', kind: 'product' } as const
  await seed({ categories: [fruit, { id: 'rent', name: 'إيجار', kind: 'expense' }] })
  const saveInto = async (categoryName: string) => {
    await saveProduct(rice, undefined, { categoryName })
    return productNow()?.categoryId
  }
  // Spaces, a doubled letter's mark and the other spelling of the last letter make no new
  // category.
  expect(await saveInto(' فواكة  مجفّفة ')).toBe('fruit')
  const made = await saveInto('إيجار')
  // The name exists already, but for expenses, so a product needs a category of its own. The same
  // name without its hamza then finds that one, and there are 3 in all.
  expect(made).not.toBe('rent')
  expect(await saveInto('ايجار')).toBe(made)
  expect(getData().categories).toHaveLength(3)
})

it('drops the pack whose name the unit takes, and keeps the others', async () => {
  const [carton, box] = [
    { unit: 'كرتونة', per: 12 },
    { unit: 'علبة', per: 6 },
  ]
  await saveProduct({ ...rice, packs: [carton, box] })
  await saveProduct({ ...rice, unit: 'كرتونة' })
  // Only the name of the unit has changed, so the box keeps its 6 and is not measured against the
  // carton.
  expect(productNow()).toMatchObject({ unit: 'كرتونة', packs: [box] })
})

it('lets packs follow the new price of their unit, unless they were priced apart', async () => {
  const [length, bundle] = [
    { unit: 'طول', per: 3.9, price: 33_000 },
    { unit: 'ربطة', per: 78, price: 600_000 },
  ]
  await saveProduct({ ...rice, salePrice: 8_462, packs: [length, bundle] })
  await saveProduct({ ...rice, salePrice: 10_000 })
  // A length of 3.9 at 8,462 comes to 33,002, so its 33,000 is only the rounded price of the unit.
  // It loses its own price and follows. The bundle would come to 660,036, so its 600,000 was set
  // apart and stays.
  expect(productNow()?.packs).toEqual([{ unit: 'طول', per: 3.9 }, bundle])
})

it('takes the price of a pack along on every list when the pack is renamed', async () => {
  const [carton, box] = [
    { unit: 'كرتون 12', per: 12 },
    { unit: 'علبة', per: 6 },
  ]
  const packPrices = {
    product: { [carton.unit]: 45_000, [box.unit]: 23_000 },
    salt: { [carton.unit]: 9_000 },
  }
  await openTestBusiness({
    catalog: [aProduct({ packs: [carton, box] })],
    priceLists: [aPriceList({ id: 'list', packPrices }), aPriceList({ id: 'other', prices: { salt: 500 } })],
  })
  // The size is still 12 and only the name differs, which tells a renamed pack from a new one.
  await saveProduct({ ...rice, packs: [{ ...carton, unit: 'كرتونة' }, box] })
  expect(getData().priceLists?.find(({ id }) => id === 'list')?.packPrices).toEqual({
    product: { كرتونة: 45_000, علبة: 23_000 },
    salt: packPrices.salt,
  })
})

it('drops the price of a pack from every list when another size is typed for it, and not with another price', async () => {
  const [carton, box] = [
    { unit: 'كرتونة', per: 12, price: 280_000 },
    { unit: 'علبة', per: 6, price: 150_000 },
  ]
  await openTestBusiness({
    catalog: [aProduct({ packs: [carton, box] })],
    priceLists: [
      aPriceList({ id: 'both', packPrices: { product: { كرتونة: 260_000, علبة: 140_000 } } }),
      aPriceList({ id: 'carton', packPrices: { product: { كرتونة: 250_000 } } }),
    ],
  })
  const packs = [
    { ...carton, per: 24, price: 560_000 },
    { ...box, price: 160_000 },
  ]
  // Nothing says that the old size was a mistake, so 24 is another carton, and a price agreed for
  // 12 no longer fits it. The box has only another price, and its 140,000 stays on the list.
  await saveProduct({ ...rice, packs })
  const lists = getData().priceLists?.map(({ id, packPrices }) => [id, packPrices])
  expect(Object.fromEntries(lists ?? [])).toEqual({ both: { product: { علبة: 140_000 } }, carton: {} })
})

// The growth says that the box had held 24 all along, so its list price holds, even under a new
// name. In the last case the pack is a part of the unit, and the price is kept without any growth
// being told.
it.each([
  { what: 'a box', was: 12, now: { unit: 'علبة', per: 24 }, options: { growth: 10 } },
  {
    what: 'a box that gets another name',
    was: 12,
    now: { unit: 'صندوق', per: 24 },
    options: { growth: 10 },
  },
  { what: 'the boxes of a carton', was: 1 / 24, now: { unit: 'علبة', per: 1 / 12 } },
])('keeps what buyers by a list pay for $what when its size was only said wrongly', async (test) => {
  const { was, now, options } = test
  await openTestBusiness({
    catalog: [aProduct({ packs: [{ unit: 'علبة', per: was, price: 60_000 }] })],
    priceLists: [
      aPriceList({ id: 'wholesale', packPrices: { product: { علبة: 55_000 } } }),
      aPriceList({ kind: 'customer', customerId: 'salem', packPrices: { product: { علبة: 54_000 } } }),
    ],
  })
  await saveProduct({ ...rice, packs: [{ ...now, price: 60_000 }] }, undefined, options)
  // Asks for the price as a sale would, by buyer and pack, once for a customer with a list of his
  // own and once for a group.
  const pays = (buyer: object) =>
    unitPriceFor(productNow() ?? aProduct(), buyer, getData().priceLists, { pack: now }).price
  expect([pays({ id: 'salem' }), pays({ group: 'جملة' })]).toEqual([54_000, 55_000])
})

// In the second case the stock goes from 10 cartons less 2/12 to 10 less 2/24: two cans are
// missing either way, and the growth is the difference.
it.each([
  { what: 'all cartons are whole', stock: 10, options: {} },
  { what: 'two cans are missing of one', stock: 10 - 2 / 12, options: { growth: 2 / 12 - 2 / 24 } },
])('leaves two cans in a dish whose carton holds 24 and not 12, where $what', async ({ stock, options }) => {
  const cans = (count: number) => ({ unit: 'علبة', per: 1 / count })
  const recipe = aRecipe({ product: 2 / 12 })
  const option = { productId: rice.id, qty: 2 / 12, price: 60_000 }
  await openTestBusiness({
    catalog: [
      aProduct({ unit: 'كرتونة', stock, costPrice: 48_000, packs: [cans(12)] }),
      aProduct({ id: 'salad', trackStock: false, costPrice: 8_000, recipe }),
      aProduct({ id: 'feast', trackStock: false, recipe: aRecipe({ product: 1 }) }),
    ],
    modifierGroups: [aModifierGroup({ options: [aModifierOption(option)] })],
  })
  // The spoon is new, and no recipe speaks of it.
  await saveProduct({ ...rice, packs: [cans(24), { unit: 'ملعقة', per: 1 / 240 }] }, undefined, options)
  const twoCans = expect.closeTo(2 / 24, 9)
  expect(productNow('salad')?.recipe?.lines).toMatchObject([{ qty: twoCans }])
  // Two of 24 cans are a twelfth of the carton, so the dish is checked against the carton's cost
  // as it is after the save.
  expect(productNow('salad')?.costPrice).toBeCloseTo((productNow()?.costPrice ?? 0) / 12, 0)
  expect(productNow('feast')?.recipe).toEqual(aRecipe({ product: 1 }))
  // The price is that of a whole carton. Two cans still bring 10,000: 2/12 of 60,000 before, and
  // 2/24 of 120,000 now.
  expect(getData().modifierGroups).toMatchObject([{ options: [{ qty: twoCans, price: 120_000 }] }])
})
