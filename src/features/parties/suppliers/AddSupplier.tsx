import { LIMITS } from '@/core/sales/formChoices'
import { AlikeParty } from '@/features/parties/fields/AlikeParty'
import { MoreFields } from '@/features/parties/fields/MoreFields'
import { PhoneField, TextField } from '@/features/parties/fields/partyInputs'
import { SUPPLIER_EXTRAS_SUMMARY, SupplierExtraFields } from '@/features/parties/fields/SupplierExtraFields'
import type { NewPartyProps } from '@/features/parties/fields/usePartyFields'
import { FormSheet } from '@/ui/sheets/FormSheet'
import { useNewSupplier } from './useNewSupplier'

/** The sheet in which a supplier gets his record, and with it his account. */
export function AddSupplier(props: NewPartyProps) {
  const form = useNewSupplier(props)
  const { fields, change } = form
  return (
    <FormSheet
      title="مورّد جديد"
      action="حفظ"
      saving={form}
      incomplete={!fields.name.trim()}
      isTyped={form.isTyped}
      note={<AlikeParty of="suppliers" id={form.id} typed={fields} />}
      onSave={form.save}
      onClose={props.onClose}
    >
      <TextField
        autoFocus
        label="الاسم"
        placeholder="اسم المورّد"
        maxLength={LIMITS.name}
        value={fields.name}
        onChange={(name) => change({ name })}
      />
      <PhoneField
        label="رقم الهاتف"
        hint="اختياري."
        value={fields.phone}
        onChange={(phone) => change({ phone })}
      />
      <MoreFields filled={form.filled} invalid={form.hasProblem} summary={SUPPLIER_EXTRAS_SUMMARY}>
        <SupplierExtraFields
          form={fields}
          onChange={form.changeExtra}
          showsProblems={form.hasProblem}
          opening={form.opening}
        />
      </MoreFields>
    </FormSheet>
  )
}
