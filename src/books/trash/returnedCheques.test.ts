/*
 * Checks what becomes of money in the books when its cheque turns out to be returned. Where the
 * day of the money is open, the money is voided; where it is closed, the money stays. For a
 * customer's cheque, a new entry dated today then takes the amount out of the bank and charges it
 * to his account. Those cases clear the cheque first, then close May 2024 and then return it, an
 * order they need because the closing is what makes the money stay. Rows are also deleted and
 * restored in different orders, to show that no amount counts twice.
 */
import { clearReceivedCheque } from '@/books/expenses/clearCheque'
import { restoreExpense } from '@/books/expenses/deleteExpense'
import { saveSettings } from '@/books/frame/settings'
import { saveClosing } from '@/books/parties/closings'
import { spendCreditOnInvoice } from '@/books/parties/credit'
import { deleteEntry, restoreEntry } from '@/books/parties/deleteEntry'
import { addCredit, setOpeningBalance } from '@/books/parties/entries'
import { addPayment, payCustomerAccount } from '@/books/sales/collect'
import { deleteInvoice, restoreInvoice } from '@/books/sales/deleteInvoice'
import { deletePayment, restorePayment } from '@/books/sales/deletePayment'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { voidSale } from '@/books/sales/voidSale'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf, expectBooksToAgree } from '@/core/accounting/testing/laws'
import { aCheque, anExpense } from '@/core/money/testing/fixtures'
import { ageDebts } from '@/core/parties/debtors'
import { reckon } from '@/core/parties/reckoning'
import { accountBalanceOf, creditFor, invoiceRemainingFor, owingSalesOf } from '@/core/parties/remaining'
import { clientBalances, ledgerAsOf, receivedIn } from '@/core/projects/close/clientBalance'
import { aProject } from '@/core/projects/testing/fixtures'
import { propertyFigures } from '@/core/rentals/rentFigures'
import { deriveAll } from '@/core/sales/paymentState'
import { aClosing, aCustomer, anInvoice, anInvoiceLine } from '@/core/sales/testing/fixtures'
import { aLease, aProperty } from '@/core/trade/testing/fixtures'
import { type IsoDay, isoDay } from '@/core/values/days'
import { getData, storedRow } from '@/store/state/snapshot'
import { openTestBusiness, seed } from '@/store/testing/testBusiness'
import { unsettledDocuments } from '@/store/views/kept/invoices'
import { useCustomerLedger } from '@/store/views/parties'
import { returnClearedCheque, returnedYetPaid, takeBackReturned } from './returnedCheques'
import { voidMoneyRecord } from './voidMoneyRecord'

const expense = anExpense()
/**
 * Not cleared, yet its paymentId names an expense in the books: the pairing by which
 * returnedYetPaid picks out a cheque.
 */
const cheque = aCheque({ status: 'bounced', paymentId: expense.id })

// Voiding the expense would leave the cheque pending, so takeBackReturned writes the former status
// once more afterwards; "bounced" here depends on that write. Restoring the expense is then
// refused, or a returned cheque would have paid it after all.
it('takes the money of a returned cheque out of the books for good', async () => {
  await openTestBusiness({ cheques: [cheque], expenses: [expense] })
  await takeBackReturned()
  await expect(restoreExpense(expense)).rejects.toThrow('أُقفل من جديد')
  expect(getData()).toMatchObject({ cheques: [{ status: 'bounced' }], expenses: [] })
})

it('leaves the money of a closed period, which has then cleared its cheque', async () => {
  // The closing includes its own last day, so the date of the expense itself is enough to have the
  // void refused. takeBackReturned answers the refusal by setting the cheque to cleared, which
  // drops it from returnedYetPaid, and the next run leaves it alone.
  const settings = { booksClosedThrough: expense.date }
  await openTestBusiness({ settings, cheques: [cheque], expenses: [expense] })
  await takeBackReturned()
  expect(getData()).toMatchObject({ cheques: [{ status: 'cleared' }], expenses: [expense] })
  expect(returnedYetPaid(getData())).toEqual([])
})

