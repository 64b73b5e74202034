import { type Lease, unitTitle } from '@/core/rentals/leases'
import { useRecord } from '@/store/state/snapshot'

/** What is let, as bills and notes name it. */
export function useLeaseTitle({ unitId, propertyId }: Lease): string {
  return unitTitle(useRecord('units', unitId) ?? undefined, useRecord('properties', propertyId) ?? undefined)
}
