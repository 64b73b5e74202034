import { expectStockToHold, productNow } from '@/books/stock/testing/laws'
import { aProduct, aRecipe } from '@/core/stock/testing/fixtures'
import { setDatabaseLine } from '@/platform/local/database/builtInDatabase'
import { getData } from '@/store/state/snapshot'
import { auditEvents, continueAs, openTestBusiness, seed, writesAnswered } from '@/store/testing/testBusiness'
import { saveProduct } from './saveProduct'

const rice = { id: 'product', name: 'أرز' }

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
    warrantyMonths: 150,
    wholesalePrice: 0,
  })
  expect(productNow(id)).toMatchObject({
    name: 'شاي',
    stock: 5,
    code: '12',
    warrantyMonths: 120,
    trackStock: false,
  })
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
  expect(productNow()).toMatchObject({
    stock: 12,
    note: 'مصري',
    usageCount: 4,
    packs: [{ unit: 'كرتونة', per: 6 }],
  })
  expect(productNow()).not.toHaveProperty('barcode')
  expect(getData().stockMoves).toMatchObject([{ productId: 'product', qty: 2, reason: 'adjust' }])
})

it('does not write over what another phone sold and priced meanwhile', async () => {
  await setDatabaseLine({ state: 'unreachable' })
  await seed({ catalog: [aProduct({ stock: 7, salePrice: 3_500 })] })
  await saveProduct({ ...rice, name: 'أرز حبة قصيرة', stock: 12 })
  await setDatabaseLine({ state: 'reachable' })
  await writesAnswered()
  expect(productNow()).toMatchObject({ name: 'أرز حبة قصيرة', stock: 9, salePrice: 3_500 })
})

it('costs a dish from its recipe and follows its ingredient, unless the dish is tracked', async () => {
  const dish = { name: 'طبق', costPrice: 1, recipe: aRecipe({ product: 2 }) }
  const ids = [await saveProduct(dish), await saveProduct({ ...dish, trackStock: true })]
  const costs = () => ids.map((id) => productNow(id)?.costPrice)
  expect(costs()).toEqual([4_000, 1])
  await saveProduct({ ...rice, costPrice: 2_500 })
  expect(costs()).toEqual([5_000, 1])
})

it('refuses a product as its own ingredient', async () => {
  const saving = saveProduct({ ...rice, recipe: aRecipe({ product: 1 }) })
  await expect(saving).rejects.toThrow('لا يمكن أن يكون الصنف من مكوناته.')
})

it('audits a change of price under the name it had, and no change of name', async () => {
  await saveProduct({ ...rice, name: 'أرز مصري' })
  await saveProduct({ ...rice, salePrice: 3_500 })
  expect(await auditEvents()).toMatchObject([
    { action: 'price', label: 'صنف أرز مصري', before: { salePrice: 3_000 }, after: { salePrice: 3_500 } },
  ])
})

it('begins to track anew at the stock that there is', async () => {
  const track = (trackStock: boolean, stock?: number) => saveProduct({ ...rice, trackStock, stock })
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
  expect(await saveInto(' فواكة  مجفّفة ')).toBe('fruit')
  const made = await saveInto('إيجار')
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
  expect(productNow()).toMatchObject({ unit: 'كرتونة', packs: [box] })
})
