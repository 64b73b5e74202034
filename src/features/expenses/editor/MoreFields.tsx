import type { ReactNode } from 'react'

import type { RecordId } from '@/core/records/record'
import { ProjectPicker } from '@/features/projects/ProjectPicker'
import { useCapabilities } from '@/store/team/capabilities'
import { useProperties, useUnits } from '@/store/views/rentals'
import { useHasModule } from '@/store/views/settings'
import { Picker } from '@/ui/pickers/Picker'
import type { ExpenseForm } from './expenseForm'
import { SupplierField } from './SupplierField'

type MoreFieldsProps = {
  form: ExpenseForm
  change: (fields: Partial<ExpenseForm>) => void
  /** Whose account it was paid on is then settled, too. */
  isFixed: boolean
  /** Which of the supplier's debts it pays. */
  debt: ReactNode
  /** Whether goods were bought, where the form does not ask it before. */
  goods: ReactNode
}

export function hasMore({ supplierId, projectId, propertyId }: ExpenseForm): boolean {
  return Boolean(supplierId || projectId || propertyId)
}

/** What most expenses are without: a supplier's account, goods for sale, a project, a property. */
export function MoreFields({ form, change, isFixed, debt, goods }: MoreFieldsProps) {
  const { manageExpenses } = useCapabilities()
  const hasRentals = useHasModule('rentals')
  return (
    <>
      {manageExpenses && (
        <SupplierField
          label="دفعة على حساب مورّد"
          hint="تُنقص ما عليك له، ولا تُحسب مصروفًا مرة ثانية."
          value={form.supplierId}
          onChange={(supplierId) => change({ supplierId, pays: undefined })}
          readOnly={isFixed}
        />
      )}
      {debt}
      {goods}
      <ProjectPicker value={form.projectId} onChange={(projectId) => change({ projectId })} />
      {hasRentals && (
        <PropertyFields
          propertyId={form.propertyId}
          unitId={form.unitId}
          onProperty={(propertyId) => change({ propertyId, unitId: '' })}
          onUnit={(unitId) => change({ unitId })}
        />
      )}
    </>
  )
}

type PropertyFieldsProps = {
  /** The empty text for none. */
  propertyId: RecordId
  unitId: RecordId
  onProperty: (propertyId: RecordId) => void
  onUnit: (unitId: RecordId) => void
}

/** Files a record under a property, and one of its units, in a business that has any. */
function PropertyFields({ propertyId, unitId, onProperty, onUnit }: PropertyFieldsProps) {
  const properties = useProperties()
  const units = useUnits(propertyId)
  if (!properties?.length) return null

  const optionOf = ({ id, name }: { id: RecordId; name: string }) => ({ value: id, label: name })
  const offered = properties.filter(({ id, archived }) => !archived || id === propertyId)
  return (
    <>
      <Picker
        label="العقار"
        hint="اختياري. يُحسب على العقار في صفحته."
        value={propertyId}
        options={[{ value: '', label: 'بدون عقار' }, ...offered.map(optionOf)]}
        onChange={onProperty}
      />
      {propertyId !== '' && units && units.length > 0 && (
        <Picker
          label="الوحدة"
          hint="اختيارية."
          value={unitId}
          options={[{ value: '', label: 'العقار كله' }, ...units.map(optionOf)]}
          onChange={onUnit}
        />
      )}
    </>
  )
}
