/*
 * Puts small books into the shared snapshot and calls the read function of each rental view, so
 * nothing is rendered. What one publishData call brings stays while the next adds to it, and some
 * tests build on that to change a single list or setting halfway. Most dates are counted from the
 * current day, because the views judge lateness, occupancy and billing as of today.
 */
import { aRecurringInvoice } from '@/core/expenses/testing/fixtures'
import { anExpense } from '@/core/money/testing/fixtures'
import { anInvoice, aPayment } from '@/core/sales/testing/fixtures'
import { DEFAULT_SETTINGS } from '@/core/settings/settings'
import { aLease, aProperty, aRentalUnit } from '@/core/trade/testing/fixtures'
import { addDays, isoDay, startOfMonth } from '@/core/values/days'
import { publishData, replaceData } from '@/store/state/snapshot'
import {
  useLease,
  useLeaseRowIds,
  useLeases,
  useLeaseView,
  usePropertyFigures,
  useRentalsOverview,
  useUnits,
} from './rentals'

const TODAY = isoDay()
const inDays = (days: number) => addDays(TODAY, days)

/** The bill of a lease, due on its own day. */
const rentBill = (id: string, date: string, recurringId = 'lease-1') =>
  anInvoice({ id, date, recurringId, total: 500_000 })

// Published lists stay until they are replaced, so without this the leases and bills of one test
// would count in the next.
beforeEach(() => replaceData({}))

it('tells leases that load from a lease that is gone', () => {
  const asked = () => [useLease.read('gone'), useLeaseView.read('gone'), useRentalsOverview.read()]
  expect(asked()).toEqual([undefined, undefined, undefined])
  expect(useLeaseRowIds.read().size).toBe(0)
  publishData({ leases: [aLease()], invoices: [] })
  // Now that the leases are there, a missing id is null and no longer undefined. The overview
  // stays undefined because properties and units have still not been published.
  expect(asked()).toEqual([null, null, undefined])
  expect(useLeaseRowIds.read().has('lease-1')).toBe(true)
})

it('lists the units of a house as one counts them, and the latest lease first', () => {
  // Two names carry Arabic digits, 12 and then 3. Compared character by character, 12 would come
  // before 3 and flat 10 before flat 2; the expected order goes by the value of the number.
  const names = ['شقة 10', 'شقة 2', 'محل ١٢', 'محل ٣', 'شقة 2 ب']
  publishData({
    units: [
      ...names.map((name, at) => aRentalUnit({ id: String(at), name })),
      aRentalUnit({ id: 'other', propertyId: 'other' }),
    ],
    leases: [
      aLease({ id: 'old', startOn: '2022-01-01' }),
      aLease({ id: 'new', startOn: '2024-01-01' }),
      aLease({ id: 'his', customerId: 'other', startOn: '2023-01-01' }),
    ],
  })
  expect(useUnits.read('property-1')?.map(({ name }) => name)).toEqual([
    'شقة 2',
    'شقة 2 ب',
    'شقة 10',
    'محل ٣',
    'محل ١٢',
  ])
  expect(useLeases.read()?.map(({ id }) => id)).toEqual(['new', 'his', 'old'])
  // Both conditions must hold: the lease of the other customer is on the same unit and still drops
  // out.
  expect(useLeases.read({ unitId: 'unit-1', customerId: 'customer-1' })?.map(({ id }) => id)).toEqual([
    'new',
    'old',
  ])
})

it('leaves the units of a hidden property out of the occupancy, and not what its tenants owe', () => {
  publishData({
    properties: [aProperty(), aProperty({ id: 'hidden', archived: true })],
    units: [
      // Under repair, and rented all the same.
      aRentalUnit({ maintenance: true }),
      aRentalUnit({ id: 'vacant' }),
      aRentalUnit({ id: 'shut', maintenance: true }),
      aRentalUnit({ id: 'unseen', propertyId: 'hidden' }),
    ],
    leases: [
      aLease({ startOn: inDays(-400), endOn: inDays(-10) }),
      aLease({
        id: 'unseen',
        unitId: 'unseen',
        propertyId: 'hidden',
        startOn: inDays(-90),
        endOn: inDays(300),
      }),
    ],
    invoices: [
      rentBill('late', inDays(-70), 'unseen'),
      rentBill('paid', inDays(-40), 'unseen'),
      rentBill('today', TODAY),
    ],
    payments: [
      aPayment({ id: 'part', invoiceId: 'late', amount: 200_000 }),
      aPayment({ id: 'all', invoiceId: 'paid', amount: 500_000 }),
      aPayment({ id: 'half', invoiceId: 'today', amount: 250_000 }),
    ],
  })
  // Three units are live, but the one shut for repair does not weigh on the rate: one occupied out
  // of two that can be let gives 50. The late bill leaves 500,000 - 200,000 = 300,000, while
  // today's half-paid bill is not late yet. The month holds that bill alone, as the others lie at
  // least 40 days back.
  expect(useRentalsOverview.read()).toMatchObject({
    views: [
      { unit: { id: 'unit-1' }, state: 'occupied', lease: { id: 'lease-1' } },
      { unit: { id: 'vacant' }, state: 'vacant' },
      { unit: { id: 'shut' }, state: 'maintenance' },
    ],
    occupancy: { total: 3, rate: 50 },
    late: [{ lease: { id: 'unseen' }, owed: 300_000, daysLate: 70, bills: [{ invoice: { id: 'late' } }] }],
    lateTotal: 300_000,
    ending: [{ id: 'lease-1' }],
    month: { bills: 1, billed: 500_000, collected: 250_000 },
  })
})

