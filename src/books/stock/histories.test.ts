import fc from 'fast-check'

import { deleteSiteIssue, saveSiteIssue } from '@/books/projects/siteIssues'
import { deletePurchase } from '@/books/purchases/deletePurchase'
import { setPurchaseDelivery } from '@/books/purchases/delivery'
import { deletePurchaseReturn, savePurchaseReturn } from '@/books/purchases/purchaseReturns'
import { savePurchase } from '@/books/purchases/savePurchase'
import { createCustomerReturn } from '@/books/sales/customerReturn'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { expectStockToHold, productNow } from '@/books/stock/testing/laws'
import { restoreTrash } from '@/books/trash/restoreTrash'
import { storedTrash } from '@/books/trash/testing/testTrash'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf } from '@/core/accounting/testing/laws'
import { ACCOUNT } from '@/core/money/chart'
import { aProject } from '@/core/projects/testing/fixtures'
import { stockValue } from '@/core/reports/stockFigures'
import { anInvoiceLine, aSupplier } from '@/core/sales/testing/fixtures'
import { aProduct, aPurchase, aPurchaseItem, aRecipe } from '@/core/stock/testing/fixtures'
import { addDays, isoDay } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import { LedgerRefusal } from '@/core/values/refusal'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { adjustStock, saveCount } from './adjustments'
import { movesWhere } from './postMoves'
import { saveProduction } from './production'
import { writeOffStock } from './writeOffs'

const OPENING = 10

const productId = 'product'
const projectId = 'villa'
const date = '2024-06-01'

function buy(qty: number, delivery?: 'site') {
  const items = [aPurchaseItem({ qty, unitCost: 4_000, expiresAt: '2030-01-01' })]
  return savePurchase({ ...aPurchase({ items, goodsTotal: qty * 4_000, projectId }), delivery })
}

const OPERATIONS = {
  buy: (qty: number) => buy(qty),
  buyForSite: (qty: number) => buy(qty, 'site'),
  takeIntoStore: () => setPurchaseDelivery('purchase', projectId, 'store'),
  deletePurchase: () => deletePurchase('purchase'),
  sendBack: (qty: number) =>
    savePurchaseReturn({ id: 'return', date, supplierId: 'supplier', items: [aPurchaseItem({ qty })] }),
  deleteReturn: () => deletePurchaseReturn('return'),
  issue: (qty: number) => saveSiteIssue({ projectId, direction: 'out', lines: [{ productId, qty }] }),
  bringBack: (qty: number) => saveSiteIssue({ projectId, direction: 'back', lines: [{ productId, qty }] }),
  deleteIssue: () => deleteSiteIssue(getData().siteIssues?.[0]?.id ?? 'none'),
  adjust: (qty: number) => adjustStock(productId, -qty),
  count: (counted: number) => saveCount([{ productId, counted }]),
  writeOff: (qty: number) => writeOffStock({ productId, qty, kind: 'damaged' }),
  produce: (qty: number) => saveProduction({ productId: 'bread', qty }),
}

const step = fc.record({
  name: fc.constantFrom(...(Object.keys(OPERATIONS) as (keyof typeof OPERATIONS)[])),
  qty: fc.integer({ min: 1, max: 60 }).map((quarters) => quarters / 4),
  waits: fc.boolean(),
})

function passRefusal(error: unknown): void {
  if (!(error instanceof LedgerRefusal)) throw error
}

it('keeps the stock equal to its moves through any history, also where operations overlap', () =>
  fc.assert(
    fc.asyncProperty(fc.array(step, { minLength: 4, maxLength: 16 }), async (history) => {
      await openTestBusiness({
        catalog: [aProduct({ stock: OPENING }), aProduct({ id: 'bread', recipe: aRecipe({ product: 0.5 }) })],
        suppliers: [aSupplier({ id: 'supplier' })],
        projects: [aProject({ id: projectId })],
      })
      const running: Promise<unknown>[] = []
      for (const { name, qty, waits } of history) {
        running.push(OPERATIONS[name](qty).catch(passRefusal))
        if (waits) await Promise.all(running)
      }
      await Promise.all(running)

      await expectStockToHold()
      const moves = movesWhere((move) => move.productId === productId)
      expect(productNow()?.stock).toBe(OPENING + sumOf(moves, ({ qty }) => qty))
    }),
    { numRuns: 30 },
  ))

