/*
 * Checks how payments and returned goods are spread over a supplier's bills, and what each bill
 * still asks for at home and in its own currency. Fixed cases pin down the order of covering,
 * payments in another currency and bills at different rates. The sums are also held against
 * `supplierBalancesOf`, which reaches the balance by another way, once with fixed figures and once
 * with random ones.
 */
import fc from 'fast-check'

import { anExpense } from '@/core/money/testing/fixtures'
import { aPartyEntry } from '@/core/sales/testing/fixtures'
import { aPurchase } from '@/core/stock/testing/fixtures'
import { sumOf } from '@/core/values/numbers'
import { supplierBalancesOf } from './balances'
import { coveredOf, openBillsOf } from './openBills'

const supplierId = 'supplier'
const older = aPurchase({ id: 'older', date: '2024-03-01', goodsTotal: 500_000 })
const newer = aPurchase({ id: 'newer', date: '2024-03-05', goodsTotal: 140_000 })
const paid = (amount: number) => anExpense({ supplierId, date: '2024-03-09', amount })
const entry = (fields: Partial<Parameters<typeof aPartyEntry>[0]>) =>
  aPartyEntry({ party: 'supplier', partyId: supplierId, date: '2024-03-07', ...fields })
/**
 * 26,000 at a rate of 5 is 130,000 at home, and the payment below takes 10,000, or 50,000, off it.
 */
const inEuros = aPurchase({ currency: 'EUR', rate: 5, owedForeign: 26_000, goodsTotal: 130_000 })
const paidInEuros = anExpense({ supplierId, currency: 'EUR', amountForeign: 10_000, amount: 50_000 })

/**
 * Keeps only the home amounts, by bill. A settled bill has no key at all, so a leftover of 0 would
 * fail the comparison.
 */
const homeOf = (books: Parameters<typeof openBillsOf>[1]) =>
  Object.fromEntries([...openBillsOf(supplierId, books)].map(([id, { home }]) => [id, home]))

// In the second case 450,000 paid and 60,000 sent back make 510,000: the older bill takes 500,000
// of it and the newer one 10,000, which leaves 130,000. Where 160,000 was paid with the newer bill
// of 140,000, the extra 20,000 goes to the older one. With no other bill to take it, it stays on
// its own bill as -20,000.
it.each([
  { since: 'nothing came', books: {}, open: { older: 500_000, newer: 140_000 } },
  {
    since: 'a part was paid and goods went back',
    books: { expenses: [paid(450_000)], entries: [entry({ kind: 'bill', amount: -60_000 })] },
    open: { newer: 130_000 },
  },
  { since: 'all was paid', books: { expenses: [paid(640_000)] }, open: {} },
  {
    since: 'money paid went to what he was owed before the books began',
    books: { expenses: [paid(300_000)], entries: [entry({ amount: 300_000, date: '2024-01-01' })] },
    open: { older: 500_000, newer: 140_000 },
  },
  {
    since: 'a bill that was paid with its goods came',
    books: { purchases: [older, newer, aPurchase({ id: 'cash', date: '2024-03-08', paid: 10_000 })] },
    open: { older: 500_000, newer: 140_000 },
  },
  {
    since: 'too much was paid with one of them',
    books: { purchases: [older, { ...newer, paid: 160_000 }] },
    open: { older: 480_000 },
  },
  {
    since: 'more was paid with a bill than he was owed',
    books: { purchases: [{ ...newer, paid: 160_000 }] },
    open: { newer: -20_000 },
  },
  {
    since: 'another supplier was paid',
    books: { expenses: [anExpense({ supplierId: 'other' })] },
    open: { older: 500_000, newer: 140_000 },
  },
])('tells what two bills still ask for where $since', ({ books, open }) => {
  // The newer bill comes first here, so the order of covering has to follow the dates and not the
  // list.
  expect(homeOf({ purchases: [newer, older], entries: [], expenses: [], ...books })).toEqual(open)
})

