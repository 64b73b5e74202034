/*
 * Checks what the books tell of one account: its balance, its opening amount and whether it has
 * moved since. Every case asks for the same id, so entries and documents must be told apart by
 * party and kind.
 */
import type { Books } from '@/core/books'
import { anInvoice, aPartyEntry } from '@/core/sales/testing/fixtures'
import { aPurchase } from '@/core/stock/testing/fixtures'
import { accountsNow } from './accountsNow'

const opening = aPartyEntry({ id: 'opening', partyId: 'id', kind: 'opening', amount: 5_000 })
const ofSupplier = { ...opening, party: 'supplier' } as const

// A sale of 3,000 on an opening 5,000 gives 8,000, while a quote adds nothing. A payment of 5,000
// brings the balance to 0 and still counts as movement, so the flag can't be derived from the
// balance.
it.each<{ when: string; party: 'customer' | 'supplier'; books: Books; balance: number; hasMoved: boolean }>([
  {
    ...{ when: 'a customer has an opening balance and a quote', party: 'customer' },
    books: { entries: [opening], invoices: [anInvoice({ customerId: 'id', type: 'quote' })] },
    ...{ balance: 5_000, hasMoved: false },
  },
  {
    ...{ when: 'he has bought', party: 'customer' },
    books: { entries: [opening], invoices: [anInvoice({ customerId: 'id', total: 3_000 })] },
    ...{ balance: 8_000, hasMoved: true },
  },
  {
    ...{ when: 'he has paid on account', party: 'customer' },
    books: { entries: [opening, { ...opening, id: 'paid', kind: 'credit', amount: -5_000 }] },
    ...{ balance: 0, hasMoved: true },
  },
  {
    ...{ when: 'a supplier shares the id of a customer who has bought', party: 'supplier' },
    books: {
      entries: [ofSupplier, { ...opening, kind: 'credit' }],
      invoices: [anInvoice({ customerId: 'id' })],
    },
    ...{ balance: 5_000, hasMoved: false },
  },
  {
    ...{ when: 'he has delivered', party: 'supplier' },
    books: { entries: [ofSupplier], purchases: [aPurchase({ supplierId: 'id', total: 2_000 })] },
    ...{ balance: 7_000, hasMoved: true },
  },
])('tells $balance where $when', ({ party, books, balance, hasMoved }) => {
  expect(accountsNow(books, party)('id')).toEqual({ balance, opening: 5_000, hasMoved })
})
