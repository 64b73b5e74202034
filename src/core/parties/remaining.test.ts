import type { Books } from '@/core/books'
import { anInvoice, aPartyEntry, aPayment } from '@/core/sales/testing/fixtures'
import { accountRemainingAfter, invoiceRemainingFor, paidAcross } from './remaining'

const books: Books = {
  invoices: [
    anInvoice({ total: 50_000 }),
    anInvoice({ id: 'return', type: 'return', total: 5_000 }),
    anInvoice({ id: 'quote', type: 'quote' }),
    anInvoice({ id: 'of-another', customerId: 'customer-2' }),
  ],
  payments: [aPayment({ amount: 20_000 }), aPayment({ id: 'another', invoiceId: 'of-another' })],
  entries: [
    aPartyEntry({ kind: 'opening', amount: 1_000 }),
    aPartyEntry({ id: 'of-a-supplier', party: 'supplier', partyId: 'customer-1' }),
  ],
}

it.each([
  { rows: 'nothing new', remaining: 26_000 },
  { rows: 'a new payment', payments: [aPayment({ id: 'new', amount: 6_000 })], remaining: 20_000 },
  { rows: 'a stored payment, lowered', payments: [aPayment({ amount: 15_000 })], remaining: 31_000 },
  { rows: 'a stored entry, rewritten', entries: [aPartyEntry({ amount: -1_000 })], remaining: 24_000 },
  { rows: 'more credit than debt', entries: [aPartyEntry({ id: 'new', amount: -90_000 })], remaining: 0 },
])('states what an account owes after $rows', ({ payments = [], entries = [], remaining }) => {
  expect(accountRemainingAfter(books, 'customer-1', payments, entries)).toBe(remaining)
})

it('states what one document owes, once goods that came back without their sale have paid his old debt and it', () => {
  expect(invoiceRemainingFor(books, 'invoice-1')).toBe(26_000)
})

it('names the sales between which money has moved: what was free first is spent first, the newest is left', () => {
  const sales = ['a', 'b', 'c', 'd', 'e'].map((id, at) =>
    anInvoice({ id, number: `${at + 1}`, total: 100, date: `2024-05-0${at + 1}` }),
  )
  const his = {
    invoices: sales,
    // Too much on the first three, of which the first part was spent. The fourth is open, and the last in part.
    payments: Object.entries({ a: 150, b: 170, c: 180, e: 80 }).map(([id, amount]) =>
      aPayment({ id, invoiceId: id, amount }),
    ),
    entries: [aPartyEntry({ amount: 50 })],
  }
  const [a, b, c, d, e] = sales.map((sale) => paidAcross(sale, his))
  expect([a, b, c]).toMatchObject([{ to: [] }, { to: ['4'] }, { to: ['4', '5'] }])
  expect([d, e]).toMatchObject([{ from: ['2', '3'] }, { from: ['3'] }])
})
