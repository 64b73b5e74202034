/*
 * Finds the view of a lease by its id and shows LeasePage, or a state page without one. The store
 * is read in StoredLease, inside the gate, so those hooks run only once the gate renders its
 * children.
 */
import type { RecordId } from '@/core/records/record'
import { RentalsGate } from '@/features/rentals/RentalsGate'
import { useLeaseView } from '@/store/views/rentals'
import { StatePage } from '@/ui/page/StatePage'
import { useUntilLeft } from '@/ui/page/useUntilLeft'
import { LeasePage } from './LeasePage'
import { LEASE_GONE } from './leaseGone'

const TITLE = 'عقد الإيجار'

type LeaseScreenProps = {
  id: RecordId
  /** Opens with the form of renewal, for whoever may renew. */
  asksToRenew: boolean
}

export function LeaseScreen(props: LeaseScreenProps) {
  return (
    <RentalsGate title={TITLE}>
      <StoredLease {...props} />
    </RentalsGate>
  )
}

function StoredLease({ id, asksToRenew }: LeaseScreenProps) {
  const view = useUntilLeft(id, useLeaseView(id))
  // Null means the lease is gone and says so; undefined shows the page without that message.
  if (!view) return <StatePage title={TITLE} empty={view === null ? LEASE_GONE : undefined} />
  // The key starts the page afresh for another lease, so an open sheet is not carried over.
  return <LeasePage key={id} view={view} asksToRenew={asksToRenew} />
}
