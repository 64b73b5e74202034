/** One phone through its sales and returns: its state, what an invoice may do with it, and its history. */

import type { DocumentType, InvoiceLine, InvoiceRecord } from '@/core/sales/invoice'
import { aCustomer, anInvoice, anInvoiceLine, aSupplier } from '@/core/sales/testing/fixtures'
import {
  aProduct,
  aPurchase,
  aPurchaseItem,
  aPurchaseReturn,
  aSerialUnit,
  aStockMove,
} from '@/core/stock/testing/fixtures'
import { aWorkOrder } from '@/core/trade/testing/fixtures'
import { invoiceUnitsProblem, leavingUnitsProblem, unitsOrderProblem } from './invoiceUnits'
import { soldUnitOf } from './serials'
import { unitHistory } from './unitHistory'
import {
  purchaseRoom,
  serialDrift,
  shelfRoom,
  unitStates,
  unitStatesIn,
  unitsInStock,
  unitsOutOn,
} from './unitStates'

/**
 * Follows one phone, with two numbers and a purchase, through documents that the helper below
 * makes for single days in May. The same few documents are combined anew in each case, often out
 * of order, and then replayed into a state, checked against a new or changed document, or told as
 * a history. The checks answer with the exact message, or with null where nothing stands in the
 * way. Since ids, numbers and dates all come from the day, an expected "2" means the document of 2
 * May.
 */
const phone = aSerialUnit({ serial2: 'SN2002', purchaseId: 'purchase' })
const listed = soldUnitOf(phone)

/** A document that lists the phone, numbered after its day in May. */
function on(day: number, type: DocumentType, line: Partial<InvoiceLine> = {}) {
  // The given line fields come last, so a case can swap the product, the quantity or the units.
  const items = [anInvoiceLine({ productId: 'product', name: 'هاتف', units: [listed], ...line })]
  // The day has to be a single digit, as the date puts a zero before it. Two documents of the same
  // type and day share an id, and so stand for one document before and after an edit.
  return anInvoice({ id: `${type}-${day}`, number: `${day}`, date: `2024-05-0${day}`, type, items })
}

const sale = on(2, 'sale')

/**
 * Dated the 4th, after the return of the 3rd, so that the phone is back on the shelf when it
 * leaves for good.
 */
const sentBack = aPurchaseReturn({
  date: '2024-05-04',
  items: [{ productId: 'product', name: 'هاتف', qty: 1, unitCost: 0, units: [listed] }],
})
const writtenOff = aStockMove({ date: '2024-05-04', qty: -1, writeOff: 'damaged', units: [listed] })

describe('unitStates', () => {
  // Some lists run newest first on purpose: the replay sorts them itself. A return ends the
  // current sale but leaves the last one known, so "sold" is undefined while "lastSold" stays at
  // 2.
  it.each([
    { after: 'a quote', invoices: [on(2, 'quote')], status: 'stock', sold: undefined, lastSold: undefined },
    { after: 'a return', invoices: [on(3, 'return'), sale], status: 'stock', sold: undefined, lastSold: '2' },
    {
      after: 'a return as broken',
      invoices: [sale, on(3, 'return', { restock: false })],
      status: 'out',
      sold: undefined,
      lastSold: '2',
    },
    {
      after: 'a second sale',
      invoices: [on(4, 'sale'), on(3, 'return'), sale],
      status: 'sold',
      sold: '4',
      lastSold: '4',
    },
  ])('after $after', ({ invoices, status, sold, lastSold }) => {
    // A sale that is absent gives undefined here, which is what the rows expect after a quote or a
    // return.
    const state = unitStates([phone], invoices).get(phone.id)
    expect([state?.status, state?.sale?.number, state?.lastSale?.number]).toEqual([status, sold, lastSold])
  })

  it.each([
    { by: 'a return to the supplier', left: { purchaseReturns: [sentBack] } },
    { by: 'a write-off', left: { stockMoves: [writtenOff] } },
  ])('leaves the shelf by $by, and can be neither sold nor numbered away again', ({ left }) => {
    // Sold on the 2nd, back on the 3rd, gone on the 4th: only the departure keeps the phone from
    // being in stock.
    const books = { serialUnits: [phone], invoices: [sale, on(3, 'return')], ...left }
    expect(unitStatesIn(books).get(phone.id)?.status).toBe('out')
    expect(unitsInStock('product', unitStatesIn(books))).toEqual([])
    const gone = 'الجهاز SN1001 ليس في المخزون.'
    // Here the departures are handed over apart from the invoices, while the next check takes them
    // within the books. Both have to give the same answer.
    expect(invoiceUnitsProblem(on(5, 'sale'), [phone], books.invoices, left)).toBe(gone)
    expect(leavingUnitsProblem(on(5, 'sale').items, '2024-05-05', books)).toBe(gone)
    // These books hold no purchases, yet the history still begins with a receipt, dated by the
    // unit itself.
    expect(unitHistory(phone, books).map(({ kind }) => kind)).toEqual([
      'received',
      'sold',
      'returned',
      'left',
    ])
  })

  it('frees the units of the invoice that is being edited', () => {
    const [units, invoices] = [[phone], [sale]]
    // Leaving out some other invoice changes nothing. Leaving out the sale itself leaves no
    // mention at all, and a unit without mentions is in stock.
    expect(unitStates(units, invoices, 'another').get(phone.id)?.status).toBe('sold')
    expect(unitStates(units, invoices, sale.id).get(phone.id)?.status).toBe('stock')
  })

  it('lets only the latest sale take a unit back', () => {
    const resale = on(4, 'sale')
    const states = unitStates([phone], [sale, on(3, 'return'), resale])
    // After the resale the phone's current sale is that of the 4th. The first sale still lists the
    // phone, but no longer holds it.
    expect([unitsOutOn(sale, 0, states), unitsOutOn(resale, 0, states)]).toEqual([[], [listed]])
  })

  it('compares the numbered units with the stock and with their purchase', () => {
    // Only the phone names a purchase. The other two differ in the day they were received, which
    // decides their order on the shelf.
    const units = [
      phone,
      aSerialUnit({ id: 'newer' }),
      aSerialUnit({ id: 'older', receivedOn: '2024-01-01' }),
    ]
    const states = unitStates(units, [sale])
    const product = aProduct({ serialized: true, stock: 5 })
    expect(unitsInStock('product', states).map(({ id }) => id)).toEqual(['older', 'newer'])
    // The phone is sold, so 2 numbered units stand against a stock of 5, and 3 pieces have no
    // number. The plain product is not serialized and gives no row.
    expect(serialDrift([product, aProduct({ id: 'plain' })], states)).toMatchObject([
      { stock: 5, numbered: 2, missing: 3, extra: 0 },
    ])
    // 5 pieces in stock less the 2 numbered ones on the shelf.
    expect(shelfRoom(product, states)).toBe(3)
    // 3 pieces bought less the phone, which counts although it is sold: a number stays used up on
    // its purchase.
    expect(purchaseRoom(aPurchase({ items: [aPurchaseItem({ qty: 3 })] }), 'product', units)).toBe(2)
  })
})

