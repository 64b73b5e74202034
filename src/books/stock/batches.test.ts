/*
 * Checks how expiry batches are saved and deleted, and to which batch goods belong that left
 * without naming one. The first tests call saveBatch and deleteBatch on a product with ten in
 * stock and look at refusals and stored rows. The nested suite starts from an empty shelf, lets
 * purchases, sales, counts and typed stock follow each other, and reads what is left of each
 * batch. There the order of writing decides, so the clock is made to advance with each reading.
 */
import { saveProduct } from '@/books/catalogue/saveProduct'
import { savePurchase } from '@/books/purchases/savePurchase'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { productNow } from '@/books/stock/testing/laws'
import { anInvoiceLine, aSupplier } from '@/core/sales/testing/fixtures'
import { aBatch, aProduct, aPurchase, aPurchaseItem, aStockMove } from '@/core/stock/testing/fixtures'
import { isoDay } from '@/core/values/days'
import { storedRow } from '@/store/state/snapshot'
import { beginFirstLoad, cancelFirstLoad } from '@/store/sync/progress'
import { openTestBusiness, seed } from '@/store/testing/testBusiness'
import { batchesLeftNow, batchesNow } from '@/store/views/kept/batches'
import { saveCount } from './adjustments'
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
  // Of the 10 in stock 7 have a day already, so 3 are free and an opening of 4 is one too many.
  await seed({ batches: [aBatch({ opening: 7 })] })
  await expect(saveBatch({ productId: 'product', expiresAt, ...input })).rejects.toThrow(sentence)
})

it.each(['stockMoves', 'batches', 'catalog'] as const)('dates no goods while %s still load', async (name) => {
  beginFirstLoad([name])
  await expect(saveBatch({ productId: 'product', expiresAt, opening: 4 })).rejects.toThrow('لم تكتمل قراءة')
  // The same call passes once nothing loads any more, which shows that the loading alone was the
  // reason for the refusal.
  cancelFirstLoad()
  await saveBatch({ productId: 'product', expiresAt, opening: 4 })
})

it("gives the product its batch's day, and takes it away with the last batch", async () => {
  const id = await saveBatch({ productId: 'product', expiresAt, opening: 4 })
  expect(productNow()?.expiresAt).toBe(expiresAt)
  await deleteBatch(id)
  // The field itself has to go, not just its value.
  expect(productNow()).not.toHaveProperty('expiresAt')
})

it('holds the typed quantity after a second save, whatever was sold from it', async () => {
  await seed({
    batches: [aBatch({ opening: 10, expiresAt })],
    stockMoves: [aStockMove({ qty: -4, batchId: 'batch' })],
  })
  // The 8 typed is what lies there now. As 4 were sold from the batch, its opening becomes 8 + 4 =
  // 12. The day left out stays as it was, while the empty code removes the stored one.
  await saveBatch({ id: 'batch', productId: 'product', opening: 8, code: '' })
  expect(storedRow('batches', 'batch')).toMatchObject({ opening: 12, expiresAt, receivedOn: '2024-05-01' })
  expect(storedRow('batches', 'batch')).not.toHaveProperty('code')
  expect(batchesLeftNow().get('batch')).toBe(8)
  await expect(deleteBatch('batch')).rejects.toThrow('بيع أو أُتلف من هذه الكمية')
})

it("lets a purchase's batch change its day, but neither its quantity nor its existence", async () => {
  await seed({ purchases: [aPurchase()], batches: [aBatch({ purchaseId: 'purchase' })] })
  // The quantity belongs to the bill, so the 99 is passed over without a refusal and only the day
  // is taken.
  await saveBatch({ id: 'batch', productId: 'product', opening: 99, expiresAt })
  expect(storedRow('batches', 'batch')?.expiresAt).toBe(expiresAt)
  expect(storedRow('batches', 'batch')).not.toHaveProperty('opening')
  await expect(deleteBatch('batch')).rejects.toThrow('هذا التاريخ من فاتورة شراء. عدّل الفاتورة أو احذفها.')
})

