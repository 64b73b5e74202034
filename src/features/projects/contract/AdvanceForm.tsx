/*
 * Takes the amount, the day and the means of payment of an advance and records it for a project.
 * The typed text lives in one set of fields, which the tender part reads and changes through the
 * same `type` function. Saving parses that text, waits for the record to be written and then calls
 * `onDone`. Cancelling calls `onDone` too, so it means that the form can close, not that money
 * came in.
 */
import { recordAdvance } from '@/books/projects/advances'
import type { Project } from '@/core/projects/project'
import type { RecordId } from '@/core/records/record'
import { isoDay } from '@/core/values/days'
import { type MoneyAmount, parseFilled, toDecimalString } from '@/core/values/money'
import { TenderFields } from '@/features/parties/TenderFields'
import { USUAL_TENDER, useTender } from '@/features/parties/useTender'
import { useSetting } from '@/store/views/settings'
import { Field } from '@/ui/forms/Field'
import { NumericInput } from '@/ui/forms/Input'
import { PanelForm } from '@/ui/forms/PanelForm'
import { useSubmit } from '@/ui/forms/useSubmit'
import { useTypedFields } from '@/ui/forms/useTypedFields'
import { refusalText } from '@/ui/notices/refusals'
import { DayField } from '@/ui/pickers/DayField'

type AdvanceFormProps = {
  project: Project
  /** What he is expected to pay. */
  amount?: MoneyAmount
  /** The payment of the plan that is received with it. */
  trancheId?: RecordId
  onDone: () => void
}

export function AdvanceForm({ project, amount: expected = 0, trancheId, onDone }: AdvanceFormProps) {
  const decimals = useSetting('decimals')
  // The key names the project and the payment of the plan, which keeps the text typed for one
  // payment apart from another's. An expected amount of 0 leaves the field empty instead of
  // filling in a zero.
  const {
    fields,
    type,
    isTyped,
    id: entryId,
  } = useTypedFields(
    () => ({
      amount: expected > 0 ? toDecimalString(expected, decimals) : '',
      date: isoDay(),
      ...USUAL_TENDER,
    }),
    `project advance ${project.id} ${trancheId}`,
  )
  const tender = useTender('in', fields, type, { asksDrawer: true })
  const { isBusy, error, submit } = useSubmit((failure) => refusalText(failure, 'تعذّر التسجيل. حاول مجددًا.'))

  const save = () =>
    submit(async () => {
      const { method, bankAccountId, drawerOf } = tender
      const amount = parseFilled(fields.amount, decimals, expected)
      const { date } = fields
      // Awaited before `onDone`, so a failed write leaves the form open with its text and an
      // error. `entryId` comes with the typed fields and isn't made anew on each save.
      await recordAdvance({ project, amount, method, bankAccountId, drawerOf, date, trancheId, entryId })
      onDone()
    })

  return (
    <PanelForm
      action="سجّل الاستلام"
      busy={isBusy}
      error={error}
      hasUnsavedWork={isTyped}
      onSave={save}
      onCancel={onDone}
    >
      <Field label="المبلغ">
        <NumericInput
          autoFocus={expected <= 0}
          placeholder="0"
          value={fields.amount}
          onChangeText={(amount) => type({ amount })}
        />
      </Field>
      <TenderFields label="طريقة الاستلام" tender={tender} />
      <DayField label="التاريخ" value={fields.date} onChange={(date) => type({ date })} />
    </PanelForm>
  )
}
