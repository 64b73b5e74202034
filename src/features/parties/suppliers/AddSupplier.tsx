import { LIMITS } from '@/core/sales/formChoices'
import { MoreFields } from '@/features/parties/fields/MoreFields'
import { PhoneField, TextField } from '@/features/parties/fields/partyInputs'
import { SUPPLIER_EXTRAS_SUMMARY, SupplierExtraFields } from '@/features/parties/fields/SupplierExtraFields'
import { Button } from '@/ui/controls/Button'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { EditSheet } from '@/ui/sheets/EditSheet'
import { useNewSupplier } from './useNewSupplier'

/** The sheet in which a supplier gets his record, and with it his account. */
export function AddSupplier({ onClose }: { onClose: () => void }) {
  const form = useNewSupplier(onClose)
  return (
    <EditSheet
      title="مورّد جديد"
      busy={form.isBusy}
      onClose={onClose}
      footer={
        <>
          <RefusalNote text={form.error} />
          <Button busy={form.isBusy} disabled={!form.name.trim()} onPress={form.save}>
            حفظ
          </Button>
        </>
      }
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
    </EditSheet>
  )
}
