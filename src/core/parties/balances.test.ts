/*
 * Each balance is worked out from a handful of records, among them some that must not count:
 * quotes, adjustments, spent credit, or entries of the other kind of party. The functions keep no
 * state, so each case stands alone and its figure can be added up by hand.
 */
import { anExpense } from '@/core/money/testing/fixtures'
import { aPartyEntry, aPayment } from '@/core/sales/testing/fixtures'
import { aPurchase } from '@/core/stock/testing/fixtures'
import {
  customerBalance,
  entryBalance,
  paperEffect,
  spendableCredit,
  sumCreditsIn,
  supplierBalancesOf,
} from './balances'

it("adds up a customer's account, with or without the document being saved", () => {
  const documents = [
    { id: 'sale', type: 'sale', total: 100, paid: 30 },
    { id: 'overpaid', type: 'sale', total: 10, paid: 15 },
    { id: 'return', type: 'return', total: 20, paid: 8 },
    { id: 'quote', type: 'quote', total: 999, paid: 0 },
  ] as const
  const entries = [{ amount: 7 }]
  // 70 open on the sale, -5 overpaid, -12 for the return, 0 for the quote and 7 from the entry
  // make 60. Without the sale's 70 it is -10.
  expect([customerBalance(documents, entries), customerBalance(documents, entries, 'sale')]).toEqual([
    60, -10,
  ])
})

it('does not count credit spent on a document as paid with it', () => {
  const payments = [aPayment({ amount: 50 }), aPayment({ amount: 30, fromBalance: true })]
  // Of the 80 paid, 30 was credit already on the account, so the document adds 100 - 50 = 50.
  expect(paperEffect({ type: 'sale', total: 100, paid: 80 }, payments)).toBe(50)
})

describe("a customer's entries", () => {
  const entries = [
    aPartyEntry({ kind: 'opening', amount: -50 }),
    aPartyEntry({ amount: -20, date: '2024-05-01' }),
    aPartyEntry({ kind: 'adjustment', amount: -10 }),
    aPartyEntry({ party: 'supplier', partyId: 'customer-1', amount: -999 }),
  ]

  it('all count in his balance, but an adjustment cannot be spent', () => {
    expect(entryBalance(entries, 'customer', 'customer-1')).toBe(-80)
    expect(spendableCredit(entries, 'customer', 'customer-1')).toBe(70)
    // 75 spent against 70 held would give -5, which is held at zero.
    expect(spendableCredit([...entries, aPartyEntry({ amount: 75 })], 'customer', 'customer-1')).toBe(0)
  })

  it('are money received only where they are credit paid in, within the window', () => {
    // The added 5 is above zero, so it is credit spent and not money received. Only the 20 paid in
    // on 1 May counts, and a window from the 2nd misses it.
    const withSpending = [...entries, aPartyEntry({ amount: 5 })]
    expect([sumCreditsIn(withSpending, '2024-05-01'), sumCreditsIn(withSpending, '2024-05-02')]).toEqual([
      20, 0,
    ])
  })
})

it('owes a supplier his bills and goods, less what was paid on his account', () => {
  const supplierId = 'supplier-1'
  const balances = supplierBalancesOf(
    [aPartyEntry({ party: 'supplier', kind: 'bill', amount: 100 }), aPartyEntry()],
    [anExpense({ supplierId, amount: 30 }), anExpense({ paidToSupplierId: supplierId })],
    [aPurchase({ supplierId, goodsTotal: 500, total: 560, paid: 200 }), aPurchase({ supplierId: undefined })],
  )
  // 100 - 30 + (500 - 200) = 370. The expense that has only paidToSupplierId does not lower it.
  expect([...balances]).toEqual([[supplierId, 370]])
})
