/*
 * Runs askAboutShelves on a test business, with sales, counts, returns and deletions written
 * through the books, and reads the outcome from the open alerts and the stored stock. A paper
 * moves the stock as soon as it is written or deleted; the answer 'asFound' takes that movement
 * back afterwards, while 'moved' leaves the stock alone. The figures therefore tell which answer
 * was carried out, whether it was pressed or remembered. The count or typed quantity has to be in
 * the books before the change that is asked about.
 */
import { saveProduct } from '@/books/catalogue/saveProduct'
import { savePurchaseReturn } from '@/books/purchases/purchaseReturns'
import { createCustomerReturn } from '@/books/sales/customerReturn'
import { deleteInvoice } from '@/books/sales/deleteInvoice'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { saveCount } from '@/books/stock/adjustments'
import * as settleCounts from '@/books/stock/settleCounts'
import { writeOffStock } from '@/books/stock/writeOffs'
import { nextMoment } from '@/books/testing/nextMoment'
import { anInvoiceLine, aSupplier } from '@/core/sales/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { addDays, DAY_MS, isoDay, isoTime } from '@/core/values/days'
import { openAlerts } from '@/platform/device/alerts'
import { storedRow } from '@/store/state/snapshot'
import { openTestBusiness, seed } from '@/store/testing/testBusiness'
import { askAboutShelves } from './shelfQuestions'

const stockOf = (id: string) => storedRow('catalog', id)?.stock

/**
 * Presses by place, not by text: 0 is 'asFound' and 1 is 'moved', except for goods that a customer
 * brings back now, where the two change places. With no alert open it presses nothing.
 */
async function answer(place: number): Promise<void> {
  const [alert] = openAlerts()
  alert?.answer(alert.buttons[place])
  await nextMoment()
}

/** With 20 of rice, and 20 of tea. */
async function openGrocery(): Promise<void> {
  const shelf = { stock: 20, costPrice: 100, costAnchor: { qty: 20, cost: 100 } }
  await openTestBusiness({
    catalog: [
      aProduct({ ...shelf, id: 'rice', name: 'أرز' }),
      aProduct({ ...shelf, id: 'tea', name: 'شاي' }),
    ],
  })
}

it('asks once of all that is deleted together, and again of what comes meanwhile', async () => {
  await openGrocery()
  const end = askAboutShelves()
  for (const [id, productId] of [
    ['first', 'rice'],
    ['second', 'rice'],
    ['third', 'tea'],
  ])
    await saveInvoice(anInvoiceInput({ id, items: [anInvoiceLine({ productId, qty: 5 })] }))
  await nextMoment()
  await saveCount(['rice', 'tea'].map((productId) => ({ productId, counted: 20 })))
  await nextMoment()

  // The sales left 10 of rice and the count made it 20, so this deletion lifts it to 25 and raises
  // the question. The next two arrive while that alert is open and wait in the kept list.
  await deleteInvoice('first')
  expect(openAlerts()).toMatchObject([{ title: 'كم من «أرز» على الرف الآن؟' }])
  await deleteInvoice('second')
  await deleteInvoice('third')
  expect(openAlerts()).toHaveLength(1)
  // 'moved' keeps the first 5 of rice. What waited is then asked in one alert, and 'asFound' takes
  // back only its own gains: rice from 30 to 25, tea from 25 to 20.
  await answer(1)
  expect(openAlerts()).toMatchObject([{ title: 'كم على الرف الآن؟' }])
  expect([stockOf('rice'), stockOf('tea')]).toEqual([30, 25])
  await answer(0)
  expect([stockOf('rice'), stockOf('tea')]).toEqual([25, 20])
  expect(openAlerts()).toEqual([])
  end()
})

it('asks again where the app was closed before he answered, and then no more', async () => {
  const rice = aProduct({ id: 'rice', name: 'أرز', unit: 'كغ', stock: 20, costPrice: 100 })
  await openTestBusiness({ catalog: [rice] })
  const first = askAboutShelves()
  await saveInvoice(anInvoiceInput({ id: 'sale', items: [anInvoiceLine({ productId: 'rice', qty: 5 })] }))
  await nextMoment()
  await saveCount([{ productId: 'rice', counted: 20 }])
  await nextMoment()
  await deleteInvoice('sale')
  first()
  // No button is passed, so neither answer is carried out and the difference stays in the kept
  // list, from which the next start asks again.
  openAlerts()[0]?.answer()

  const second = askAboutShelves()
  const buttons = [{ text: '20 كغ، حسب العدّ' }, { text: '25 كغ، تحركت بعد العدّ' }]
  expect(openAlerts()).toMatchObject([{ title: 'كم من «أرز» على الرف الآن؟', buttons }])
  await answer(0)
  expect(stockOf('rice')).toBe(20)
  second()

  // Started and ended at once: a start asks about whatever is still kept, so no alert here means
  // that the answered difference was removed.
  askAboutShelves()()
  expect(openAlerts()).toEqual([])
})

