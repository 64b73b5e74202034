/** Properties, their units and the leases on them, as they stand today. */

import type { Books } from '@/core/books'
import { underNameNow } from '@/core/parties/nameNow'
import { byId, NO_ROWS, perList, rememberLast } from '@/core/records/lists'
import { byName } from '@/core/records/names'
import type { RecordId } from '@/core/records/record'
import { type DepositFigures, depositFigures } from '@/core/rentals/leaseDeposits'
import {
  expiringLeases,
  type Lease,
  leaseIdSet,
  type RentalProperty,
  type RentalUnit,
  unitTitle,
} from '@/core/rentals/leases'
import { type OccupancyFigures, occupancy, type UnitView, unitView } from '@/core/rentals/occupancy'
import {
  type LateRent,
  type LeaseBill,
  leaseBills,
  overdueRent,
  propertyFigures,
  type RentMonthFigures,
  rentInMonth,
} from '@/core/rentals/rentFigures'
import { billedMonths, heldRentProblem, type LeasePeriod, nextLeaseBill } from '@/core/rentals/rentPeriods'
import type { RecurringInvoice } from '@/core/sales/recurring'
import { compareNumberedNames, compareText } from '@/core/values/arabicText'
import { type IsoDay, monthOf } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { type ViewBooks, viewHook } from './view'

export type HeldRent = { readonly lease: Lease; readonly problem: string }

export type RentalsOverview = {
  /** Of the live properties; a hidden one's units are left out. What its tenants owe is not. */
  readonly views: readonly UnitView[]
  readonly occupancy: OccupancyFigures
  readonly late: readonly LateRent[]
  readonly lateTotal: MoneyAmount
  readonly ending: readonly Lease[]
  /** Whose rent is due and not billed, each with the reason. */
  readonly held: readonly HeldRent[]
  readonly month: RentMonthFigures
}

export type LeaseView = {
  readonly lease: Lease
  readonly unit?: RentalUnit
  readonly property?: RentalProperty
  readonly title: string
  /** Its rent bills, oldest first. */
  readonly bills: readonly LeaseBill[]
  readonly owed: MoneyAmount
  /** The part of it that is past its day. */
  readonly late: MoneyAmount
  readonly deposit: DepositFigures
  readonly schedule?: RecurringInvoice
  /** The period that is billed next. */
  readonly next?: LeasePeriod
  /** Why that period is not billed though it has begun. */
  readonly heldProblem: string | null
}

type LeaseFilter = Partial<Pick<Lease, 'unitId' | 'customerId' | 'propertyId'>>

const unitsInOrder = perList((units: readonly RentalUnit[]) =>
  [...units].sort((a, b) => compareNumberedNames(a.name, b.name)),
)

/** By name, the archived ones last. */
export const useProperties = viewHook(({ properties }) => {
  if (!properties) return undefined
  const sorted = byName(properties)
  return [...sorted.filter(({ archived }) => !archived), ...sorted.filter(({ archived }) => archived)]
})

/** By name, flat 2 before flat 10; those of one property where it is given. */
export const useUnits = viewHook(
  ({ units }, propertyId?: RecordId) =>
    units && unitsInOrder(units).filter((unit) => !propertyId || unit.propertyId === propertyId),
)

/** The latest start first. */
export const useLeases = viewHook(({ leases }, { unitId, customerId, propertyId }: LeaseFilter = {}) =>
  leases
    ?.filter(
      (lease) =>
        (!unitId || lease.unitId === unitId) &&
        (!customerId || lease.customerId === customerId) &&
        (!propertyId || lease.propertyId === propertyId),
    )
    .sort((a, b) => compareText(b.startOn, a.startOn)),
)

export const useLease = viewHook(({ leases }, id: RecordId) => leases && (byId(leases).get(id) ?? null))

/** Tells the rent schedule of a lease from an ordinary recurring invoice. None while the leases load. */
export const useLeaseRowIds = viewHook(({ leases }) => leaseIdSet(leases))

/** What is billed next on a lease, and what keeps it from being billed. */
function nextRent(lease: Lease, { recurring, invoices, settings, today }: ViewBooks) {
  const schedule = byId(recurring).get(lease.id)
  const isOver = schedule?.active === false
  const next = isOver ? null : nextLeaseBill(lease, schedule, billedMonths(lease.id, invoices))
  const heldProblem = schedule && next ? heldRentProblem(next, today, settings.booksClosedThrough) : null
  return { schedule, next: next ?? undefined, heldProblem }
}

/** The same list after a sale or a payment, so that what is indexed by it is kept. */
const leasesByNameNow = rememberLast((leases: Books['leases'], customers: Books['customers']) =>
  leases?.map((lease) => underNameNow(lease, customers)),
)

export const useRentalsOverview = viewHook((books): RentalsOverview | undefined => {
  const { properties, units, customers, invoices, payments, entries, today } = books
  const leases = leasesByNameNow(books.leases, customers)
  if (!properties || !units || !leases || !invoices) return undefined
  const live = new Set(properties.flatMap(({ id, archived }) => (archived ? NO_ROWS : id)))
  const views = units
    .filter(({ propertyId }) => live.has(propertyId))
    .map((unit) => unitView(unit, leases, today))
  const late = overdueRent(leases, invoices, payments, entries, today)
  return {
    views,
    occupancy: occupancy(views),
    late,
    lateTotal: sumOf(late, ({ owed }) => owed),
    ending: expiringLeases(leases, today),
    held: leases.flatMap((lease) => {
      const { heldProblem } = nextRent(lease, books)
      return heldProblem ? { lease, problem: heldProblem } : NO_ROWS
    }),
    month: rentInMonth(leases, invoices, payments, monthOf(today)),
  }
})

/** From the first of January to today, unless other days are given. Its units are judged as of today. */
export const usePropertyFigures = viewHook(
  (books, property: RentalProperty | null | undefined, from?: IsoDay, to?: IsoDay) => {
    const { properties, units, leases, invoices, payments, expenses, entries, today } = books
    if (!property || !properties || !units || !leases || !invoices) return undefined
    return propertyFigures(
      property,
      { units, leases, invoices, payments, expenses, entries },
      from ?? `${today.slice(0, 4)}-01-01`,
      to ?? today,
      today,
    )
  },
)

export const useLeaseView = viewHook((books, id: RecordId): LeaseView | null | undefined => {
  const { properties, units, leases, invoices, payments, entries, transfers, today } = books
  if (!leases || !invoices) return undefined
  const lease = byId(leases).get(id)
  if (!lease) return null

  const unit = byId(units).get(lease.unitId)
  const property = byId(properties).get(lease.propertyId)
  const bills = leaseBills(lease, invoices, payments, entries, today)
  return {
    lease,
    unit,
    property,
    title: unitTitle(unit, property),
    bills,
    owed: sumOf(bills, ({ remaining }) => remaining),
    late: sumOf(bills, ({ late, uncovered }) => (late ? uncovered : 0)),
    deposit: depositFigures(lease, { transfers, payments, invoices }),
    ...nextRent(lease, books),
  }
})
