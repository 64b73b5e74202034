/** Whatever is written of numbered devices, as many are on the shelf as the stock of their product says. */
import fc from 'fast-check'

import { mergeProducts } from '@/books/catalogue/merge/mergeProducts'
import { undoMergeOf } from '@/books/catalogue/merge/unmergeProducts'
import { deletePurchase } from '@/books/purchases/deletePurchase'
import { deletePurchaseReturn, savePurchaseReturn } from '@/books/purchases/purchaseReturns'
import { savePurchase } from '@/books/purchases/savePurchase'
import { createCustomerReturn } from '@/books/sales/customerReturn'
import { deleteInvoice } from '@/books/sales/deleteInvoice'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { restoreTrash } from '@/books/trash/restoreTrash'
import { storedTrash } from '@/books/trash/testing/testTrash'
import type { Purchase } from '@/core/purchases/purchase'
import { NO_ROWS } from '@/core/records/lists'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { saleLineKey } from '@/core/sales/returns'
import { aCustomer, anInvoiceLine, aSupplier } from '@/core/sales/testing/fixtures'
import { type SoldUnitRef, soldUnitOf } from '@/core/stock/serials'
import { aProduct, aPurchase, aPurchaseItem } from '@/core/stock/testing/fixtures'
import { serialDrift, unitStatesIn, unitsInStock } from '@/core/stock/unitStates'
import { addDays, isoDay } from '@/core/values/days'
import { LedgerRefusal } from '@/core/values/refusal'
import { getData, storedRow } from '@/store/state/snapshot'
import { openTestBusiness, writesAnswered } from '@/store/testing/testBusiness'
import { productNow, productsNow } from '@/store/views/kept/products'
import { movesWhere } from './postMoves'
import { deleteWriteOff, writeOffStock } from './writeOffs'

/**
 * The real clock is kept before it is spied on. The mock calls it, and would call itself without
 * this.
 */
const clock = Date.now
/**
 * Counts on through the whole run and is not set back between tests, so what is numbered by it
 * stays distinct.
 */
let tick = 0
// Each reading of the clock lies at least 10 ms further on than the last, so records written
// within the same real millisecond still get different times and can be put in order.
beforeEach(() => jest.spyOn(Date, 'now').mockImplementation(() => clock() + 10 * ++tick))

/** `at` says which paper, device or product, as far as there are so many. */
type Step = { readonly at: number; readonly qty: number; readonly daysAgo: number }

/**
 * Wraps around, so a small number fits a list of any length: 3 among two rows gives the second. An
 * empty list gives undefined, as 3 % 0 is NaN and no row stands there.
 */
const pick = <Row>(rows: readonly Row[] = NO_ROWS, at: number) => rows[at % rows.length]

/** The second one is merged into the first at times. */
const productAt = (at: number) => (at % 2 && storedRow('catalog', 'other') ? 'other' : 'phone')

/**
 * Counts back from today, so 0 is today and 1 is yesterday.
 */
const dayOf = ({ daysAgo }: Step) => addDays(isoDay(), -daysAgo)

/**
 * Takes the last one to three devices on the shelf and of these the first `qty`. With A, B and C
 * there, `at` 2 and `qty` 2 give A and B, while `at` 0 gives C alone, even for a `qty` of 2. An
 * empty shelf gives an empty list, so callers count what came back and do not rely on `qty`.
 */
function onShelf({ at, qty }: Step): SoldUnitRef[] {
  const units = unitsInStock(productAt(at), unitStatesIn(getData()))
  return units
    .slice(-1 - (at % 3))
    .slice(0, qty)
    .map(soldUnitOf)
}

/**
 * The quantity is counted from the devices themselves, so a line cannot claim more pieces than it
 * names. Tests that want such a line overwrite `qty` afterwards.
 */
const lineOf = (units: readonly SoldUnitRef[], { at }: Pick<Step, 'at'>) =>
  anInvoiceLine({ productId: productAt(at), name: 'هاتف', qty: units.length, units })

