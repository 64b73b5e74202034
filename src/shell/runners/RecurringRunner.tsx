/*
 * Follows the schedules while useOwnersPhone agrees and the lists they need are loaded.
 */
import { useEffect } from 'react'

import { type StoreSnapshot, useData } from '@/store/state/snapshot'
import { followSchedules } from './followSchedules'
import { useOwnersPhone } from './useOwnersPhone'

/**
 * An empty list counts as loaded, since only a missing one is falsy.
 */
const holdsSchedules = ({ recurring, settings, catalog, leases }: StoreSnapshot) =>
  Boolean(recurring && settings && catalog && leases)

/** Issues recurring sales and rents as they fall due. Draws nothing. */
export function RecurringRunner() {
  const isReady = [useOwnersPhone(), useData(holdsSchedules)].every(Boolean)
  useEffect(() => (isReady ? followSchedules() : undefined), [isReady])
  return null
}
