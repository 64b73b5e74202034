/*
 * Edits the price that one machine has for an hour on one project, kept in the machine's map of
 * rates by project id. The stored number becomes text when the sheet opens, and is parsed back
 * only on saving. A blank text takes the project out of the map, which is how the machine falls
 * back to its general price.
 */
import { saveEquipment } from '@/books/projects/machines/machines'
import type { Machine } from '@/core/projects/machines/equipment'
import type { Project } from '@/core/projects/project'
import { formatMoney, parseFilled, toDecimalString } from '@/core/values/money'
import { useSetting, useWords } from '@/store/views/settings'
import { Field } from '@/ui/forms/Field'
import { NumericInput } from '@/ui/forms/Input'
import { useSubmit } from '@/ui/forms/useSubmit'
import { useTypedFields } from '@/ui/forms/useTypedFields'
import { FormSheet } from '@/ui/sheets/FormSheet'
import { Muted } from '@/ui/text/Muted'

type ProjectRateSheetProps = { machine: Machine; project: Project; onClose: () => void }

/** What an hour of the machine costs one project. Without a price of its own, the general one holds. */
export function ProjectRateSheet({ machine, project, onClose }: ProjectRateSheetProps) {
  const { projectThe } = useWords()
  const decimals = useSetting('decimals')
  const { projectRates = {}, hourlyRate } = machine
  // Splits this project's rate from the rest: with { a: 500, b: 700 } and project a, stored is 500
  // and others is { b: 700 }.
  const { [project.id]: stored, ...others } = projectRates
  const { fields, type, isTyped } = useTypedFields(
    () => ({ rate: stored === undefined ? '' : toDecimalString(stored, decimals) }),
    `machine rate ${machine.id} ${project.id}`,
  )
  const saving = useSubmit()

  const save = () =>
    saving.submit(async () => {
      const { id, name, dailyRate, note } = machine
      const rate = parseFilled(fields.rate, decimals, stored)
      // Blank text saves only the others, so { a: 500, b: 700 } becomes { b: 700 }. A typed "0" is
      // not blank and stays as a price of its own.
      const rates = fields.rate.trim() ? { ...others, [project.id]: rate } : others
      await saveEquipment({ id, name, dailyRate, note, projectRates: rates })
      onClose()
    })

  return (
    <FormSheet
      title={`سعر الساعة في ${project.name}`}
      saving={saving}
      isTyped={isTyped}
      onSave={save}
      onClose={onClose}
    >
      <Field
        label="سعر الساعة"
        hint={
          hourlyRate === undefined
            ? 'فارغ: لا سعر بالساعة، فيُحمَّل يومها بسعر اليوم.'
            : `فارغ: يُحسب بسعر الساعة العام ${formatMoney(hourlyRate, decimals)}.`
        }
      >
        <NumericInput autoFocus placeholder="0" value={fields.rate} onChangeText={(rate) => type({ rate })} />
      </Field>
      <Muted size={12}>
        {`السعر الجديد يُحسب من الساعات القادمة على ${projectThe}، والأيام المسجلة تبقى بسعرها.`}
      </Muted>
    </FormSheet>
  )
}
