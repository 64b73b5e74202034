import type { SupplierRecord } from '@/core/parties/parties'
import { LIMITS } from '@/core/sales/formChoices'
import { AlikeParty } from '@/features/parties/fields/AlikeParty'
import { MoreFields } from '@/features/parties/fields/MoreFields'
import { PhoneField, TextField } from '@/features/parties/fields/partyInputs'
import { SUPPLIER_EXTRAS_SUMMARY, SupplierExtraFields } from '@/features/parties/fields/SupplierExtraFields'
import { Group } from '@/ui/settings/Group'
import { Toggle } from '@/ui/settings/rows'
import { FormSheet } from '@/ui/sheets/FormSheet'
import { useSupplierForm } from './useSupplierForm'

export function EditSupplier({ supplier, onClose }: { supplier: SupplierRecord; onClose: () => void }) {
  const form = useSupplierForm(supplier, onClose)
  const { fields, change } = form
  return (
    <FormSheet
      title="بيانات المورّد"
      action="حفظ البيانات"
      saving={form}
      incomplete={!form.isChanged}
      isTyped={form.isTyped}
      note={<AlikeParty of="suppliers" id={supplier.id} typed={form.typed} />}
      onSave={form.save}
      onClose={onClose}
    >
      <TextField
        label="الاسم"
        maxLength={LIMITS.name}
        value={fields.name}
        onChange={(name) => change({ name })}
      />
      <PhoneField label="رقم الهاتف" value={fields.phone} onChange={(phone) => change({ phone })} />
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
      <MoreFields
        filled={form.filled}
        startsOpen={form.wasFilled}
        invalid={form.hasProblem}
        summary={SUPPLIER_EXTRAS_SUMMARY}
      >
        <SupplierExtraFields form={fields} onChange={form.changeExtra} showsProblems={form.hasProblem} />
      </MoreFields>
    </FormSheet>
  )
}
