/** Writes a lease, or changes one. */
import { router } from 'expo-router'

import { byId } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { RentalsGate } from '@/features/rentals/RentalsGate'
import { useMayManageRentals } from '@/features/rentals/useMayManageRentals'
import { useCustomers } from '@/store/views/lists'
import { useLeases, useLeaseView, useProperties, useUnits } from '@/store/views/rentals'
import { StatePage } from '@/ui/page/StatePage'
import { LeaseForm } from './form/LeaseForm'
import { LEASE_GONE } from './leaseGone'

type NewLeaseProps = {
  /** To start on. */
  unitId?: RecordId
  /** To start with. */
  customerId?: RecordId
  /** The lease to change. */
  leaseId?: RecordId
}

const LOCKED = {
  icon: 'lock',
  title: 'لا تملك صلاحية كتابة العقود',
  body: 'يكتب عقود الإيجار المالك أو من مُنح صلاحية المصروفات.',
} as const

const NO_UNITS = {
  icon: 'key',
  title: 'لا وحدات بعد',
  body: 'أضف العقار ووحداته أولًا، ثم اكتب عقد إيجار لكل وحدة.',
  action: 'عقار جديد',
  // Replaces this page, so going back from the new property does not return to the message that
  // there are no units.
  onAction: () => router.replace({ pathname: '/property/[id]', params: { id: 'new' } }),
} as const

/**
 * The presence of leaseId alone decides between changing and writing, here for the title and below
 * for the checks.
 */
export function NewLease(props: NewLeaseProps) {
  const title = props.leaseId ? 'تعديل العقد' : 'عقد إيجار جديد'
  return (
    <RentalsGate title={title}>
      <LeaseEditor {...props} title={title} />
    </RentalsGate>
  )
}

/**
 * The checks run from loading, to a lease that is gone, to the right to write, to the lack of
 * units. Loading comes first so that no message is shown on data that has not arrived.
 */
function LeaseEditor({ unitId, customerId, leaseId, title }: NewLeaseProps & { title: string }) {
  const mayWrite = useMayManageRentals()
  const units = useUnits()
  const customers = useCustomers()
  // Properties and leases are only waited for here. The array is built before every looks at it,
  // so none of the hooks is skipped.
  const isLoaded = [units, customers, useProperties(), useLeases()].every(Boolean)
  // Called for a new lease as well, since a hook cannot be conditional; the checks below consult
  // it only together with leaseId.
  const view = useLeaseView(leaseId ?? '')
  if (!isLoaded || !units || (leaseId && view === undefined)) return <StatePage title={title} />
  if (leaseId && !view) return <StatePage title={title} empty={LEASE_GONE} />
  if (!mayWrite) return <StatePage title={title} empty={LOCKED} />
  if (units.length === 0) return <StatePage title={title} empty={NO_UNITS} />
  // An id that matches no customer gives undefined, and the form then starts without a tenant.
  const customer = byId(customers).get(customerId ?? '')
  return (
    <LeaseForm
      key={view?.lease.id ?? 'new'}
      title={title}
      lease={view?.lease}
      isBilled={Boolean(view?.bills.length)}
      units={units}
      presetUnit={unitId}
      presetTenant={customer && { id: customer.id, name: customer.name }}
    />
  )
}
