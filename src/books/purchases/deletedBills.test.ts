/**
 * Goods go back to their supplier at what his bills in lira say, and the bills are corrected, deleted, restored and typed anew.
 * A price follows the bill that told it. When that is deleted, it stays until the bill is back or typed anew.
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
import { DAY_MS } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { deletePurchase } from './deletePurchase'
import { savePurchaseReturn } from './purchaseReturns'
import { savePurchase } from './savePurchase'

/**
 * Runs random histories of bills and returns against a test business, and keeps a small model
 * beside it: the bills that stand, the deleted ones, and the goods that went back with the price
 * each was told. After a step has been played, the stored returns and the debt to both suppliers
 * must match that model. The cases after it pin single situations with figures worked out by hand.
 * They share the helpers that save a bill, send goods back, restore from the trash and read where
 * the account stands. This day is the default for returns, later than the bills that the fixed
 * cases save.
 */
const date = '2024-06-30'

// One case moves the clock by a mock on Date.now, which would otherwise reach into the tests after
// it.
afterEach(() => jest.restoreAllMocks())

/**
 * The price is in lira, and lira times rate gives dinars. A missing supplierId stands for
 * 'supplier', so the model holds either nothing or 'other' here.
 */
type Bill = {
  readonly day: number
  readonly qty: number
  readonly lira: number
  readonly rate: number
  readonly supplierId?: RecordId
}

/** Goods that went back, with the bill that had told their price, and that price. */
type Gone = Pick<Bill, 'qty'> & {
  supplierId?: RecordId
  of: RecordId
  lira: number
  dinars: number
  /** The bill that it is of by now has never said its price. */
  hasOwnPrice?: boolean
}

/**
 * Entries that are repeated are drawn more often: sending back has three chances in eleven, buying
 * and deleting two each, and the others one.
 */
const aStep = fields({
  qty: fc.integer({ min: 1, max: 9 }),
  lira: fc.constantFrom(180_000, 240_000, 30_000, 500_000),
  rate: fc.constantFrom(0.15, 0.2),
  does: fc.constantFrom(
    ...(['buy', 'buy', 'send back', 'send back', 'send back', 'correct', 'name another'] as const),
    ...(['delete', 'delete', 'restore', 'type anew'] as const),
  ),
  pick: fc.nat(9),
})

const open = () =>
  openTestBusiness({
    catalog: [aProduct({ stock: 0, costPrice: 0 })],
    suppliers: [aSupplier({ id: 'supplier' }), aSupplier({ id: 'other' })],
  })

const dayOf = (day: number) => `2024-06-${String(day).padStart(2, '0')}`

/**
 * A piece at 180,000 lira and a rate of 0.15 lands at 27,000 dinars. The debt is kept in lira and
 * the goods total in dinars, both from the same quantity.
 */
function saveBill(id: RecordId, { day, qty, lira, rate, supplierId = 'supplier' }: Bill): Promise<RecordId> {
  const items = [aPurchaseItem({ qty, unitCost: lira, landedUnitCost: lira * rate })]
  const amounts = { goodsTotal: qty * lira * rate, owedForeign: qty * lira }
  return savePurchase(
    aPurchase({ id, supplierId, date: dayOf(day), currency: 'TRY', rate, items, ...amounts }),
  )
}

/**
 * billedGoods may split the quantity over several bills, and each part becomes a line of its own.
 * The given price is spread last, so it overrides what the bills told, and an explicit told of
 * undefined takes the link to the bill away.
 */
function sendBack(
  id: RecordId,
  qty: number,
  price: Partial<PurchaseReturnItem> = {},
  day = date,
): Promise<RecordId> {
  const goods = { productId: 'product', qty, supplierId: 'supplier', date: day }
  const items = billedGoods(getData(), goods).map((part) => ({ ...goods, name: 'زيت', ...part, ...price }))
  return savePurchaseReturn({ id, date: day, supplierId: 'supplier', items })
}

const restore = async (id: RecordId) =>
  restoreTrash((await storedTrash()).filter(({ docId }) => docId === id))

const itemsBack = () => (getData().purchaseReturns ?? []).flatMap(({ items }) => items)

/**
 * A supplier without foreign debt has no row, which reads as zero. Each entry of prices is the
 * total of a return followed by the unit costs of its lines.
 */
function stands(supplierId = 'supplier') {
  const { purchases, entries, expenses, catalog, purchaseReturns } = getData()
  const [{ owed, booked } = { owed: 0, booked: 0 }] =
    foreignPayables(purchases, entries, expenses).get(supplierId) ?? []
  const prices = purchaseReturns?.map(({ total, items }) => [total, ...items.map(({ unitCost }) => unitCost)])
  return { lira: owed, dinars: booked, shelf: stockValue(catalog), prices, items: itemsBack() }
}

