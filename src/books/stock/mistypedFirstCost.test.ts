import fc from 'fast-check'
import { saveProduct } from '@/books/catalogue/saveProduct'
import * as arrival from '@/books/frame/arrival'
import { importProducts } from '@/books/imports/importProducts'
import { saveSiteIssue } from '@/books/projects/siteIssues'
import { savePurchase } from '@/books/purchases/savePurchase'
import { deleteInvoice } from '@/books/sales/deleteInvoice'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf } from '@/core/accounting/testing/laws'
import { ACCOUNT } from '@/core/money/chart'
import { aProject } from '@/core/projects/testing/fixtures'
import { newId } from '@/core/records/record'
import { stockValue } from '@/core/reports/stockFigures'
import type { InvoiceLine } from '@/core/sales/invoice'
import { anInvoiceLine } from '@/core/sales/testing/fixtures'
import { aPurchase, aPurchaseItem, aRecipe } from '@/core/stock/testing/fixtures'
import { DAY_MS, isoDay } from '@/core/values/days'
import * as device from '@/store/base/thisDevice'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness, seed } from '@/store/testing/testBusiness'
import { productsNow } from '@/store/views/kept/products'
import { saveProduction } from './production'
import { productNow } from './testing/laws'
import { writeOffStock } from './writeOffs'

const clock = Date.now

afterEach(() => jest.restoreAllMocks())

let sales: string[] = []

const sell = async (productId: string, qty: number, cost: Partial<InvoiceLine> = {}) => {
  const costAtSale = productNow(productId)?.costPrice
  const items = [anInvoiceLine({ productId, qty, unitPrice: 9_000, costAtSale, ...cost })]
  const sale = anInvoiceInput({ customerId: undefined, customerName: '', date: isoDay(), items })
  sales.push(await saveInvoice(sale))
}

const STEPS = {
  sellFlour: (qty: number) => sell('flour', qty),
  sellBread: (qty: number) => sell('bread', qty),
  sellDish: (qty: number) => {
    const cost = productNow('flour')?.costPrice ?? 0
    return sell('dish', qty, {
      costAtSale: 3 * cost,
      recipe: { uses: [{ productId: 'flour', qty: 3, cost }], absorbed: 0 },
    })
  },
  buy: (qty: number) => {
    const items = [aPurchaseItem({ productId: 'flour', qty: 10 * qty, unitCost: 3_000 })]
    return savePurchase(aPurchase({ id: newId(), date: isoDay(), items, goodsTotal: 30_000 * qty }))
  },
  waste: (qty: number) => writeOffStock({ productId: 'flour', qty, kind: 'damaged' } as never),
  site: (qty: number) =>
    saveSiteIssue({ projectId: 'villa', direction: 'out', lines: [{ productId: 'flour', qty }] } as never),
  bake: (qty: number) => saveProduction({ productId: 'bread', qty }),
  unsell: async () => {
    const sale = sales.shift()
    if (sale) await deleteInvoice(sale)
  },
}

type Step = { readonly does: keyof typeof STEPS; readonly qty: number }

type Later = {
  readonly hasLine?: boolean
  readonly days?: number
  /** Somebody says at last that the first cost was wrong. */
  readonly isSaid?: boolean
}

/** Each cost but the first puts right the one before it. */
async function live(
  costs: readonly number[],
  steps: readonly Step[],
  { hasLine = true, days = 0, isSaid = days > 0 }: Later = {},
) {
  // What is written in one and the same instant has no order.
  let tick = 0
  const passDays = (passed: number) =>
    jest.spyOn(Date, 'now').mockImplementation(() => clock() + passed * DAY_MS + ++tick)
  passDays(0)
  await openTestBusiness()
  sales = []
  await seed({ projects: [aProject({ id: 'villa' })] })
  const flour = async (costPrice: number, stock?: number, isCostMistyped = false) => {
    const line = jest.spyOn(arrival, 'knowsDocuments').mockReturnValue(hasLine)
    const product = { id: 'flour', name: 'دقيق', trackStock: true, costPrice, stock }
    await saveProduct(product, undefined, { isCostMistyped })
    line.mockRestore()
  }
  const [first = 0, ...others] = costs
  await flour(first, 200)
  await saveProduct({ id: 'dish', name: 'فطيرة', recipe: aRecipe({ flour: 3 }) })
  const bread = { id: 'bread', name: 'خبز', trackStock: true, stock: 0, costPrice: 0 }
  await saveProduct({ ...bread, recipe: aRecipe({ flour: 2 }) })
  const last = others.pop()
  for (const [at, { does, qty }] of steps.entries()) {
    if (at === Math.floor(steps.length / 2)) for (const cost of others) await flour(cost)
    await STEPS[does](qty)
  }
  passDays(days)
  if (last) await flour(last, undefined, isSaid)
  jest.restoreAllMocks()
  const costsNow = ['flour', 'bread'].map((id) => productNow(id)?.costPrice)
  return { balances: [...balancesOf(journalOfLedger(getData()))].sort(), costsNow }
}

const stepsOf = (...names: readonly (keyof typeof STEPS)[]) =>
  fc.array(fc.record({ does: fc.constantFrom(...names), qty: fc.integer({ min: 1, max: 5 }) }), {
    minLength: 1,
    maxLength: 8,
  })

const { buy: _, ...WITHOUT_BILLS } = STEPS

