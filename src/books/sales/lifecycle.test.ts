/*
 * Takes stored sales documents through what can befall them once they are saved: deletion and
 * restoring, customer returns, conversion, copying, renumbering, marking and searching. Each test
 * seeds its rows into a freshly opened business, calls the function under test and checks what it
 * returns, what the snapshot now holds or what the audit log says. Seeded rows go straight into
 * the books, so a seeded sale leaves the stock of rice at 10, whereas one made by saveInvoice
 * takes its pieces out.
 */
import { creditOf } from '@/books/parties/credit'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { aCheque, aSettlement } from '@/core/money/testing/fixtures'
import { customerDuplicates } from '@/core/sales/duplicates'
import {
  aCustomer,
  anInvoice,
  anInvoiceLine,
  aPartyEntry,
  aPayment,
  aVoid,
} from '@/core/sales/testing/fixtures'
import { aProduct, aSerialUnit } from '@/core/stock/testing/fixtures'
import { addDays, isoDay } from '@/core/values/days'
import { getData, storedRow } from '@/store/state/snapshot'
import { auditEvents, continueAs, openTestBusiness, seed } from '@/store/testing/testBusiness'
import { asksForDevices, convertQuote, duplicateInvoice } from './copyInvoice'
import { createCustomerReturn } from './customerReturn'
import { deleteInvoice, restoreInvoice } from './deleteInvoice'
import { searchInvoices } from './findInvoices'
import { renumberInvoice } from './invoiceNumber'
import { deleteSaleTag, markNotDuplicate, saveSaleTags, setInvoiceProject, setInvoicesTag } from './marks'
import { saveInvoice } from './saveInvoice'

/**
 * Four pieces at 10,000 make 40,000 before discount and tax, the figure that the totals further
 * down are worked out from.
 */
const rice = anInvoiceLine({ productId: 'rice', name: 'أرز', qty: 4, unitPrice: 10_000 })

/**
 * Reads the snapshot anew at each call. The id may be undefined because createCustomerReturn and
 * convertQuote give none when they make no document.
 */
const invoice = (id = '') => storedRow('invoices', id)

beforeEach(() =>
  openTestBusiness({ customers: [aCustomer()], catalog: [aProduct({ id: 'rice', stock: 10 })] }),
)

