/*
 * Checks which edits a sale still allows once a final invoice has gathered it. Before each test a
 * new business gets a sale of 30,000 with 20,000 paid on it, and then a closing that gathers both.
 * The tests run the real save and delete functions against that and read the outcome from the
 * store. What touches the gathered goods, customer or money must be refused with the same message,
 * while notes and later money stay free.
 */
import { deleteClosing, saveClosing } from '@/books/parties/closings'
import { addCredit } from '@/books/parties/entries'
import { voidMoneyRecord } from '@/books/trash/voidMoneyRecord'
import { aCheque } from '@/core/money/testing/fixtures'
import { paidByInvoice } from '@/core/sales/payment'
import { aClosing, aCustomer, anInvoiceLine } from '@/core/sales/testing/fixtures'
import { getData, storedRow } from '@/store/state/snapshot'
import { openTestBusiness, seed } from '@/store/testing/testBusiness'
import { addPayment, payCustomerAccount } from './collect'
import { deleteInvoice } from './deleteInvoice'
import { deletePayment } from './deletePayment'
import { saveInvoice } from './saveInvoice'
import { anInvoiceInput } from './testing/fixtures'

/**
 * The fixed id makes every further call an edit of the same sale, unless a test passes another id.
 * Three at 10,000 come to 30,000.
 */
const sale = (fields = {}) =>
  saveInvoice(
    anInvoiceInput({
      id: 'sale',
      customerId: 'customer-1',
      items: [anInvoiceLine({ name: 'أرز', qty: 3, unitPrice: 10_000 })],
      ...fields,
    }),
  )

/** Both within one millisecond would count as paid before it. */
const aMomentLater = () => new Promise((resolve) => setTimeout(resolve, 5))

beforeEach(async () => {
  await openTestBusiness({ customers: [aCustomer(), aCustomer({ id: 'customer-2', name: 'علي' })] })
  await sale({ initialPaid: 20_000 })
  await aMomentLater()
  await saveClosing(aClosing({ invoiceIds: ['sale'], totalSales: 30_000, totalPaid: 20_000 }))
  // Sets the closing apart from the payments that a test adds, so that these count as later.
  await aMomentLater()
})

/**
 * Looked up when a change runs, because the table below is built before any payment exists.
 */
const firstPayment = () => getData().payments?.[0]?.id ?? ''

it.each<[string, () => Promise<unknown>]>([
  ['deleted', () => deleteInvoice('sale')],
  ['sold dearer', () => sale({ items: [anInvoiceLine({ name: 'أرز', qty: 3, unitPrice: 11_000 })] })],
  ['sold as other goods', () => sale({ items: [anInvoiceLine({ name: 'سكر', qty: 3, unitPrice: 10_000 })] })],
  ['given to another customer', () => sale({ customerId: 'customer-2' })],
  ['unpaid', () => deletePayment(firstPayment())],
  ['unpaid by its receipt', () => voidMoneyRecord({ kind: 'payment', paymentId: firstPayment() })],
  ['edited to be paid less', () => sale({ paidInAll: 5_000 })],
])('while a final invoice gathers it, a sale is not %s', async (_what, change) => {
  const before = getData()
  await expect(change()).rejects.toThrow('داخل فاتورة نهائية')
  // The whole snapshot is compared, so a refusal that had already written a part would fail here.
  expect(getData()).toEqual(before)

  // The same change must now succeed, which shows that only the closing stood in its way.
  await deleteClosing('closing-1')
  await change()
})

it('leaves the note of a gathered sale free, and the money that came after the final invoice', async () => {
  await sale({ notes: 'سُلّمت في المخزن', date: '2024-05-02' })
  expect(storedRow('invoices', 'sale')).toMatchObject({ notes: 'سُلّمت في المخزن', total: 30_000 })

  const { groupId = '' } = await payCustomerAccount('customer-1', 4_000)
  await voidMoneyRecord({ kind: 'group', groupId })
  // The raise adds 10,000 after the closing, and the next edit takes back just that. The gathered
  // 20,000 remains as one payment.
  await sale({ paidInAll: 30_000 })
  await sale({ paidInAll: 20_000 })
  expect(getData().payments).toMatchObject([{ amount: 20_000 }])
})

it('takes from the money that was written after the final invoice first, though it names an earlier day', async () => {
  await addPayment('sale', 10_000, 'cash', '2024-01-01', { id: 'late' })
  // Of 30,000 paid, 6,000 must go. The late payment yields it and keeps 4,000, though its date is
  // the earliest.
  await sale({ paidInAll: 24_000 })
  expect([storedRow('payments', 'late')?.amount, paidByInvoice(getData().payments).get('sale')]).toEqual([
    4_000, 24_000,
  ])
  // From 24,000 down to 19,000 is 5,000, but only 4,000 of late money is left. The last 1,000
  // would come out of the gathered payment.
  await expect(sale({ paidInAll: 19_000 })).rejects.toThrow('داخل فاتورة نهائية')
})

it('keeps the credit that paid a gathered sale together with money on another', async () => {
  await deleteClosing('closing-1')
  await sale({ id: 'older', date: '2024-01-01' })
  await addCredit('customer', 'customer-1', -10_000)
  // The 30,000 settles the older sale, and the credit of 10,000 settles what the gathered one
  // still lacked. Deleting the money is refused although it stands on a sale outside the closing.
  const { payments } = await payCustomerAccount('customer-1', 30_000)
  await aMomentLater()
  await saveClosing(aClosing({ invoiceIds: ['sale'], totalSales: 30_000, totalPaid: 30_000 }))
  expect(payments).toMatchObject([{ invoiceId: 'older' }])
  await expect(deletePayment(payments[0]?.id ?? '')).rejects.toThrow('داخل فاتورة نهائية')
})

it('lets a cheque take its money along that another phone had returned', async () => {
  // With a bounced cheque naming the payment, the deletion that the table above sees refused goes
  // through, closing or not.
  await seed({ cheques: [aCheque({ status: 'bounced', paymentId: firstPayment() })] })
  await deletePayment(firstPayment())
  expect(getData().payments).toEqual([])
})
