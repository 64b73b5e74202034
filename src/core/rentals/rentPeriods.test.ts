/*
 * Checks that a lease's term is cut into rent periods, each priced and turned into dated bills,
 * with fixed calendar cases and one randomized property. Each test builds its lease with `aLease`,
 * overrides only the fields that matter and compares plain day strings, so no clock is read. The
 * cases crowd around edges: a start after the 28th, a cut last period, an early renewal, a run
 * that stops at its cap.
 */
import fc from 'fast-check'

import { nextRunAfter } from '@/core/sales/rhythm'
import { aLease } from '@/core/trade/testing/fixtures'
import { addDays } from '@/core/values/days'
import { leaseSheetView } from './leaseSheet'
import { LEASE_EVERY } from './leases'
import {
  firstBillChoices,
  leasePeriods,
  leaseRhythm,
  leaseRunPlan,
  leaseTermEnd,
  nextLeaseBill,
  periodIndexOf,
  rentOn,
} from './rentPeriods'

describe('leasePeriods', () => {
  // A tail counts whole months plus one. The period from 2024-06-15 to 2024-08-14 holds one whole
  // month, so 2 are billed; one day more completes the second, and 3 are billed.
  it.each([
    {
      tail: 'of 27 days',
      fields: { endOn: '2025-01-10' },
      last: { index: 3, start: '2024-12-15', months: 1 },
    },
    {
      tail: 'of exactly two months',
      fields: { endedOn: '2024-08-14' },
      last: { index: 1, end: '2024-08-14', months: 2 },
    },
    {
      tail: 'a day longer',
      fields: { endedOn: '2024-08-15' },
      last: { index: 1, months: 3, amount: 3_000_000 },
    },
    {
      tail: 'of a lease from the 31st',
      fields: { startOn: '2024-01-31', endOn: '2024-10-30' },
      last: { start: '2024-10-28', months: 1 },
    },
  ])('bills a tail $tail', ({ fields, last }) => {
    expect(leasePeriods(aLease({ startOn: '2024-03-15', every: 3, ...fields })).at(-1)).toMatchObject(last)
  })

  it("cover the term without a gap, in step with the lease's recurring row", () => {
    fc.assert(
      fc.property(
        fc.nat(800),
        fc.nat(1_500),
        fc.constantFrom(...LEASE_EVERY),
        (offset, length, { value: every }) => {
          const startOn = addDays('2023-01-01', offset)
          const lease = aLease({ startOn, endOn: addDays(startOn, length + 1), every })
          const periods = leasePeriods(lease)
          expect(periods.at(-1)?.end).toBe(lease.endOn)
          // The last period is left out because the end of the lease may cut it short of `every`
          // months.
          for (const { index, start, end, months } of periods.slice(0, -1)) {
            const next = nextRunAfter({ ...leaseRhythm(lease), nextRunOn: start }, start)
            expect([periods[index + 1]?.start, addDays(end, 1), months]).toEqual([next, next, every])
            // Both edge days must map back to the same index, since `end` is included in its
            // period.
            expect([periodIndexOf(lease, start), periodIndexOf(lease, end)]).toEqual([index, index])
          }
        },
      ),
    )
  })
})

// The second period starts on 2024-01-28, but its rent is looked up on 2024-01-31, twelve months
// after the start. On the 28th only eleven whole months have passed since 2023-01-31, which would
// miss the 10% rise.
it('raises the rent with the year of the contract, though a lease from the 31st is billed on the 28th', () => {
  const lease = aLease({ startOn: '2023-01-31', endOn: '2025-01-30', every: 12, increasePct: 10 })
  expect(leasePeriods(lease).slice(0, 2)).toMatchObject([
    { start: '2023-01-28', monthly: 1_000_000 },
    { start: '2024-01-28', monthly: 1_100_000 },
  ])
})

it.each(['2025-01-01', '2025-01-28', '2025-01-29', '2025-01-31', '2024-02-29'])(
  'bills 12 months for a year from %s, and 12 more for the next',
  (startOn) => {
    // From 2025-01-31 the term ends on 2026-01-27. Ending it on the 30th would open a thirteenth
    // period on the 28th.
    const endOn = leaseTermEnd(startOn, 12)
    const renewed = leaseTermEnd(addDays(endOn, 1), 12)
    expect([endOn, renewed].map((day) => leasePeriods(aLease({ startOn, endOn: day })).length)).toEqual([
      12, 24,
    ])
  },
)