describe('deleting', () => {
  // One device goes through sale 1, return 2, sale 3 and sale 4. A return cannot go while a later
  // sale rests on it, nor a sale while its return stands, but two sales with no return between
  // them do not hold each other.
  it('keeps the return of a device that was sold again, and lets either of two sales of one device go', async () => {
    const units = [{ id: 'phone', serial: '3567' }]
    const on = (id: string, date: string, type: 'sale' | 'return') =>
      anInvoice({ id, number: id, date, type, items: [{ ...rice, qty: 1, units }] })
    await seed({
      serialUnits: [aSerialUnit({ id: 'phone', serial: '3567', productId: 'rice' })],
      invoices: [
        on('1', '2024-05-01', 'sale'),
        on('2', '2024-05-02', 'return'),
        on('3', '2024-05-03', 'sale'),
        on('4', '2024-05-04', 'sale'),
      ],
    })
    await expect(deleteInvoice('2')).rejects.toThrow('للجهاز 3567 مستند بعده (رقم 3). احذفه أولًا.')
    await expect(deleteInvoice('1')).rejects.toThrow('(رقم 2)')
    // Sale 3 goes first although sale 4 is later. By the time return 2 is deleted, neither of the
    // sales after it is left, and sale 1 goes last.
    for (const id of ['3', '4', '2', '1']) await deleteInvoice(id)
    expect(getData().invoices).toEqual([])
  })

  // Being back in the shop is not enough for the restore: the later sale and its return would
  // still follow the restored sale in the history of the device.
  it('leaves a sale deleted whose device was sold again since, though that came back', async () => {
    const device = { id: 'phone', serial: '3567' }
    await seed({ serialUnits: [aSerialUnit({ ...device, productId: 'rice' })] })
    const phone = { ...rice, qty: 1, units: [device] }
    const sell = () => saveInvoice(anInvoiceInput({ date: isoDay(), items: [phone] }))
    const deleted = await deleteInvoice(await sell())
    if (!deleted) throw new Error('not deleted')
    const sourceId = await sell()
    // Ties the returned line to the first line of the second sale, not to the deleted one.
    const items = [{ ...phone, sourceId, sourceLine: 0 }]
    const returnId = await saveInvoice(anInvoiceInput({ type: 'return', date: isoDay(), items }))
    await expect(restoreInvoice(deleted)).rejects.toThrow('للجهاز 3567 مستند بعده (رقم')
    // The return has to go before its sale, which it would otherwise hold in place. With both
    // gone, nothing follows the deleted sale and it can come back.
    await deleteInvoice(returnId)
    await deleteInvoice(sourceId)
    await restoreInvoice(deleted)
    expect(getData().invoices).toHaveLength(1)
  })

  // The figures that a deletion must undo and a restore must bring back. The kinds are sorted so
  // that the order in which voids were written does not matter.
  const standing = () => ({
    stock: storedRow('catalog', 'rice')?.stock,
    credit: creditOf('customer-1'),
    payments: getData().payments?.length,
    voids: getData()
      .voids?.map(({ kind }) => kind)
      .sort(),
  })

  it.each(['partner', 'accountant', 'cashier'] as const)(
    'as %s gives stock and credit back, and restoring takes them again, once however often it is tapped',
    async (role) => {
      // A negative entry is credit, so the customer starts with 3,000 to spend. The voided receipt
      // is there beforehand and has to outlast both the deletion and the restore.
      await seed({
        entries: [aPartyEntry({ amount: -3_000 })],
        voids: [aVoid({ kind: 'receipt', number: 'ب-1' })],
      })
      await continueAs(role, { series: 'ب' })
      const id = await saveInvoice(anInvoiceInput({ items: [rice], initialPaid: 5_000 }))
      // Taken after the sale, when its 4 pieces have left the stock. This, and not the seeded
      // state, is what the restore is compared with.
      const [saved, before] = [invoice(id), standing()]

      // Both calls start before either has finished. The first gets what it needs for a restore,
      // and the second finds nothing left to delete.
      const [deleted, again] = await Promise.all([deleteInvoice(id), deleteInvoice(id)])
      expect(again).toBeUndefined()
      // All 10 pieces and the 3,000 of credit are back, the 5,000 paid with the sale is gone, and
      // a void of the sale stands beside the older one.
      expect(standing()).toEqual({ stock: 10, credit: 3_000, payments: 0, voids: ['receipt', 'sale'] })

      // A restore that ran twice would take the stock and the credit a second time, which the
      // comparison below would show. It would also fail if the deletion had given nothing, as the
      // document would still be gone.
      if (deleted) await Promise.all([restoreInvoice(deleted), restoreInvoice(deleted)])
      expect([invoice(id), standing()]).toEqual([saved, before])
    },
  )

  it('reopens the cheque that paid the document, and records why', async () => {
    // The cheque is bound to its payment by paymentId. Once that payment goes with the document,
    // the cheque cannot stay cleared.
    const cheques = [aCheque({ status: 'cleared', paymentId: 'payment-1' })]
    await seed({ invoices: [anInvoice()], payments: [aPayment()], cheques })
    await deleteInvoice('invoice-1', { auditReason: 'مكررة' })
    expect(getData().cheques).toMatchObject([{ status: 'pending' }])
    expect(await auditEvents()).toContainEqual(
      expect.objectContaining({ action: 'delete', label: 'فاتورة #1', reason: 'مكررة' }),
    )
  })

  // Money that is locked elsewhere holds the whole document: the payment is still stored after the
  // refusal. The first case dates it on the very day through which the books are closed.
  it.each([
    ['in the closed period', { settings: { booksClosedThrough: '2024-05-01' } }, 'الدفاتر مقفلة'],
    ['in a card settlement', { settlements: [aSettlement({ paymentIds: ['payment-1'] })] }, 'مستحقات بطاقات'],
  ])('is refused for a payment %s', async (_where, books, sentence) => {
    await seed({ invoices: [anInvoice()], payments: [aPayment({ date: '2024-05-01' })], ...books })
    await expect(deleteInvoice('invoice-1')).rejects.toThrow(sentence)
    expect(getData().payments).toHaveLength(1)
  })
})

