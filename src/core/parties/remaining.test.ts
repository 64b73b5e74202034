/*
 * Checks what a customer still owes and between which of his sales money has moved. The first two
 * tests read one fixed set of books, in which the whole account and its one sale come to the same
 * remainder. The tests of `paidAcross` build small accounts through `fromEach`, which also checks
 * that `from` and `to` mirror each other, so the table and the random accounts both go through
 * that check.
 */
import fc from 'fast-check'

import type { Books } from '@/core/books'
import { anInvoice, anInvoiceLine, aPartyEntry, aPayment } from '@/core/sales/testing/fixtures'
import { sumOf } from '@/core/values/numbers'
import { accountRemainingAfter, invoiceRemainingFor, paidAcross } from './remaining'

/**
 * Customer-1 owes 50,000 - 5,000 - 20,000 + 1,000 = 26,000. The quote, the other customer's sale
 * with its payment, and the supplier entry that shares his id must all leave that sum alone.
 */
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

// A given row replaces the stored one of its id: 15,000 in place of 20,000 paid leaves 31,000, and
// an entry of -1,000 in place of 1,000 leaves 24,000. In the last row 26,000 - 90,000 is negative,
// so 0 is stated.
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
  // Of the 5,000 returned, 1,000 goes to the old debt and 4,000 to the sale: 50,000 - 20,000 -
  // 4,000.
  expect(invoiceRemainingFor(books, 'invoice-1')).toBe(26_000)
})

describe('paidAcross', () => {
  type Sold = { readonly price: number; readonly paid: number; readonly back?: boolean }

  /** Two pieces are sold on each. Those of which one comes back share one return. */
  function fromEach(sales: readonly Sold[], { refund = 0, spent = 0 } = {}): readonly (readonly string[])[] {
    const line = ({ price }: Sold, qty: number) => anInvoiceLine({ unitPrice: price, qty })
    const invoices = sales.map((sold, at) =>
      anInvoice({ id: `${at + 1}`, number: `${at + 1}`, total: 2 * sold.price, items: [line(sold, 2)] }),
    )
    const items = sales.flatMap((sold, at) =>
      sold.back ? { ...line(sold, 1), sourceId: `${at + 1}`, sourceLine: 0 } : [],
    )
    // One piece of each comes back, so the unit prices alone add up to the return's total.
    const total = sumOf(items, ({ unitPrice }) => unitPrice)
    const his = {
      invoices: total > 0 ? [...invoices, anInvoice({ id: 'back', type: 'return', items, total })] : invoices,
      payments: [
        ...sales.map(({ paid }, at) => aPayment({ id: `${at}`, invoiceId: `${at + 1}`, amount: paid })),
        aPayment({ id: 'refund', invoiceId: 'back', amount: refund }),
      ],
      entries: [aPartyEntry({ amount: spent })],
    }
    const across = invoices.map((sale) => paidAcross(sale, his))
    for (const [at, { to }] of across.entries()) {
      // Positions count from 0 and sale numbers from 1. `toEqual` compares the order too.
      const named = across.flatMap(({ from }, other) => (from.includes(`${at + 1}`) ? `${other + 1}` : []))
      expect(to).toEqual(named)
    }
    return across.map(({ from }) => from)
  }

  const open = { price: 100, paid: 0 }
  // Two pieces cost 100, so 20 is free.
  const tooMuch = { price: 50, paid: 120 }
  // It is paid in full at 60, so the piece that comes back frees 30.
  const returned = { price: 30, paid: 60, back: true }

  // With `tooMuch` and `returned`, 50 is free. A single taker that gets all 50 names both; once 5
  // is spent it gets 45, and nobody can tell whose 5 went.
  it.each([
    {
      money: 'of one sale for several',
      sales: [tooMuch, { price: 5, paid: 0 }, open],
      from: [[], ['1'], ['1']],
    },
    { money: 'of several for one', sales: [tooMuch, returned, open], from: [[], [], ['1', '2']] },
    { money: 'of one, some of it spent', sales: [tooMuch, open], spent: 5, from: [[], ['1']] },
    { money: 'of several, some of it spent', sales: [tooMuch, returned, open], spent: 5 },
    { money: 'of several for several', sales: [tooMuch, returned, { price: 5, paid: 0 }, open] },
    {
      money: 'of two that came back together',
      sales: [returned, returned, open],
      from: [[], [], ['1', '2']],
    },
    { money: 'of such two, some of it handed back', sales: [returned, returned, open], refund: 5 },
    {
      money: 'of one that came back with an unpaid one',
      sales: [{ ...open, back: true }, returned],
      from: [['2'], []],
    },
  ])(
    'names the sales between which money has moved where that is sure: $money',
    ({ sales, from, ...gone }) => {
      // A row without `from` expects no names on any sale.
      expect(fromEach(sales, gone)).toEqual(from ?? sales.map(() => []))
    },
  )

  it('never names the sale itself, nor one that was never paid', () => {
    // Totals run from 2 to 18 and payments from 0 to 20, so sales come out unpaid, partly paid and
    // overpaid.
    const aSale = fc.record({ price: fc.integer({ min: 1, max: 9 }), paid: fc.nat(20), back: fc.boolean() })
    const anAccount = fc.array(aSale, { minLength: 2, maxLength: 5 })
    fc.assert(
      fc.property(anAccount, fc.nat(9), fc.nat(9), (sales, refund, spent) => {
        for (const [at, from] of fromEach(sales, { refund, spent }).entries()) {
          expect(from).not.toContain(`${at + 1}`)
          // A number that belongs to no sale fails here as well, since `undefined` is not greater
          // than 0.
          for (const number of from) expect(sales[Number(number) - 1]?.paid).toBeGreaterThan(0)
        }
      }),
    )
  })
})
