/*
 * Follows rolls that were first produced for the shelf and are then switched to being made to
 * order, and checks that old papers about them no longer move any cost. Every case starts with 20
 * rolls baked and sold, may change something while they are still counted, stops counting them,
 * and then takes its steps one at a time. After each step the inventory account must equal the
 * value of the shelves, and what the rolls have cost so far is compared in whole rolls, next to
 * the oil that is left.
 */
import { saveProduct } from '@/books/catalogue/saveProduct'
import { deletePurchase } from '@/books/purchases/deletePurchase'
import { savePurchase } from '@/books/purchases/savePurchase'
import { createCustomerReturn } from '@/books/sales/customerReturn'
import { deleteInvoice } from '@/books/sales/deleteInvoice'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { expectStockToHold, productNow } from '@/books/stock/testing/laws'
import { restoreTrash } from '@/books/trash/restoreTrash'
import { storedTrash } from '@/books/trash/testing/testTrash'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf } from '@/core/accounting/testing/laws'
import { ACCOUNT } from '@/core/money/chart'
import { stockValue } from '@/core/reports/stockFigures'
import { anInvoiceLine } from '@/core/sales/testing/fixtures'
import { aProduct, aPurchase, aPurchaseItem, aRecipe } from '@/core/stock/testing/fixtures'
import { getData, storedRow } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { deleteProduction } from './deleteProduction'
import { saveProduction } from './production'

/**
 * What the recipe gives: 10 oil at 700. Changing either in the setup below changes this too, as
 * the totals are divided by it.
 */
const COST = 7_000

const sell = (id: string, qty: number) => {
  const line = anInvoiceLine({ productId: 'roll', qty, unitPrice: 20_000, costAtSale: COST })
  return saveInvoice(anInvoiceInput({ id, customerId: undefined, customerName: '', items: [line] }))
}

/**
 * Saves the same invoice again with its stored lines and date, so that nothing but the quantity
 * differs.
 */
const edit = (id: string, qty: number) => {
  const stored = storedRow('invoices', id)
  const items = stored?.items.map((line) => ({ ...line, qty })) ?? []
  return saveInvoice(
    anInvoiceInput({ id, date: stored?.date, customerId: undefined, customerName: '', items }),
  )
}

const takeBack = (qty: number, invoiceId = 'sale') =>
  createCustomerReturn({ customerName: '' }, { allocations: [{ invoiceId, lineIndex: 0, qty }] })

/**
 * A stock is passed on only if given: a count of 0 is a real count and must not be dropped like a
 * missing one.
 */
const count = (trackStock: boolean, stock?: number) =>
  saveProduct({ id: 'roll', name: 'رول', trackStock, ...(stock !== undefined && { stock }) })

/**
 * Looked up when a step runs, since the return does not exist yet when the table is built. It
 * takes the first return, so it suits cases with a single one.
 */
const returnId = () => getData().invoices?.find(({ type }) => type === 'return')?.id ?? ''

const restore = async () => restoreTrash(await storedTrash())

/** Once the stock account agrees with the shelves: what the rolls have cost in all, told in rolls, and the oil that is left. */
async function books() {
  const balances = balancesOf(journalOfLedger({ ...getData(), settings: getData().settings ?? {} }))
  const shelves = stockValue(getData().catalog)
  expect(balances.get(ACCOUNT.inventory) ?? 0).toBe(shelves)
  await expectStockToHold()
  // Goods sold and goods written off are added up, so rolls that move from one account to the
  // other leave the total as it was.
  const cost = (balances.get(ACCOUNT.cogs) ?? 0) + (balances.get(ACCOUNT.inventoryLoss) ?? 0)
  return { rollsPaid: cost / COST, oil: productNow('oil')?.stock }
}

beforeEach(async () => {
  let now = Date.now()
  // Every reading of the clock is a millisecond after the last, so no two of them are equal and
  // records keep the order in which they were made.
  jest.spyOn(Date, 'now').mockImplementation(() => ++now)
  const oil = aProduct({ id: 'oil', name: 'زيت', stock: 1_000, costPrice: 700 })
  const roll = aProduct({ id: 'roll', name: 'رول', stock: 0, costPrice: 0, recipe: aRecipe({ oil: 10 }) })
  await openTestBusiness({ catalog: [oil, roll] })
  // Twenty rolls take 200 of the 1,000 oil, which leaves the 800 that steps without a figure of
  // their own expect. The sale then empties the shelf.
  await saveProduction({ id: 'run', productId: 'roll', qty: 20 })
  await sell('sale', 20)
})

