/*
 * Runs the rent figures over one shared set of leases, bills and payments: late rent per lease,
 * one month's bills, and a property's totals for a span of days. The last test adds returns and a
 * refund to the same books and asks all three again. The expected numbers hang together, so
 * changing one shared amount or date shifts several tests.
 */
import { anExpense } from '@/core/money/testing/fixtures'
import { anInvoice, anInvoiceLine, aPayment } from '@/core/sales/testing/fixtures'
import { aLease, aProperty, aRentalUnit } from '@/core/trade/testing/fixtures'
import { overdueRent, propertyFigures, rentInMonth } from './rentFigures'

/**
 * The first lease belongs to another property and must stay out of the figures of `property-1`.
 * The kept move claims 1, while the sale it names says 200.
 */
const leases = [
  aLease({ id: 'elsewhere', propertyId: 'property-2', unitId: 'unit-9' }),
  aLease({ deposits: { move: { kind: 'kept', amount: 1, date: '2024-02-20', invoiceId: 'damages' } } }),
]
const rent = { recurringId: 'lease-1', total: 1_000 }
/**
 * The return is for another customer and names no source sale, and the expected figures show it
 * lowering nothing.
 */
const invoices = [
  anInvoice({ ...rent, id: 'march', date: '2024-03-10', dueDate: '2024-03-15' }),
  anInvoice({ ...rent, id: 'february', date: '2024-02-10', dueDate: '2024-02-15' }),
  anInvoice({ ...rent, id: 'january', date: '2024-01-10' }),
  anInvoice({ ...rent, id: 'return', type: 'return', date: '2024-02-11', customerId: 'customer-3' }),
  anInvoice({ ...rent, id: 'other', recurringId: 'elsewhere', date: '2024-03-01', customerId: 'customer-2' }),
  anInvoice({ id: 'damages', date: '2024-02-20', total: 200 }),
]
/**
 * January is overpaid by 100, which the late rent below takes into account. February's 400 arrives
 * only in March, which separates figures by bill from figures by payment day.
 */
const payments = [
  aPayment({ invoiceId: 'january', amount: 1_100, date: '2024-02-01' }),
  aPayment({ invoiceId: 'february', amount: 400, date: '2024-03-01' }),
  aPayment({ invoiceId: 'damages', amount: 200, date: '2024-02-20' }),
]

it('lists late rent that nothing covers, the longest late first; a bill is not late on its due day', () => {
  // February leaves 600 open, less the 100 too much paid for January: 500. March falls due on the
  // very day asked about, so it adds nothing. The bill of `elsewhere` counts as due on its own
  // date.
  expect(overdueRent(leases, invoices, payments, [], '2024-03-15')).toMatchObject([
    { lease: { id: 'lease-1' }, owed: 500, oldestDue: '2024-02-15', daysLate: 29 },
    { lease: { id: 'elsewhere' }, owed: 1_000, oldestDue: '2024-03-01', daysLate: 14 },
  ])
})

it.each([
  { month: '2024-01', figures: { billed: 1_000, collected: 1_000, open: 0, bills: 1 } },
  { month: '2024-02', figures: { billed: 1_000, collected: 400, open: 600, bills: 1 } },
])('counts for $month what was paid on its bills, up to their totals', ({ month, figures }) => {
  // The payment's day plays no part here: January's bill was paid in February, and February's in
  // March. Of the 1,100 only 1,000 count.
  expect(rentInMonth(leases, invoices, payments, month)).toEqual(figures)
})

it("works out a property's month, and carries its net over a year", () => {
  // Only the first expense counts: the second lies a day after the span, and the third names no
  // property.
  const expenses = [
    anExpense({ propertyId: 'property-1', date: '2024-02-29', amount: 300 }),
    anExpense({ propertyId: 'property-1', date: '2024-03-01' }),
    anExpense({ date: '2024-02-05' }),
  ]
  const books = {
    units: [aRentalUnit(), aRentalUnit({ id: 'unit-2' })],
    leases,
    invoices,
    payments,
    expenses,
  }
  // Income is 1,000 rent plus 200 kept. Collected is the 1,100 that came in during February,
  // without the damages. Outstanding is three bills of 1,000 less the 1,500 paid on them. The net
  // of 900 in 29 days makes about 11,328 in 365, which is 11.3% of the value.
  expect(
    propertyFigures(aProperty({ value: 100_000 }), books, '2024-02-01', '2024-02-29', '2024-03-15'),
  ).toEqual({
    income: 1_200,
    rentBilled: 1_000,
    keptFromDeposits: 200,
    collected: 1_100,
    outstanding: 1_500,
    expenses: 300,
    net: 900,
    yieldPct: 11.3,
    occupancy: { total: 2, occupied: 1, vacant: 1, maintenance: 0, rate: 50 },
  })
})

it('asks no more for what was voided or came back, and counts it nowhere', () => {
  // The line's `sourceId` and `sourceLine` tie the return to the first line of the sale it takes
  // back.
  const takesBack = (id: string, sourceId: string, total: number) =>
    anInvoice({
      id,
      type: 'return',
      date: '2024-03-12',
      total,
      items: [anInvoiceLine({ unitPrice: total, sourceId, sourceLine: 0 })],
    })
  const after = [...invoices, takesBack('void', 'february', 1_000), takesBack('part', 'march', 300)]
  const refunded = [
    ...payments,
    aPayment({ id: 'refund', invoiceId: 'void', amount: 400, date: '2024-03-12' }),
  ]

  // March is down to 700, less January's extra 100: 600. The voided February asks for nothing, so
  // `elsewhere` is now the longest late and comes first.
  expect(overdueRent(leases, after, refunded, [], '2024-03-20').map(({ owed }) => owed)).toEqual([1_000, 600])
  expect(rentInMonth(leases, after, refunded, '2024-02')).toEqual({
    billed: 0,
    collected: 0,
    open: 0,
    bills: 0,
  })
  // Collected stays at 1,100 because the refund of 400 cancels February's payment within the span.
  expect(
    propertyFigures(
      aProperty(),
      { units: [], leases, invoices: after, payments: refunded, expenses: [] },
      '2024-02-01',
      '2024-03-31',
      '2024-03-31',
    ),
  ).toMatchObject({ rentBilled: 700, keptFromDeposits: 200, collected: 1_100, outstanding: 600 })
})