it('leaves the books as they were, had the cost been typed right at once', async () => {
  await fc.assert(
    fc.asyncProperty(
      stepsOf(...(Object.keys(WITHOUT_BILLS) as (keyof typeof WITHOUT_BILLS)[])),
      async (steps) => {
        const right = await live([2_000], steps)
        expect(await live([20_000, 2_000], steps)).toEqual(right)
        expect(await live([20_000, 200, 2_000], steps)).toEqual(right)
        expect(await live([20_000, 2_000], steps, { hasLine: false })).toEqual(right)
        expect(await live([20_000, 2_000], steps, { days: 2 })).toEqual(right)
      },
    ),
    { numRuns: 30 },
  )
})

it('leaves them so also where some was bought meanwhile, once somebody says so', async () => {
  await fc.assert(
    fc.asyncProperty(stepsOf('buy', 'sellFlour', 'sellDish', 'bake', 'sellBread'), async (steps) => {
      const right = await live([2_000], steps)
      expect(await live([20_000, 2_000], steps, { isSaid: true })).toEqual(right)
      expect(await live([20_000, 2_000], steps, { days: 2 })).toEqual(right)
    }),
    { numRuns: 30 },
  )
})

it('reaches sales also where the cost was changed before, without a word of them', async () => {
  await openTestBusiness()
  const flour = { id: 'flour', name: 'دقيق', trackStock: true }
  await saveProduct({ ...flour, stock: 10, costPrice: 20_000 })
  await sell('flour', 4)
  jest.spyOn(Date, 'now').mockImplementation(() => clock() + 2 * DAY_MS)
  await saveProduct({ ...flour, costPrice: 2_000 })
  expect(shelfAndBooks()).toEqual([12_000, 12_000])
  await saveProduct({ ...flour, costPrice: 2_100 }, undefined, { isCostMistyped: true })
  expect(getData().invoices).toMatchObject([{ items: [{ costAtSale: 2_100 }] }])
  expect(shelfAndBooks()).toEqual([12_600, 12_600])
})

const shelfAndBooks = () => [
  stockValue(productsNow(getData())),
  balancesOf(journalOfLedger(getData())).get(ACCOUNT.inventory),
]

it('leaves sales of other phones alone without a line, and the books say what is on the shelf', async () => {
  await openTestBusiness()
  const flour = { id: 'flour', name: 'دقيق', trackStock: true }
  await saveProduct({ ...flour, stock: 10, costPrice: 20_000 })
  await sell('flour', 4)
  jest.spyOn(arrival, 'knowsDocuments').mockReturnValue(false)
  jest.spyOn(device, 'thisDevice').mockReturnValue('another phone')
  await saveProduct({ ...flour, costPrice: 2_000 })
  expect(getData().invoices).toMatchObject([{ items: [{ costAtSale: 20_000 }] }])
  expect(shelfAndBooks()).toEqual([12_000, 12_000])
})

it('follows two costs of one import, on a sale of both', async () => {
  await openTestBusiness()
  for (const name of ['دقيق', 'سكر'])
    await saveProduct({ id: name, name, trackStock: true, stock: 10, costPrice: 20_000 })
  await saveProduct({ id: 'bread', name: 'خبز', trackStock: true, recipe: aRecipe({ دقيق: 1, سكر: 1 }) })
  await saveProduction({ productId: 'bread', qty: 3 })
  const items = ['دقيق', 'سكر'].map((productId) =>
    anInvoiceLine({ productId, qty: 2, unitPrice: 9_000, costAtSale: 20_000 }),
  )
  await saveInvoice(anInvoiceInput({ customerId: undefined, customerName: '', date: isoDay(), items }))
  const rows = ['دقيق', 'سكر'].map((name) => ({
    outcome: 'update',
    existingId: name,
    name,
    costPrice: 2_000,
  }))
  await importProducts(rows as Parameters<typeof importProducts>[0])
  expect(getData().invoices).toMatchObject([{ items: [{ costAtSale: 2_000 }, { costAtSale: 2_000 }] }])
  const [shelf, books] = shelfAndBooks()
  expect(shelf).toBe(books)
})

describe('a first cost of 20 for 2, once somebody says so', () => {
  const flour = { id: 'flour', name: 'دقيق', trackStock: true }
  const putRight = (fields = {}) =>
    saveProduct({ ...flour, costPrice: 2_000, ...fields }, undefined, { isCostMistyped: true })

  beforeEach(async () => {
    let tick = 0
    jest.spyOn(Date, 'now').mockImplementation(() => clock() + ++tick)
    await openTestBusiness()
    await saveProduct({ ...flour, stock: 10, costPrice: 20_000 })
  })

  it('leaves what was bought since at its own, where all of the first are sold', async () => {
    await sell('flour', 10)
    await STEPS.buy(1)
    await putRight()
    expect(getData().invoices).toMatchObject([{ items: [{ costAtSale: 2_000 }] }])
    expect(shelfAndBooks()).toEqual([30_000, 30_000])
  })

  it.each([
    { what: 'another quantity', fields: { stock: 12 } },
    { what: 'another unit', fields: { unit: 'كيس' } },
  ])('is a new price beside $what', async ({ fields }) => {
    await sell('flour', 4)
    await STEPS.buy(1)
    await putRight(fields)
    expect(productNow('flour')?.costPrice).toBe(2_000)
    const [shelf, books] = shelfAndBooks()
    expect(shelf).toBe(books)
  })
})