/**
 * Undefined as long as there is no invoice of this type, which `change` and the steps below have
 * to bear.
 */
function paper(type: InvoiceRecord['type'], { at }: Step): InvoiceRecord | undefined {
  const ofType = getData().invoices?.filter((invoice) => invoice.type === type)
  return pick(ofType, at)
}

/**
 * Saves the stored invoice again under its own id, with just these fields replaced. Without an
 * invoice nothing is written.
 */
async function change(invoice: InvoiceRecord | undefined, fields: Partial<InvoiceRecord>) {
  if (invoice) await saveInvoice({ ...invoice, ...fields })
}

/**
 * The serial follows from the id, so a refusal that names SNhis means the device `his`.
 */
const device = (id: string) => ({ id, serial: `SN${id}` })

/**
 * Each device costs 5,000, so two make a bill of 10,000. The item and the received entries name
 * the same ids. Calling it again with the same bill id saves that bill anew with other devices.
 */
function buy(productId: string, unitIds: readonly string[], bill: Pick<Purchase, 'id' | 'date'>) {
  const qty = unitIds.length
  const items = [aPurchaseItem({ productId, qty, unitCost: 5_000, unitIds })]
  const received = [{ productId, entries: unitIds.map(device) }]
  return savePurchase({ ...aPurchase({ ...bill, items, goodsTotal: 5_000 * qty }), received })
}

/**
 * The keys are what a random history is drawn from, so a step added here is tried without further
 * wiring. A step has to cope with any state of the books, also with nothing there to work on.
 */
const WORK = {
  buy: (step: Step) => {
    // The counter is shared with the clock. If it stands at 40, two devices become device-41 and
    // device-42, and their bill is bill-42, so no later purchase reuses an id.
    const ids = Array.from({ length: step.qty }, () => `device-${++tick}`)
    return buy(productAt(step.at), ids, { id: `bill-${tick}`, date: dayOf(step) })
  },
  sell: (step: Step) =>
    saveInvoice(anInvoiceInput({ date: dayOf(step), items: [lineOf(onShelf(step), step)] })),
  // Takes devices from the front of the sale's first line, whether or not they have come back
  // already. The quantity is what was found: a sale of one device gives 1 even where the step says
  // 2.
  takeBack: async (step: Step) => {
    const sale = paper('sale', step)
    const units = sale?.items[0]?.units?.slice(0, step.qty)
    if (!sale || !units) return
    const place = { invoiceId: sale.id, lineIndex: 0 }
    const goods = { allocations: [{ ...place, qty: units.length }], units: { [saleLineKey(place)]: units } }
    await createCustomerReturn(sale, { ...goods, date: dayOf(step) })
  },
  moveSale: (step: Step) => change(paper('sale', step), { date: dayOf(step) }),
  moveReturn: (step: Step) => change(paper('return', step), { date: dayOf(step) }),
  // Puts devices from the shelf in place of those that the sale had named, and by `at` perhaps
  // those of the other product.
  sellOthers: (step: Step) => change(paper('sale', step), { items: [lineOf(onShelf(step), step)] }),
  // Leaves out the first device. A sale of one is left as it is, since no line would remain.
  sellFewer: async (step: Step) => {
    const sale = paper('sale', step)
    const units = sale?.items[0]?.units?.slice(1)
    if (units?.length) await change(sale, { items: [lineOf(units, step)] })
  },
  // `takeBack` takes from the front and this from the back, so with two devices sold and the first
  // returned, the return changes over to the second.
  takeBackAnother: async (step: Step) => {
    const back = paper('return', step)
    const [line] = back?.items ?? NO_ROWS
    const units = storedRow('invoices', line?.sourceId ?? '')?.items[0]?.units?.slice(-1)
    if (line && units) await change(back, { items: [{ ...line, units, qty: 1 }] })
  },
  // Picks among sales and returns alike. With no invoice left it asks for an empty id.
  deletePaper: ({ at }: Step) => deleteInvoice(pick(getData().invoices, at)?.id ?? ''),
  sendBack: async (step: Step) => {
    const units = onShelf(step)
    const items = [{ productId: productAt(step.at), name: 'هاتف', qty: units.length, unitCost: 5_000, units }]
    await savePurchaseReturn({ date: dayOf(step), supplierId: 'supplier', items })
  },
  deleteSentBack: ({ at }: Step) => deletePurchaseReturn(pick(getData().purchaseReturns, at)?.id ?? ''),
  writeOff: async (step: Step) => {
    const units = onShelf(step)
    const goods = { productId: productAt(step.at), qty: units.length, units }
    await writeOffStock({ ...goods, kind: 'damaged', date: dayOf(step) })
  },
  deleteWriteOff: ({ at }: Step) => {
    const writeOffs = movesWhere((move) => move.writeOff)
    return deleteWriteOff(pick(writeOffs, at)?.id ?? '')
  },
  // An empty trash gives no item, and the list to restore is then empty.
  restore: async ({ at }: Step) =>
    restoreTrash([pick(await storedTrash(), at)].flatMap((item) => item ?? [])),
  // May come when the two are merged already, just as the undoing may come before any merge.
  merge: () => mergeProducts('phone', 'other'),
  undoMerge: () => undoMergeOf('other'),
}

