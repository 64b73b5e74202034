/*
 * Draws the whole page over a small test business and looks for the words that a user would read,
 * in the empty list and on a return's row.
 */
import { fireEventAsync, renderAsync, screen } from '@testing-library/react-native'

import { anInvoice, aPartyEntry, aPayment } from '@/core/sales/testing/fixtures'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { Movements } from './Movements'
import { MOST_LISTED } from './useMovements'

// No number contains a B, so the search finds nothing. One sale more than the list holds turns the
// advice from changing the search to looking among the older documents.
it.each([
  { sales: 1, advice: /^جرّب/ },
  { sales: MOST_LISTED + 1, advice: /ما قبلها تجده في «المستندات»/ },
])('says of $sales sales where one that it does not find may be', async ({ sales, advice }) => {
  const invoices = Array.from({ length: sales }, (_, at) => anInvoice({ id: `${at}`, number: `A${at}` }))
  await openTestBusiness({ invoices })
  await renderAsync(<Movements />)
  await fireEventAsync.changeText(screen.getByLabelText('ابحث بالاسم أو رقم المستند'), 'B')
  expect(screen.getByText(advice)).toBeTruthy()
})

// Of the 10,000 the ended discount takes 1,000, so handing back 9,000 settles the return in cash.
// With 5,000 or nothing handed back, the rest stands on the account.
it.each([
  { paidOut: 9_000, words: 'رُدّ نقدًا' },
  { paidOut: 5_000, words: 'على الحساب' },
  { paidOut: 0, words: 'على الحساب' },
])('says of goods for 10 whose discount of 1 ended, with $paidOut handed back: $words', async (back) => {
  await openTestBusiness({
    invoices: [anInvoice({ id: 'back', type: 'return' })],
    payments: back.paidOut ? [aPayment({ invoiceId: 'back', amount: back.paidOut })] : [],
    entries: [aPartyEntry({ id: 'back-waived', kind: 'adjustment', amount: 1_000, returnId: 'back' })],
  })
  await renderAsync(<Movements />)
  expect(screen.getByText(back.words)).toBeTruthy()
})
