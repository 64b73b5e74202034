/*
 * Edits the details of a supplier inside the sheet that parties share, with the typed values and
 * the saving kept in useSupplierForm.
 */
import type { SupplierRecord } from '@/core/parties/parties'
import { PartySheet } from '@/features/parties/fields/PartySheet'
import { TextField } from '@/features/parties/fields/partyInputs'
import { SupplierExtraFields } from '@/features/parties/fields/SupplierExtraFields'
import { Group } from '@/ui/settings/Group'
import { Toggle } from '@/ui/settings/rows'
import { useSupplierForm } from './useSupplierForm'

export function EditSupplier({ supplier, onClose }: { supplier: SupplierRecord; onClose: () => void }) {
  // The one form object goes to the sheet and to the extra fields as well, so what is typed in any
  // of them is saved together.
  const form = useSupplierForm(supplier, onClose)
  // Each call to change names only the field that was touched. Turning the toggle off therefore
  // hides the trade field without sending a new trade along with it.
  const { fields, change } = form
  return (
    <PartySheet of="suppliers" title="بيانات المورّد" knownId={supplier.id} form={form} onClose={onClose}>
      {form.offersSubcontracting && (
        <Group>
          <Toggle
            label="مقاول فرعي"
            hint="يأخذ جزءًا من أعمال مشاريعك، وتُكتب مستخلصاته فواتير عليك."
            value={fields.subcontractor}
            onChange={(subcontractor) => change({ subcontractor })}
          />
        </Group>
      )}
      {form.offersSubcontracting && fields.subcontractor && (
        <TextField
          label="الحرفة"
          placeholder="كهرباء، سباكة، ألمنيوم…"
          value={fields.trade}
          onChange={(trade) => change({ trade })}
        />
      )}
      <SupplierExtraFields form={form} />
    </PartySheet>
  )
}
