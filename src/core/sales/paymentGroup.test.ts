/*
 * Folds rows that share a group id into one receipt or payout, from the same payments and account
 * entries each time.
 */
import { aCustomer, anInvoice, aPartyEntry, aPayment } from '@/core/sales/testing/fixtures'
import { foldPaymentGroup } from './paymentGroup'

/**
 * The last one's document is not among the invoices: its 15 still counts, but adds no number.
 */
const payments = [
  aPayment({ groupId: 'in', amount: 40, method: 'bank' }),
  aPayment({ groupId: 'in', amount: 20, invoiceId: 'earlier' }),
  aPayment({ groupId: 'in', amount: 15, invoiceId: 'deleted' }),
]
const entries = [
  aPartyEntry({ groupId: 'in', amount: -25, receiptNumber: 4 }),
  aPartyEntry({ groupId: 'out', amount: 10, payoutNumber: 8 }),
]

// The amount is 40 + 20 + 15 from the payments plus 25 from the entry, whose sign is dropped. '9'
// comes before '12' because the numbers aren't sorted as plain text.
it('folds a collection and its surplus into one receipt, named by the document once the customer is gone', () => {
  const invoices = [anInvoice({ number: '12' }), anInvoice({ id: 'earlier', number: '9' })]
  expect(foldPaymentGroup('in', payments, entries, invoices, [])).toMatchObject({
    payout: false,
    amount: 100,
    advance: 25,
    method: 'bank',
    serial: 4,
    invoiceNumbers: ['9', '12'],
    customerName: 'سالم',
  })
})

it('takes credit paid back for a payout', () => {
  expect(foldPaymentGroup('out', payments, entries, [], [aCustomer({ name: 'منى' })])).toMatchObject({
    payout: true,
    amount: 10,
    method: 'cash',
    serial: 8,
    customerName: 'منى',
  })
})

it('finds nothing for a group without rows', () => {
  expect(foldPaymentGroup('none', payments, entries, [], [])).toBeNull()
})
