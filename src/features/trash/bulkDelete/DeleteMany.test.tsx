/*
 * Renders the screen for deleting many records over small test businesses, and reads what it
 * offers and what it asks. The tests press the delete button and look at the last alert, but do
 * not agree to it, so no test here carries a deletion out. They cover what is ticked at first,
 * what a role is offered, and what the question says of stock, reports and receipts that cover
 * several payments.
 */
import { fireEvent, render, screen } from '@testing-library/react-native'

import { aCustomer, anInvoice, aPartyEntry, aPayment } from '@/core/sales/testing/fixtures'
import { openAlerts } from '@/platform/device/alerts'
import { continueAs, openTestBusiness } from '@/store/testing/testBusiness'
import { DeleteMany } from './DeleteMany'

/**
 * One customer with one invoice and one payment on it, which makes three rows for the owner.
 */
const BOOKS = {
  customers: [aCustomer({ id: 'c', name: 'سالم' })],
  invoices: [anInvoice({ id: 'i', customerId: 'c' })],
  payments: [aPayment({ id: 'p', invoiceId: 'i' })],
}

/**
 * Found by the first word of its name, since the rest changes with what is ticked. The result is
 * null while nothing is ticked, because the button is not drawn then.
 */
const deletion = () => screen.queryByRole('button', { name: /^حذف/ })
const choices = () => screen.getAllByRole('checkbox')

it("starts with all of a customer's record for the owner", async () => {
  await openTestBusiness(BOOKS)
  render(<DeleteMany scope="customer" ids={['c']} startsChosen />)
  expect(choices()).toHaveLength(3)
  expect(deletion()).toHaveAccessibleName('حذف 3 مستندات')
})

it('calls a customer without documents a customer', async () => {
  await openTestBusiness({ customers: BOOKS.customers })
  render(<DeleteMany scope="customer" ids={['c']} startsChosen />)
  expect(deletion()).toHaveAccessibleName('حذف زبون واحد')
  fireEvent.press(deletion() as never)
  expect(openAlerts().at(-1)?.title).toBe('حذف زبون واحد؟')
})

it('offers an accountant the payments alone, and takes none of them unasked', async () => {
  await openTestBusiness(BOOKS)
  await continueAs('accountant')
  render(<DeleteMany scope="customer" ids={['c']} startsChosen />)
  // Two of the three rows are held back from the accountant. The list is then only a part, which
  // overrides startsChosen, so the row that is left starts without a tick.
  expect(choices()).toHaveLength(1)
  expect(deletion()).toBeNull()

  fireEvent.press(choices()[0] as never)
  expect(deletion()).toHaveAccessibleName('حذف مستند واحد')
})

it.each([
  { type: 'sale', says: true },
  { type: 'quote', says: false },
] as const)(
  "says what becomes of stock and reports with a customer's $type: $says",
  async ({ type, says }) => {
    // The books are the same in both cases but for the type of the invoice, so the sentence
    // depends on that alone.
    await openTestBusiness({ ...BOOKS, invoices: [anInvoice({ id: 'i', customerId: 'c', type })] })
    render(<DeleteMany scope="customer" ids={['c']} startsChosen />)
    fireEvent.press(deletion() as never)
    const sentence = 'تُعاد الكميات إلى المخزون، وتخرج المبيعات ودفعاتها من التقارير.'
    expect(openAlerts().at(-1)?.message?.includes(sentence)).toBe(says)
  },
)

// The payments of a and b, 100,000 and 200,000, make the 300 in the text, and an unpaid invoice
// beside them adds nothing to it. With a, b and c the receipt goes as a whole: the last pattern
// allows no line break, so the extra paragraph must be missing.
it.each([
  {
    chosen: ['a', 'b'],
    says: /\n\nيبقى مبلغ 300 [^\n]* رصيدًا لمن دفعه، [^\n]*\.$/,
  },
  {
    chosen: ['a', 'b', 'unpaid'],
    says: /\n\nيبقى مبلغ 300 [^\n]*\.$/,
  },
  { chosen: ['a', 'b', 'c'], says: /^[^\n]*نهائيًا\.$/ },
])(
  'says what the sales $chosen take together from the one receipt of a, b and c',
  async ({ chosen, says }) => {
    const amounts = { a: 100_000, b: 200_000, c: 300_000 }
    // The shared groupId and receipt number make one receipt of the three payments. The fourth
    // invoice has no payment.
    await openTestBusiness({
      invoices: ['a', 'b', 'c', 'unpaid'].map((id) => anInvoice({ id })),
      payments: Object.entries(amounts).map(([invoiceId, amount]) =>
        aPayment({ id: `paid-${invoiceId}`, invoiceId, amount, groupId: 'collected', receiptNumber: 7 }),
      ),
    })
    render(<DeleteMany scope="invoices" ids={chosen} startsChosen />)
    fireEvent.press(deletion() as never)
    expect(openAlerts().at(-1)?.message).toMatch(says)
  },
)

it('says what a receipt loses with two of its three payments', async () => {
  await openTestBusiness({
    customers: BOOKS.customers,
    invoices: ['a', 'b', 'c'].map((id) => anInvoice({ id, customerId: 'c' })),
    payments: ['a', 'b', 'c'].map((invoiceId) =>
      aPayment({ id: `paid-${invoiceId}`, invoiceId, groupId: 'collected', receiptNumber: 7 }),
    ),
  })
  await continueAs('accountant')
  render(<DeleteMany scope="customer" ids={['c']} startsChosen />)
  // The rows here are the three payments, none of them ticked. Passing over the first leaves two
  // to delete, so of the receipt's 30 the text must take off 20 and leave 10.
  for (const choice of choices().slice(1)) fireEvent.press(choice)
  fireEvent.press(deletion() as never)
  expect(openAlerts().at(-1)?.message).toMatch(
    /رقم 7 بمبلغ 30 .* يغطي مستندين مما تحذفه وغيرهما\. .* يصير 10 .* ولا تُحسب للزبون 20 /,
  )
})

it('counts what was paid on the account as part of the receipt, which goes with the customer too', async () => {
  const receipt = { groupId: 'collected', receiptNumber: 7 }
  // The receipt has two parts: 200,000 paid on the invoice, and 50,000 on the account, which is
  // entered as a credit with a negative amount.
  await openTestBusiness({
    ...BOOKS,
    payments: [aPayment({ ...receipt, invoiceId: 'i', amount: 200_000 })],
    entries: [aPartyEntry({ ...receipt, kind: 'credit', partyId: 'c', amount: -50_000 })],
  })
  render(<DeleteMany scope="customer" ids={['c']} startsChosen />)
  // Everything starts ticked, so this press takes the account payment out. The customer is still
  // ticked and takes it along, so no loss to the receipt may be mentioned.
  fireEvent.press(screen.getByRole('checkbox', { name: /على الحساب/ }))
  fireEvent.press(deletion() as never)
  expect(openAlerts().at(-1)?.message).not.toContain('الإيصال')

  // With the customer unticked as well, the account payment stays behind, and the 200 paid on the
  // invoice has to be named.
  fireEvent.press(screen.getByRole('checkbox', { name: /سالم/ }))
  fireEvent.press(deletion() as never)
  expect(openAlerts().at(-1)?.message).toMatch(/يبقى مبلغ 200 /)
})