describe('invoiceUnitsProblem', () => {
  // The order of the checks shows in these rows. Two units on the default quantity fail for their
  // number, while the same two on 1.5 pieces get past that and fail as a duplicate. A sale dated
  // the 1st is told of document 2, the earlier of the two that follow it.
  it.each([
    { of: 'a sale saved again', invoice: sale, saved: [sale], problem: null },
    { of: 'a quote for a sold unit', invoice: on(3, 'quote'), saved: [sale], problem: null },
    {
      of: "a return on the sale's own day",
      invoice: on(2, 'return', { sourceId: sale.id }),
      saved: [sale],
      problem: null,
    },
    {
      of: 'more units than pieces',
      invoice: on(2, 'sale', { units: [listed, listed] }),
      saved: [],
      problem: 'عدد الأجهزة المختارة أكثر من الكمية في سطر «هاتف».',
    },
    {
      of: 'a unit twice',
      invoice: on(2, 'sale', { qty: 1.5, units: [listed, listed] }),
      saved: [],
      problem: 'الجهاز SN1001 مذكور مرتين في المستند.',
    },
    {
      of: 'an unknown unit',
      invoice: on(2, 'sale', { units: [{ id: 'gone', serial: 'X999' }] }),
      saved: [],
      problem: 'الجهاز X999 غير موجود في قائمة الأجهزة.',
    },
    {
      of: "another product's unit",
      invoice: on(2, 'sale', { productId: 'tablet' }),
      saved: [],
      problem: 'الجهاز SN1001 ليس من صنف «هاتف».',
    },
    {
      of: 'a second sale',
      invoice: on(3, 'sale'),
      saved: [sale],
      problem: 'الجهاز SN1001 مباع في فاتورة رقم 2.',
    },
    {
      of: 'the sale of a broken unit',
      invoice: on(4, 'sale'),
      saved: [sale, on(3, 'return', { restock: false })],
      problem: 'الجهاز SN1001 ليس في المخزون.',
    },
    {
      of: 'a sale dated back',
      invoice: on(1, 'sale'),
      saved: [sale, on(3, 'return')],
      problem: 'للجهاز SN1001 مستند بتاريخ لاحق (رقم 2)، فلا يُسجَّل بتاريخ قبله.',
    },
    {
      of: 'the return of an unsold unit',
      invoice: on(3, 'return'),
      saved: [],
      problem: 'الجهاز SN1001 ليس مباعًا، فلا يُرجَع.',
    },
    {
      of: 'a return against another sale',
      invoice: on(3, 'return', { sourceId: 'another' }),
      saved: [sale],
      problem: 'الجهاز SN1001 ليس على فاتورة البيع التي يُرجَع منها.',
    },
  ])('of $of', ({ invoice, saved, problem }) => {
    expect(invoiceUnitsProblem(invoice, [phone], saved)).toBe(problem)
  })
})