/**
 * The ranges are small on purpose of collisions: four values of `at` and two days make steps meet
 * on the same papers, devices and dates.
 */
const step = fc.record({
  does: fc.constantFrom(...(Object.keys(WORK) as (keyof typeof WORK)[])),
  at: fc.nat(3),
  qty: fc.integer({ min: 1, max: 2 }),
  daysAgo: fc.nat(1),
})

/**
 * Both products begin with no stock, so whatever is on the shelf has come in with a numbered
 * device.
 */
const openShop = () =>
  openTestBusiness({
    catalog: ['phone', 'other'].map((id) => aProduct({ id, name: id, stock: 0, serialized: true })),
    customers: [aCustomer()],
    suppliers: [aSupplier({ id: 'supplier' })],
  })

/**
 * Waits for the writes first, as the comparison would otherwise read books that are still
 * changing. An empty list means that no product differs from its devices.
 */
async function expectShelvesToAgree() {
  await writesAnswered()
  expect(serialDrift(productsNow(), unitStatesIn(getData()))).toEqual([])
}

it('keeps the shelf as the stock says through any history', () =>
  fc.assert(
    fc.asyncProperty(fc.array(step, { minLength: 1, maxLength: 14 }), async (history) => {
      // Each history starts from new books, so a failing one can be shortened and repeated by
      // itself.
      await openShop()
      // Three devices of each product, dated before any day that a random step can choose.
      for (const at of [0, 1]) await WORK.buy({ at, qty: 3, daysAgo: 2 })
      // `at` 2 means the phone and a view of all three devices, so two are sold and one stays.
      // With the one taken back next, two phones are on the shelf when the history begins.
      await WORK.sell({ at: 2, qty: 2, daysAgo: 0 })
      await WORK.takeBack({ at: 0, qty: 1, daysAgo: 0 })
      for (const { does, ...how } of history) {
        try {
          await WORK[does](how)
        } catch (error) {
          // The books may refuse a step that makes no sense at that point. Any other error fails
          // the test.
          if (!(error instanceof LedgerRefusal)) throw error
        }
        // Also checked after a refusal, which must not leave half of its step behind.
        await expectShelvesToAgree()
      }
    }),
    { numRuns: 60 },
  ))

