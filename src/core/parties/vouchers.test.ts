/*
 * Checks what moneyRecordView tells of a payment, a group of rows or an expense, all read from one
 * set of books. The rows work on each other's figures: a payment or entry added for one case
 * changes the balances and remainders that other cases expect.
 */
import type { Books } from '@/core/books'
import { anExpense } from '@/core/money/testing/fixtures'
import { aCustomer, anInvoice, aPartyEntry, aPayment, aSupplier } from '@/core/sales/testing/fixtures'
import { type MoneyRecordRef, moneyRecordView } from './vouchers'

/**
 * These figures agree with the expense that takes them: 4,000 at a rate of 5 is its amount of
 * 20,000.
 */
const inDollars = { currency: 'USD', rate: 5, amountForeign: 4_000 }

/**
 * The three payments on the sale take 10,000 each, which leaves 70,000 of its 100,000. The advance
 * of 90,000 brings the customer to -20,000, and the 15,000 paid back to him leaves -5,000. The
 * return and its refund cancel out. The customer "owing" stands apart, with 50,000 less 10,000.
 */
const books: Books = {
  customers: [aCustomer()],
  suppliers: [aSupplier()],
  invoices: [
    anInvoice({ id: 'sale', number: '12', total: 100_000 }),
    anInvoice({ id: 'return', type: 'return', total: 5_000 }),
  ],
  payments: [
    aPayment({ id: 'stamped', invoiceId: 'sale', remainingAtIssue: 0, receiptNumber: 7 }),
    aPayment({ id: 'credit', invoiceId: 'sale', fromBalance: true, bankAccountId: 'bank' }),
    aPayment({ id: 'grouped', invoiceId: 'sale', groupId: 'collection' }),
    aPayment({ id: 'refund', invoiceId: 'return', amount: 5_000, payoutNumber: 3, note: 'دفعة أولى' }),
  ],
  entries: [
    aPartyEntry({ id: 'advance', amount: -90_000, groupId: 'collection' }),
    aPartyEntry({ id: 'paid back', amount: 15_000, groupId: 'payout' }),
    aPartyEntry({ id: 'older', partyId: 'owing', amount: -10_000, groupId: 'older', receiptNumber: 4 }),
    aPartyEntry({ id: 'old debt', partyId: 'owing', kind: 'opening', amount: 50_000 }),
    aPartyEntry({ id: 'owed', party: 'supplier', kind: 'opening', amount: 50_000 }),
  ],
  expenses: [anExpense({ id: 'expense', amount: 20_000, supplierId: 'supplier-1', ...inDollars })],
}

describe('moneyRecordView', () => {
  // Each view is matched only in the fields that are listed, and an undefined among them is a
  // check of its own. The stamped payment tells the 0 that was stored at its issue, while spent
  // credit without such a figure tells the present 70,000. The collection joins two kinds of rows:
  // 10,000 paid on the sale and 90,000 in advance make its 100,000. The supplier is still owed
  // 50,000 less 20,000.
  it.each<[string, MoneyRecordRef, object]>([
    [
      "what remained of the sale at the time, and the customer's balance now",
      { kind: 'payment', paymentId: 'stamped' },
      { serials: ['7'], fields: [{ remaining: 0 }], balance: { value: -5_000 } },
    ],
    [
      'what remains now, and no bank, for spent credit',
      { kind: 'payment', paymentId: 'credit' },
      { serials: [''], fields: [{ remaining: 70_000, bankAccountId: undefined }] },
    ],
    [
      'a refund as a payout, and no first payment',
      { kind: 'payment', paymentId: 'refund' },
      { direction: 'out', serials: ['3'], fields: [{ note: undefined }], balance: undefined },
    ],
    [
      'a collection with its advance',
      { kind: 'group', groupId: 'collection' },
      {
        amount: 100_000,
        fields: [{ forNumbers: ['12'], advance: 90_000, paysDebt: undefined, remainingIsAccount: true }],
      },
    ],
    [
      'what the customer owes now, where a collection was stored without it',
      { kind: 'group', groupId: 'older' },
      { fields: [{ remaining: 40_000, paysDebt: true }] },
    ],
    [
      'the credit left after paying some back',
      { kind: 'group', groupId: 'payout' },
      { creditRefund: true, balance: { value: -5_000 } },
    ],
    [
      'what a supplier got in his currency, and is still owed',
      { kind: 'expense', expenseId: 'expense' },
      { party: 'شركة الواحة', fields: [inDollars], balance: { value: 30_000, party: 'supplier' } },
    ],
  ])('tells %s', (_what, record, view) => {
    expect(moneyRecordView(books, record)).toMatchObject(view)
  })

  // Only the list of customers is replaced, and the invoices stay as they were. The name must
  // therefore come from the customer's own record, both for a payment on a sale and for a
  // collection that also has an entry without one.
  it('calls a customer who was renamed by his present name, whatever he paid for', () => {
    const renamed = { ...books, customers: [aCustomer({ name: 'سالم المبروك' })] }
    const records: readonly MoneyRecordRef[] = [
      { kind: 'payment', paymentId: 'stamped' },
      { kind: 'group', groupId: 'collection' },
    ]
    expect(records.map((record) => moneyRecordView(renamed, record)?.party)).toEqual([
      'سالم المبروك',
      'سالم المبروك',
    ])
  })

  // One id that is not found is enough for null, though "stamped" exists: a view of the rest would
  // tell a smaller sum than was asked for.
  it('has none for several payments of which one is gone', () => {
    expect(moneyRecordView(books, { kind: 'payments', paymentIds: ['stamped', 'gone'] })).toBeNull()
  })
})
