/*
 * Checks when the payments of one sale count as collected twice: at least two, together above its
 * total, and not all confirmed by the user.
 */
import { collectedTwice } from './collectedTwice'
import { anInvoice, aPayment } from './testing/fixtures'

const both = [aPayment({ id: 'a', amount: 6_000 }), aPayment({ id: 'b', amount: 6_000 })]

// Together they make 12,000 against 10,000. Confirming `a` alone does not cover `b`, so both are
// found again.
it.each([
  { sale: 'that two phones collected', fields: {}, payments: both, found: 2 },
  { sale: 'that is paid in two parts', fields: { total: 12_000 }, payments: both, found: 0 },
  { sale: 'of one payment too large', fields: { total: 1_000 }, payments: both.slice(1), found: 0 },
  {
    sale: 'whose payments are known to be true',
    fields: { notDuplicateOf: ['a', 'b'] },
    payments: both,
    found: 0,
  },
  { sale: 'that was paid again since', fields: { notDuplicateOf: ['a'] }, payments: both, found: 2 },
])('finds $found payments on a sale $sale', ({ fields, payments, found }) => {
  expect(collectedTwice(anInvoice({ total: 10_000, ...fields }), payments)).toHaveLength(found)
})
