/*
 * Derives a journal from an opening, a transfer and some expenses, then has drawerCount tell one
 * cashier's shift from it.
 */
import { journalOfLedger } from '@/core/ledger/journal/journalOfLedger'
import { drawerCount } from './drawer'
import { anExpense, aTransfer } from './fixtures'

it('counts the cash that the cashier, or nobody, handled during the shift', () => {
  // Both bounds belong to the shift: the transfer made at `to` and the expense made at `from`
  // count.
  const [from, to] = ['2024-05-07T08:00:00.000Z', '2024-05-07T16:00:00.000Z']
  const journal = journalOfLedger({
    settings: { opening: { date: '2024-05-07', cash: 9_000_000, bank: 0, stock: 0 } },
    transfers: [aTransfer({ from: 'bank', to: 'cash', amount: 500, createdAt: to, createdBy: 'cashier' })],
    expenses: [
      anExpense({ id: 'at the opening', amount: 1, createdAt: from, createdBy: 'cashier' }),
      anExpense({ id: 'of nobody, with a day alone', amount: 20, date: '2024-05-07' }),
      anExpense({ id: 'just before', createdAt: '2024-05-07T07:59:59.999Z' }),
      anExpense({ id: 'the day after', date: '2024-05-08' }),
      anExpense({ id: 'of another', createdAt: from, createdBy: 'owner' }),
      anExpense({ id: 'through the bank', createdAt: from, method: 'bank' }),
    ],
  })
  // Paid out is 1 + 20, and 100 + 500 − 21 leaves 579. The opening cash of 9,000,000 stays out of
  // the takings.
  expect(drawerCount(journal, 100, from, to, 'cashier')).toEqual({
    float: 100,
    takings: 500,
    paidOut: 21,
    expected: 579,
  })
})
