/*
 * Edits one project's contract terms as typed text and writes them back in a single call. The
 * fields start from the terms given, and those same terms are kept beside them as `opened`, so on
 * saving each text is parsed together with the figure it was made from. The toggle and the choice
 * of percent or amount decide both which inputs show and which figures are sent, so a figure whose
 * input is hidden is left out of the save. The form closes through `onDone`, after a save that
 * went through or on cancel.
 */
import { saveContract } from '@/books/projects/contract'
import type { ContractTerms } from '@/core/projects/contract/contract'
import { formatPercent, parsePercent, percentText } from '@/core/projects/percents'
import type { Project } from '@/core/projects/project'
import { parseFilled, toDecimalString } from '@/core/values/money'
import { PercentInput } from '@/features/projects/PercentInput'
import { useSetting, useWords } from '@/store/views/settings'
import { Segmented } from '@/ui/controls/Segmented'
import { Field } from '@/ui/forms/Field'
import { NumericInput } from '@/ui/forms/Input'
import { PanelForm } from '@/ui/forms/PanelForm'
import { useSubmit } from '@/ui/forms/useSubmit'
import { useTypedFields } from '@/ui/forms/useTypedFields'
import { Group } from '@/ui/settings/Group'
import { Toggle } from '@/ui/settings/rows'

const WAYS = [
  { value: 'percent', label: 'الدفعة بالنسبة %' },
  { value: 'amount', label: 'الدفعة بالمبلغ' },
] as const

/**
 * Taken from the list itself, so a way added to WAYS is added here too; this needs its `as const`.
 */
type Way = (typeof WAYS)[number]['value']

type ContractFormProps = {
  project: Project
  /** Null before any were written. */
  terms: ContractTerms | null
  /**
   * Called after a successful save and also on cancel, so it can't be read as proof that terms
   * were written.
   */
  onDone: () => void
}

export function ContractForm({ project, terms, onDone }: ContractFormProps) {
  const { customer } = useWords()
  const decimals = useSetting('decimals')
  // A contract value of 0 counts as none, just like an absent one: there is nothing to take a
  // percentage of, so the choice of way is hidden.
  const hasValue = Boolean(project.contractValue)
  const { isBusy, error, submit } = useSubmit()
  // The advance opens as an amount when one is stored or when the project has no contract value,
  // and as a percentage otherwise. With a value of 0 and a stored percentage it therefore opens as
  // an empty amount. Retention of 0 opens with the toggle off, unlike a recovery of 0, which is
  // shown.
  const { fields, type, isTyped } = useTypedFields(() => {
    const { retentionPct, advance, recoveryPct } = terms ?? {}
    return {
      opened: terms,
      holdsBack: Boolean(retentionPct),
      retention: percentText(retentionPct),
      way: (advance?.amount || !hasValue ? 'amount' : 'percent') as Way,
      advancePct: percentText(advance?.pct),
      advance: advance?.amount ? toDecimalString(advance.amount, decimals) : '',
      // 0 is an answer too: nothing is taken back.
      recovery: recoveryPct === undefined ? '' : formatPercent(recoveryPct),
    }
  }, `contract ${project.id}`)
  // Saving uses these terms and not the `terms` prop, which can change while the form is open; the
  // typed texts were filled from these.
  const { opened, holdsBack, way } = fields

  const save = () =>
    submit(async () => {
      // The advance carries either `pct` or `amount`, so switching the way drops the other one on
      // save. Turning the toggle off sends no retention, though its text stays in the fields and
      // shows again if it is turned back on. A blank recovery is sent as undefined, while "0" is
      // not blank and is parsed as a figure.
      await saveContract({
        projectId: project.id,
        retentionPct: holdsBack ? parsePercent(fields.retention, opened?.retentionPct) : undefined,
        advance:
          way === 'percent'
            ? { pct: parsePercent(fields.advancePct, opened?.advance?.pct) }
            : { amount: parseFilled(fields.advance, decimals, opened?.advance?.amount) },
        recoveryPct: fields.recovery.trim() ? parsePercent(fields.recovery, opened?.recoveryPct) : undefined,
      })
      // Reached only if the save didn't throw, so after a failure the form stays open with what
      // was typed.
      onDone()
    })

  return (
    <PanelForm
      action="احفظ الشروط"
      busy={isBusy}
      error={error}
      hasUnsavedWork={isTyped}
      onSave={save}
      onCancel={onDone}
    >
      <Group>
        <Toggle
          label={`يحجز ال${customer} نسبة حتى التسليم`}
          hint="يُخصم المبلغ المحجوز من كل مستخلص، ويُستلم عند التسليم."
          value={holdsBack}
          onChange={(holdsBack) => type({ holdsBack })}
        />
      </Group>
      {holdsBack && (
        <Field label="النسبة المحجوزة %" hint="يُخصم من كل مستخلص حتى التسليم">
          <PercentInput
            autoFocus={!fields.retention}
            placeholder="5"
            value={fields.retention}
            onChange={(retention) => type({ retention })}
          />
        </Field>
      )}
      {hasValue && <Segmented options={WAYS} value={way} onChange={(way) => type({ way })} />}
      {way === 'percent' ? (
        <Field label="الدفعة المقدمة % من العقد">
          <PercentInput
            placeholder="10"
            value={fields.advancePct}
            onChange={(advancePct) => type({ advancePct })}
          />
        </Field>
      ) : (
        <Field label="الدفعة المقدمة">
          <NumericInput
            placeholder="0"
            value={fields.advance}
            onChangeText={(advance) => type({ advance })}
          />
        </Field>
      )}
      <Field
        label="الاسترداد من كل مستخلص %"
        hint={hasValue ? 'اتركه فارغًا ليكون بنسبة الدفعة من العقد' : 'مطلوب إن لم تُكتب قيمة العقد'}
      >
        <PercentInput
          placeholder={hasValue ? 'تلقائي' : '10'}
          value={fields.recovery}
          onChange={(recovery) => type({ recovery })}
        />
      </Field>
    </PanelForm>
  )
}
