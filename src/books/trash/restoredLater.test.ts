/** What was deleted comes back after the business went on: nothing is paid, cashed or counted twice. */
import { clearIssuedCheque, clearReceivedCheque } from '@/books/expenses/clearCheque'
import { deleteExpense, restoreExpense } from '@/books/expenses/deleteExpense'
import { deleteCustomer } from '@/books/parties/customers'
import { deleteEntry } from '@/books/parties/deleteEntry'
import { payLabour } from '@/books/projects/labour/wages'
import { addPayment, payCustomerAccount } from '@/books/sales/collect'
import { createCustomerReturn } from '@/books/sales/customerReturn'
import { deleteInvoice } from '@/books/sales/deleteInvoice'
import { deletePayment } from '@/books/sales/deletePayment'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { voidSale } from '@/books/sales/voidSale'
import { issueVoucherSerial } from '@/books/sales/voucherNumbers'
import { aCheque, anExpense } from '@/core/money/testing/fixtures'
import { moneyRecordView } from '@/core/parties/vouchers'
import { aLabourDay, aProject } from '@/core/projects/testing/fixtures'
import type { InvoiceRecord } from '@/core/sales/invoice'
import {
  aCustomer,
  anInvoice,
  anInvoiceLine,
  aPartyEntry,
  aPayment,
  aSupplier,
} from '@/core/sales/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { sumOf } from '@/core/values/numbers'
import { getData, storedRow } from '@/store/state/snapshot'
import { openTestBusiness, seed } from '@/store/testing/testBusiness'
import { restoreTrash } from './restoreTrash'
import { storedTrash } from './testing/testTrash'
import { voidMoneyRecord } from './voidMoneyRecord'

/**
 * Each line is worth 2 × 5,000 = 10,000, so a sale of sugar and rice comes to 20,000 and one
 * without the rice to 10,000.
 */
const sugar = anInvoiceLine({ productId: 'sugar', name: 'سكر', qty: 2, unitPrice: 5_000 })
const rice = anInvoiceLine({ productId: 'rice', name: 'أرز', qty: 2, unitPrice: 5_000 })
const cheque = aCheque({ id: 'cheque' })
const tender = { amount: 10_000, method: 'cash' }

/**
 * The real clock is kept before the spy goes in. Reading Date.now inside the mock would call the
 * mock again without end.
 */
const clock = Date.now
/**
 * Grows with each reading of the clock and is not set back between tests. As long as the real
 * clock does not run backwards, two writes within the same millisecond still get times that lie at
 * least 10 ms apart.
 */
let tick = 0

// What was written since a deletion is told by the time.
beforeEach(() => jest.spyOn(Date, 'now').mockImplementation(() => clock() + 10 * ++tick))

// Runs after the hook above, so the business is opened under the mocked clock. Both goods start at
// a stock of 10, which the stock check further down counts from.
beforeEach(() =>
  openTestBusiness({
    catalog: [aProduct({ id: 'sugar', stock: 10 }), aProduct({ id: 'rice', stock: 10 })],
    customers: [aCustomer(), aCustomer({ id: 'huda', name: 'هدى' })],
    suppliers: [aSupplier()],
    cheques: [cheque],
  }),
)

/**
 * Reads the trash when it is called, so a second call takes up what is there by then.
 */
const restoreAll = async () => restoreTrash(await storedTrash())
const stock = (id: string) => storedRow('catalog', id)?.stock
const saved = (id: string) => storedRow('invoices', id) as InvoiceRecord
const voidedReceipts = () =>
  getData().voids?.flatMap(({ kind, number }) => (kind === 'receipt' ? [number] : []))
/**
 * Entries hold money received as a negative amount, hence the minus: a payment of 4,000 and an
 * entry of −6,000 make 4,000 − (−6,000) = 10,000.
 */
const moneyIn = () =>
  sumOf(getData().payments, ({ amount }) => amount) - sumOf(getData().entries, ({ amount }) => amount)

// The deletion sets the credit of the first sale free, and the later sale spends it. What comes
// back must not spend it a second time. A sale that returns without its payment is worth a note; a
// payment deleted by itself yields none.
it.each([
  { what: 'a sale', remove: (saleId: string) => deleteInvoice(saleId), notes: 1 },
  { what: 'a payment', remove: (saleId: string) => deletePayment(`${saleId}-credit-payment`), notes: 0 },
])('does not pay $what from credit that was spent since', async ({ remove, notes }) => {
  // A negative entry is credit in the customer's favour. Saving a sale draws on it unasked, under
  // a payment id that ends in "-credit-payment".
  await seed({ entries: [aPartyEntry({ amount: -10_000 })] })
  await remove(await saveInvoice(anInvoiceInput()))
  const later = await saveInvoice(anInvoiceInput())
  expect((await restoreAll()).notes).toHaveLength(notes)
  expect(getData().payments).toMatchObject([{ invoiceId: later }])
})

