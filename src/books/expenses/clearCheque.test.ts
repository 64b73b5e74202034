/*
 * Clears received and issued cheques and checks both sides of the link: the record that holds the
 * money, and the cheque that names it. The books hold one pending cheque of each kind, a customer
 * with a sale to pay and one without, and a supplier. The last test reaches the same link from the
 * expense, through `saveExpense` and `deleteExpense`.
 */
import { aCheque, anExpense } from '@/core/money/testing/fixtures'
import { aCustomer, anInvoice, aSupplier } from '@/core/sales/testing/fixtures'
import { isoDay } from '@/core/values/days'
import { getData, storedRow } from '@/store/state/snapshot'
import { continueAs, openTestBusiness, seed, takeRefusedWrites } from '@/store/testing/testBusiness'
import { clearIssuedCheque, clearReceivedCheque } from './clearCheque'
import { deleteExpense } from './deleteExpense'
import { saveExpense } from './saveExpense'

const received = aCheque({ id: 'received', date: '2024-05-09' })
const issued = aCheque({ id: 'issued', kind: 'issued', date: '2024-05-10', projectId: 'villa' })
const tender = { amount: 10_000, method: 'cheque' }

beforeEach(() =>
  openTestBusiness({
    cheques: [received, issued],
    customers: [aCustomer(), aCustomer({ id: 'owes-nothing' })],
    suppliers: [aSupplier()],
    invoices: [anInvoice({ total: 50_000 })],
  }),
)

it("pays once, on the cheque's day, when a cashier confirms twice", async () => {
  await continueAs('cashier')
  const clear = () => clearReceivedCheque(received, { ...tender, partyId: 'customer-1' })
  // Both start before either is awaited. They take turns, so the second finds the cheque already
  // cleared and is refused before it writes money.
  const [first, second] = [clear(), clear()]
  await expect(second).rejects.toThrow('هذا الصك أُقفل من قبل.')

  const paymentId = (await first).payments[0]?.id
  expect(getData().payments).toMatchObject([{ id: paymentId, amount: 10_000, date: '2024-05-09' }])
  expect(storedRow('cheques', 'received')).toMatchObject({ status: 'cleared', paymentId })
  // The database turned down none of the cashier's writes.
  expect(await takeRefusedWrites()).toEqual([])
})

it('names the credit entry where the money paid no sale', async () => {
  await clearReceivedCheque(received, { ...tender, partyId: 'owes-nothing' })
  // With no sale to pay there is no payment row to name, so the cheque falls back to the credit
  // entry. Its amount is negative: 10,000 received is stored as -10,000.
  expect(getData().entries).toMatchObject([
    { id: storedRow('cheques', 'received')?.paymentId, amount: -10_000 },
  ])
})

it('pays today where the day of the cheque was closed meanwhile', async () => {
  // Covers the days of both cheques, 9 and 10 May, so neither can keep its own date.
  await seed({ settings: { booksClosedThrough: '2024-05-31' } })
  const today = isoDay()
  await clearReceivedCheque(received, { ...tender, partyId: 'customer-1' })
  await clearIssuedCheque(issued, { ...tender, partyId: 'supplier-1' })
  expect(getData()).toMatchObject({ payments: [{ date: today }], expenses: [{ date: today }] })
})

// The tender carries no project; it is taken from the cheque that is passed in.
it("pays a supplier under the cheque's project", async () => {
  const paymentId = await clearIssuedCheque(issued, { ...tender, partyId: 'supplier-1' })
  expect(getData().expenses).toMatchObject([
    { id: paymentId, supplierId: 'supplier-1', projectId: 'villa', date: '2024-05-10' },
  ])
  expect(storedRow('cheques', 'issued')).toMatchObject({ status: 'cleared', paymentId })
})

it('is cleared once by the expense that it paid, pays no other, and is open again without it', async () => {
  const rent = anExpense({ id: 'rent', method: 'cheque' })
  const byCheque = { chequeId: 'issued' }
  await saveExpense(rent, byCheque)
  // Saving the same expense again is accepted, since the cheque already names `rent`. Another
  // expense with this cheque is refused and leaves no row.
  await saveExpense(rent, byCheque)
  await expect(saveExpense(anExpense({ id: 'other' }), byCheque)).rejects.toThrow('هذا الصك أُقفل من قبل.')
  expect(getData().expenses).toMatchObject([{ id: 'rent' }])
  expect(storedRow('cheques', 'issued')).toMatchObject({ status: 'cleared', paymentId: 'rent' })

  // The cheque must not stay cleared by an expense that is gone, so the deletion opens it again.
  await deleteExpense('rent')
  expect(storedRow('cheques', 'issued')).toMatchObject({ status: 'pending' })
})