describe('a cheque that the bank returns after its money had come in', () => {
  const received = aCheque({ id: 'received', date: '2024-05-09', number: '77' })
  const invoices = [anInvoice({ id: 'sale', total: 6_000, customerId: 'customer-1' })]

  // The 10,000 pays the sale with 6,000, as received-paid-sale, and leaves 4,000 on the account,
  // as the entry received-paid-customer-1. Both belong to the group received-paid. May is still
  // open here; each test settles for itself whether it closes before the cheque is returned.
  beforeEach(async () => {
    await openTestBusiness({ cheques: [received], customers: [aCustomer()], invoices })
    const tender = { partyId: 'customer-1', amount: 10_000, method: 'cheque', bankAccountId: 'main' }
    await clearReceivedCheque(received, tender)
  })

  it('leaves a closed month as it was: its money leaves the bank today, and he owes it on his account', async () => {
    await saveSettings({ booksClosedThrough: '2024-05-31' })
    const { payments, entries = [] } = getData()
    await returnClearedCheque('received')

    // One entry for the whole cheque: 6,000 of the payment and 4,000 of the entry. His account
    // then stands at 6,000 − 6,000 − 4,000 + 10,000 = 6,000, the price of the sale.
    const returned = {
      kind: 'credit',
      amount: 10_000,
      date: isoDay(),
      bankAccountId: 'main',
      note: 'صك مرتجع 77',
    }
    expect(getData()).toMatchObject({ payments, entries: [...entries, returned] })
    expect(storedRow('cheques', 'received')).toEqual({ ...received, status: 'bounced' })
    expect(accountBalanceOf(getData(), 'customer-1')).toBe(6_000)
    // 10,000 came in and 10,000 went out, and an account that comes to nothing is absent from the
    // balances instead of standing at 0.
    expect(balancesOf(journalOfLedger(getData())).get('bank:main')).toBeUndefined()
    expectBooksToAgree(getData())
    // The cheque is bounced by now and no longer names its payment, so the second call is refused
    // before it writes. Another entry would charge him the 10,000 twice.
    await expect(returnClearedCheque('received')).rejects.toThrow('لا توجد دفعة')

    await payCustomerAccount('customer-1', 6_000)
    expect(accountBalanceOf(getData(), 'customer-1')).toBe(0)
  })

  it('leaves the sales that it had paid as old as they are, and gives no money back for them', async () => {
    const older = anInvoice({ id: 'older', total: 3_000, date: '2024-01-07', dueDate: '2024-02-01' })
    // Takes the place of the business opened in beforeEach. The 1,000 in cash goes to the older
    // sale. Of the cheque, 2,000 settles the rest of that sale, 6,000 the other one, and 2,000 is
    // left as credit.
    await openTestBusiness({ cheques: [received], customers: [aCustomer()], invoices: [...invoices, older] })
    await payCustomerAccount('customer-1', 1_000, 'cash', '2024-01-07')
    await clearReceivedCheque(received, { partyId: 'customer-1', amount: 10_000, method: 'cheque' })
    await saveSettings({ booksClosedThrough: '2024-05-31' })
    await returnClearedCheque('received')

    // Looks at the books as of 15 June 2024, so that the ages do not depend on the day on which
    // the tests run.
    const owed = () => {
      const open = unsettledDocuments({ ...getData(), today: '2024-06-15' })
      const sales = open.filter(({ uncovered }) => uncovered > 0)
      return {
        sales: sales.map(({ id, paid, due, status, overdue }) => ({ id, paid, due, status, overdue })),
        ages: ageDebts(open, getData().entries, '2024-06-15'),
      }
    }
    // The 1,000 paid in cash still counts; the 2,000 from the cheque is asked again. Due on 1
    // February, it is 135 days late on 15 June and falls under over90, although the cheque came
    // back only today.
    const partOfOlder = { id: 'older', paid: 1_000, due: 2_000, status: 'partial', overdue: true }
    const none = { current: 0, d30: 0, d60: 0, d90: 0, over90: 0 }
    // Without the return entry, the cheque's money counts again and neither sale owes anything.
    // Restoring the entry has to bring both debts back at their old age.
    const returned = await deleteEntry('received-returned')
    expect(owingSalesOf(getData(), 'customer-1')).toMatchObject([{ owing: 0 }, { owing: 0 }])
    if (returned) await restoreEntry(returned)
    expect(owed()).toEqual({
      sales: [{ id: 'sale', paid: 0, due: 6_000, status: 'unpaid', overdue: false }, partOfOlder],
      ages: { ...none, d60: 6_000, over90: 2_000 },
    })

    // The 6,000 that had paid this sale went back through the bank, so voiding it hands nothing
    // out. It lowers what he owes from 8,000 to 2,000.
    expect(await voidSale('sale', 'غلط')).toMatchObject({ refunded: 0 })
    expect(owed()).toEqual({ sales: [partOfOlder], ages: { ...none, over90: 2_000 } })
    expect(accountBalanceOf(getData(), 'customer-1')).toBe(2_000)

    await payCustomerAccount('customer-1', 2_000)
    expect(owed()).toEqual({ sales: [], ages: none })
    expect(accountBalanceOf(getData(), 'customer-1')).toBe(0)
    expect(creditFor(getData(), 'customer-1')).toBe(0)
    expectBooksToAgree(getData())
  })

  // In the first case the cheque is 4,000 more than the sale, and that surplus pays the later
  // sale, so it is lost with the cheque. In the second the cheque covers just the sale, and the
  // 4,000 spent later was his own, so the later sale stays paid.
  it.each([
    { credit: 'beyond his debt', amount: 10_000, ahead: 0, left: 4_000 },
    { credit: 'that he had besides', amount: 6_000, ahead: 4_000, left: 0 },
  ])('asks $left again for a later sale paid with credit $credit', async ({ amount, ahead, left }) => {
    const later = anInvoice({ id: 'later', total: 4_000, date: '2024-06-03' })
    await openTestBusiness({ cheques: [received], customers: [aCustomer()], invoices })
    await clearReceivedCheque(received, { partyId: 'customer-1', amount, method: 'cheque' })
    // The cheque has to be cleared before this line, while its month is open. The credit and the
    // later sale are dated in June and so stay outside the closing.
    await saveSettings({ booksClosedThrough: '2024-05-31' })
    await addCredit('customer', 'customer-1', -ahead, '2024-06-02')
    await seed({ invoices: [later] })
    await spendCreditOnInvoice('customer-1', 'later', 4_000, '2024-06-03')

    await returnClearedCheque('received')
    expect(invoiceRemainingFor(getData(), 'later')).toBe(left)
    expect(accountBalanceOf(getData(), 'customer-1')).toBe(6_000 + left)
    expectBooksToAgree(getData())
  })

  // The 10,000 settles the opening balance of 3,000 and leaves 7,000 as credit. The later sale
  // spends 4,000 of it, so 3,000 is left until the cheque is returned.
  it('owes again, as old as they are, an opening balance and a sale of the closed month paid from its credit', async () => {
    const later = anInvoice({ id: 'later', total: 4_000, date: '2024-05-12', dueDate: '2024-05-20' })
    await openTestBusiness({
      cheques: [received],
      customers: [aCustomer(), aCustomer({ id: 'customer-2', name: 'هدى' })],
    })
    await setOpeningBalance('customer', 'customer-1', 3_000, '2024-01-07')
    await clearReceivedCheque(received, { partyId: 'customer-1', amount: 10_000, method: 'cheque' })
    await seed({ invoices: [later] })
    await spendCreditOnInvoice('customer-1', 'later', 4_000, '2024-05-12')
    await saveSettings({ booksClosedThrough: '2024-05-31' })
    await returnClearedCheque('received')

    const owed = () => {
      const open = unsettledDocuments({ ...getData(), today: '2024-06-15' })
      return [open.filter(({ overdue }) => overdue).length, ageDebts(open, getData().entries, '2024-06-15')]
    }
    const none = { current: 0, d30: 0, d60: 0, d90: 0, over90: 0 }
    const returned = await deleteEntry('received-returned')
    expect([owed(), creditFor(getData(), 'customer-1')]).toEqual([[0, none], 3_000])
    if (returned) await restoreEntry(returned)
    // Each debt has its own age on 15 June: the sale, due on 20 May, is 26 days late, and the
    // opening balance dates from January. The one overdue document is the sale, as the opening
    // balance is an entry and not a document.
    expect(owed()).toEqual([1, { ...none, d30: 4_000, over90: 3_000 }])
    expectBooksToAgree(getData())

    await saveSettings({ booksClosedThrough: undefined })
    // Moves the sale to another customer while the payment that the cheque had funded is bounced.
    // Its 4,000 must go along as a debt, and the first customer keeps his opening 3,000.
    await saveInvoice({ ...later, items: [anInvoiceLine({ unitPrice: 4_000 })], customerId: 'customer-2' })
    const balances = ['customer-1', 'customer-2'].map((id) => accountBalanceOf(getData(), id))
    expect(balances).toEqual([3_000, 4_000])
  })

  // With the month open again, the old rows could be deleted although the return entry has already
  // taken their money out. Each way of doing so has to be refused while that entry stands, or the
  // 10,000 would leave twice.
  it('takes its money out once, whatever is deleted when the month is open again', async () => {
    await saveSettings({ booksClosedThrough: '2024-05-31' })
    await returnClearedCheque('received')
    await saveSettings({ booksClosedThrough: undefined })
    const receipt = { kind: 'group', groupId: 'received-paid' } as const

    // The payment goes with its sale but must not turn into credit, since its money is no longer
    // there; the account comes to 0 and not to −6,000.
    const sale = await deleteInvoice('sale')
    expect(accountBalanceOf(getData(), 'customer-1')).toBe(0)
    if (sale) await restoreInvoice(sale)
    expect(invoiceRemainingFor(getData(), 'sale')).toBe(6_000)
    await expect(deletePayment('received-paid-sale')).rejects.toThrow('أرجع المصرف')
    await expect(deleteEntry('received-paid-customer-1')).rejects.toThrow('أرجع المصرف')
    await expect(voidMoneyRecord(receipt)).rejects.toThrow('أرجع المصرف')

    // The other order is allowed: first the return entry, then the receipt. After that the entry
    // cannot come back, because the rows whose money it takes out are gone.
    const returned = await deleteEntry('received-returned')
    await voidMoneyRecord(receipt)
    if (returned) await expect(restoreEntry(returned)).rejects.toThrow('استعد الدفعة')
    expect(accountBalanceOf(getData(), 'customer-1')).toBe(6_000)
    expect(storedRow('cheques', 'received')?.status).toBe('pending')
  })

  // The later sale is paid with the 4,000 that the cheque had left as credit, so the return
  // reopens it as well. Its payment goes into the trash while it is bounced and comes back after
  // the return entry is gone. It must then count as paid money again.
  it('asks nothing again for a payment that comes back from the trash once its entry is gone', async () => {
    await seed({ invoices: [anInvoice({ id: 'later', total: 4_000, date: '2024-05-12' })] })
    await spendCreditOnInvoice('customer-1', 'later', 4_000, '2024-05-12')
    await saveSettings({ booksClosedThrough: '2024-05-31' })
    await returnClearedCheque('received')
    await saveSettings({ booksClosedThrough: undefined })
    expect(invoiceRemainingFor(getData(), 'later')).toBe(4_000)

    const fromCredit = getData().payments?.find(({ fromBalance }) => fromBalance)
    const deleted = await deletePayment(fromCredit?.id ?? '')
    const returned = await deleteEntry('received-returned')
    if (deleted) await restorePayment(deleted)
    const left = () => [invoiceRemainingFor(getData(), 'later'), creditFor(getData(), 'customer-1')]
    expect(left()).toEqual([0, 0])

    // The return entry also names this payment. With one of its rows missing, it may not be
    // restored. What remains owed is the 6,000 of the sale, while the later one stays paid.
    await deletePayment('received-paid-sale')
    if (returned) await expect(restoreEntry(returned)).rejects.toThrow('استعد الدفعة')
    expect(accountBalanceOf(getData(), 'customer-1')).toBe(6_000)
  })

  it('leaves a project as it stood at the end of the closed month', async () => {
    const project = aProject({ id: 'house', customerId: 'customer-1' })
    const sale = anInvoice({ id: 'sale', total: 5_000, date: '2024-05-07', projectId: 'house' })
    await openTestBusiness({
      cheques: [received],
      customers: [aCustomer()],
      projects: [project],
      invoices: [sale],
    })
    await clearReceivedCheque(received, { partyId: 'customer-1', amount: 5_000, method: 'cheque' })
    await saveSettings({ booksClosedThrough: '2024-05-31' })
    await returnClearedCheque('received')
    const standing = (day: IsoDay) => clientBalances(ledgerAsOf(getData(), day)).get(project.id)
    // The same sale seen on two days: settled at the end of May, as the closed books had it, and
    // owed in full once the return is dated.
    expect([standing('2024-05-31'), standing(isoDay())]).toEqual([0, 5_000])

    await addPayment('sale', 5_000)
    const cameIn = (from: IsoDay, to: IsoDay) => receivedIn('house', getData(), { from, to })
    // The return counts as −5,000 on its own day. Together with the 5,000 paid afterwards, the
    // time since June comes to 0, and May keeps its 5,000.
    expect([cameIn('2024-05-01', '2024-05-31'), cameIn('2024-06-01', isoDay())]).toEqual([5_000, 0])
  })

  it('is no rent that a property has collected', async () => {
    const rent = anInvoice({ id: 'sale', total: 6_000, recurringId: 'lease-1' })
    await seed({ properties: [aProperty()], leases: [aLease()], invoices: [rent] })
    await saveSettings({ booksClosedThrough: '2024-05-31' })
    await returnClearedCheque('received')
    const collected = (from: IsoDay, to: IsoDay) =>
      propertyFigures(aProperty(), getData(), from, to, isoDay()).collected
    // The second span takes in both May and the day of the return: 6,000 − 6,000 = 0.
    expect([collected('2024-05-01', '2024-05-31'), collected('2024-05-01', isoDay())]).toEqual([6_000, 0])
  })

  // The bounced payment is still in the list that goes into the reckoning, but it must not count
  // as paid. The total paid is therefore 0 or the 6,000 paid anew, never the old 6,000 on top.
  it.each([
    { final: 'before he pays again', paid: 0, carried: 6_000 },
    { final: 'once he has paid again', paid: 6_000, carried: 0 },
  ])('leaves its sale open on a final invoice issued $final', async ({ paid, carried }) => {
    await saveSettings({ booksClosedThrough: '2024-05-31' })
    await returnClearedCheque('received')
    await addPayment('sale', paid)

    const { payments } = getData()
    const figures = reckon(deriveAll(getData().invoices, payments), payments)
    expect(figures).toMatchObject({ totalSales: 6_000, totalPaid: paid, balance: carried })
    await saveClosing({ ...aClosing({ ...figures, invoiceIds: ['sale'] }), date: isoDay() })
    const lines = useCustomerLedger.read('customer-1')?.lines ?? []
    const line = lines.find(({ children }) => children)
    // Should no line have children, this gives undefined, which fails even where 0 is expected.
    expect(line && line.debit - line.credit).toBe(carried)
    expect(lines.at(-1)?.balance).toBe(carried)
  })

  // Deleting the return entry gives the cheque its paymentId and clearedAt again, not just its
  // status. Without the paymentId, a later return could not find the money.
  it('is as it was once its return is taken back, and can come back again', async () => {
    await saveSettings({ booksClosedThrough: '2024-05-31' })
    await returnClearedCheque('received')
    const returned = await deleteEntry('received-returned')
    const clearedAt = expect.any(String)
    const cleared = { ...received, status: 'cleared', paymentId: 'received-paid-sale', clearedAt }
    expect(storedRow('cheques', 'received')).toEqual(cleared)
    if (returned) await restoreEntry(returned)
    expect(storedRow('cheques', 'received')).toEqual({ ...received, status: 'bounced' })

    // The first return entry lies in the trash when the cheque is returned anew under the same
    // entry id. The balance of 6,000 shows that the 10,000 was charged once.
    await deleteEntry('received-returned')
    await returnClearedCheque('received')
    expect(accountBalanceOf(getData(), 'customer-1')).toBe(6_000)
    expectBooksToAgree(getData())
  })

  // No closing here, so the void succeeds for the whole group: the payment of 6,000 and the entry
  // of 4,000 both go. No return entry is written, or he would be charged for money that the books
  // no longer hold.
  it('takes the payment back where its day is open', async () => {
    await returnClearedCheque('received')
    expect(getData()).toMatchObject({ payments: [], entries: [], cheques: [{ status: 'bounced' }] })
  })
})