describe('goods that left without naming a batch', () => {
  const date = isoDay()
  // Pairs of day and quantity left. A batch with nothing left does not appear, and the soonest day
  // comes first.
  const held = () => batchesNow().map(({ batch, left }) => [batch.expiresAt, left])
  const buy = (id: string, qty: number, day?: string) =>
    savePurchase(aPurchase({ id, date, items: [aPurchaseItem({ qty, expiresAt: day })] }))
  const sell = (id: string, qty: number, notes?: string) =>
    saveInvoice(anInvoiceInput({ id, date, notes, items: [anInvoiceLine({ productId: 'product', qty })] }))
  const count = (counted: number) => saveCount([{ productId: 'product', counted }])
  // Saves the product with a stock typed over that of the books, as opposed to a count of the
  // shelf.
  const typeIn = (stock: number, day?: string) =>
    saveProduct({ id: 'product', name: 'أرز', trackStock: true, stock, expiresAt: day })

  // Whatever happens within a millisecond has no order.
  const clock = Date.now
  let tick = 0
  beforeEach(() => {
    // Each reading lies at least 10 ms after the one before. It calls the clock kept from before
    // the spy, since Date.now in here would call itself.
    jest.spyOn(Date, 'now').mockImplementation(() => clock() + 10 * ++tick)
    return openTestBusiness({
      settings: { businessType: 'pharmacy' },
      catalog: [aProduct({ stock: 0 })],
      suppliers: [aSupplier({ id: 'supplier' })],
    })
  })
  afterEach(() => jest.restoreAllMocks())

  // The 5 missing at the count were gone before the later batch came, so the first drops from 20
  // to 15, though the later one expires sooner.
  it('are of the batches before it, whatever expires sooner', async () => {
    await buy('first', 20, '2099-12-31')
    await count(15)
    await buy('later', 5, '2099-05-05')
    expect(held()).toEqual([
      ['2099-05-05', 5],
      ['2099-12-31', 15],
    ])
  })

  // The 4 were sold before anything had come, so the first delivery makes up for them: 10 - 4 = 6.
  it('are of the first that came where the shelf was empty', async () => {
    await sell('sale', 4)
    await buy('first', 10, '2099-12-31')
    await buy('later', 10, '2099-05-05')
    expect(held()).toEqual([
      ['2099-05-05', 10],
      ['2099-12-31', 6],
    ])
  })

  it('are of the next that came where a bill had told of too many', async () => {
    await buy('first', 10, '2099-11-30')
    await sell('sale', 8)
    await buy('second', 10, '2099-12-31')
    const bill = storedRow('purchases', 'first')
    // Saved under its own id, the bill now tells of 5 where 8 were sold. The 3 too many fall to
    // the second delivery, leaving 7, and the last stays whole.
    if (bill) await savePurchase({ ...bill, items: bill.items.map((item) => ({ ...item, qty: 5 })) })
    await buy('later', 10, '2099-06-05')
    expect(held()).toEqual([
      ['2099-06-05', 10],
      ['2099-12-31', 7],
    ])
  })

  it('do not come back with others, also where their day was typed again', async () => {
    await typeIn(8, '2099-05-05')
    await typeIn(0)
    // Ten are in stock again, but they are other goods: the 8 that had a day are gone for good.
    await buy('undated', 10)
    expect(held()).toEqual([])
    await count(0)
    await typeIn(7, '2099-06-05')
    await buy('more', 10)
    expect(held()).toEqual([['2099-06-05', 7]])
  })

  it('are of the batch that came with their product, where its quantity was mistyped', async () => {
    await typeIn(200, '2099-12-31')
    await buy('later', 4, '2099-05-05')
    // First down from 204 to 24, then up to 34. Both corrections belong to the batch typed with
    // the product, and the 4 that were bought stay 4.
    for (const first of [20, 30]) {
      await typeIn(first + 4)
      expect(held()).toEqual([
        ['2099-05-05', 4],
        ['2099-12-31', first],
      ])
    }
  })

  it('are of no batch where only some of the first had been given a day', async () => {
    await typeIn(200)
    await saveBatch({ productId: 'product', expiresAt: '2099-12-31', opening: 4 })
    // The 180 that go can come out of the 196 without a day, so the dated 4 are left alone.
    await typeIn(20)
    expect(held()).toEqual([['2099-12-31', 4]])
  })

  it('stay what they were when a note is written on a sale', async () => {
    await buy('first', 5, '2099-05-05')
    await sell('sale', 3)
    await sell('other', 3)
    const batchesOf = () => ['sale', 'other'].map((id) => storedRow('invoices', id)?.items[0]?.batches)
    const before = batchesOf()
    // Saving a sale again must not share out the batch anew: the two sales took 6 where the batch
    // had 5, so another order could give other shares.
    for (const id of ['sale', 'other']) await sell(id, 3, 'بالهاتف')
    expect(batchesOf()).toEqual(before)
    await buy('undated', 10)
    expect(held()).toEqual([])
  })
})