// Both kinds of payment leave 26,000 - 10,000 = 16,000. Only for dinars is the 10,000 worked out,
// as 50,000 / 5, and that makes the result an estimate.
it.each([
  { paid: 'nothing', bill: {}, expenses: [], open: { foreign: 26_000, home: 130_000, isEstimated: false } },
  {
    paid: 'euros later',
    bill: {},
    expenses: [paidInEuros],
    open: { foreign: 16_000, home: 80_000, isEstimated: false },
  },
  {
    paid: 'dinars later',
    bill: {},
    expenses: [paid(50_000)],
    open: { foreign: 16_000, home: 80_000, isEstimated: true },
  },
  {
    paid: 'dinars with the bill',
    bill: { paid: 50_000 },
    expenses: [],
    open: { foreign: 16_000, home: 80_000, isEstimated: true },
  },
])('tells it in euros where he was paid $paid', ({ bill, expenses, open }) => {
  const books = { purchases: [{ ...inEuros, ...bill }], entries: [], expenses }
  expect([...openBillsOf(supplierId, books).values()]).toEqual([open])
})

describe('of bills at several rates', () => {
  // The rate also serves as the day, so the bill at 5 is the older one and is covered first.
  const purchases = [5, 6].map((rate) =>
    aPurchase({
      ...{ id: `at ${rate}`, date: `2024-03-0${rate}`, currency: 'USD', rate },
      ...{ owedForeign: 100_000, goodsTotal: 100_000 * rate },
    }),
  )

  // Together the bills are 200,000 for 1,100,000, an average of 5.5. Paying 33,330 takes off
  // 183,315 and leaves 916,685. The open parts are worth 333,350 and 600,000 at their own rates,
  // so the newer bill gets 916,685 × 600,000 / 933,350 = 589,287. The older one takes the rest,
  // 327,398, rounding included.
  it.each([
    { paid: 'nothing', amountForeign: 0, amount: 0, open: { 'at 5': 500_000, 'at 6': 600_000 } },
    { paid: 'one of them', amountForeign: 100_000, amount: 550_000, open: { 'at 6': 550_000 } },
    { paid: 'a part', amountForeign: 33_330, amount: 183_315, open: { 'at 5': 327_398, 'at 6': 589_287 } },
  ])('leaves what his account stands at where he was paid $paid', ({ amountForeign, amount, open }) => {
    const expenses = [anExpense({ supplierId, date: '2024-03-09', currency: 'USD', amountForeign, amount })]
    const books = { purchases, entries: [], expenses }
    expect(homeOf(books)).toEqual(open)
    const balance = supplierBalancesOf([], expenses, purchases).get(supplierId)
    expect(sumOf(Object.values(open), (home) => home)).toBe(balance)
  })

  it('tells which of them the money has covered', () => {
    const paidDollars = { currency: 'USD', amountForeign: 100_000, amount: 550_000 }
    const expenses = [anExpense({ supplierId, date: '2024-03-09', ...paidDollars })]
    const open = openBillsOf(supplierId, { purchases, entries: [], expenses })
    // The bill at 5 is settled and so missing from the map; `coveredOf` then takes nothing as open
    // and counts all 100,000 as covered.
    expect(purchases.map((bill) => coveredOf(bill, open.get(bill.id)).foreign)).toEqual([100_000, 0])
  })
})

it('never asks for more than he is owed, and for all of it where he is owed for goods alone', () => {
  // Amounts of 0 to 9 make empty bills and exact settlements frequent.
  const amounts = fc.array(fc.nat(9), { maxLength: 6 })
  fc.assert(
    fc.property(amounts, amounts, (billed, payments) => {
      const purchases = billed.map((goodsTotal, at) => aPurchase({ id: `bill-${at}`, goodsTotal }))
      const expenses = payments.map((amount, at) => anExpense({ id: `paid-${at}`, supplierId, amount }))
      const balance = supplierBalancesOf([], expenses, purchases).get(supplierId) ?? 0
      // Bills of 3 and 4 with 9 paid leave a balance of -2. That stays with the payment, since it
      // came apart from any bill, so no bill is open and the sum is 0.
      expect(sumOf(Object.values(homeOf({ purchases, entries: [], expenses })), (home) => home)).toBe(
        Math.max(0, balance),
      )
    }),
  )
})
