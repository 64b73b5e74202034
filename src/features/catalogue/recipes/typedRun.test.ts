import { saveProduct } from '@/books/catalogue/saveProduct'
import { createCustomerReturn } from '@/books/sales/customerReturn'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { deleteProduction } from '@/books/stock/production'
import { expectStockToHold, productNow } from '@/books/stock/testing/laws'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf } from '@/core/accounting/testing/laws'
import { ACCOUNT } from '@/core/money/chart'
import { stockValue } from '@/core/reports/stockFigures'
import { anInvoiceLine } from '@/core/sales/testing/fixtures'
import { aProduct, aRecipe } from '@/core/stock/testing/fixtures'
import { addDays, isoDay } from '@/core/values/days'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { blankRun, recordRun, type TypedRun } from './typedRun'

const yesterday = addDays(isoDay(), -1)

const sell = (qty: number, date = isoDay(), id = `sale ${date}`) => {
  const items = [anInvoiceLine({ productId: 'cake', qty, costAtSale: productNow('cake')?.costPrice })]
  return saveInvoice(anInvoiceInput({ id, customerId: undefined, customerName: '', date, items }))
}
const takeBack = (qty: number) =>
  createCustomerReturn(
    { customerName: '' },
    { allocations: [{ invoiceId: `sale ${isoDay()}`, lineIndex: 0, qty }] },
  )
const make = (qty: number, run: Partial<TypedRun> = {}) =>
  recordRun('cake', { ...blankRun(), qty: String(qty), ...run })

async function makeAnew(qty: number) {
  const [run] = getData().stockMoves?.filter(({ productionId }) => productionId) ?? []
  await deleteProduction(run?.productionId ?? '')
  await make(qty)
}

beforeEach(async () => {
  let now = Date.now()
  jest.spyOn(Date, 'now').mockImplementation(() => ++now)
  await openTestBusiness({
    catalog: [
      aProduct({ id: 'flour', stock: 100, costPrice: 3_000 }),
      aProduct({
        id: 'cake',
        name: 'كعك',
        trackStock: false,
        stock: 0,
        costPrice: 3_000,
        recipe: aRecipe({ flour: 1 }),
      }),
    ],
  })
})
afterEach(() => jest.restoreAllMocks())

type Step = () => Promise<unknown>

it.each<{ when: string; steps: readonly Step[]; cake: number; flour: number }>([
  { when: 'some are sold', steps: [() => sell(3), () => make(10)], cake: 7, flour: 90 },
  { when: 'all are sold', steps: [() => sell(10), () => make(10)], cake: 0, flour: 90 },
  {
    when: 'those that are sold were others',
    steps: [() => sell(3), () => make(10, { includesSold: false })],
    cake: 10,
    flour: 87,
  },
  { when: 'more are sold than it made', steps: [() => sell(12), () => make(10)], cake: 10, flour: 78 },
  {
    when: 'one came back to be sold again',
    steps: [() => sell(3), () => takeBack(1), () => make(10)],
    cake: 8,
    flour: 90,
  },
  {
    when: 'it is typed a day late',
    steps: [() => sell(4, yesterday), () => sell(2), () => make(10, { date: yesterday })],
    cake: 4,
    flour: 90,
  },
  {
    when: 'some had been sold on the day before',
    steps: [() => sell(4, yesterday), () => sell(2), () => make(10)],
    cake: 8,
    flour: 86,
  },
  {
    when: 'others are made on the same day',
    steps: [() => sell(3), () => make(10), () => make(5)],
    cake: 12,
    flour: 85,
  },
  {
    when: 'it is typed anew',
    steps: [() => sell(3), () => make(10), () => makeAnew(12)],
    cake: 9,
    flour: 88,
  },
  {
    when: 'it is typed anew after a sale from its shelf',
    steps: [() => sell(3), () => make(10), () => sell(2, isoDay(), 'next'), () => makeAnew(12)],
    cake: 7,
    flour: 88,
  },
  {
    when: 'its quantity is followed since',
    steps: [() => sell(3), () => saveProduct({ id: 'cake', name: 'كعك', trackStock: true }), () => make(10)],
    cake: 7,
    flour: 90,
  },
  {
    when: 'some stood there and were counted',
    steps: [
      () => sell(3),
      () => saveProduct({ id: 'cake', name: 'كعك', trackStock: true, stock: 7 }),
      () => make(5),
    ],
    cake: 12,
    flour: 92,
  },
])('takes the ingredients of a first run once where $when', async ({ steps, cake, flour }) => {
  for (const step of steps) await step()
  expect([productNow('cake')?.stock, productNow('flour')?.stock]).toEqual([cake, flour])
  expect(balancesOf(journalOfLedger(getData())).get(ACCOUNT.inventory)).toBe(stockValue(getData().catalog))
  await expectStockToHold()
})
