/** Properties and their leases as they stand today. */

import { byName } from '@/core/records/names'
import type { RecordId } from '@/core/records/record'
import { expiringLeases } from '@/core/rentals/leases'
import { occupancy, unitView } from '@/core/rentals/occupancy'
import { overdueRent, rentInMonth } from '@/core/rentals/rentFigures'
import { sumOf } from '@/core/values/numbers'
import { viewHook } from './view'

/** By name, the archived ones last. */
export const useProperties = viewHook(({ properties }) => {
  if (!properties) return undefined
  const sorted = byName(properties)
  return [...sorted.filter(({ archived }) => !archived), ...sorted.filter(({ archived }) => archived)]
})

/** By name; those of one property where it is given. */
export const useUnits = viewHook(
  ({ units }, propertyId?: RecordId) =>
    units && byName(units).filter((unit) => !propertyId || unit.propertyId === propertyId),
)

/** The units of an archived property are left out. What its tenants owe is not. */
export const useRentalsOverview = viewHook(({ properties, units, leases, invoices, payments, today }) => {
  if (!properties || !units || !leases || !invoices) return undefined
  const live = new Set(properties.flatMap(({ id, archived }) => (archived ? [] : id)))
  const views = units
    .filter(({ propertyId }) => live.has(propertyId))
    .map((unit) => unitView(unit, leases, today))
  const late = overdueRent(leases, invoices, payments, today)
  return {
    views,
    occupancy: occupancy(views),
    late,
    lateTotal: sumOf(late, ({ owed }) => owed),
    ending: expiringLeases(leases, today),
    month: rentInMonth(leases, invoices, payments, today.slice(0, 7)),
  }
})
