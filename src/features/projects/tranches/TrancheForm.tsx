/*
 * Shows the sheet in which a tranche of a project's payment plan is added or changed. The fields
 * open from the given tranche, or blank, and hold figures as text until saving, which parses them,
 * has them checked and only then writes and closes. Parts of the sheet disappear as the tranche
 * moves on: an invoice takes away the share or amount, and an invoice id or a collection day takes
 * away the advance toggle. What is hidden keeps the value it opened with and is still saved along.
 */
import { saveTranche } from '@/books/projects/tranches'
import { TRANCHE_BILLED, type TrancheView, trancheProblem } from '@/core/projects/contract/tranches'
import { parsePercent, percentText } from '@/core/projects/percents'
import type { Project } from '@/core/projects/project'
import type { IsoDay } from '@/core/values/days'
import { parseFilled, toDecimalString } from '@/core/values/money'
import { PercentInput } from '@/features/projects/PercentInput'
import { useSetting } from '@/store/views/settings'
import { Segmented } from '@/ui/controls/Segmented'
import { Field } from '@/ui/forms/Field'
import { Input, NumericInput } from '@/ui/forms/Input'
import { useSubmit } from '@/ui/forms/useSubmit'
import { useTypedFields } from '@/ui/forms/useTypedFields'
import { DayField } from '@/ui/pickers/DayField'
import { Group } from '@/ui/settings/Group'
import { Toggle } from '@/ui/settings/rows'
import { FormSheet } from '@/ui/sheets/FormSheet'
import { Muted } from '@/ui/text/Muted'

/**
 * Needs "as const": the type of the way field is read from these values, and without it would
 * widen to any string.
 */
const WAYS = [
  { value: 'percent', label: 'نسبة %' },
  { value: 'amount', label: 'مبلغ' },
] as const

type TrancheFields = {
  readonly label: string
  readonly way: (typeof WAYS)[number]['value']
  readonly percent: string
  readonly amount: string
  readonly dueOn: IsoDay | undefined
  readonly isAdvance: boolean
}

type TrancheFormProps = {
  project: Project
  /** The one to change. */
  tranche?: TrancheView
  /**
   * Called after a save and also when the sheet is closed without one, so it does not tell that
   * anything was written.
   */
  onDone: () => void
}

export function TrancheForm({ project, tranche, onDone }: TrancheFormProps) {
  const decimals = useSetting('decimals')
  // A percentage needs a contract value to be a share of. A tranche that already has one keeps the
  // choice even when the project's contract value is zero or missing; otherwise only an amount can
  // be entered.
  const mayBePercent = Boolean(project.contractValue || tranche?.pct)
  // A stored amount decides the way the form opens: a tranche of a fixed amount opens as an amount
  // even where the project has a contract value. A new tranche opens as a percentage if it may be
  // one.
  const {
    fields,
    type,
    isTyped,
    id: idOfNew,
  } = useTypedFields<TrancheFields>(
    () => ({
      label: tranche?.label ?? '',
      way: mayBePercent && !tranche?.amount ? 'percent' : 'amount',
      percent: percentText(tranche?.pct),
      amount: tranche?.amount ? toDecimalString(tranche.amount, decimals) : '',
      dueOn: tranche?.dueOn,
      isAdvance: tranche?.advance ?? false,
    }),
    `tranche ${tranche?.id ?? `of ${project.id}`}`,
  )
  const { label, way, percent, amount, dueOn, isAdvance } = fields
  const saving = useSubmit()

  const save = () => {
    // Exactly one of pct and amount goes into the record, by the way that is selected. Text typed
    // under the other way before switching is left out.
    const part =
      way === 'percent'
        ? { pct: parsePercent(percent, tranche?.pct) }
        : { amount: parseFilled(amount, decimals, tranche?.amount) }
    // An existing tranche is saved under its own id; a new one takes the id that came with the
    // typed fields.
    const id = tranche?.id ?? idOfNew
    const typed = { id, projectId: project.id, label, dueOn, advance: isAdvance, ...part }
    const problem = trancheProblem(typed)
    // A problem is shown through the same saving state as a failed write, but returns before
    // submit, so nothing is written and the sheet stays open.
    if (problem) return saving.setError(problem)
    return saving.submit(async () => {
      await saveTranche(typed)
      onDone()
    })
  }

  return (
    <FormSheet
      title={tranche ? 'تعديل الدفعة' : 'إضافة دفعة'}
      action="احفظ الدفعة"
      saving={saving}
      isTyped={isTyped}
      closeWord="إلغاء"
      onSave={save}
      onClose={onDone}
    >
      <Field label="اسم الدفعة">
        <Input
          autoFocus={!tranche}
          placeholder="مثال: دفعة مقدمة"
          value={label}
          onChangeText={(text) => type({ label: text })}
        />
      </Field>
      {tranche?.invoice ? (
        <Muted size={13}>{TRANCHE_BILLED}</Muted>
      ) : (
        <>
          {mayBePercent && (
            <Segmented options={WAYS} value={way} onChange={(chosen) => type({ way: chosen })} />
          )}
          {way === 'percent' ? (
            <Field label="النسبة من العقد">
              <PercentInput placeholder="30" value={percent} onChange={(text) => type({ percent: text })} />
            </Field>
          ) : (
            <Field label="المبلغ">
              <NumericInput placeholder="0" value={amount} onChangeText={(text) => type({ amount: text })} />
            </Field>
          )}
        </>
      )}
      <DayField
        label="موعدها"
        hint="اختياري"
        placeholder="بدون موعد"
        future
        value={dueOn}
        onChange={(day) => type({ dueOn: day })}
        onClear={() => type({ dueOn: undefined })}
      />
      {!(tranche?.invoiceId || tranche?.collectedOn) && (
        <Group>
          <Toggle
            label="هذه الدفعة المقدمة"
            hint="تُستلم في رصيد العميل ولا تُفوتر، ويُسترد جزء منها من كل مستخلص."
            value={isAdvance}
            onChange={(on) => type({ isAdvance: on })}
          />
        </Group>
      )}
    </FormSheet>
  )
}
