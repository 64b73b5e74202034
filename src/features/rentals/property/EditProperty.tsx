/*
 * Edits an existing property in a sheet, with usePropertyForm holding the texts and the saving
 * state. A successful save calls onClose, which ignores the id it is handed. A name of spaces
 * alone counts as incomplete.
 */
import type { RentalProperty } from '@/core/rentals/leases'
import { FormSheet } from '@/ui/sheets/FormSheet'
import { PropertyFields } from './PropertyFields'
import { usePropertyForm } from './usePropertyForm'

export function EditProperty({ property, onClose }: { property: RentalProperty; onClose: () => void }) {
  const form = usePropertyForm(property, onClose)
  return (
    <FormSheet
      title="تعديل العقار"
      action="حفظ"
      saving={form}
      incomplete={!form.fields.name.trim()}
      isTyped={form.isTyped}
      onSave={form.save}
      onClose={onClose}
    >
      <PropertyFields {...form} />
    </FormSheet>
  )
}
