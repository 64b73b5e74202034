/*
 * Derives what remains, the status and the lateness, first for one document with its own payments,
 * then for a list joined to payments by invoice id.
 */
import { anInvoice, aPayment } from '@/core/sales/testing/fixtures'
import { deriveAll, deriveState } from './paymentState'

const today = '2024-05-10'
const yesterday = '2024-05-09'

// The state reads remaining, status, overdue. Overpaid by 20, a document remains at 0 and not at
// -20, and so can't be late. A total of 0 counts as paid because 0 paid already reaches it.
it.each([
  { is: 'free', fields: { total: 0 }, paid: 0, state: [0, 'paid', false] },
  { is: 'overpaid', fields: { dueDate: yesterday }, paid: 120, state: [0, 'paid', false] },
  { is: 'due yesterday', fields: { dueDate: yesterday }, paid: 30, state: [70, 'partial', true] },
  { is: 'due today', fields: { dueDate: today }, paid: 0, state: [100, 'unpaid', false] },
  { is: 'without a due day', fields: { dueDate: '' }, paid: 0, state: [100, 'unpaid', false] },
  { is: 'a return', fields: { type: 'return', dueDate: yesterday }, paid: 0, state: [100, 'unpaid', false] },
] as const)('derives the state of a document that is $is', ({ fields, paid, state }) => {
  const derived = deriveState(anInvoice({ total: 100, ...fields }), [{ amount: paid }], today)
  expect([derived.remaining, derived.status, derived.overdue]).toEqual(state)
})

// The two payments of 'a' add up to 80, the one whose document is gone is passed over, and the
// documents keep their given order.
it('gives each document its own payments', () => {
  const documents = [anInvoice({ id: 'b' }), anInvoice({ id: 'a' })]
  const payments = ['a', 'deleted', 'a'].map((invoiceId) => aPayment({ invoiceId, amount: 40 }))
  expect(deriveAll(documents, payments, today)).toMatchObject([
    { id: 'b', paid: 0 },
    { id: 'a', paid: 80 },
  ])
})
