import { LIMITS } from '@/core/sales/formChoices'
import { MoreFields } from '@/features/parties/fields/MoreFields'
import { PhoneField, TextField } from '@/features/parties/fields/partyInputs'
import { SUPPLIER_EXTRAS_SUMMARY, SupplierExtraFields } from '@/features/parties/fields/SupplierExtraFields'
import { FormSheet } from '@/ui/sheets/FormSheet'
import { useNewSupplier } from './useNewSupplier'

/** The sheet in which a supplier gets his record, and with it his account. */
export function AddSupplier({ onClose }: { onClose: () => void }) {
  const form = useNewSupplier(onClose)
  return (
    <FormSheet
      title="مورّد جديد"
      action="حفظ"
      saving={form}
      incomplete={!form.name.trim()}
      onSave={form.save}
      onClose={onClose}
    >
      <TextField
        autoFocus
        label="الاسم"
        placeholder="اسم المورّد"
        maxLength={LIMITS.name}
        value={form.name}
        onChange={form.setName}
      />
      <PhoneField label="رقم الهاتف" hint="اختياري." value={form.phone} onChange={form.setPhone} />
      <MoreFields filled={form.filled} invalid={form.hasProblem} summary={SUPPLIER_EXTRAS_SUMMARY}>
        <SupplierExtraFields
          form={form.extras}
          onChange={form.changeExtra}
          showsProblems={form.hasProblem}
          opening={form.opening}
        />
      </MoreFields>
    </FormSheet>
  )
}
