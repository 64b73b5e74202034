/*
 * Pins down the day limits of lease states, the refusals before a lease is saved, and the naming
 * of units. The cases lean on the dates of the `aLease` fixture, whose term ends on 2025-01-09,
 * and override only the fields that matter. Many sit right at a limit, so moving a comparison by
 * one day or one step fails here.
 */
import { aLease, aRentalUnit } from '@/core/trade/testing/fixtures'
import { leaseCovers, leaseProblem, leaseState, nextUnitNames, unitProblem, unitTitle } from './leases'

// From 2024-11-10 to the term's end are 60 days, the most that still counts as ending soon; a day
// earlier it is 61. A lease still covers its unit on the day it ended, but no longer on the next.
it.each([
  { day: '2024-01-09', endedOn: undefined, state: 'upcoming', covers: false },
  { day: '2024-11-09', endedOn: undefined, state: 'active', covers: true },
  { day: '2024-11-10', endedOn: undefined, state: 'ending', covers: true },
  { day: '2025-01-10', endedOn: undefined, state: 'overrun', covers: true },
  { day: '2024-06-30', endedOn: '2024-06-30', state: 'ending', covers: true },
  { day: '2024-07-01', endedOn: '2024-06-30', state: 'ended', covers: false },
])('a lease is $state on $day', ({ day, endedOn, state, covers }) => {
  const lease = aLease({ endedOn })
  expect([leaseState(lease, day), leaseCovers(lease, day)]).toEqual([state, covers])
})

describe('leaseProblem', () => {
  const earlier = aLease({ id: 'earlier', endedOn: '2024-06-30' })

  // Each row spoils an otherwise valid lease that starts the day after `earlier` ended. NaN is
  // refused because it fails both comparisons of the range. In the last row the start falls on the
  // last day of `earlier`, which is already a clash, as both ends count.
  it.each([
    { fields: { unitId: '' }, says: 'اختر الوحدة' },
    { fields: { customerId: '', customerName: ' ' }, says: 'اختر المستأجر' },
    { fields: { startOn: '2024-7-1' }, says: 'بداية العقد' },
    { fields: { endOn: '2024-07-01' }, says: 'بعد تاريخ البداية' },
    { fields: { rent: 0 }, says: 'الإيجار الشهري' },
    { fields: { every: 2 }, says: 'موعد دفع' },
    { fields: { graceDays: 61 }, says: 'مهلة السداد من 0 إلى 60' },
    { fields: { increasePct: Number.NaN }, says: 'الزيادة السنوية' },
    { fields: { deposit: -1 }, says: 'مبلغ التأمين' },
    { fields: { firstBillOn: '2025-01-10' }, says: 'أول فاتورة' },
    { fields: { startOn: '2024-06-30' }, says: 'مؤجرة لـ سالم حتى 30/06/2024' },
  ])('refuses with $says', ({ fields, says }) => {
    expect(leaseProblem({ ...aLease({ startOn: '2024-07-01' }), ...fields }, [earlier])).toContain(says)
  })

  it('lets a lease follow another, lie on another unit, and be edited', () => {
    expect(leaseProblem(aLease({ startOn: '2024-07-01' }), [earlier])).toBeNull()
    expect(leaseProblem(aLease({ unitId: 'unit-2' }), [earlier])).toBeNull()
    // The third argument leaves the edited lease out of the search; otherwise it would clash with
    // itself.
    expect(leaseProblem(earlier, [earlier], 'earlier')).toBeNull()
  })
})

describe('the names of units', () => {
  // Each unit's id is its name, which the edit case below relies on. Only the first two count for
  // flats: `\d` does not match the Arabic digits of the third, and the fourth has another label.
  // So the highest is 10.
  const units = ['شقة 2', ' شقة  10 ', 'شقة ٢٠', 'مخزن 30'].map((name) => aRentalUnit({ id: name, name }))

  it('go on from the highest of their kind, 200 at a time', () => {
    // A broken count is cut down, so 2.9 gives two names.
    expect(nextUnitNames('flat', 2.9, units)).toEqual(['شقة 11', 'شقة 12'])
    expect(nextUnitNames('room', 250, units)).toHaveLength(200)
  })

  it('are each given once in a property', () => {
    expect(unitProblem(aRentalUnit({ name: 'شقة 2 ' }), units)).toBe('توجد في هذا العقار وحدة باسم «شقة 2».')
    expect(unitProblem(aRentalUnit({ name: 'شقة 2' }), units, 'شقة 2')).toBeNull()
  })

  it("stand before their property's, where both are known", () => {
    const [unit, property] = [{ name: 'شقة 3 ' }, { name: 'النصر' }]
    expect([unitTitle(unit, property), unitTitle(undefined, property), unitTitle()]).toEqual([
      'شقة 3، النصر',
      'النصر',
      'وحدة',
    ])
  })
})
