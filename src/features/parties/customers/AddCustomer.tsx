import { LIMITS } from '@/core/sales/formChoices'
import { AlikeParty } from '@/features/parties/fields/AlikeParty'
import { CUSTOMER_EXTRAS_SUMMARY, CustomerExtraFields } from '@/features/parties/fields/CustomerExtraFields'
import { MoreFields } from '@/features/parties/fields/MoreFields'
import { PhoneField, TextField } from '@/features/parties/fields/partyInputs'
import type { NewPartyProps } from '@/features/parties/fields/usePartyFields'
import { useWords } from '@/store/views/settings'
import { FormSheet } from '@/ui/sheets/FormSheet'
import { useNewCustomer } from './useNewCustomer'

/** The sheet in which a customer gets his record, and with it his account. */
export function AddCustomer(props: NewPartyProps) {
  const { customer } = useWords()
  const form = useNewCustomer(props)
  const { fields, change } = form
  return (
    <FormSheet
      title={`${customer} جديد`}
      action="حفظ"
      saving={form}
      incomplete={!fields.name.trim()}
      isTyped={form.isTyped}
      closeWord="إلغاء"
      note={<AlikeParty of="customers" id={form.id} typed={fields} />}
      onSave={form.save}
      onClose={props.onClose}
    >
      <TextField
        autoFocus
        label={`اسم ال${customer}`}
        placeholder="مثال: مخبز النور"
        maxLength={LIMITS.name}
        value={fields.name}
        onChange={(name) => change({ name })}
      />
      <PhoneField
        label="رقم الهاتف"
        hint="اختياري، لإرسال الفواتير والتذكير عبر واتساب."
        value={fields.phone}
        onChange={(phone) => change({ phone })}
      />
      <MoreFields filled={form.filled} invalid={form.hasProblem} summary={CUSTOMER_EXTRAS_SUMMARY}>
        <CustomerExtraFields
          form={fields}
          onChange={form.changeExtra}
          maySetTerms={form.maySetTerms}
          showsProblems={form.hasProblem}
          opening={form.opening}
        />
      </MoreFields>
    </FormSheet>
  )
}
