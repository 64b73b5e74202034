/*
 * Checks the running balances of a customer's statement over his whole history, over 30 days and
 * for one project. A shared account goes, whole or cut down by projectAccount, into statementLines
 * with the window that statementWindow gives. With a window, the first balance is what had built
 * up before it.
 */
import { deriveAll } from '@/core/sales/paymentState'
import { aClosing, anInvoice, aPartyEntry, aPayment } from '@/core/sales/testing/fixtures'
import { type PartyAccount, projectAccount, statementLines, statementWindow } from './statementPeriod'

/**
 * The dates lie around the edges of the 30 days that end on 2024-03-31. The window goes back 29
 * days, to 2024-03-02, so "eve" falls just before it, "first-day" on its first day and "tomorrow"
 * just after it.
 */
const account: PartyAccount = {
  documents: [
    anInvoice({ id: 'eve', date: '2024-03-01', total: 100, projectId: 'villa' }),
    anInvoice({ id: 'first-day', date: '2024-03-02', total: 20 }),
    anInvoice({ id: 'tomorrow', date: '2024-04-01', total: 3 }),
  ],
  payments: [aPayment({ invoiceId: 'eve', date: '2024-03-31', amount: 40 })],
  entries: [aPartyEntry({ kind: 'opening', date: '2024-01-01', amount: 1_000 })],
  closings: [aClosing({ invoiceIds: ['tomorrow'], date: '2024-04-02' })],
}

// The project has no part in the opening 1,000: it starts from the 100 of "eve", and the payment
// of 40 leaves 60.
it.each([
  { of: 'all time', period: 'all', shown: account, balances: [1_000, 1_100, 1_120, 1_080, 1_083] },
  { of: '30 days, after what came before', period: '30', shown: account, balances: [1_100, 1_120, 1_080] },
  { of: 'a project alone', period: '30', shown: projectAccount(account, 'villa'), balances: [100, 60] },
] as const)('the statement of $of', ({ period, shown, balances }) => {
  const lines = statementLines(shown, statementWindow(period, '2024-03-31'))
  expect(lines.map(({ balance }) => balance)).toEqual(balances)
})

it.each(['all', '30'] as const)('asks again for what a cheque had paid that bounced later: %s', (period) => {
  const payments = [aPayment({ invoiceId: 'eve', date: '2024-03-10', amount: 100, bounced: true })]
  // The entry stands for 130 over two payments, but only one of them was made in this project.
  // projectAccount therefore puts 100 in place of the 130, which is what the sale is owed again.
  const returned = aPartyEntry({
    date: '2024-03-20',
    amount: 130,
    kind: 'credit',
    bounces: ['payment-1', 'other'],
  })
  const documents = deriveAll(account.documents, payments)
  const villa = projectAccount({ documents, payments, entries: [returned], closings: [] }, 'villa')
  // Both periods give the same three balances: the first is the sale itself in the whole history,
  // and the opening balance in the 30 days.
  const lines = statementLines(villa, statementWindow(period, '2024-03-31'))
  expect(lines.map(({ balance }) => balance)).toEqual([100, 0, 100])
})

it('says where money came from that another sale of his had not paid, and leads to the sale that it pays', () => {
  const spent = [{ sourceId: 'an entry', saleId: 'eve', amount: 40 }]
  // The source is not among the documents, so the note has no invoice number to give and speaks of
  // his balance, and the link falls back to the sale that was paid.
  const lines = statementLines(projectAccount({ ...account, payments: [], spent }, 'villa'), undefined)
  expect(lines.at(-1)).toMatchObject({ note: 'سُدّد من رصيده', href: lines[0]?.href, balance: 60 })
})
