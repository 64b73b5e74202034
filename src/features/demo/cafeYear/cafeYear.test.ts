/*
 * Runs the generator on small years and checks that its books agree with each other. The first
 * test compares two runs, then recounts from the invoice lines what each sale must have taken from
 * stock. The second leaves the guests out, so that only purchases and monthly bills remain.
 */
import { groupBy } from '@/core/records/lists'
import { cafeYear } from './cafeYear'

const SOME = { days: 9, ticketsPerDay: 40, today: '2027-03-02' }

it('writes the same books each time, with all that the sales took off the shelves', () => {
  const { ledger, orders, counts } = cafeYear(SOME)
  expect(cafeYear(SOME)).toEqual({ ledger, orders, counts })

  const { invoices = [], payments, stockMoves = [], settings } = ledger
  // 9 days of 40 tickets make 360 invoices, so the next number is 361.
  expect([counts.invoices, counts.payments, settings.nextNumber]).toEqual([360, 360, 361])
  expect(payments?.map(({ amount }) => amount)).toEqual(invoices.map(({ total }) => total))
  expect([invoices[0]?.date, invoices.at(-1)?.date]).toEqual(['2027-02-22', '2027-03-02'])
  expect(new Set(orders.map(({ day }) => day))).toEqual(new Set(['2027-03-01', '2027-03-02']))

  const moves = groupBy(stockMoves, ({ invoiceId }) => invoiceId)
  for (const { id, items } of invoices) {
    const taken = new Map<string, number>()
    for (const { productId = '', qty, recipe } of items) {
      // A line without a recipe takes the product itself, one for each sold.
      for (const use of recipe?.uses ?? [{ productId, qty: 1 }])
        taken.set(use.productId, (taken.get(use.productId) ?? 0) + qty * use.qty)
    }
    const moved = moves.get(id)?.map((move) => [move.productId, -move.qty] as const)
    expect(moved?.length).toBe(taken.size)
    for (const [productId, qty] of moved ?? []) expect(qty).toBeCloseTo(taken.get(productId) ?? 0, 3)
  }
})

it('buys and pays its rent without a single guest', () => {
  const { ledger, orders, counts } = cafeYear({ ...SOME, days: 31, ticketsPerDay: 0 })
  // 31 days touch 5 weeks and 2 months of 30 days: 5 purchases, and 2 bills in each month.
  expect([counts, orders]).toEqual([{ invoices: 0, payments: 0, stockMoves: 100, days: 31 }, []])
  expect([ledger.purchases?.length, ledger.expenses?.length]).toEqual([5, 4])
})