it('asks once while he types old sales out of a notebook, and again of what he has just sold', async () => {
  const rice = { id: 'rice', name: 'أرز', costPrice: 100 }
  await openTestBusiness({
    catalog: [aProduct({ ...rice, stock: 20, costAnchor: { qty: 20, cost: 100 } })],
  })
  const end = askAboutShelves()
  const yesterday = addDays(isoDay(), -1)
  const sell = async (id: string, qty: number, date = yesterday) => {
    await saveInvoice(anInvoiceInput({ id, date, items: [anInvoiceLine({ productId: 'rice', qty })] }))
    await nextMoment()
  }
  await saveCount([{ productId: 'rice', counted: 10 }])
  await nextMoment()
  // Today's sale takes 10 to 6, and 'moved' is remembered for this product and this count only.
  // Yesterday's sales are looked up by the day of the count, so that answer does not reach them.
  await sell('now', 4, isoDay())
  await answer(1)
  expect(stockOf('rice')).toBe(6)
  await sell('first', 3)
  await answer(0)
  // The stock falls from 6 to -1, and the 'asFound' given for the first old sale brings it back to
  // 6 without an alert.
  await sell('second', 7)
  expect(openAlerts()).toEqual([])
  expect(stockOf('rice')).toBe(6)
  end()
})

it.each([true, false])(
  'leaves the shelf as counted for all late sales since the question, the app closed meanwhile: %s',
  async (isClosed) => {
    await openGrocery()
    const end = askAboutShelves()
    const sell = async () => {
      const items = [anInvoiceLine({ productId: 'rice', qty: 3 })]
      await saveInvoice(anInvoiceInput({ date: addDays(isoDay(), -1), items }))
      await nextMoment()
    }
    await saveCount([{ productId: 'rice', counted: 10 }])
    await nextMoment()
    await sell()
    await sell()
    expect(stockOf('rice')).toBe(4)
    const writing = jest.spyOn(settleCounts, 'leaveAsFound')
    // A promise that never settles stands for an app closed in the middle of writing. The answer
    // is already remembered by then, but the difference is still in the kept list, so the next
    // start has to carry it out: 4 plus twice 3 is 10.
    if (isClosed) writing.mockReturnValueOnce(new Promise(() => {}))
    await answer(0)
    end()
    writing.mockRestore()
    const endAgain = askAboutShelves()
    await nextMoment()
    expect(openAlerts()).toEqual([])
    expect(stockOf('rice')).toBe(10)
    endAgain()
  },
)

it('asks anew where he deletes a late sale of which he had said the wrong thing, and types it again', async () => {
  await openGrocery()
  const end = askAboutShelves()
  const sell = async (id: string) => {
    const items = [anInvoiceLine({ productId: 'rice', qty: 5 })]
    await saveInvoice(anInvoiceInput({ id, date: addDays(isoDay(), -1), items }))
    await nextMoment()
  }
  await saveCount([{ productId: 'rice', counted: 15 }])
  await nextMoment()
  await sell('slip')
  await answer(1)
  // The remembered 'moved' belongs to the stock moves of this sale. Once they are gone it no
  // longer counts, so the retyped sale is asked about, and 'asFound' brings 10 back to 15. The old
  // answer would have left 10.
  await deleteInvoice('slip')
  expect(openAlerts()).toEqual([])
  await sell('again')
  await answer(0)
  expect(stockOf('rice')).toBe(15)
  end()
})

it('asks once of all old sales of goods whose quantity was typed with them, and of none from today', async () => {
  await openTestBusiness({})
  const end = askAboutShelves()
  const first = { price: 200, costPrice: 100, trackStock: true, stock: 5 }
  const [rice, tea] = [
    await saveProduct({ ...first, name: 'أرز' }),
    await saveProduct({ ...first, name: 'شاي' }),
  ]
  await nextMoment()
  const sell = async (productId: string, qty: number, date = isoDay()) => {
    await saveInvoice(anInvoiceInput({ date, items: [anInvoiceLine({ productId, qty })] }))
    await nextMoment()
  }
  await sell(rice, 1)
  expect(openAlerts()).toEqual([])
  await sell(rice, 2, addDays(isoDay(), -1))
  expect(openAlerts()).toMatchObject([{ title: 'كم من «أرز» على الرف الآن؟' }])
  await answer(0)
  end()
  // The phone has closed the app meanwhile.
  const endAgain = askAboutShelves()
  // The answer was kept under the day of the count, without the product, and outlives the restart.
  // It therefore settles tea as well, even for a sale 40 days old: rice goes back from 3 to 4, tea
  // from 2 to 5.
  await sell(rice, 1, addDays(isoDay(), -1))
  await sell(tea, 3, addDays(isoDay(), -40))
  expect(openAlerts()).toEqual([])
  expect([stockOf(rice), stockOf(tea)]).toEqual([4, 5])
  endAgain()
})