it('parts two products only when no devices of both have left on one line', async () => {
  await openShop()
  await buy('phone', ['mine'], { id: 'first', date: isoDay() })
  await buy('other', ['his', 'third'], { id: 'second', date: isoDay() })
  await mergeProducts('phone', 'other')
  const line = (...ids: string[]) => lineOf(ids.map(device), { at: 0 })
  const id = await saveInvoice(anInvoiceInput({ date: isoDay(), items: [line('mine', 'his')] }))
  // Both devices stand on one line of the merged product, and a line can go to one product only.
  // The refusal names the device that came from the other.
  await expect(undoMergeOf('other')).rejects.toThrow('في سطر وحدها (SNhis)')

  // With a line for each device, every line can follow its own product.
  await change(storedRow('invoices', id), { items: [line('mine'), line('his')] })
  await undoMergeOf('other')
  await expectShelvesToAgree()
  // Saving once more shows that the parted invoice can still be edited. Then the phone has 1 - 1 =
  // 0 left and the other 2 - 1 = 1.
  await change(storedRow('invoices', id), { notes: 'هدية' })
  expect(['phone', 'other'].map((id) => productNow(id)?.stock)).toEqual([0, 1])
})

it('nor while a device of the one stands beside pieces of the other that have no number', async () => {
  await openShop()
  await buy('phone', ['mine'], { id: 'first', date: isoDay() })
  await buy('other', ['his', 'third'], { id: 'second', date: isoDay() })
  // Two pieces are sold but one is named, so the second has no number.
  const sold = { ...lineOf([device('his')], { at: 1 }), qty: 2 }
  const id = await saveInvoice(anInvoiceInput({ date: isoDay(), items: [sold] }))
  await mergeProducts('phone', 'other')
  // Read after the merge, so that the line is taken as it is stored now.
  const [line = sold] = storedRow('invoices', id)?.items ?? NO_ROWS
  // The quantity stays 2, so the line now holds `mine` of the first product and a piece without a
  // number.
  await change(storedRow('invoices', id), { items: [{ ...line, units: [device('mine')] }] })
  await expect(undoMergeOf('other')).rejects.toThrow('في سطر وحدها (SNmine)')

  const items = [
    { ...line, qty: 1, units: undefined },
    { ...line, qty: 1, units: [device('mine')] },
  ]
  await change(storedRow('invoices', id), { items })
  await undoMergeOf('other')
  expect(['phone', 'other'].map((each) => productNow(each)?.stock)).toEqual([0, 1])
  await change(storedRow('invoices', id), { notes: 'هدية' })
})

// The bill is in the trash during the merge, so it comes back naming a product that has been
// merged away.
it("takes the devices of the other product's old bill in, and gives them back", async () => {
  await openShop()
  const bill = { id: 'bill', date: isoDay() }
  await buy('other', ['old'], bill)
  await deletePurchase('bill')
  await mergeProducts('phone', 'other')
  await restoreTrash((await storedTrash()).filter(({ kind }) => kind === 'purchase'))
  await expectShelvesToAgree()

  // The same bill is saved again with a second device, now under the merged product. After the
  // parting both devices count for the other product, hence 0 and 2.
  await buy('phone', ['old', 'new'], bill)
  await undoMergeOf('other')
  await expectShelvesToAgree()
  expect(['phone', 'other'].map((id) => productNow(id)?.stock)).toEqual([0, 2])
})

