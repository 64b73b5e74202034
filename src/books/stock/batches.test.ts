import { productNow } from '@/books/stock/testing/laws'
import { aBatch, aProduct, aPurchase, aStockMove } from '@/core/stock/testing/fixtures'
import { storedRow } from '@/store/state/snapshot'
import { openTestBusiness, seed } from '@/store/testing/testBusiness'
import { batchesLeftNow } from '@/store/views/kept/batches'
import { deleteBatch, saveBatch } from './batches'

const expiresAt = '2030-01-01'

beforeEach(() =>
  openTestBusiness({ catalog: [aProduct({ stock: 10 }), aProduct({ id: 'service', trackStock: false })] }),
)

it.each([
  { input: { productId: 'deleted' }, sentence: 'هذا الصنف غير موجود.' },
  { input: { productId: 'service' }, sentence: 'فعّل متابعة المخزون لهذا الصنف أولًا.' },
  { input: { id: 'batch', code: ' ', expiresAt: '' }, sentence: 'اكتب تاريخ الانتهاء.' },
  { input: { opening: 0 }, sentence: 'اكتب الكمية الموجودة بهذا التاريخ.' },
  { input: { opening: 4 }, sentence: 'الكمية أكبر من المخزون الذي ليس له تاريخ انتهاء (3).' },
])('refuses $input', async ({ input, sentence }) => {
  await seed({ batches: [aBatch({ opening: 7 })] })
  await expect(saveBatch({ productId: 'product', expiresAt, ...input })).rejects.toThrow(sentence)
})

it("gives the product its batch's day, and takes it away with the last batch", async () => {
  const id = await saveBatch({ productId: 'product', expiresAt, opening: 4 })
  expect(productNow()?.expiresAt).toBe(expiresAt)
  await deleteBatch(id)
  expect(productNow()).not.toHaveProperty('expiresAt')
})

it('holds the typed quantity after a second save, whatever was sold from it', async () => {
  await seed({
    batches: [aBatch({ opening: 10, expiresAt })],
    stockMoves: [aStockMove({ qty: -4, batchId: 'batch' })],
  })
  await saveBatch({ id: 'batch', productId: 'product', opening: 8, code: '' })
  expect(storedRow('batches', 'batch')).toMatchObject({ opening: 12, expiresAt, receivedOn: '2024-05-01' })
  expect(storedRow('batches', 'batch')).not.toHaveProperty('code')
  expect(batchesLeftNow().get('batch')).toBe(8)
  await expect(deleteBatch('batch')).rejects.toThrow('بيع أو أُتلف من هذه الكمية')
})

it("lets a purchase's batch change its day, but neither its quantity nor its existence", async () => {
  await seed({ purchases: [aPurchase()], batches: [aBatch({ purchaseId: 'purchase' })] })
  await saveBatch({ id: 'batch', productId: 'product', opening: 99, expiresAt })
  expect(storedRow('batches', 'batch')?.expiresAt).toBe(expiresAt)
  expect(storedRow('batches', 'batch')).not.toHaveProperty('opening')
  await expect(deleteBatch('batch')).rejects.toThrow('هذا التاريخ من فاتورة شراء. عدّل الفاتورة أو احذفها.')
})