it('offers first that goods have just come back where a customer brings them after a count', async () => {
  await openGrocery()
  const end = askAboutShelves()
  const sold = anInvoiceLine({ productId: 'rice', qty: 4 })
  await saveInvoice(anInvoiceInput({ id: 'sale', date: addDays(isoDay(), -1), items: [sold] }))
  await nextMoment()
  await saveCount([{ productId: 'rice', counted: 19 }])
  await nextMoment()
  await createCustomerReturn(
    { customerId: 'customer-1', customerName: 'سالم' },
    { allocations: [{ invoiceId: 'sale', lineIndex: 0, qty: 3 }] },
  )
  // Place 0 is 'moved' here, so the 3 that came back stay on top of the 19 counted. In the usual
  // order the same press would have set the shelf back to 19.
  await answer(0)
  expect(stockOf('rice')).toBe(22)
  end()
})

const item = { productId: 'rice', name: 'أرز', qty: 2, unitCost: 100 }

// The reason of the stock move is part of what an answer is remembered by. 'moved' for the sale
// leaves 15, the 2 taken next are asked about all the same, and 'asFound' returns 13 to 15. That
// second answer is not remembered, so the last sale still follows the first one and leaves 12.
it.each([
  {
    what: 'he has sent back',
    tell: () => savePurchaseReturn({ date: isoDay(), supplierId: 'supplier', items: [item] }),
  },
  { what: 'was spoilt', tell: () => writeOffStock({ ...item, kind: 'damaged' }) },
])('asks of what $what, whatever he has said of his sales, and no more of those', async ({ tell }) => {
  await openGrocery()
  await seed({ suppliers: [aSupplier({ id: 'supplier' })] })
  const end = askAboutShelves()
  const sell = async () => {
    await saveInvoice(
      anInvoiceInput({ date: isoDay(), items: [anInvoiceLine({ productId: 'rice', qty: 3 })] }),
    )
    await nextMoment()
  }
  await saveCount([{ productId: 'rice', counted: 18 }])
  await nextMoment()
  await sell()
  await answer(1)
  await tell()
  await answer(0)
  expect(stockOf('rice')).toBe(15)
  await sell()
  expect(openAlerts()).toEqual([])
  expect(stockOf('rice')).toBe(12)
  end()
})

// Two ways to fail haveOneAnswer: counts on different days, or on the day of the sale itself but
// two hours apart, where less than one hour is required. Rice keeps its 14.8 as 'moved', and tea
// goes from 9.8 back to 14.8 as 'asFound'.
it.each([
  { apart: 'on two days', ago: DAY_MS, date: addDays(isoDay(), -1) },
  { apart: 'hours apart', ago: DAY_MS / 12, date: isoDay() },
])('asks apart of the goods of a late sale that were counted $apart: it may lie between', async (counts) => {
  await openGrocery()
  const end = askAboutShelves()
  const { date } = counts
  const moment = { at: isoTime(Date.now() - counts.ago), seen: {} }
  await saveCount([{ productId: 'rice', counted: 19.8, moment }], date)
  await saveCount([{ productId: 'tea', counted: 14.8 }])
  await nextMoment()
  const items = ['rice', 'tea'].map((productId) => anInvoiceLine({ productId, qty: 5 }))
  await saveInvoice(anInvoiceInput({ date, items }))
  expect(openAlerts()).toMatchObject([{ title: 'كم من «أرز» على الرف الآن؟' }])
  await answer(1)
  expect(openAlerts()).toMatchObject([{ title: 'كم من «شاي» على الرف الآن؟' }])
  await answer(0)
  expect([stockOf('rice'), stockOf('tea')]).toEqual([14.8, 14.8])
  expect(openAlerts()).toEqual([])
  end()
})

it('asks nothing where the quantity that was typed last is put right', async () => {
  // Taken before the spy is set, or the mocked clock would call itself without end.
  const clock = Date.now
  const passDays = (days: number) => jest.spyOn(Date, 'now').mockImplementation(() => clock() + days * DAY_MS)
  await openTestBusiness({})
  const end = askAboutShelves()
  const tea = { name: 'شاي', price: 200, costPrice: 100, trackStock: true }
  const id = await saveProduct({ ...tea, stock: 26 })
  // Each quantity is saved on a later day than the one before, and only the last, 27 in place of
  // 270, is marked as mistyped.
  for (const [day, stock] of [25, 270, 27].entries()) {
    passDays(day + 1)
    await saveProduct({ id, name: 'شاي', stock }, '', { isMistyped: stock === 27 })
    await nextMoment()
  }
  expect(openAlerts()).toEqual([])
  expect(stockOf(id)).toBe(27)
  end()
  // Gives back the real Date.now, which would otherwise stay three days ahead.
  jest.restoreAllMocks()
})
