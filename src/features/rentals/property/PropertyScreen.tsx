/*
 * Chooses between the form for a new property and the page of an existing one, both behind
 * RentalsGate.
 */
import type { RecordId } from '@/core/records/record'
import { RentalsGate } from '@/features/rentals/RentalsGate'
import { useMayManageRentals } from '@/features/rentals/useMayManageRentals'
import { StatePage } from '@/ui/page/StatePage'
import { NewProperty } from './NewProperty'
import { PropertyView } from './PropertyView'

const LOCKED = {
  icon: 'lock',
  title: 'لا تملك صلاحية إضافة العقارات',
  body: 'يضيف العقارات المالك أو من مُنح صلاحية المصروفات.',
} as const

/** "new" stands for a property that is still to be written. */
export function PropertyScreen({ id }: { id: RecordId }) {
  const isNew = id === 'new'
  return (
    <RentalsGate title={isNew ? 'عقار جديد' : 'العقار'}>
      {isNew ? <NewPropertyPage /> : <PropertyView id={id} />}
    </RentalsGate>
  )
}

/**
 * A component of its own, so that the form and its hooks are mounted only for a user who may
 * manage rentals.
 */
function NewPropertyPage() {
  return useMayManageRentals() ? <NewProperty /> : <StatePage title="عقار جديد" empty={LOCKED} />
}