// The 30,000 is more than invoice-1 asks, and the rest pays the later sale. With both in the
// trash, that credit exists again only once the overpayment is back, so the restore has to reckon
// with what comes along in the same batch. Otherwise the later sale would return unpaid.
it('pays a sale again from the credit that a payment leaves which comes back with it', async () => {
  await seed({ invoices: [anInvoice()] })
  await addPayment('invoice-1', 30_000)
  const [overpaid] = getData().payments ?? []
  const later = await saveInvoice(anInvoiceInput())
  expect(getData().payments).toHaveLength(2)
  await deleteInvoice(later)
  await deletePayment(overpaid?.id ?? '')
  expect((await restoreAll()).notes).toEqual([])
  expect(getData().payments).toHaveLength(2)
})

// Deleting the customer takes his 10,000 along and frees the cheque, which is then cashed for
// huda. If his entry came back too, one cheque would have brought in 20,000.
it('leaves out the money of a customer whose cheque was cashed for somebody else', async () => {
  await clearReceivedCheque(cheque, { ...tender, partyId: 'customer-1' })
  await deleteCustomer('customer-1')
  await clearReceivedCheque(cheque, { ...tender, partyId: 'huda' })
  expect((await restoreAll()).notes).toEqual([expect.stringContaining('أُقفل من جديد')])
  expect(getData().entries).toMatchObject([{ partyId: 'huda' }])
})

// 10,000 against a sale of 4,000 is split over several rows. The cheque falls back to pending with
// the last of them, not with the first.
it('keeps a cheque cashed for as long as a part of its money stands, whichever comes and goes', async () => {
  await seed({ invoices: [anInvoice({ total: 4_000 })] })
  await clearReceivedCheque(cheque, { ...tender, partyId: 'customer-1' })
  const status = () => storedRow('cheques', 'cheque')?.status

  await deleteInvoice('invoice-1')
  for (const { id } of getData().entries ?? []) {
    expect(status()).toBe('cleared')
    await deleteEntry(id)
  }
  expect(status()).toBe('pending')
  // The sale alone brings no money back, so the cheque has to stay pending. The restore after it
  // takes the rest of the trash, and with it the full 10,000.
  await restoreTrash((await storedTrash()).filter(({ kind }) => kind === 'invoice'))
  expect([status(), moneyIn()]).toEqual(['pending', 0])
  await restoreAll()
  expect([status(), moneyIn()]).toEqual(['cleared', 10_000])
})

it('prints one receipt under one number, also when a sale that it paid was in the trash the first time', async () => {
  await seed({ invoices: ['a', 'b'].map((id) => anInvoice({ id, number: id })) })
  const { groupId = '' } = await payCustomerAccount('customer-1', 20_000)
  const receipt = { kind: 'group', groupId } as const
  const print = () => issueVoucherSerial(receipt, { manageExpenses: false })

  // With this sale in the trash, the first print covers b alone. Once it is back, the same group
  // is worth 20,000 again, and printing has to give number 1 once more instead of 2.
  await deleteInvoice('a')
  expect(await print()).toEqual(['1'])
  await restoreAll()
  expect(moneyRecordView(getData(), receipt)).toMatchObject({ serials: ['1'], amount: 20_000 })
  expect(await print()).toEqual(['1'])
  // The paper now names both, so the number stands for as long as either does.
  await deleteInvoice('b')
  // The array is filled from left to right, so the voids are read after the print is done.
  expect([await print(), voidedReceipts()]).toEqual([['1'], []])
})

// Receipt 7 stands for three rows: the payments of a and b, and 5,000 on the account. Its number
// is voided when none of them is left, and the void is lifted as soon as one returns.
it('voids a receipt with the last of what it was given for, and only until some of it is back', async () => {
  const receipt = { groupId: 'together', receiptNumber: 7 }
  await seed({
    invoices: ['a', 'b'].map((id) => anInvoice({ id, number: id })),
    payments: ['a', 'b'].map((id) => aPayment({ ...receipt, id: `paid-${id}`, invoiceId: id })),
    entries: [aPartyEntry({ ...receipt, amount: -5_000 })],
  })
  await deletePayment('paid-b')
  await deleteInvoice('a')
  expect(voidedReceipts()).toEqual([])
  await deleteInvoice('b')
  await deleteCustomer('customer-1')
  expect(voidedReceipts()).toEqual(['7'])

  const items = await storedTrash()
  await restoreTrash(items.filter(({ kind }) => kind === 'customer'))
  expect(voidedReceipts()).toEqual([])
  await deleteCustomer('customer-1')
  // Puts the customer back without his entry, so that the payment of b has to lift the void by
  // itself.
  await seed({ customers: [aCustomer()] })
  await restoreTrash(items.filter(({ docId }) => docId === 'b' || docId === 'paid-b'))
  expect(voidedReceipts()).toEqual([])
  await deleteInvoice('b')
  expect(voidedReceipts()).toEqual(['7'])
})

