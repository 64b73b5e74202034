import { clearReceivedCheque } from '@/books/expenses/clearCheque'
import { restoreExpense } from '@/books/expenses/deleteExpense'
import { saveSettings } from '@/books/frame/settings'
import { payCustomerAccount } from '@/books/sales/collect'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf, expectBooksToAgree } from '@/core/accounting/testing/laws'
import { aCheque, anExpense } from '@/core/money/testing/fixtures'
import { accountBalanceOf } from '@/core/parties/remaining'
import { aCustomer, anInvoice } from '@/core/sales/testing/fixtures'
import { isoDay } from '@/core/values/days'
import { getData, storedRow } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { returnClearedCheque, returnedYetPaid, takeBackReturned } from './returnedCheques'

const expense = anExpense()
const cheque = aCheque({ status: 'bounced', paymentId: expense.id })

it('takes the money of a returned cheque out of the books for good', async () => {
  await openTestBusiness({ cheques: [cheque], expenses: [expense] })
  await takeBackReturned()
  await expect(restoreExpense(expense)).rejects.toThrow('أُقفل من جديد')
  expect(getData()).toMatchObject({ cheques: [{ status: 'bounced' }], expenses: [] })
})

it('leaves the money of a closed period, which has then cleared its cheque', async () => {
  const settings = { booksClosedThrough: expense.date }
  await openTestBusiness({ settings, cheques: [cheque], expenses: [expense] })
  await takeBackReturned()
  expect(getData()).toMatchObject({ cheques: [{ status: 'cleared' }], expenses: [expense] })
  expect(returnedYetPaid(getData())).toEqual([])
})

describe('a cheque that the bank returns after its money had come in', () => {
  const received = aCheque({ id: 'received', date: '2024-05-09', number: '77' })
  const invoices = [anInvoice({ id: 'sale', total: 6_000, customerId: 'customer-1' })]

  beforeEach(async () => {
    await openTestBusiness({ cheques: [received], customers: [aCustomer()], invoices })
    const tender = { partyId: 'customer-1', amount: 10_000, method: 'cheque', bankAccountId: 'main' }
    await clearReceivedCheque(received, tender)
  })

  it('leaves a closed month as it was: its money leaves the bank today, and he owes it on his account', async () => {
    await saveSettings({ booksClosedThrough: '2024-05-31' })
    const { payments, entries = [] } = getData()
    await returnClearedCheque('received')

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
    expect(balancesOf(journalOfLedger(getData())).get('bank:main')).toBeUndefined()
    expectBooksToAgree(getData())
    await expect(returnClearedCheque('received')).rejects.toThrow('لا توجد دفعة')

    await payCustomerAccount('customer-1', 6_000)
    expect(accountBalanceOf(getData(), 'customer-1')).toBe(0)
  })

  it('takes the payment back where its day is open', async () => {
    await returnClearedCheque('received')
    expect(getData()).toMatchObject({ payments: [], entries: [], cheques: [{ status: 'bounced' }] })
  })
})