describe('unitsOrderProblem', () => {
  // Names the sale it came from, so it fits only after that very sale.
  const back = on(3, 'return', { sourceId: sale.id })
  const resale = on(4, 'sale')
  // Keeps the id and the date, so it stands for the saved document after the phone was taken off
  // it.
  const without = (document: InvoiceRecord) => ({ ...document, items: [] })
  // Puts documents on the day of the sale, where only the time of writing can order them.
  const at = (time: string, document: InvoiceRecord) => ({
    ...document,
    date: sale.date,
    createdAt: `2024-05-02T${time}:00.000Z`,
  })

  // At 11:00 the phone is still out on the sale of 10:00 and comes back only at 12:00, so a sale
  // written in between can't have had it. Where sale and return share a day, the earlier writing
  // time keeps the sale first. Two sales with no return between them already conflict, so either
  // may be changed to end that.
  it.each([
    {
      of: 'a sale without the phone that came back from it',
      document: without(sale),
      saved: [sale, back],
      problem: 'للجهاز SN1001 مستند بعده (رقم 3). احذفه أولًا.',
    },
    {
      of: 'a return without the phone that was sold again',
      document: without(back),
      saved: [sale, back, resale],
      problem: 'للجهاز SN1001 مستند بعده (رقم 4). احذفه أولًا.',
    },
    {
      of: 'a return without the phone that was written off',
      document: without(back),
      saved: [sale, back],
      left: { stockMoves: [writtenOff] },
      problem: 'الجهاز SN1001 أُرجع إلى المورّد أو أُتلف بعد ذلك. احذف ذلك أولًا.',
    },
    {
      of: 'a sale dated behind its return',
      document: { ...sale, date: '2024-05-04' },
      saved: [sale, back],
      problem: 'للجهاز SN1001 مستند بتاريخ سابق (رقم 3). اجعله بهذا التاريخ أولًا.',
    },
    {
      of: 'a sale from the hour in which another customer had the phone',
      document: at('11:00', resale),
      saved: [at('10:00', sale), at('12:00', back)],
      problem: 'للجهاز SN1001 مستند كُتب بعد هذا، فاكتب الجهاز في مستند جديد.',
    },
    {
      of: "a sale that moves to its return's day",
      document: { ...at('10:00', sale), date: back.date },
      saved: [at('10:00', sale), { ...at('12:00', back), date: back.date }],
      problem: null,
    },
    {
      of: 'either of two sales at once, which loses the phone',
      document: without(sale),
      saved: [sale, resale],
      problem: null,
    },
    {
      of: 'the later of them, which keeps it',
      document: resale,
      saved: [sale, resale],
      problem: null,
    },
  ])('of $of', ({ document, saved, left, problem }) => {
    // Most rows give no departures, and spreading undefined adds nothing to the books.
    expect(unitsOrderProblem(document, { invoices: saved, ...left })).toBe(problem)
  })
})

describe('unitHistory', () => {
  it('tells it day by day, a repair under the second number included', () => {
    // The return stands before the sale in the list, and the repair of the 3rd has to land between
    // them. The second work order matches neither the unit nor its numbers, and must not appear.
    const history = unitHistory(phone, {
      purchases: [aPurchase({ serial: 7 })],
      suppliers: [aSupplier({ id: 'supplier', name: 'النور' })],
      invoices: [on(4, 'return', { restock: false }), { ...sale, customerName: '' }],
      workOrders: [
        aWorkOrder({ number: '9', date: '2024-05-03', serial: 'SN2002', fault: 'لا يشحن' }),
        aWorkOrder(),
      ],
    })
    expect(history.map(({ label }) => label)).toEqual([
      'استُلم من النور (فاتورة شراء رقم 7)',
      'بيع إلى زبون نقدي (فاتورة رقم 2)',
      'استُلم للصيانة (تذكرة رقم 9): لا يشحن',
      'أُرجع (راجع رقم 4)، ولم يعد للمخزون',
    ])
  })

  it('calls supplier and customer by their present names', () => {
    // The purchase carries another supplier name than the supplier's record does, and the label
    // has to show the one on record.
    const history = unitHistory(phone, {
      purchases: [aPurchase({ supplierName: 'الواحة' })],
      suppliers: [aSupplier({ id: 'supplier', name: 'النور' })],
      invoices: [sale],
      customers: [aCustomer({ name: 'شركة سالم' })],
    })
    expect(history.map(({ label }) => label)).toEqual([
      'استُلم من النور (فاتورة شراء رقم 1)',
      'بيع إلى شركة سالم (فاتورة رقم 2)',
    ])
  })

  it.each([
    { purchaseId: 'deleted', label: 'استُلم بفاتورة شراء محذوفة' },
    { purchaseId: undefined, label: 'سُجّل من المخزون الموجود' },
  ])('links to no purchase when that is $purchaseId', ({ purchaseId, label }) => {
    // The books are empty, so a purchase id finds nothing. Both events then fall back to the
    // unit's own date and carry no purchase id.
    expect(unitHistory(aSerialUnit({ purchaseId }), {})).toEqual([
      { kind: 'received', date: phone.receivedOn, label },
    ])
  })
})
