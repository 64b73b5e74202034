/*
 * Fills the trash through the ordinary deletes, an exchange and a product merge, then restores
 * from it and checks order, refusals, notes and audit. The cases turn on dependencies: a record
 * comes back only if what it rests on is in the books or returns earlier in the same run. The last
 * two cases cover restores that succeed but leave a note for the user.
 */
import { mergeProducts } from '@/books/catalogue/merge/mergeProducts'
import { deletePurchase } from '@/books/purchases/deletePurchase'
import { savePurchase } from '@/books/purchases/savePurchase'
import { saveCount } from '@/books/stock/adjustments'
import { exchangeAtTill } from '@/books/till/exchangeAtTill'
import { storedTrash } from '@/books/trash/testing/testTrash'
import { aCustomer, anInvoice, anInvoiceLine, aPayment, aSupplier } from '@/core/sales/testing/fixtures'
import { aProduct, aPurchase } from '@/core/stock/testing/fixtures'
import { targetsFor } from '@/core/trash/testing/fixtures'
import { getData } from '@/store/state/snapshot'
import { auditEvents, openTestBusiness, seed } from '@/store/testing/testBusiness'
import { runBulkDelete } from './bulkDelete'
import { restoreTrash } from './restoreTrash'

const INVOICE_FIRST = 'فاتورتها في السلة أو حُذفت، استعدها أولًا'

/** The payment is deleted before its invoice, so each is an item of its own. */
async function paymentAndInvoiceInTrash() {
  // The dates lie in different months so that closing January bars the invoice but not the
  // payment.
  await openTestBusiness({
    customers: [aCustomer()],
    invoices: [anInvoice({ date: '2024-01-10' })],
    payments: [aPayment({ date: '2024-05-07' })],
  })
  await runBulkDelete(targetsFor('payment-1'))
  // This second run has a group of its own, and its label turns up again in the audit event of the
  // restore.
  await runBulkDelete(targetsFor('invoice-1'), { groupLabel: 'تنظيف' })
  return (await storedTrash()).reverse()
}

it('restores an invoice before its payment, and audits the run once', async () => {
  const { done } = await restoreTrash(await paymentAndInvoiceInTrash())

  expect(done.map(({ kind }) => kind)).toEqual(['invoice', 'payment'])
  expect(getData().payments).toHaveLength(1)
  // One event covers both items. It takes its `docId` from the group of the first item restored,
  // the invoice.
  expect((await auditEvents()).filter(({ action }) => action === 'restore')).toMatchObject([
    { docId: done[0]?.groupId, label: 'تنظيف (مستندين)', amount: 10_000, before: { count: 2 } },
  ])
})

it('refuses a payment whose invoice stays in the trash', async () => {
  const items = await paymentAndInvoiceInTrash()
  // With the invoice filtered out, the run does not count it as returning, so the payment has
  // nothing to rest on.
  const { refused } = await restoreTrash(items.filter(({ kind }) => kind === 'payment'))

  expect(refused.map(({ message }) => message)).toEqual([INVOICE_FIRST])
  expect(await storedTrash()).toHaveLength(2)
})

it('refuses a payment whose invoice was refused in the same run', async () => {
  const items = await paymentAndInvoiceInTrash()
  await seed({ settings: { booksClosedThrough: '2024-01-31' } })
  const { refused } = await restoreTrash(items)

  // The invoice is tried first and fails on the closed period. restoreTrash then drops its id from
  // `alsoRestoring`, so the payment, dated in May and outside that period, is refused for want of
  // its invoice.
  expect(refused.map(({ message }) => message)).toEqual(['داخل فترة مقفلة', INVOICE_FIRST])
  expect(getData()).toMatchObject({ invoices: [], payments: [] })
})

it('brings back the goods of an exchange only with the return that paid for them', async () => {
  await openTestBusiness({
    catalog: [aProduct({ id: 'shirt' }), aProduct({ id: 'cap' })],
    invoices: [
      anInvoice({
        id: 'sale',
        customerId: undefined,
        customerName: '',
        items: [anInvoiceLine({ productId: 'shirt' })],
      }),
    ],
    payments: [aPayment({ invoiceId: 'sale', amount: 10_000 })],
  })
  await exchangeAtTill({
    id: 'back',
    saleId: 'sale',
    back: [{ lineIndex: 0, qty: 1 }],
    out: [{ productId: 'cap', qty: 1, unitPrice: 12_000 }],
    method: 'card',
  })
  // Taken before the deletion, as the number of payments that the full restore must reach again.
  const whole = getData()
  await runBulkDelete(['sale', 'back', 'back-sale'].map((id) => ({ kind: 'invoice', id })))
  const items = await storedTrash()

  // The return 'back' is still in the trash and not part of this run, so the goods that went out
  // against it are refused.
  const { refused } = await restoreTrash(items.filter(({ docId }) => docId === 'back-sale'))
  expect(refused.map(({ message }) => message)).toEqual([expect.stringContaining('استعد المرتجع أولًا')])
  expect(getData().payments).toEqual([])

  // Given all three, the run puts the sale first, then its return, then the goods taken in
  // exchange, so each finds what it needs.
  expect((await restoreTrash(items)).done.map(({ docId }) => docId)).toEqual(['sale', 'back', 'back-sale'])
  expect(getData().payments).toHaveLength(whole.payments?.length ?? 0)
})

it('says that a bill which comes back was typed anew meanwhile', async () => {
  await openTestBusiness({ catalog: [aProduct()], suppliers: [aSupplier({ id: 'supplier' })] })
  const bill = aPurchase({ supplierId: 'supplier' })
  await savePurchase(bill)
  await deletePurchase(bill.id)
  // The new id makes this a second bill with the same supplier, date and goods. The restore of the
  // first still goes through, and the likeness only adds a note.
  await savePurchase({ ...bill, id: 'anew', serial: undefined })
  const { notes } = await restoreTrash(await storedTrash())
  expect(notes).toEqual([expect.stringContaining('إن كانتا فاتورة واحدة فاحذف إحداهما')])
})

// The merged stock is 15. Counting 10 leaves a difference of 5 that may belong to either product,
// while counting 15 leaves none, and countedAsOne passes over a move of zero.
it.each([
  {
    what: 'goods that were counted as one',
    counted: 10,
    notes: [expect.stringContaining('عُدّ الاثنين من جديد')],
  },
  { what: 'goods that were all there', counted: 15, notes: [] },
])('has both products counted anew after a merge of $what', async ({ counted, notes }) => {
  await openTestBusiness({ catalog: [aProduct({ stock: 5 }), aProduct({ id: 'again' })] })
  const { item } = await mergeProducts('product', 'again')
  // The count must follow the merge, because only moves made after `mergedAt` raise the note. It
  // is booked on 'product', the one that the merge kept.
  await saveCount([{ productId: 'product', counted }])
  expect((await restoreTrash([item])).notes).toEqual(notes)
})
