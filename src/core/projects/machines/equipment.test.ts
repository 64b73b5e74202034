/*
 * Checks what a day's work by a machine costs its project, from the price of one day up to totals
 * over many. Fixtures fill in the plain records, which go straight into the functions. A day is
 * priced first, then charged by its share, and what counts as unbilled depends on links that may
 * have lost their documents.
 */
import { aMachine, anEquipmentDay } from '@/core/projects/testing/fixtures'
import {
  dayRateFor,
  equipmentCharge,
  machineTotals,
  projectEquipment,
  settledEquipmentDays,
} from './equipment'

// Half of 150,005 is 75,002.5, which rounds up to 75,003. Shares of 0 and 2 lie outside the range
// that dayShare accepts, so they are charged as a full day, like a missing share.
it.each([
  [0.5, 75_003],
  [0, 150_005],
  [2, 150_005],
  [undefined, 150_005],
])('charges a day with the share %s as %d', (share, charge) => {
  expect(equipmentCharge({ rate: 150_005, share })).toBe(charge)
})

describe('dayRateFor', () => {
  // A plain object inherits a function under the key 'constructor'. It is no valid rate, so the
  // general one applies: 2 × 30,000 = 60,000.
  const machine = aMachine({ dailyRate: 9, hourlyRate: 30_000, projectRates: { dear: 40_000, free: 0 } })

  it.each([
    {
      by: "the project's hourly rate",
      projectId: 'dear',
      hours: 7.5,
      price: { rate: 300_000, hourlyRate: 40_000 },
    },
    { by: 'a rate of 0', projectId: 'free', hours: 7.5, price: { rate: 0, hourlyRate: 0 } },
    {
      by: 'the general rate',
      projectId: 'constructor',
      hours: 2,
      price: { rate: 60_000, hourlyRate: 30_000 },
    },
    { by: 'the day where no hours are logged', projectId: 'dear', hours: undefined, price: { rate: 9 } },
  ])('prices by $by', ({ projectId, hours, price }) => {
    // Strict equality also tells an absent key from an undefined one: a day priced by the day must
    // carry no hourlyRate key.
    expect(dayRateFor(machine, projectId, hours)).toStrictEqual(price)
  })

  it('charges a full day for hours without an hourly rate', () => {
    expect(dayRateFor(aMachine({ dailyRate: 9 }), 'dear', 2)).toStrictEqual({ rate: 9 })
  })
})

describe('settledEquipmentDays', () => {
  const billedOn = '2024-05-09'
  const day = anEquipmentDay({ expenseId: 'payment', entryId: 'bill', billedOn })

  it.each([
    { why: 'both lists are loading', expenses: undefined, entries: undefined, left: day },
    {
      why: 'the payment is gone',
      expenses: [],
      entries: [{ id: 'bill' }],
      left: { entryId: 'bill', billedOn },
    },
    { why: 'the bill is gone', expenses: undefined, entries: [], left: { expenseId: 'payment', billedOn } },
    { why: 'both are gone', expenses: [], entries: [], left: {} },
  ])('keeps the links that stand where $why', ({ expenses, entries, left }) => {
    expect(settledEquipmentDays([day], expenses, entries)).toStrictEqual([anEquipmentDay(left)])
  })
})

it("totals days by project and by machine, and never waits to bill the business's own", () => {
  const unbilled = anEquipmentDay({ rate: 100, share: 0.5 })
  const days = [
    anEquipmentDay({ equipmentId: 'own', name: 'أ', owned: true, rate: 700 }),
    unbilled,
    anEquipmentDay({ date: '2024-05-08', rate: 100, entryId: 'bill' }),
    anEquipmentDay({ date: '2024-05-09', projectId: 'project-2' }),
  ]
  // The hired days charge 100 × 0.5 + 100 = 150, and the one with a bill leaves 50 open.
  expect(projectEquipment('project-1', days)).toEqual({
    rented: 150,
    rentedUnbilled: 50,
    owned: 700,
    days: 2.5,
  })
  // The window ends on 8 May, which drops the day on project-2. The hired machine leads with 50 to
  // bill against 0, though the own one comes first in the list.
  expect(machineTotals(days, { from: '', to: '2024-05-08' })).toMatchObject([
    { equipmentId: 'machine-1', owned: false, days: 1.5, total: 150, unbilled: 50, unbilledDays: [unbilled] },
    { equipmentId: 'own', owned: true, days: 1, total: 700, unbilled: 0, unbilledDays: [] },
  ])
})
