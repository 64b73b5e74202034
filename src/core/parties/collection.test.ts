/*
 * Checks that a payment goes to the oldest sales first, and that credit pays the rest only where
 * this settles them.
 */
import { anInvoice, aPartyEntry } from '@/core/sales/testing/fixtures'
import { spreadOverAccount } from './collection'

/**
 * The return takes 5,000 off noon, which leaves 25,000 due there. After 37,000 is paid, noon still
 * asks for 8,000, just what the credit holds; after 21,000 the credit could not settle the rest,
 * so it stays untouched.
 */
const books = {
  invoices: [
    anInvoice({ id: 'noon', total: 30_000, createdAt: '2024-05-07T12:00:00.000Z' }),
    anInvoice({ id: 'morning', total: 20_000, createdAt: '2024-05-07T08:00:00.000Z' }),
    anInvoice({ id: 'back', type: 'return', total: 5_000, returnOfId: 'noon' }),
  ],
  entries: [aPartyEntry({ amount: -8_000 })],
}

// Of 45 that the sales ask for, 8 are covered by his credit: he owes 37.
it.each([
  { amount: 21_000, slices: 'morning 20000, noon 1000', surplus: 0, fromCredit: '' },
  { amount: 37_000, slices: 'morning 20000, noon 17000', surplus: 0, fromCredit: 'noon 8000' },
  { amount: 50_000, slices: 'morning 20000, noon 25000', surplus: 5_000, fromCredit: '' },
])('spreads $amount over the sales in the order in which they were made', ({ amount, ...expected }) => {
  const { slices, surplus, fromCredit } = spreadOverAccount(books, 'customer-1', amount)
  const written = (parts: typeof slices) => parts.map(({ id, amount: part }) => `${id} ${part}`).join(', ')
  expect({ slices: written(slices), surplus, fromCredit: written(fromCredit) }).toEqual(expected)
})
