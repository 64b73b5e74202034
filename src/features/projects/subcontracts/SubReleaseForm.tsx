/*
 * Makes retained money due to the subcontractor, in full or in part. The form opens with the whole
 * held amount and today's date; a save parses the amount, hands it to releaseSubRetention and
 * closes the form when that resolves.
 */
import { releaseSubRetention } from '@/books/projects/subcontracts/subPayments'
import type { Subcontract } from '@/core/projects/subcontracts/subcontracts'
import { isoDay } from '@/core/values/days'
import { formatMoney, type MoneyAmount, parseFilled, toDecimalString } from '@/core/values/money'
import { useSetting } from '@/store/views/settings'
import { Field } from '@/ui/forms/Field'
import { Hint } from '@/ui/forms/Hint'
import { NumericInput } from '@/ui/forms/Input'
import { PanelForm } from '@/ui/forms/PanelForm'
import { useSubmit } from '@/ui/forms/useSubmit'
import { useTypedFields } from '@/ui/forms/useTypedFields'
import { refusalText } from '@/ui/notices/refusals'
import { DayField } from '@/ui/pickers/DayField'

/**
 * The held amount is used three times: it fills the field, stands in its hint and goes into the
 * parsing on save. Cancelling calls onDone too.
 */
type SubReleaseFormProps = { contract: Subcontract; held: MoneyAmount; onDone: () => void }

/** At handover, what was held back becomes due to him. */
export function SubReleaseForm({ contract, held, onDone }: SubReleaseFormProps) {
  const decimals = useSetting('decimals')
  // Filled in without a check for 0, as the card offers this form when something is held.
  const { fields, type, isTyped, id } = useTypedFields(
    () => ({ amount: toDecimalString(held, decimals), date: isoDay() }),
    `subcontract release ${contract.id}`,
  )
  const { isBusy, error, submit } = useSubmit((failure) => refusalText(failure, 'تعذّر التسجيل. حاول مجددًا.'))

  const save = () =>
    submit(async () => {
      const amount = parseFilled(fields.amount, decimals, held)
      // If this fails, onDone isn't reached, so the form stays open with its text and shows the
      // refusal.
      await releaseSubRetention(contract, { id, amount, date: fields.date })
      onDone()
    })

  return (
    <PanelForm
      action="ادفعه"
      busy={isBusy}
      error={error}
      hasUnsavedWork={isTyped}
      onSave={save}
      onCancel={onDone}
    >
      <Hint>تُكتب فاتورة مورّد عليك بالمبلغ، فيصير مستحقًا له. لا تُحسب تكلفة ثانية: حُسبت مع مستخلصاته.</Hint>
      <Field label="المبلغ" hint={`المحجوز الآن ${formatMoney(held, decimals)}`}>
        <NumericInput placeholder="0" value={fields.amount} onChangeText={(amount) => type({ amount })} />
      </Field>
      <DayField label="التاريخ" value={fields.date} onChange={(date) => type({ date })} />
    </PanelForm>
  )
}