afterEach(() => jest.restoreAllMocks())

/** In its order, with what the rolls have cost in all by then. */
type Step = readonly [what: string, take: () => Promise<unknown>, rollsPaid: number, oil?: number]

it.each<{ papers: string; before?: () => Promise<unknown>; steps: readonly Step[] }>([
  {
    papers: 'what a customer brings back',
    steps: [
      ['3 come back', () => takeBack(3), 20],
      ['the return is deleted', () => deleteInvoice(returnId()), 20],
      ['it is restored', restore, 20],
      ['2 are sold to order', () => sell('next', 2), 22, 780],
      ['these come back', () => takeBack(2, 'next'), 20],
    ],
  },
  {
    papers: 'an old sale',
    steps: [
      ['fewer were sold', () => edit('sale', 15), 20],
      ['more were', () => edit('sale', 22), 20],
      ['it is deleted', () => deleteInvoice('sale'), 20],
      ['the rolls are counted again', () => count(true), 20],
      ['it is restored', restore, 20],
    ],
  },
  {
    papers: 'an old return, of which nothing was left',
    // The 3 that came back are counted as 0, so 17 rolls stand as sold and 3 as lost: still 20
    // paid.
    before: async () => {
      await takeBack(3)
      await count(true, 0)
    },
    steps: [
      ['it is deleted', () => deleteInvoice(returnId()), 20],
      ['it is restored', restore, 20],
    ],
  },
  {
    papers: 'a sale that was deleted before',
    // All 20 are back on the shelf when counting stops, and are written off. Restoring the sale
    // must not charge them a second time.
    before: () => deleteInvoice('sale'),
    steps: [['it is restored', restore, 20]],
  },
  {
    papers: 'a return that was deleted before',
    // The return is restored and counting starts again before the books are checked. The 3 rolls
    // are then on the shelf, which leaves 20 - 3 = 17 paid.
    before: async () => {
      await takeBack(3)
      await deleteInvoice(returnId())
    },
    steps: [
      ['it is restored, and the rolls are followed again', () => restore().then(() => count(true)), 17],
    ],
  },
  {
    papers: 'their production run',
    steps: [
      // They had been there all the same.
      ['it is deleted', () => deleteProduction('run'), 0, 1_000],
      ['so is their sale', () => deleteInvoice('sale'), 0, 1_000],
      [
        'others are made, and counted from then on',
        () => saveProduction({ productId: 'roll', qty: 5 }),
        0,
        950,
      ],
    ],
  },
])(
  'keeps ready-made goods off the books once they are made to order, with $papers',
  async ({ before, steps }) => {
    // Comes before counting stops, so these papers still move the shelf. Everything in the steps
    // happens after it.
    await before?.()
    await count(false)
    for (const [what, take, rollsPaid, oil = 800] of steps) {
      await take()
      // The name of the step is on both sides so that a failure tells which one it was. Rolls sold
      // to order use oil, 2 × 10 from 800 to 780, and it is back at 800 once they are returned.
      expect({ what, ...(await books()) }).toEqual({ what, rollsPaid, oil })
    }
  },
)

// Without its bill, the sale has nothing left to take its cost from. It has to keep the one it had
// when counting stopped.
it('leaves sales what their goods had cost whose bill is deleted', async () => {
  const bill = { items: [aPurchaseItem({ productId: 'roll', qty: 10, unitCost: 5_000 })], goodsTotal: 50_000 }
  await savePurchase(aPurchase({ id: 'bill', ...bill }))
  await sell('bought', 10)
  await count(false)
  // A function, so that the second reading sees the stored invoice as it is after the deletion.
  const costs = () => storedRow('invoices', 'bought')?.items[0]?.costAtSale
  const before = costs()
  await deletePurchase('bill')
  expect(costs()).toBe(before)
  await books()
})
