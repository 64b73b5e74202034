/*
 * Records an advance paid to a subcontractor, opening with what is still due to him.
 * useTypedFields holds the amount, the day and the tender fields, and useTender works on those
 * same fields, so there is one state for the whole form. On save the text is parsed and
 * paySubAdvance gets it with the tender, and the form closes once that resolves.
 */
import { paySubAdvance } from '@/books/projects/subcontracts/subPayments'
import type { Subcontract } from '@/core/projects/subcontracts/subcontracts'
import { isoDay } from '@/core/values/days'
import { type MoneyAmount, parseFilled, toDecimalString } from '@/core/values/money'
import { TenderFields } from '@/features/parties/TenderFields'
import { USUAL_TENDER, useTender } from '@/features/parties/useTender'
import { useSetting } from '@/store/views/settings'
import { Field } from '@/ui/forms/Field'
import { Hint } from '@/ui/forms/Hint'
import { NumericInput } from '@/ui/forms/Input'
import { PanelForm } from '@/ui/forms/PanelForm'
import { useSubmit } from '@/ui/forms/useSubmit'
import { useTypedFields } from '@/ui/forms/useTypedFields'
import { refusalText } from '@/ui/notices/refusals'
import { DayField } from '@/ui/pickers/DayField'

type SubAdvanceFormProps = {
  contract: Subcontract
  /** What he was promised and has not had yet. */
  due: MoneyAmount
  /**
   * Called on cancel as well as after a payment, so it doesn't tell the caller that anything was
   * paid.
   */
  onDone: () => void
}

export function SubAdvanceForm({ contract, due, onDone }: SubAdvanceFormProps) {
  const decimals = useSetting('decimals')
  // An amount of 0 or less opens as an empty field, which then takes the focus; a due amount is
  // filled in and the focus is left alone.
  const { fields, type, isTyped, id } = useTypedFields(
    () => ({
      amount: due > 0 ? toDecimalString(due, decimals) : '',
      date: isoDay(),
      ...USUAL_TENDER,
    }),
    `subcontract advance ${contract.id}`,
  )
  // Reads and writes the form's own fields through type, so a change of tender counts as typed
  // work like the rest.
  const tender = useTender('out', fields, type, { asksDrawer: true })
  const { isBusy, error, submit } = useSubmit((failure) => refusalText(failure, 'تعذّر التسجيل. حاول مجددًا.'))

  const save = () =>
    submit(async () => {
      const { method, bankAccountId, drawerOf } = tender
      // Takes the same due that filled the field on opening, beside the text as it now stands.
      const amount = parseFilled(fields.amount, decimals, due)
      // The id comes from useTypedFields and not from here, so pressing again after a failure
      // sends the same one.
      await paySubAdvance(contract, { id, amount, method, bankAccountId, drawerOf, date: fields.date })
      onDone()
    })

  return (
    <PanelForm
      action="سجّل الدفعة"
      busy={isBusy}
      error={error}
      hasUnsavedWork={isTyped}
      onSave={save}
      onCancel={onDone}
    >
      <Hint>تُسجَّل دفعة له على المشروع، وتُسترد من مستخلصاته القادمة.</Hint>
      <Field label="المبلغ">
        <NumericInput
          autoFocus={due <= 0}
          placeholder="0"
          value={fields.amount}
          onChangeText={(amount) => type({ amount })}
        />
      </Field>
      <TenderFields label="طريقة الدفع" tender={tender} />
      <DayField label="التاريخ" value={fields.date} onChange={(date) => type({ date })} />
    </PanelForm>
  )
}