describe('rentOn', () => {
  // Before a full year the rent comes back unrounded. After two years 1,234,567 × 1.05² is about
  // 1,361,110, asked as 1,361,000; 50,000 at 15% gives 57,500, and the half goes up to 58,000.
  it.each([
    {
      when: 'on the eve of the first year',
      rent: 1_234_567,
      increasePct: 5,
      day: '2020-12-31',
      asked: 1_234_567,
    },
    {
      when: 'after two years, in whole units',
      rent: 1_234_567,
      increasePct: 5,
      day: '2022-06-01',
      asked: 1_361_000,
    },
    {
      when: 'when it rises to exactly a half',
      rent: 50_000,
      increasePct: 15,
      day: '2021-01-01',
      asked: 58_000,
    },
  ])('asks the rent $when', ({ rent, increasePct, day, asked }) => {
    expect(rentOn({ rent, increasePct, rentFrom: '2020-01-01' }, day)).toBe(asked)
  })

  describe('of a lease renewed early, twice', () => {
    // Each renewal keeps the terms it replaced in `before`, which hold through `fromEnd`. So
    // 2024-12-31 steps back through both renewals to `first`, already raised once by 10%.
    const first = { rent: 1_000_000, rentFrom: '2023-01-01', increasePct: 10 }
    const second = { rent: 1_500_000, rentFrom: '2025-01-01' }
    const lease = aLease({
      startOn: '2023-01-01',
      endOn: '2026-12-31',
      rent: 2_000_000,
      rentFrom: '2026-01-01',
      renewals: [
        { on: '2024-10-01', fromEnd: '2024-12-31', toEnd: '2025-12-31', rent: 1_500_000, before: first },
        { on: '2024-11-01', fromEnd: '2025-12-31', toEnd: '2026-12-31', rent: 2_000_000, before: second },
      ],
    })

    it("keeps each term's own rent to its last day", () => {
      const days = ['2023-06-01', '2024-12-31', '2025-01-01', '2025-12-31', '2026-01-01']
      expect(days.map((day) => rentOn(lease, day))).toEqual([
        1_000_000, 1_100_000, 1_500_000, 1_500_000, 2_000_000,
      ])
    })

    it('prints a payment that agrees with the printed rent', () => {
      const sheet = leaseSheetView({ ...lease, every: 3 }, undefined, undefined, 0)
      expect(sheet).toMatchObject({ months: 48, monthly: 2_000_000, perPayment: 6_000_000 })
    })
  })
})

describe('leaseRunPlan', () => {
  const lease = aLease({ startOn: '2022-01-10', endOn: '2024-01-09' })

  it('dates a bill on its first day, due after the grace', () => {
    const line = {
      name: 'إيجار شقة 1 (من 10/01/2022 إلى 09/02/2022)',
      qty: 1,
      unit: 'شهر',
      unitPrice: 1_000_000,
      costAtSale: 0,
    }
    // A grace of 0 must count as given; only an absent one falls back to 5 days.
    const billWith = (graceDays?: number) =>
      leaseRunPlan({ ...lease, graceDays }, { nextRunOn: '2022-01-10' }, 'شقة 1', '2022-01-10').bills
    expect(billWith()).toMatchObject([{ date: '2022-01-10', dueDate: '2022-01-15', line }])
    expect(billWith(0)).toMatchObject([{ dueDate: '2022-01-10' }])
  })

  // The first run stops at 18 of the 24 monthly bills, leaving the schedule on 2023-07-10 for the
  // next run to bill the other 6. A schedule day inside a period moves on to the next start,
  // 2022-02-10, so nothing is due on the 9th.
  it.each([
    {
      run: 'after a long absence',
      from: '2022-01-10',
      day: '2024-06-01',
      bills: 18,
      nextRunOn: '2023-07-10',
      done: false,
    },
    {
      run: 'that catches up the rest',
      from: '2023-07-10',
      day: '2024-06-01',
      bills: 6,
      nextRunOn: '2024-01-10',
      done: true,
    },
    {
      run: 'from the middle of a period',
      from: '2022-01-11',
      day: '2022-02-09',
      bills: 0,
      nextRunOn: '2022-02-10',
      done: false,
    },
  ])('plans a run $run', ({ from, day, bills, nextRunOn, done }) => {
    const plan = leaseRunPlan(lease, { nextRunOn: from }, '', day)
    expect({ ...plan, bills: plan.bills.length }).toEqual({ bills, nextRunOn, done })
  })

  it('bills nothing before the first bill day', () => {
    // The later of the schedule's day and `firstBillOn` wins.
    expect(nextLeaseBill({ ...lease, firstBillOn: '2022-05-10' }, { nextRunOn: '2022-01-10' })?.start).toBe(
      '2022-05-10',
    )
  })
})

// The current period comes first. In the last year no following period fits the term, so the
// contract's start is offered second.
it.each([
  { written: 'on its first day', day: '2023-01-10', days: ['2023-01-10'] },
  { written: 'in its first year', day: '2023-06-01', days: ['2023-01-10', '2024-01-10'] },
  { written: 'in its last year', day: '2024-06-01', days: ['2024-01-10', '2023-01-10'] },
])('offers the first bills of a yearly lease written $written', ({ day, days }) => {
  expect(
    firstBillChoices(aLease({ startOn: '2023-01-10', every: 12 }), day).map((choice) => choice.iso),
  ).toEqual(days)
})