describe('a customer return', () => {
  const customer = { customerId: 'customer-1', customerName: 'سالم' }
  // Points at the first line of a sale, as the sales in these tests have one line each.
  const from = (invoiceId: string, qty: number) => ({ invoiceId, lineIndex: 0, qty })

  // The sale comes to 40,000 less 4,000, plus 10% tax: 39,600, or 9,900 a piece. One piece goes
  // back first, so the 9 asked for next are cut to the 3 that are left, worth 29,700.
  it('is cut to what is left, shares the discount, refunds at once and restocks', async () => {
    await seed({
      invoices: [
        anInvoice({ id: 'sale', items: [rice], discount: { mode: 'amount', value: 4_000 }, taxRate: 10 }),
      ],
    })
    await continueAs('cashier')
    // The key joins the sale's id and the line's index. With false, this piece is taken back
    // without returning to the shelf.
    await createCustomerReturn(customer, { allocations: [from('sale', 1)], restock: { 'sale#0': false } })
    const id = await createCustomerReturn(customer, {
      allocations: [from('sale', 9)],
      refundCash: 5_000,
      reason: ' تالف ',
    })

    expect(invoice(id)).toMatchObject({
      total: 29_700,
      returnOfId: 'sale',
      returnReason: 'تالف',
      items: [{ qty: 3 }],
    })
    // Stock rises from 10 to 13 by the second return alone. The first one paid nothing out, so a
    // single payment and a single refund event are expected.
    expect(getData()).toMatchObject({
      payments: [{ invoiceId: id, amount: 5_000 }],
      catalog: [{ stock: 13 }],
    })
    // All 4 pieces have been returned by now, so no document is made.
    expect(await createCustomerReturn(customer, { allocations: [from('sale', 1)] })).toBeUndefined()
    expect((await auditEvents()).filter(({ action }) => action === 'refund')).toMatchObject([
      { amount: 5_000 },
    ])
  })

  // Of 1.5 pieces just one is whole, so one device comes back, the first on the line, and the
  // other stays with the customer.
  it('takes back as many devices as whole pieces', async () => {
    const units = [
      { id: 'a', serial: '1' },
      { id: 'b', serial: '2' },
    ]
    const serialUnits = units.map((unit) => aSerialUnit({ ...unit, productId: 'rice' }))
    await seed({ serialUnits, invoices: [anInvoice({ id: 'sale', items: [{ ...rice, units }] })] })
    const id = await createCustomerReturn(customer, { allocations: [from('sale', 1.5)] })
    expect(invoice(id)?.items[0]?.units).toEqual([units[0]])
  })

  // One return has one tax rate and one project, so sales that differ in either cannot share it.
  // The second sale differs from the first by the given field alone.
  it.each([
    ['tax rates', { taxRate: 5 }, { code: 'return_mixed_tax' }],
    ['projects', { projectId: 'villa' }, { message: expect.stringContaining('مشاريع مختلفة') }],
  ])('cannot mix %s', async (_what, fields, refusal) => {
    await seed({ invoices: [anInvoice({ id: 'plain' }), anInvoice({ id: 'other', ...fields })] })
    const allocations = [from('plain', 1), from('other', 1)]
    await expect(createCustomerReturn(customer, { allocations })).rejects.toMatchObject(refusal)
  })
})

// A serial belongs to one physical device, so the copy drops the units, and with them the warranty
// date of that sale.
it("turns the owner's quote into a cashier's sale, and copies a sale without its devices", async () => {
  const sold = { ...rice, units: [{ id: 'a', serial: '1' }], warrantyUntil: '2025-01-01' }
  await seed({
    invoices: [anInvoice({ id: 'quote', type: 'quote', items: [rice] }), anInvoice({ items: [sold] })],
  })
  await continueAs('cashier')

  const saleId = await convertQuote('quote')
  expect(invoice(saleId)).toMatchObject({ type: 'sale', date: isoDay(), total: 40_000 })
  expect(invoice('quote')).toMatchObject({ quoteStatus: 'accepted', convertedToId: saleId })
  // This one is a sale and not a quote, so there is nothing to convert.
  expect(await convertQuote('invoice-1')).toBeUndefined()
  expect(invoice(await duplicateInvoice('invoice-1'))?.items).toEqual([{ ...rice, costAtSale: 2_000 }])
})

