/*
 * Writes the invoice that asks the client for retained money, then opens it. The amount starts as
 * all that is held and the due date as today, and both can be changed before saving. A failure is
 * turned into text by the refusal wording and shown in the form.
 */
import { router } from 'expo-router'

import { releaseRetention } from '@/books/projects/retention'
import type { Project } from '@/core/projects/project'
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

type ReleaseFormProps = { project: Project; held: MoneyAmount; onDone: () => void }

/** At handover, what the client held back becomes due. */
export function ReleaseForm({ project, held, onDone }: ReleaseFormProps) {
  const decimals = useSetting('decimals')
  // `held` is written out as the starting text: with three decimals, 250000 starts as 250. The id
  // comes with the fields and isn't made inside `save`, so the release is identified by the form
  // and not by the press of a button.
  const {
    fields,
    type,
    isTyped,
    id: releaseId,
  } = useTypedFields(
    () => ({ amount: toDecimalString(held, decimals), dueDate: isoDay() }),
    `project release ${project.id}`,
  )
  const { isBusy, error, submit } = useSubmit((failure) => refusalText(failure, 'تعذّر التسجيل. حاول مجددًا.'))

  const save = () =>
    submit(async () => {
      // The field holds text, so it is turned back into a money amount with the same decimals that
      // wrote it; `held` goes along as the figure it was filled from.
      const amount = parseFilled(fields.amount, decimals, held)
      const id = await releaseRetention({ project, amount, dueDate: fields.dueDate, releaseId })
      // The form is closed before the page changes, so coming back from the invoice doesn't find
      // it still open. The id used for the route is the one returned by the release, not
      // `releaseId`.
      onDone()
      router.push({ pathname: '/invoice/[id]', params: { id } })
    })

  return (
    <PanelForm
      action="اكتب فاتورة المبلغ المحجوز"
      busy={isBusy}
      error={error}
      hasUnsavedWork={isTyped}
      onSave={save}
      onCancel={onDone}
    >
      <Hint>تُكتب فاتورة بالمبلغ المحجوز على العميل، وتتبعها التذكيرات كأي فاتورة.</Hint>
      <Field label="المبلغ" hint={`المحجوز الآن ${formatMoney(held, decimals)}`}>
        <NumericInput placeholder="0" value={fields.amount} onChangeText={(amount) => type({ amount })} />
      </Field>
      <DayField
        future
        label="تاريخ الاستحقاق"
        value={fields.dueDate}
        onChange={(dueDate) => type({ dueDate })}
      />
    </PanelForm>
  )
}