/** Once a bill is given to another supplier, the returns tell whether they went along, or are of which other bill. */
function askWhose(gone: readonly Gone[], bills: ReadonlyMap<RecordId, Bill>): void {
  // The lines are flattened in the order in which gone was filled, as the two are matched by
  // position below.
  const now = (getData().purchaseReturns ?? []).flatMap(({ items, supplierId }) =>
    items.map(({ told }) => ({ of: told?.purchaseId ?? '', supplierId })),
  )
  for (const [at, each] of gone.entries()) {
    const { of = '', supplierId } = now[at] ?? {}
    each.supplierId = supplierId === 'other' ? supplierId : undefined
    if (of === each.of) continue
    // Goods that moved to another bill keep their lira but take that bill's rate: 240,000 at 0.15
    // becomes 36,000 dinars. If the new bill asks another price, the line is marked as having its
    // own.
    const { lira, rate = 0 } = bills.get(of) ?? {}
    Object.assign(each, { of, dinars: each.lira * rate, hasOwnPrice: each.lira !== lira })
  }
}

it('prices what went back by its bill alone, as it last stood', () =>
  fc.assert(
    fc.asyncProperty(aHistoryOf(aStep, 14), async (steps) => {
      await open()
      const [bills, deleted] = [new Map<RecordId, Bill>(), new Map<RecordId, Bill>()]
      const gone: Gone[] = []
      /** Restored, or typed anew for a deleted one, a bill tells again what its goods went back at. */
      async function save(
        id: RecordId,
        bill: Bill,
        lostId = id,
        write: (id: RecordId, bill: Bill) => Promise<unknown> = saveBill,
      ) {
        // The state before the write is looked up under the old id, as a bill typed anew has an id
        // of its own and the lost one is still among the deleted.
        const before = bills.get(lostId) ?? deleted.get(lostId)
        await write(id, bill)
        bills.set(id, bill)
        deleted.delete(lostId)
        // Goods may go along or pass to another bill when the supplier changes, so the model asks
        // the books whose they are before it sets prices.
        if (before?.supplierId !== bill.supplierId) askWhose(gone, bills)
        const price = { of: id, lira: bill.lira, dinars: bill.lira * bill.rate, hasOwnPrice: false }
        // A line with its own price keeps it when the same bill is saved at another lira price. A
        // bill typed anew under a new id does tell its price again.
        const keepsPrice = ({ hasOwnPrice, lira }: Gone) =>
          hasOwnPrice && lostId === id && lira !== before?.lira
        const isHis = (each: Gone) =>
          each.of === lostId && each.supplierId === bill.supplierId && !keepsPrice(each)
        for (const each of gone) if (isHis(each)) Object.assign(each, price)
      }
      for (const [place, { does, pick, ...typed }] of steps.entries()) {
        // So that the ids are in the order of their days.
        const at = place + 10
        // With no bills the remainder is NaN and the lookup gives undefined, so the fallback
        // leaves bill unset. The same holds for the deleted ones.
        const [id = '', bill] = [...bills][pick % bills.size] ?? []
        const [lostId = '', lost] = [...deleted][pick % deleted.size] ?? []
        if (does === 'buy' || place < 2) await save(`${at}`, { ...typed, day: at + 1 })
        else if (does === 'send back') {
          // A return needs a bill that is still with 'supplier', and enough on the shelf.
          // Otherwise the step is skipped, checks included.
          const hasBilled = [...bills.values()].some(({ supplierId }) => !supplierId)
          if (!hasBilled || typed.qty > (productNow()?.stock ?? 0)) continue
          // The new lines come after those already known, so slicing at the old count gives just
          // what this step sent back.
          const known = itemsBack().length
          await sendBack(`${at}`, typed.qty, {}, dayOf(at + 1))
          for (const { qty, told, unitCost } of itemsBack().slice(known)) {
            const { purchaseId = '', unitCost: lira = 0 } = told ?? {}
            gone.push({ qty, of: purchaseId, lira, dinars: unitCost })
          }
        } else if (does === 'restore' && lost) await save(lostId, lost, lostId, restore)
        else if (does === 'type anew' && lost) await save(`${at}`, { ...lost, lira: typed.lira }, lostId)
        else if (does === 'correct' && bill) await save(id, { ...bill, lira: typed.lira })
        else if (does === 'name another' && bill)
          await save(id, { ...bill, supplierId: bill.supplierId ? undefined : 'other' })
        else if (bill) {
          // Reached by 'delete', and also by 'restore' or 'type anew' when nothing is deleted. The
          // bill is deleted and restored once to prove that nothing changes, then deleted for
          // good.
          const before = stands()
          await deletePurchase(id)
          await restore(id)
          expect(stands()).toEqual(before)
          await deletePurchase(id)
          bills.delete(id)
          deleted.set(id, bill)
        }
        await expectStockToHold()
        // Rounded on both sides, since lira times rate may leave a fraction that differs in the
        // last digits.
        expect(itemsBack().map(({ unitCost }) => Math.round(unitCost))).toEqual(
          gone.map(({ dinars }) => Math.round(dinars)),
        )
        // Undefined picks the rows without a supplierId in the model, and makes stands fall back
        // to 'supplier', so both sides speak of the same account.
        for (const supplierId of [undefined, 'other']) {
          const owedFor = (rows: Iterable<Bill | Gone>) =>
            sumOf([...rows], (row) => (row.supplierId === supplierId ? row.qty * row.lira : 0))
          const lira = owedFor(bills.values()) - owedFor(gone)
          expect(Math.abs(stands(supplierId).lira - lira)).toBeLessThan(100)
        }
      }
    }),
    { numRuns: 60 },
  ))

