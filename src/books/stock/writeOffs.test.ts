/*
 * Takes goods off the shelf, by hand or because they expired, and puts them back, checking what is
 * refused, how much leaves and what the product shows afterwards. The tests start from a product
 * with two dated batches, beside an overdrawn product and an untracked one. With 2024-06-02 given
 * as today, the batch dated the day before has expired, while the one dated that same day may
 * still be sold.
 */
import { expectStockToHold, productNow } from '@/books/stock/testing/laws'
import { aBatch, aProduct, aStockMove } from '@/core/stock/testing/fixtures'
import { getData } from '@/store/state/snapshot'
import { beginFirstLoad, cancelFirstLoad } from '@/store/sync/progress'
import { continueAs, openTestBusiness, seed } from '@/store/testing/testBusiness'
import { deleteWriteOff, writeOffExpired, writeOffStock } from './writeOffs'

beforeEach(() =>
  openTestBusiness({
    catalog: [
      aProduct({ stock: 10, costAnchor: { qty: 10, cost: 2_000 }, expiresAt: '2024-06-01' }),
      aProduct({ id: 'overdrawn', stock: -3 }),
      aProduct({ id: 'service', trackStock: false }),
    ],
    batches: [
      aBatch({ id: 'yesterday', opening: 2, expiresAt: '2024-06-01', unitCost: 1 }),
      aBatch({ id: 'today', opening: 5, expiresAt: '2024-06-02' }),
    ],
  }),
)

// NaN is refused as a missing quantity. The limit of 'overdrawn' is 0, though the sentence shows
// its stock of -3. A batch has a limit of its own: 3 is too much for the 2 left in 'yesterday'
// even with 10 on the shelf. The batch 'today' belongs to another product, so 'overdrawn' cannot
// draw on it.
it.each([
  { productId: 'deleted', qty: 1, sentence: 'هذا الصنف غير موجود.' },
  { productId: 'service', qty: 1, sentence: 'هذا الصنف لا يُتابَع مخزونه.' },
  { productId: 'product', qty: Number.NaN, sentence: 'اكتب الكمية المُتلَفة.' },
  { productId: 'product', qty: 10.001, sentence: 'الكمية أكبر من المخزون (10).' },
  { productId: 'overdrawn', qty: 1, sentence: 'الكمية أكبر من المخزون (-3).' },
  {
    productId: 'product',
    qty: 3,
    batchId: 'yesterday',
    sentence: 'الكمية أكبر من الموجود بهذا التاريخ (2).',
  },
  { productId: 'overdrawn', qty: 1, batchId: 'today', sentence: 'تاريخ الانتهاء هذا لم يعد موجودًا.' },
])('refuses $qty of $productId: $sentence', async ({ sentence, ...input }) => {
  await expect(writeOffStock({ ...input, kind: 'damaged' })).rejects.toThrow(sentence)
  expect(getData().stockMoves).toEqual([])
})

it('lets a speck more than the stock pass', async () => {
  // To the thousandth this is 10, the whole stock, so exactly what is there leaves and no -0.0004
  // stays behind. The 10.001 above survives the rounding and is refused.
  await writeOffStock({ productId: 'product', qty: 10.0004, kind: 'damaged' })
  expect(productNow()?.stock).toBe(0)
  expect(productNow()).not.toHaveProperty('expiresAt')
})

it('writes off what expired before today, and takes it back', async () => {
  await continueAs('cashier')
  const { moveIds, ...totals } = await writeOffExpired({ today: '2024-06-02' })
  // Two pieces at the product's cost of 2,000, not at the unitCost of 1 in the batch.
  expect(totals).toEqual({ count: 1, products: 1, value: 4_000 })
  expect(getData().stockMoves).toMatchObject([
    { id: moveIds[0], qty: -2, batchId: 'yesterday', writeOff: 'expired' },
  ])
  // The earlier batch is empty, so the product shows the date of the next one.
  expect(productNow()).toMatchObject({ stock: 8, expiresAt: '2024-06-02' })
  await expectStockToHold()

  await deleteWriteOff(...moveIds)
  expect(productNow()).toMatchObject({ stock: 10, expiresAt: '2024-06-01' })
  await expectStockToHold()
})

it('writes off again what came back into an expired batch', async () => {
  const batchOfTwo = { productId: 'product', kind: 'expired', batchId: 'yesterday' } as const
  const [first] = (await writeOffExpired({ today: '2024-06-02' })).moveIds
  await seed({ batches: [aBatch({ id: 'yesterday', opening: 5, expiresAt: '2024-06-01' })] })
  // Of the 5 now in the batch 2 are written off already: 1 goes by hand, and the next round takes
  // the other 2.
  await writeOffStock({ ...batchOfTwo, qty: 1 })
  await writeOffExpired({ today: '2024-06-02' })
  // Without a comparer the sort goes by text, which puts -1 before -2.
  expect(
    getData()
      .stockMoves?.map(({ qty }) => qty)
      .sort(),
  ).toEqual([-1, -2, -2])

  await deleteWriteOff(first ?? '')
  // The 2 given back are still expired, so this round takes them again: 10 less the 5 of the batch
  // leaves 5.
  await writeOffExpired({ today: '2024-06-02' })
  expect(productNow()?.stock).toBe(5)
  await expectStockToHold()
})

it('writes nothing off for expired while the sales of it are still on their way', async () => {
  beginFirstLoad(['stockMoves'])
  await expect(writeOffExpired({ today: '2024-06-02' })).rejects.toThrow('لم تكتمل قراءة')
  cancelFirstLoad()
  // The late move had emptied the batch. Written off before it was read, the same 2 pieces would
  // have left twice.
  await seed({ stockMoves: [aStockMove({ qty: -2, batchId: 'yesterday' })] })
  expect((await writeOffExpired({ today: '2024-06-02' })).count).toBe(0)
})

it('leaves numbered devices to whoever names them, though they have expired', async () => {
  await seed({
    catalog: [aProduct({ id: 'phone', stock: 2, serialized: true })],
    batches: [aBatch({ id: 'phones', productId: 'phone', opening: 2, expiresAt: '2024-06-01' })],
  })
  await writeOffExpired({ today: '2024-06-02' })
  expect(getData().stockMoves).toMatchObject([{ batchId: 'yesterday' }])
})

it('deletes neither another kind of move nor a write-off of a closed day', async () => {
  await seed({
    settings: { booksClosedThrough: '2024-05-01' },
    stockMoves: [
      aStockMove({ id: 'plain', date: '2024-06-01' }),
      aStockMove({ id: 'old', writeOff: 'damaged' }),
    ],
  })
  // This move has no writeOff, so it is filtered out before the period is checked, and the call
  // ends without an error.
  await deleteWriteOff('plain')
  await expect(deleteWriteOff('old')).rejects.toThrow('الدفاتر مقفلة')
  expect(getData().stockMoves).toHaveLength(2)
})