it('sums one lease up, and names its next bill until its schedule has ended', () => {
  const lease = aLease({ startOn: startOfMonth(inDays(-40)), endOn: inDays(300) })
  publishData({
    leases: [lease],
    units: [aRentalUnit()],
    properties: [aProperty()],
    invoices: [rentBill('due', TODAY), rentBill('late', inDays(-31)), rentBill('other', TODAY, 'another')],
    payments: [aPayment({ invoiceId: 'late', amount: 100_000 })],
  })
  // The late bill has 500,000 - 100,000 = 400,000 open, and today's unpaid 500,000 brings the sum
  // owed to 900,000. The third bill carries another lease's id and is left out.
  expect(useLeaseView.read(lease.id)).toMatchObject({
    title: 'شقة 1، عمارة النصر',
    bills: [{ invoice: { id: 'late' } }, { invoice: { id: 'due' } }],
    owed: 900_000,
    late: 400_000,
    next: { start: lease.startOn },
  })

  // A schedule is found by having the same id as its lease. Once it is inactive it is still
  // returned, but no next period is worked out.
  const schedule = { id: lease.id, customerName: 'سالم', lines: [], nextRunOn: inDays(300) } as const
  publishData({ recurring: [{ ...schedule, cadence: 'monthly', dayOfMonth: 1, active: false }] })
  expect(useLeaseView.read(lease.id)).toMatchObject({ schedule: { id: lease.id }, next: undefined })
})

it('counts what a property earned and cost since the first of January', () => {
  const january = `${TODAY.slice(0, 4)}-01-01`
  const property = aProperty()
  publishData({
    properties: [property],
    units: [aRentalUnit()],
    leases: [aLease()],
    invoices: [rentBill('this', january), rentBill('last', addDays(january, -1))],
    expenses: [
      anExpense({ id: 'his', date: january, propertyId: property.id, amount: 40_000 }),
      anExpense({ id: 'other', date: january, amount: 70_000 }),
    ],
  })
  // The first day of the range counts, so the January bill is in and the one a day earlier is out.
  // The expense that names no property is left out: 500,000 - 40,000 = 460,000.
  expect(usePropertyFigures.read(property)).toMatchObject({ income: 500_000, expenses: 40_000, net: 460_000 })
  expect(usePropertyFigures.read(property)?.yieldPct).toBeUndefined()
  expect(usePropertyFigures.read(property, addDays(january, -1))).toMatchObject({ income: 1_000_000 })
  expect(usePropertyFigures.read(null)).toBeUndefined()
})

it('names the rent that a closed period keeps from being billed, until the period is open again', () => {
  const lease = aLease({ startOn: inDays(-20), endOn: inDays(340) })
  const row = aRecurringInvoice({ id: lease.id, nextRunOn: lease.startOn })
  const closed = (booksClosedThrough?: string) => {
    publishData({ settings: { ...DEFAULT_SETTINGS, booksClosedThrough } })
    return [useLeaseView.read(lease.id)?.heldProblem, useRentalsOverview.read()?.held.length]
  }
  // The empty lists matter, since the overview is undefined until they are loaded. The schedule
  // row matters too: a lease without one is never reported as held.
  publishData({ properties: [], units: [], invoices: [], leases: [lease], recurring: [row] })
  expect(closed(inDays(-10))).toEqual([expect.stringContaining('الدفاتر مقفلة'), 1])
  // The books close one day before the lease starts, so its first period is free to be billed.
  expect(closed(inDays(-21))).toEqual([null, 0])
  expect(closed()).toEqual([null, 0])
})