/** What the shelf holds at its cost, and what the journal says that it does. */
function shelfAndBooks() {
  const balances = balancesOf(journalOfLedger(getData()))
  return [stockValue(getData().catalog), balances.get(ACCOUNT.inventory) ?? 0] as const
}

const HELD = 100

const price = (much: number) => 10 ** much

/** On a shelf that never runs empty, with a bill for each place. */
const SHELF_WORK = {
  bill: (place: number, much: number) => {
    const items = [aPurchaseItem({ qty: 20, unitCost: price(much) })]
    const fields = {
      id: `bill-${place}`,
      date: `2024-05-0${place + 1}`,
      goodsTotal: 20 * price(much),
    } as const
    return savePurchase(aPurchase({ ...fields, items }))
  },
  count: (_: number, much: number) => saveCount([{ productId, counted: HELD - much }]),
  adjust: (place: number, much: number) => adjustStock(productId, place ? much : -much),
  writeOff: (_: number, qty: number) => writeOffStock({ productId, qty, kind: 'damaged' }),
}

const DELETING = {
  deleteBill: (place: number) => deletePurchase(`bill-${place}`),
  restoreBills: async () => restoreTrash(await storedTrash()),
}

const walkIn = { customerId: undefined, customerName: '' }

/** What has gone out keeps its cost where only a deleted bill explains it, so no history has both. */
const SELLING = {
  sell: (_: number, qty: number) => {
    const items = [anInvoiceLine({ productId, qty, costAtSale: productNow()?.costPrice })]
    return saveInvoice(anInvoiceInput({ ...walkIn, date: isoDay(), items }))
  },
  takeBack: async (place: number, qty: number) => {
    const sales = getData().invoices?.filter(({ type }) => type === 'sale') ?? []
    const invoiceId = sales.at(-1 - place)?.id ?? ''
    await createCustomerReturn(walkIn, { allocations: [{ invoiceId, lineIndex: 0, qty }] })
  },
  billLate: (place: number, much: number) => {
    const goods = { items: [aPurchaseItem({ qty: 20, unitCost: price(much) })], goodsTotal: 20 * price(much) }
    return savePurchase(aPurchase({ ...goods, id: `late-${much}`, date: addDays(isoDay(), -1 - place) }))
  },
  issue: (_: number, qty: number) => OPERATIONS.issue(qty),
  bringBack: (_: number, qty: number) => OPERATIONS.bringBack(qty).catch(passRefusal),
  deleteIssue: () => OPERATIONS.deleteIssue().catch(passRefusal),
}

it.each([
  { what: 'deleted', work: { ...SHELF_WORK, ...DELETING } },
  { what: 'corrected after a sale', work: { ...SHELF_WORK, ...SELLING } },
])('has the worth of a counted shelf in the books, however often its bills are $what', ({ work }) => {
  const shelfStep = fc.record({
    does: fc.constantFrom(...Object.values(work)),
    place: fc.nat(1),
    much: fc.integer({ min: 1, max: 6 }),
  })
  return fc.assert(
    fc.asyncProperty(fc.array(shelfStep, { minLength: 4, maxLength: 16 }), async (history) => {
      await openTestBusiness({
        catalog: [aProduct({ stock: HELD })],
        suppliers: [aSupplier({ id: 'supplier' })],
        projects: [aProject({ id: projectId })],
      })
      for (const place of [0, 1]) await SHELF_WORK.bill(place, 3)
      for (const { does, place, much } of history) {
        await does(place, much)
        const [shelf, books] = shelfAndBooks()
        // An average is rounded each time that goods come in.
        expect(Math.abs(shelf - books)).toBeLessThan(HELD * (history.length + 2))
      }
      await expectStockToHold()
    }),
    { numRuns: 30 },
  )
})