describe('a sale of two devices of which one came back', () => {
  const yesterday = addDays(isoDay(), -1)
  const sell = (id: string, date: string, ...ids: string[]) =>
    saveInvoice(anInvoiceInput({ id, date, items: [lineOf(ids.map(device), { at: 0 })] }))
  // `isSound` decides whether the device goes back into stock. The fixed id lets the tests find
  // the return again.
  const takeBack = (date: string, isSound = true) => {
    const place = { invoiceId: 'sale', lineIndex: 0 }
    const key = saleLineKey(place)
    return createCustomerReturn(
      { customerId: 'customer-1', customerName: 'سالم' },
      {
        id: 'back',
        date,
        allocations: [{ ...place, qty: 1 }],
        units: { [key]: [device('ONE')] },
        restock: { [key]: isSound },
      },
    )
  }
  const sentBack = { productId: 'phone', name: 'هاتف', qty: 1, unitCost: 5_000, units: [device('ONE')] }
  // The stock together with the state of each device and the papers it names, so that two pictures
  // differ even when the count alone would agree.
  const shelf = () => [
    productNow('phone')?.stock,
    ...[...unitStatesIn(getData()).values()].map(({ status, sale, lastSale, lastReturn }) => [
      status,
      sale?.invoiceId,
      lastSale?.invoiceId,
      lastReturn?.invoiceId,
    ]),
  ]

  // The bill is a day older than the sale, which leaves room to move the sale back by a day
  // without selling what had not come in.
  beforeEach(async () => {
    await openShop()
    await buy('phone', ['ONE', 'TWO', 'THREE'], { id: 'bill', date: addDays(yesterday, -1) })
    await sell('sale', yesterday, 'ONE', 'TWO')
  })

  // Rows without `isSound` pass undefined, and `takeBack` then falls back to a sound device.
  it.each([
    { since: 'stands on the shelf', happens: async () => {} },
    { since: 'is sold again', happens: () => sell('resale', isoDay(), 'ONE') },
    { since: 'is damaged', isSound: false, happens: async () => {} },
    {
      since: 'went to the supplier',
      happens: () => savePurchaseReturn({ date: isoDay(), supplierId: 'supplier', items: [sentBack] }),
    },
    {
      since: 'was written off',
      happens: () =>
        writeOffStock({
          productId: 'phone',
          qty: 1,
          units: [device('ONE')],
          kind: 'damaged',
          date: isoDay(),
        }),
    },
  ])('is corrected, and so is its return, while that device $since', async ({ isSound, happens }) => {
    await takeBack(isoDay(), isSound)
    await happens()
    const before = shelf()
    const [line = lineOf([], { at: 0 })] = storedRow('invoices', 'sale')?.items ?? NO_ROWS
    // Two devices at 7,000 make 14,000. The return holds one of them and is expected at 7,000
    // below, so it has to follow the price of its sale.
    await change(storedRow('invoices', 'sale'), { items: [{ ...line, unitPrice: 7_000 }] })
    await change(storedRow('invoices', 'sale'), { dueDate: isoDay(), date: addDays(yesterday, -1) })
    const sale = storedRow('invoices', 'sale')
    if (sale) await saveInvoice({ ...sale, paymentType: 'cash', paidInAll: sale.total })
    await change(storedRow('invoices', 'back'), { notes: 'ناقص الشاحن' })

    // Price, dates, payment and notes have changed, yet no device may have moved.
    expect(shelf()).toEqual(before)
    expect(storedRow('invoices', 'sale')).toMatchObject({ total: 14_000, dueDate: isoDay() })
    expect(storedRow('invoices', 'back')).toMatchObject({ total: 7_000, notes: 'ناقص الشاحن' })
    await expectShelvesToAgree()
  })

  it('keeps that device, takes none that is elsewhere, and stays before the return', async () => {
    // Return and both further sales share the day of the first sale, so the day alone cannot tell
    // their order.
    await takeBack(yesterday)
    await sell('resale', yesterday, 'ONE')
    await sell('other', yesterday, 'THREE')
    const before = shelf()
    const correct = (id: string, fields: Partial<InvoiceRecord>) => change(storedRow('invoices', id), fields)
    const withDevices = (...ids: string[]) => ({ items: [lineOf(ids.map(device), { at: 0 })] })
    // Leaves out ONE, which the return still refers to.
    await expect(correct('sale', withDevices('TWO'))).rejects.toThrow(LedgerRefusal)
    // THREE has left with another sale, so it can neither replace ONE nor be added to the two.
    await expect(correct('sale', withDevices('TWO', 'THREE'))).rejects.toThrow('SNTHREE مباع')
    await expect(correct('sale', withDevices('ONE', 'TWO', 'THREE'))).rejects.toThrow('SNTHREE مباع')
    // Today would put the sale after its own return, and the next line would put the second sale
    // before the return that made ONE available.
    await expect(correct('sale', { date: isoDay() })).rejects.toThrow('بتاريخ سابق')
    await expect(correct('resale', { date: addDays(yesterday, -1) })).rejects.toThrow('بتاريخ لاحق')
    // None of the refused corrections may have left a trace.
    expect(shelf()).toEqual(before)
  })
})
