/*
 * Checks which state `unitView` gives a unit on a day, and how `occupancy` turns such states into
 * counts and a rate.
 */
import { aLease, aRentalUnit } from '@/core/trade/testing/fixtures'
import { occupancy, unitView } from './occupancy'

const overrun = aLease()
/**
 * The later end comes first, so taking the last lease of the list would give the wrong vacant day.
 */
const ended = [aLease({ endedOn: '2024-09-30' }), aLease({ endedOn: '2024-03-31' })]

it.each([
  {
    unit: 'under repair, with a tenant past his term',
    maintenance: true,
    leases: [overrun],
    view: { state: 'occupied', lease: overrun },
  },
  { unit: 'under repair', maintenance: true, leases: ended, view: { state: 'maintenance' } },
  {
    unit: 'whose tenants have left',
    maintenance: false,
    leases: ended,
    view: { state: 'vacant', vacantSince: '2024-10-01' },
  },
  {
    unit: 'that was never let',
    maintenance: false,
    leases: [aLease({ unitId: 'unit-2' })],
    view: { state: 'vacant', vacantSince: '2023-12-01' },
  },
])('sees a unit $unit', ({ maintenance, leases, view }) => {
  // A unit without past leases of its own is vacant from the day part of `createdAt`.
  const unit = aRentalUnit({ maintenance, createdAt: '2023-12-01T10:00:00.000Z' })
  expect(unitView(unit, leases, '2025-03-01')).toEqual({ unit, ...view })
})

it('leaves units under repair out of the rate', () => {
  // Two let out of three that could be are 66.7, rounded to 67.
  const views = (['occupied', 'occupied', 'vacant', 'maintenance'] as const).map((state) => ({ state }))
  expect(occupancy(views)).toEqual({ total: 4, occupied: 2, vacant: 1, maintenance: 1, rate: 67 })
  expect(occupancy([{ state: 'maintenance' }]).rate).toBe(0)
})
