import { expectStockToHold, productNow } from '@/books/stock/testing/laws'
import type { PurchaseReturnItem } from '@/core/purchases/purchase'
import { aSupplier } from '@/core/sales/testing/fixtures'
import { aBatch, aProduct } from '@/core/stock/testing/fixtures'
import { getData } from '@/store/state/snapshot'
import { continueAs, openTestBusiness } from '@/store/testing/testBusiness'
import { deletePurchaseReturn, savePurchaseReturn } from './purchaseReturns'

const line = (qty: number, fields: Partial<PurchaseReturnItem> = {}): PurchaseReturnItem => ({
  productId: 'product',
  name: 'اسم قديم',
  qty,
  unitCost: 1_000,
  ...fields,
})

const returnOf = (items: PurchaseReturnItem[]) => ({
  id: 'return',
  date: '2024-06-01',
  supplierId: 'supplier',
  items,
})

beforeEach(() =>
  openTestBusiness({
    catalog: [aProduct({ stock: 10, costPrice: 2_000, expiresAt: '2030-01-01' })],
    batches: [aBatch({ opening: 5, expiresAt: '2030-01-01' })],
    suppliers: [aSupplier({ id: 'supplier' })],
  }),
)

it('takes goods and their value out, lowers the debt, and can be deleted', async () => {
  const free = ['كيس', ' ', 'حبل'].map((name) => line(1, { productId: undefined, name }))
  await savePurchaseReturn(returnOf([line(5, { batchId: 'batch' }), line(0), ...free]))
  expect(getData().entries).toMatchObject([
    { kind: 'bill', amount: -8_000, returnId: 'return', note: 'راجع للمورّد: أرز، كيس، صنف…' },
  ])
  expect(productNow()).toMatchObject({ stock: 5, costPrice: 3_000 })
  expect(productNow()).not.toHaveProperty('expiresAt')
  await expectStockToHold()

  await deletePurchaseReturn('return')
  expect(getData()).toMatchObject({
    entries: [],
    stockMoves: [],
    purchaseReturns: [],
    trail: [{ docId: 'return' }],
  })
  expect(productNow()).toMatchObject({ stock: 10, costPrice: 2_000, expiresAt: '2030-01-01' })
})

it("writes an accountant's return once, however often he saves it", async () => {
  await continueAs('accountant')
  const save = () => savePurchaseReturn(returnOf([line(2)]))
  await Promise.all([save(), save()])
  await save()
  expect([productNow()?.stock, getData().entries?.length]).toEqual([8, 1])
})

it.each([
  { input: { supplierId: 'deleted' }, sentence: 'اختر المورّد الذي تُرجَع إليه البضاعة.' },
  { input: { items: [line(0)] }, sentence: 'أضف صنفًا واحدًا على الأقل بكمية.' },
  { input: { items: [line(1, { productId: 'deleted' })] }, sentence: 'الصنف «اسم قديم» غير موجود.' },
  { input: { items: [line(1, { batchId: 'deleted' })] }, sentence: 'تاريخ الانتهاء هذا لم يعد موجودًا.' },
  { input: { items: [line(6), line(4.001)] }, sentence: 'الكمية من «أرز» أكبر من المخزون (4).' },
  {
    input: { items: [line(3, { batchId: 'batch' }), line(3, { batchId: 'batch' })] },
    sentence: 'الكمية من «أرز» أكبر من الموجود بهذا التاريخ (2).',
  },
])('refuses with $sentence', async ({ input, sentence }) => {
  await expect(savePurchaseReturn({ ...returnOf([line(1)]), ...input })).rejects.toThrow(sentence)
  expect(getData()).toMatchObject({ entries: [], stockMoves: [] })
})