// 16,500 is the sale of 4,500 plus the opening balance of 12,000, so the receipt has one payment
// and one entry. Typing it anew settles both debts, and either row would then count twice. With
// undefined the filter lets both through, hence two refusals instead of one.
it.each(['payment', 'entry', undefined])(
  'brings nothing back of a receipt that was typed anew: %s',
  async (alone) => {
    await seed({
      invoices: [anInvoice({ total: 4_500 })],
      entries: [aPartyEntry({ kind: 'opening', amount: 12_000 })],
    })
    const { groupId = '' } = await payCustomerAccount('customer-1', 16_500)
    await voidMoneyRecord({ kind: 'group', groupId })
    await payCustomerAccount('customer-1', 16_500)
    const books = getData()
    const items = (await storedTrash()).filter(({ kind }) => !alone || kind === alone)

    const { done, refused } = await restoreTrash(items)
    expect(done).toEqual([])
    expect(refused).toHaveLength(alone ? 1 : 2)
    for (const { message } of refused) expect(message).toContain('من جديد بعد حذف')
    expect(getData()).toMatchObject({ payments: books.payments, entries: books.entries })
  },
)

// 260,000 settles both sales, while the 200,000 typed later goes wholly to the older one, which
// still lacks 40,000. The 20,000 of the newer sale was not paid again, but a part of its receipt
// was, and the message has to say just that.
it('says of a receipt that was typed anew with less only that a part of it was paid again', async () => {
  await seed({
    invoices: [
      anInvoice({ id: 'old', total: 240_000, date: '2024-05-01' }),
      anInvoice({ id: 'new', total: 20_000, date: '2024-05-02' }),
    ],
  })
  const { groupId = '' } = await payCustomerAccount('customer-1', 260_000)
  await voidMoneyRecord({ kind: 'group', groupId })
  await payCustomerAccount('customer-1', 200_000)
  const ofNew = (await storedTrash()).filter(
    ({ payload }) => payload.kind === 'payment' && payload.payment.invoiceId === 'new',
  )
  const { refused } = await restoreTrash(ofNew)
  expect(refused).toMatchObject([{ message: expect.stringContaining('جزء من هذا الإيصال') }])
  expect(getData().payments).toMatchObject([{ invoiceId: 'old', amount: 200_000 }])
})

it('clears the cheque of an expense again when its deletion is undone', async () => {
  const id = await clearIssuedCheque(cheque, { ...tender, partyId: 'supplier-1' })
  const deleted = await deleteExpense(id)
  if (deleted) await restoreExpense(deleted)
  expect(storedRow('cheques', 'cheque')).toMatchObject({ status: 'cleared', paymentId: id })
})

// Both records share the id expense-1 and differ in createdAt and amount. Putting the first one
// back would overwrite the 7,000 recorded after it.
it('keeps an expense that was recorded anew under its id', async () => {
  await seed({ expenses: [anExpense({ createdAt: '2024-05-07T10:00:00.000Z' })] })
  await deleteExpense('expense-1')
  await seed({ expenses: [anExpense({ amount: 7_000, createdAt: '2024-05-08T10:00:00.000Z' })] })
  expect((await restoreAll()).refused).toHaveLength(1)
  expect(getData().expenses).toMatchObject([{ amount: 7_000 }])
})

it('does not bring back the wage of a day that was paid again since', async () => {
  const project = aProject()
  const day = aLabourDay()
  await seed({ projects: [project], labourDays: [day] })
  const pay = () => payLabour({ workerName: day.workerName, days: [day], project })
  await deleteExpense(await pay())
  const again = await pay()
  expect((await restoreAll()).refused).toHaveLength(1)
  expect(getData().expenses).toMatchObject([{ id: again }])
})

// Stock shows a void that counts twice. The sale takes 2 of each (8 and 8), the first void returns
// them, and its deletion takes them again. The edit gives the rice back (8 and 10), and the second
// void the sugar (10 and 10). The first void on top would make 12 and 12.
it('keeps the second void of a sale that was edited after the first', async () => {
  const id = await saveInvoice(anInvoiceInput({ items: [sugar, rice], initialPaid: 20_000 }))
  const first = await voidSale(id, 'خطأ')
  await deleteInvoice(first.id)
  await saveInvoice({ ...saved(id), items: [sugar], paidInAll: 10_000 })
  await voidSale(id, 'خطأ')
  expect((await restoreAll()).refused).toHaveLength(1)
  expect([stock('sugar'), stock('rice')]).toEqual([10, 10])
  expect(getData().payments?.map(({ amount }) => amount)).toEqual([10_000, 10_000])
})

// The return points at its goods by position: index 0 was sugar. After the edit index 0 is rice,
// so the same return would bring back the wrong goods.
it('refuses a return whose line has other goods since', async () => {
  const id = await saveInvoice(anInvoiceInput({ items: [sugar, rice] }))
  const returnId = await createCustomerReturn(saved(id), {
    allocations: [{ invoiceId: id, lineIndex: 0, qty: 2 }],
  })
  await deleteInvoice(returnId ?? '')
  await saveInvoice({ ...saved(id), items: [rice, sugar] })
  expect((await restoreAll()).refused).toHaveLength(1)
})
