/** Which units are let on a day, and since when the others stand empty. */
import { groupedBy, NO_ROWS, type Rows } from '@/core/records/lists'
import { addDays, type IsoDay } from '@/core/values/days'
import { roundHalfUp } from '@/core/values/numbers'
import { type Lease, leaseCovers, type RentalUnit } from './leases'

export type UnitState = 'occupied' | 'vacant' | 'maintenance'

export type UnitView = {
  readonly unit: RentalUnit
  readonly state: UnitState
  /** The lease in force on an occupied unit. */
  readonly lease?: Lease
  /**
   * Set on vacant units only, and undefined there too if neither an ended lease nor `createdAt`
   * tells.
   */
  readonly vacantSince?: IsoDay
}

export type OccupancyFigures = Readonly<Record<UnitState | 'total', number>> & {
  /** The whole percent that are let, of the units that could be. */
  readonly rate: number
}

export const UNIT_STATE_LABEL: Readonly<Record<UnitState, string>> = {
  occupied: 'مؤجرة',
  vacant: 'شاغرة',
  maintenance: 'تحت الصيانة',
}

const leasesByUnit = groupedBy((lease: Lease) => lease.unitId)

/**
 * The order of the checks decides: a lease in force goes before repairs, so a unit under repair
 * with a tenant still in it is occupied.
 */
export function unitView(unit: RentalUnit, leases: Rows<Lease>, day: IsoDay): UnitView {
  const own = leasesByUnit(leases).get(unit.id) ?? NO_ROWS
  // A lease that nobody has ended still counts here, even past its agreed term.
  const inForce = own.find((lease) => leaseCovers(lease, day))
  if (inForce) return { unit, state: 'occupied', lease: inForce }
  if (unit.maintenance) return { unit, state: 'maintenance' }

  // Only an actual end before `day` counts. ISO days sort as text in date order, so the last one
  // is the latest: after 2024-09-30 the unit is vacant since 2024-10-01.
  const pastEnds = own.flatMap(({ endedOn }) => (endedOn && endedOn < day ? endedOn : []))
  const lastEnd = pastEnds.sort().at(-1)
  return { unit, state: 'vacant', vacantSince: lastEnd ? addDays(lastEnd, 1) : unit.createdAt?.slice(0, 10) }
}

export function occupancy(views: readonly Pick<UnitView, 'state'>[]): OccupancyFigures {
  const countOf = (state: UnitState) => views.filter((view) => view.state === state).length
  const [occupied, vacant, maintenance] = [countOf('occupied'), countOf('vacant'), countOf('maintenance')]
  // Units under repair are in the total but not in the divisor. The check also avoids 0 / 0 when
  // there is nothing to let.
  const rate = occupied > 0 ? roundHalfUp((occupied * 100) / (occupied + vacant)) : 0
  return { total: views.length, occupied, vacant, maintenance, rate }
}