// The original is dated today so that all three sales share customer, day, goods and total, which
// is as alike as they can be. The copies must still raise no warning.
it('copies a sale as often as wished without a warning, due by the terms of its customer', async () => {
  await seed({ invoices: [anInvoice({ date: isoDay(), items: [rice], total: 40_000 })] })
  await duplicateInvoice('invoice-1')
  const copy = invoice(await duplicateInvoice('invoice-1'))
  const { invoices } = getData()
  expect(copy).toMatchObject({ total: 40_000, dueDate: addDays(isoDay(), 30) })
  expect(customerDuplicates('customer-1', { invoices, priorSales: [], startDate: undefined })).toEqual([])
})

// A serialized product is not enough by itself: the business must also have the serials module on.
it.each([
  { modules: ['serials'], asks: true },
  { modules: [], asks: false },
])('asks for the devices of a copy with the modules $modules: $asks', async ({ modules, asks }) => {
  await seed({
    catalog: [aProduct({ id: 'phone', serialized: true })],
    invoices: [anInvoice({ items: [anInvoiceLine({ productId: 'phone' })] })],
    settings: { businessType: 'retail', modules },
  })
  expect(asksForDevices('invoice-1')).toBe(asks)
})

// With 4, 4 and 9 in use, the counter at 5 is passed over for 10 and moves on to 11. In the other
// series ب-4 is followed by ب-5, and the business's own counter stays at 5.
it.each([
  { series: 'his own', clash: '4', fresh: '10', nextNumber: 11 },
  { series: "another's", clash: 'ب-4', fresh: 'ب-5', nextNumber: 5 },
])(
  'settles a clash of numbers in $series series with one renumbering',
  async ({ clash, fresh, nextNumber }) => {
    const invoices = [clash, clash, '9'].map((number, at) => anInvoice({ id: `sale-${at}`, number }))
    await seed({ invoices, settings: { nextNumber: 5 } })
    // The calls run one after the other. Once the first has a new number the clash is over, so the
    // second document keeps the one it had.
    expect([await renumberInvoice('sale-1'), await renumberInvoice('sale-0')]).toEqual([fresh, clash])
    expect([invoice('sale-1')?.number, getData().settings?.nextNumber]).toEqual([fresh, nextNumber])
  },
)

it('marks documents in a closed period, and leaves no empty mark behind', async () => {
  await seed({
    invoices: [anInvoice({ projectId: 'villa' })],
    settings: { booksClosedThrough: '2024-12-31' },
  })
  await saveSaleTags([{ id: 'vip', name: 'مهم', color: 'red' }])
  // An id that the books do not hold is skipped, and one given twice gets its tag once.
  await setInvoicesTag(['invoice-1', 'gone', 'invoice-1'], 'vip', true)
  await markNotDuplicate('invoice-1', ['twin', '', 'twin'])
  expect(getData().invoices).toMatchObject([{ tags: ['vip'], notDuplicateOf: ['twin'] }])

  await deleteSaleTag('vip')
  await setInvoiceProject('invoice-1')
  // Taking off the last tag and the project leaves neither field on the document, while the other
  // mark stays.
  expect(getData().invoices).toEqual([anInvoice({ notDuplicateOf: ['twin'] })])
  expect(getData().settings?.saleTags).toEqual([])
})

// Part of a number is enough, spaces around the query do not count, and goods and customer names
// are searched too. A blank query finds nothing, not everything.
it.each([
  ['77', ['a']],
  [' أرز ', ['b']],
  ['سالم', ['a', 'b']],
  ['  ', []],
])('finds the documents that mention "%s"', async (query, ids) => {
  await seed({ invoices: [anInvoice({ id: 'a', number: '177' }), anInvoice({ id: 'b', items: [rice] })] })
  expect((await searchInvoices(query)).map(({ id }) => id)).toEqual(ids)
})
