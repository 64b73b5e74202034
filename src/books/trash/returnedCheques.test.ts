import { restoreExpense } from '@/books/expenses/deleteExpense'
import { aCheque, anExpense } from '@/core/money/testing/fixtures'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { returnedYetPaid, takeBackReturned } from './returnedCheques'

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
