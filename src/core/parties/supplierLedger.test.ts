/*
 * Checks how a supplier's currency is chosen and how his entries, expenses and purchases become
 * the rows of one account. The rows carry signs: a bill raises what he is owed and a payment
 * lowers it. accountLines then turns them into running balances, which depend on the order of the
 * rows.
 */
import { anExpense } from '@/core/money/testing/fixtures'
import { aPartyEntry, aSupplier } from '@/core/sales/testing/fixtures'
import { aPurchase } from '@/core/stock/testing/fixtures'
import { accountLines } from './accountStatement'
import { billingCurrency, supplierLedgerRows } from './supplierLedger'

const supplierId = aSupplier().id
const inLira = aPurchase({ id: 'lira', supplierId, currency: 'TRY', date: '2024-05-02' })
const inDinars = aPurchase({ id: 'dinars', supplierId, date: '2024-05-01' })
const ofAnother = aPurchase({ id: 'another', supplierId: 'another', date: '2024-05-09' })
const entry = aPartyEntry({
  party: 'supplier',
  partyId: supplierId,
  kind: 'bill',
  amount: 5_000,
  date: '2024-05-08',
})

// Each case is set against the lira bill of 2024-05-02 unless it brings its own purchases. The
// entry of 2024-05-08 is later and so decides the currency, but not with an amount below zero,
// since that is no bill.
it.each([
  { case: 'his last bill', purchases: [inLira, inDinars, ofAnother], currency: 'TRY' },
  { case: 'a later bill of an amount', entries: [{ ...entry, currency: 'USD' }], currency: 'USD' },
  { case: 'no goods that went back', entries: [{ ...entry, amount: -5_000 }], currency: 'TRY' },
  { case: 'what was chosen for him', chosen: 'EUR', currency: 'EUR' },
  { case: 'the dinar, where he never billed', purchases: [ofAnother], currency: 'LYD' },
])('bills in the currency of $case', ({ chosen, purchases = [inLira], entries, currency }) => {
  expect(billingCurrency(aSupplier({ currency: chosen }), { purchases, entries })).toBe(currency)
})

it('tells an exchange difference right behind its payment, also where it was written anew since', () => {
  const at = (minute: number) => `2024-05-07T09:0${minute}:00.000Z`
  const payments = [1, 2].map((minute) =>
    anExpense({ id: `payment-${minute}`, supplierId, amount: 6_000, createdAt: at(minute) }),
  )
  const difference = { ...entry, kind: 'fx', date: '2024-05-07' } as const
  // The first difference was written at minute 3, after both payments, though it belongs to the
  // payment of minute 1. It has to take over that payment's time, or it would be told last.
  const differences = [
    { ...difference, id: 'anew', batchId: 'payment-1', amount: 1_000, createdAt: at(3) },
    { ...difference, id: 'at-once', batchId: 'payment-2', amount: 2_000, createdAt: at(2) },
  ]
  const rows = supplierLedgerRows(supplierId, differences, payments)
  // In pairs: -6,000 and +1,000, then -6,000 and +2,000. By the differences' own times the second
  // balance would be -12,000.
  expect(accountLines([], rows).map(({ balance }) => balance)).toEqual([-6_000, -5_000, -11_000, -9_000])
})

const byBank = { method: 'bank', bankAccountId: 'b1' }
// A later payment without a method counts as paid the way of the bill. With the same method,
// another bank account is still enough to make the ways differ.
it.each([
  { what: 'the same way', way: byBank, told: byBank },
  { what: 'the way of the bill', way: {}, told: byBank },
  { what: 'in cash', way: { method: 'cash' }, told: {} },
  { what: 'through another bank', way: { ...byBank, bankAccountId: 'b2' }, told: {} },
])('tells how a bill was paid only where all of it went one way: the rest $what', ({ way, told }) => {
  // The 7,000 is a part of the 10,000 paid on the bill and not added to it, so the row keeps
  // -10,000 in all the cases.
  const paidLater = [{ at: '2024-05-09T10:00:00.000Z', by: 'huda', amount: 7_000, ...way }]
  const bill = aPurchase({ supplierId, paid: 10_000, ...byBank, paidLater })
  // The first row is the bill itself and is skipped. The default only stands in for a missing
  // second row, and its 5,000 would then fail the check.
  const [, { amount, method, bankAccountId } = entry] = supplierLedgerRows(supplierId, [], [], [bill])
  // toEqual takes an undefined property for an absent one, so an empty "told" means that neither
  // method nor bank is given.
  expect({ amount, method, bankAccountId }).toEqual({ amount: -10_000, ...told })
})
