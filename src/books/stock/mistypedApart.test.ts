import { mergeProducts } from '@/books/catalogue/merge/mergeProducts'
import { undoMergeOf } from '@/books/catalogue/merge/unmergeProducts'
import { saveProduct } from '@/books/catalogue/saveProduct'
import * as arrival from '@/books/frame/arrival'
import { savePurchaseReturn } from '@/books/purchases/purchaseReturns'
import { savePurchase } from '@/books/purchases/savePurchase'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { costInDoubt } from '@/core/accounting/mistypedCost'
import { balancesOf } from '@/core/accounting/testing/laws'
import { ACCOUNT } from '@/core/money/chart'
import { stockValue } from '@/core/reports/stockFigures'
import { anInvoiceLine, aSupplier } from '@/core/sales/testing/fixtures'
import { aPurchase, aPurchaseItem } from '@/core/stock/testing/fixtures'
import { DAY_MS, isoDay } from '@/core/values/days'
import * as device from '@/store/base/thisDevice'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { productNow } from '@/store/views/kept/products'
import { saveCount } from './adjustments'
import { putLateSoldCosts } from './soldCosts'
import { expectStockToHold } from './testing/laws'

let now = Date.now()
beforeEach(() => jest.spyOn(Date, 'now').mockImplementation(() => ++now))
afterEach(() => jest.restoreAllMocks())

const type = (id: string, stock: number, costPrice: number) =>
  saveProduct({ id, name: id, trackStock: true, stock, costPrice })

function sell(productId: string, qty: number) {
  const items = [anInvoiceLine({ productId, qty, costAtSale: productNow(productId)?.costPrice })]
  return saveInvoice(anInvoiceInput({ customerId: undefined, customerName: '', date: isoDay(), items }))
}

function asked(id: string, cost: number) {
  const { settings, ...books } = getData()
  const product = productNow(id)
  return product && costInDoubt(product, cost, books, isoDay(), settings ?? {})
}

const putRight = (id: string) =>
  saveProduct({ id, name: id, costPrice: 5_000 }, undefined, { isCostMistyped: true })

async function figures() {
  await expectStockToHold()
  const lines = getData().invoices?.flatMap(({ items }) => items) ?? []
  const balances = balancesOf(journalOfLedger(getData()))
  expect(balances.get(ACCOUNT.inventory)).toBe(stockValue(getData().catalog))
  return {
    left: new Map(getData().catalog?.map(({ id, stock, costPrice }) => [id, [stock, costPrice]])),
    sold: new Map(lines.map(({ qty, costAtSale }) => [qty, costAtSale])),
    profit: [ACCOUNT.cogs, ACCOUNT.inventoryLoss].map((account) => balances.get(account)),
  }
}

type Double = {
  readonly stock: number
  readonly cost: number
  readonly billed?: number
  readonly sentBack?: number
  readonly sold?: number
}

/** Rice that was typed at this cost, and merged with a double. */
async function lived(typedCost: number, keepId: string, { stock, cost, billed, sentBack, sold = 0 }: Double) {
  await openTestBusiness({ catalog: [], suppliers: [aSupplier()] })
  await type('rice', 20, typedCost)
  await type('double', stock, cost)
  if (billed) {
    const items = [aPurchaseItem({ productId: 'double', qty: 10, unitCost: billed, landedUnitCost: billed })]
    await savePurchase(aPurchase({ date: isoDay(), items, goodsTotal: 10 * billed }))
  }
  now += DAY_MS
  await sell('rice', 8)
  if (sold) await sell('double', sold)
  await saveCount([{ productId: 'rice', counted: 10 }])
  await mergeProducts(keepId, keepId === 'rice' ? 'double' : 'rice')
  await sell(keepId, 2)
  if (billed && sentBack) {
    const items = [{ productId: keepId, name: keepId, qty: sentBack, unitCost: billed }]
    await savePurchaseReturn({ date: isoDay(), supplierId: aSupplier().id, items })
  }
  now += DAY_MS
}

describe.each([
  { typed: 50_000, keepId: 'rice', dropId: 'double' },
  { typed: 500, keepId: 'double', dropId: 'rice' },
])(
  'a first cost of $typed for 5,000, where $keepId has stayed of two products',
  ({ typed, keepId, dropId }) => {
    it.each([
      { double: 'that had been typed right', stock: 10, cost: 5_000 },
      { double: 'with the same mistake', stock: 10, cost: typed },
      { double: 'whose cost nobody had typed', stock: 10, cost: 0 },
      { double: 'that was bought for 8,000', stock: 0, cost: 0, billed: 8_000 },
      { double: 'of which some went back to their supplier', stock: 0, cost: 0, billed: 8_000, sentBack: 3 },
      { double: 'that never had any goods', stock: 0, cost: 0 },
      { double: 'that had only been sold', stock: 0, cost: 0, sold: 3 },
    ])(
      'leaves the books as if it had been right, also once they are parted: a double $double',
      async (double) => {
        await lived(5_000, keepId, { ...double, cost: double.cost && 5_000 })
        const right = [await figures()]
        await undoMergeOf(dropId)
        right.push(await figures())

        await lived(typed, keepId, double)
        expect(asked(keepId, 5_000)).toBe(typed)
        await putRight(keepId)
        const found = [await figures()]
        await putLateSoldCosts()
        expect(await figures()).toEqual(found[0])
        await undoMergeOf(dropId)
        expect([...found, await figures()]).toEqual(right)
      },
    )
  },
)

it.each([
  { of: 'that is no slip', rice: 6_000, double: 5_500 },
  { of: 'where both were slips, each another', rice: 50_000, double: 500 },
])('nobody is asked whose first cost was wrong by one $of', async ({ rice, double }) => {
  await lived(rice, 'rice', { stock: 10, cost: double })
  expect(asked('rice', 5_000)).toBeUndefined()
})

it('waits for a line where another phone may have changed a sale from before the merge', async () => {
  await lived(50_000, 'rice', { stock: 10, cost: 5_000 })
  jest.spyOn(arrival, 'knowsDocuments').mockReturnValue(false)
  jest.spyOn(device, 'thisDevice').mockReturnValue('another')
  await expect(putRight('rice')).rejects.toThrow('اتصل بالإنترنت')
})