// In the first case seven go back: five at 240,000 × 0.2 = 48,000 and two of the older at 180,000
// × 0.15 = 27,000, which makes 294,000. A typed 21,000 gives 147,000 over the same two lines. With
// one bill of ten, all seven are at 48,000, so 336,000.
it.each([
  { what: 'keep the prices that it and an older one had told', prices: [294_000, 48_000, 27_000] },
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

// The bills that stay come to 1,000,000 + 800,000 + 900,000 lira, and the two returns take off
// 800,000 and 900,000. That leaves 1,000,000, or 200,000 dinars at 0.2. A return priced from the
// wrong bill would shift both figures.
it('leaves what other bills had brought and got back out of the price of goods whose bill is deleted', async () => {
  await open()
  const aPhone = { qty: 1, rate: 0.2 }
  await saveBill('older', { ...aPhone, day: 1, qty: 2, lira: 500_000 })
  await saveBill('bill', { ...aPhone, day: 2, lira: 800_000 })
  await saveBill('typed twice', { ...aPhone, day: 2, lira: 800_000 })
  await sendBack('back', 1, {}, dayOf(3))
  await saveBill('later', { ...aPhone, day: 4, lira: 900_000 })
  await sendBack('later back', 1, {}, dayOf(5))
  await deletePurchase('typed twice')
  expect(stands()).toMatchObject({ lira: 1_000_000, dinars: 200_000 })
})

// Both lines are of one product at different costs, so a price looked up by the line's place would
// come back as the other line's.
it('gives goods their price back where the bill typed anew has its lines in another order', async () => {
  await open()
  const lines = [180_000, 240_000].map((unitCost) => aPurchaseItem({ unitCost, landedUnitCost: unitCost }))
  const bill = aPurchase({ id: 'bill', date, supplierId: 'supplier', items: lines })
  await savePurchase(bill)
  await sendBack('back', 1)
  const { prices } = stands()
  await deletePurchase('bill')
  await savePurchase({ ...bill, id: 'anew', items: lines.toReversed() })
  expect(stands().prices).toEqual(prices)
})

// The bills make 2,000,000 + 1,250,000 lira and the return takes off 2 × 125,000, which leaves
// 3,000,000. Without the second bill 1,750,000 remain, as the return keeps its price. The return
// is of the bill's own day, so the bill typed anew is created after it, and the shelf must still
// come out the same.
it('leaves the value of goods with their supplier, and the shelf as it was once their bill is typed anew days later', async () => {
  await open()
  await saveBill('older', { day: 1, qty: 20, lira: 100_000, rate: 0.2 })
  const bill = { day: 2, qty: 10, lira: 125_000, rate: 0.2 }
  await saveBill('bill', bill)
  await sendBack('back', 2, {}, dayOf(2))
  const { lira, dinars, shelf } = stands()
  expect([lira, dinars]).toEqual([3_000_000, 600_000])
  await deletePurchase('bill')
  expect(stands()).toMatchObject({ lira: 1_750_000, dinars: 350_000 })
  const daysLater = Date.now() + 3 * DAY_MS
  jest.spyOn(Date, 'now').mockReturnValue(daysLater)
  await saveBill('anew', bill)
  expect(stands()).toMatchObject({ lira, dinars, shelf })
})
