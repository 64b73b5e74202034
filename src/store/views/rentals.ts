/** Properties and their leases as they stand today. */

import { expiringLeases } from '@/core/rentals/leases'
import { occupancy, unitView } from '@/core/rentals/occupancy'
import { overdueRent, rentInMonth } from '@/core/rentals/rentFigures'
import { sumOf } from '@/core/values/numbers'
import { viewHook } from './view'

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
