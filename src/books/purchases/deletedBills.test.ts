/**
 * Goods go back to their supplier at what his bills in lira say, and the bills are deleted, restored and typed anew. He is owed
 * what is left of those that stand, and the shelf is worth as much.
 */
import fc from 'fast-check'

import { expectStockToHold, productNow } from '@/books/stock/testing/laws'
import { aHistoryOf, fields } from '@/books/testing/steps'
import { restoreTrash } from '@/books/trash/restoreTrash'
import { storedTrash } from '@/books/trash/testing/testTrash'
import { foreignPayables } from '@/core/parties/foreignPayables'
import { billedGoods } from '@/core/purchases/billedGoods'
import type { PurchaseReturnItem } from '@/core/purchases/purchase'
import type { RecordId } from '@/core/records/record'
import { stockValue } from '@/core/reports/stockFigures'
import { aSupplier } from '@/core/sales/testing/fixtures'
import { aProduct, aPurchase, aPurchaseItem } from '@/core/stock/testing/fixtures'
import { sumOf } from '@/core/values/numbers'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { deletePurchase } from './deletePurchase'
import { savePurchaseReturn } from './purchaseReturns'
import { savePurchase } from './savePurchase'

/** After all bills. */
const date = '2024-06-30'

type Bill = { readonly day: number; readonly qty: number; readonly lira: number; readonly rate: number }

const aBill = {
  qty: fc.integer({ min: 1, max: 9 }),
  lira: fc.constantFrom(180_000, 240_000, 30_000, 500_000),
  rate: fc.constantFrom(0.15, 0.2),
}
const aStep = fields({
  ...aBill,
  does: fc.constantFrom(
    'buy',
    'send back',
    'send back',
    'correct',
    'delete',
    'delete',
    'restore',
    'type anew',
  ),
  pick: fc.nat(9),
})

const open = () =>
  openTestBusiness({
    catalog: [aProduct({ stock: 0, costPrice: 0 })],
    suppliers: [aSupplier({ id: 'supplier' })],
  })

function saveBill(id: RecordId, { day, qty, lira, rate }: Bill): Promise<RecordId> {
  const items = [aPurchaseItem({ qty, unitCost: lira, landedUnitCost: lira * rate })]
  const amounts = { goodsTotal: qty * lira * rate, owedForeign: qty * lira }
  const billed = `2024-06-${String(day).padStart(2, '0')}`
  return savePurchase(aPurchase({ id, date: billed, currency: 'TRY', rate, items, ...amounts }))
}

function sendBack(id: RecordId, qty: number, price: Partial<PurchaseReturnItem> = {}): Promise<RecordId> {
  const goods = { productId: 'product', qty, supplierId: 'supplier', date }
  const items = billedGoods(getData(), goods).map((part) => ({ ...goods, name: 'زيت', ...part, ...price }))
  return savePurchaseReturn({ id, date, supplierId: 'supplier', items })
}

const restore = async (id: RecordId) =>
  restoreTrash((await storedTrash()).filter(({ docId }) => docId === id))

function stands() {
  const { purchases, entries, expenses, catalog, purchaseReturns } = getData()
  const [{ owed, booked } = { owed: 0, booked: 0 }] =
    foreignPayables(purchases, entries, expenses).get('supplier') ?? []
  const prices = purchaseReturns?.map(({ total, items }) => [total, ...items.map(({ unitCost }) => unitCost)])
  return { lira: owed, dinars: booked, shelf: stockValue(catalog), prices }
}

/** Goods whose bill is gone count as of the latest bill that has some left. */
function leftOf(bills: ReadonlyMap<RecordId, Bill>) {
  const gone = (getData().purchaseReturns ?? []).flatMap(({ items }) => items)
  const ofBill = (id: RecordId) => sumOf(gone, ({ qty, told }) => (told?.purchaseId === id ? qty : 0))
  const latestFirst = [...bills].sort(([, a], [, b]) => b.day - a.day)
  let homeless = sumOf(gone, ({ qty }) => qty) - sumOf(latestFirst, ([id]) => ofBill(id))
  let [lira, dinars] = [0, 0]
  for (const [at, [id, bill]] of latestFirst.entries()) {
    const own = bill.qty - ofBill(id)
    const taken = at === latestFirst.length - 1 ? homeless : Math.min(homeless, own)
    homeless -= taken
    lira += (own - taken) * bill.lira
    dinars += (own - taken) * bill.lira * bill.rate
  }
  return { lira, dinars }
}

it('leaves a supplier, and the shelf, with what is left of the bills that stand', () =>
  fc.assert(
    fc.asyncProperty(aHistoryOf(aStep, 12), async (steps) => {
      await open()
      const [bills, deleted] = [new Map<RecordId, Bill>(), new Map<RecordId, Bill>()]
      for (const [at, { does, pick, ...typed }] of steps.entries()) {
        const [id = '', bill] = [...bills][pick % bills.size] ?? []
        const [goneId = '', gone] = [...deleted][pick % deleted.size] ?? []
        if (does === 'buy' || at < 2) {
          bills.set(`${at}`, { ...typed, day: at + 1 })
          await saveBill(`${at}`, { ...typed, day: at + 1 })
        } else if (does === 'send back') {
          if (typed.qty <= (productNow()?.stock ?? 0)) await sendBack(`${at}`, typed.qty)
        } else if (does === 'restore' && gone) {
          await restore(goneId)
          bills.set(goneId, gone)
          deleted.delete(goneId)
        } else if (does === 'correct' && bill) {
          bills.set(id, { ...bill, lira: typed.lira })
          await saveBill(id, { ...bill, lira: typed.lira })
        } else if (bill) {
          const before = stands()
          await deletePurchase(id)
          await restore(id)
          expect(stands()).toEqual(before)
          await deletePurchase(id)
          bills.delete(id)
          if (does === 'delete') deleted.set(id, bill)
          else {
            bills.set(`${at}`, bill)
            await saveBill(`${at}`, bill)
          }
        }
        await expectStockToHold()
        if (bills.size === 0) return
        const { lira, dinars } = leftOf(bills)
        const now = stands()
        expect(Math.abs(now.lira - lira)).toBeLessThan(100)
        if ((productNow()?.stock ?? 0) > 0) expect(Math.abs(now.shelf - dinars)).toBeLessThan(100)
      }
    }),
    { numRuns: 60 },
  ))

it.each([
  { what: 'take the price of an older one', prices: [189_000, 27_000, 27_000] },
  {
    what: 'keep the price that was typed',
    typed: { unitCost: 21_000, told: undefined },
    prices: [147_000, 21_000, 21_000],
  },
  { what: 'keep their price where it was the only one', isOnlyBill: true, prices: [336_000, 48_000] },
])('goods whose bill is deleted $what', async ({ typed, isOnlyBill, prices }) => {
  await open()
  if (!isOnlyBill) await saveBill('older', { day: 1, qty: 10, lira: 180_000, rate: 0.15 })
  await saveBill('bill', { day: 2, qty: isOnlyBill ? 10 : 5, lira: 240_000, rate: 0.2 })
  await sendBack('back', 7, typed)
  const before = stands()
  await deletePurchase('bill')
  expect(stands().prices).toEqual([prices])
  await expectStockToHold()
  await restore('bill')
  expect(stands()).toEqual(before)
})
