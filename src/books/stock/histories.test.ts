import fc from 'fast-check'

import { deleteSiteIssue, saveSiteIssue } from '@/books/projects/siteIssues'
import { deletePurchase } from '@/books/purchases/deletePurchase'
import { setPurchaseDelivery } from '@/books/purchases/delivery'
import { deletePurchaseReturn, savePurchaseReturn } from '@/books/purchases/purchaseReturns'
import { savePurchase } from '@/books/purchases/savePurchase'
import { expectStockToHold, productNow } from '@/books/stock/testing/laws'
import { aProject } from '@/core/projects/testing/fixtures'
import { aSupplier } from '@/core/sales/testing/fixtures'
import { aProduct, aPurchase, aPurchaseItem, aRecipe } from '@/core/stock/testing/fixtures'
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
