/*
 * Checks both ways of gathering deletion targets, by customer and by filter, against one shared
 * set of books. Whole lists are compared, so the order of the targets counts as much as which ones
 * are found. Ids that the rows leave out, such as invoice-1 and customer-1, come from the
 * fixtures' defaults.
 */
import type { Books } from '@/core/books'
import { anExpense } from '@/core/money/testing/fixtures'
import { aClosing, anInvoice, aPartyEntry, aPayment } from '@/core/sales/testing/fixtures'
import { targetsFor } from '@/core/trash/testing/fixtures'
import { customerHistoryTargets, type DeleteFilter, targetsByFilter } from './choosingTargets'

/**
 * The first invoice has nothing between # and ], so it must not count as imported. entry-2 bears
 * the customer's id but is a supplier's, which keeps it out of his history.
 */
const books: Books = {
  closings: [aClosing({ date: '2024-06-01' })],
  invoices: [
    anInvoice({ date: '2024-05-01', notes: '[استيراد #] بلا رقم' }),
    anInvoice({ id: 'invoice-2', customerId: 'other', date: '2024-05-31', notes: '[استيراد #7] من الدفتر' }),
    anInvoice({ id: 'invoice-3', customerId: 'other', date: '2024-07-01', notes: '[استيراد #8]' }),
  ],
  payments: [
    aPayment({ date: '2024-05-02' }),
    aPayment({ id: 'payment-2', invoiceId: 'invoice-2', date: '2024-07-01' }),
  ],
  entries: [aPartyEntry(), aPartyEntry({ id: 'entry-2', party: 'supplier', partyId: 'customer-1' })],
  expenses: [anExpense({ id: 'expense-1', date: '2024-05-07' })],
}

it("gathers a customer's history, and him last", () => {
  const history = ['closing-1', 'invoice-1', 'payment-1', 'entry-1']
  expect(customerHistoryTargets(books, 'customer-1')).toEqual(targetsFor(...history))
  expect(customerHistoryTargets(books, 'customer-1', true)).toEqual(targetsFor(...history, 'customer-1'))
})

// payment-2 is dated 1 July, yet the import case ending on 31 May expects it, because its
// invoice-2 falls on that last day.
it.each<{ what: string; filter: DeleteFilter; ids: string[] }>([
  {
    what: 'a month, both ends included',
    filter: { from: '2024-05-01', to: '2024-05-31' },
    ids: ['invoice-1', 'invoice-2', 'payment-1', 'entry-1', 'entry-2', 'expense-1'],
  },
  { what: 'some kinds', filter: { kinds: ['expense', 'closing'] }, ids: ['closing-1', 'expense-1'] },
  {
    what: 'a customer, who has no expenses',
    filter: { customerId: 'other' },
    ids: ['invoice-2', 'invoice-3', 'payment-2'],
  },
  {
    what: 'imports, with payments of any day',
    filter: { imported: true, to: '2024-05-31' },
    ids: ['invoice-2', 'payment-2'],
  },
  {
    what: 'imports that had no notes of their own',
    filter: { imported: true, from: '2024-07-01' },
    ids: ['invoice-3'],
  },
])('filters by $what', ({ filter, ids }) => {
  expect(targetsByFilter(books, filter)).toEqual(targetsFor(...ids))
})
