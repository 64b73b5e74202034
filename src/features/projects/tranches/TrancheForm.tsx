import { useState } from 'react'

import { saveTranche } from '@/books/projects/tranches'
import { TRANCHE_BILLED, type TrancheView, trancheProblem } from '@/core/projects/contract/tranches'
import { formatPercent, parsePercent } from '@/core/projects/percents'
import type { Project } from '@/core/projects/project'
import { newId } from '@/core/records/record'
import type { IsoDay } from '@/core/values/days'
import { parseFilled, toDecimalString } from '@/core/values/money'
import { PercentInput } from '@/features/projects/PercentInput'
import { useSetting } from '@/store/views/settings'
import { Segmented } from '@/ui/controls/Segmented'
import { Field } from '@/ui/forms/Field'
import { Input, NumericInput } from '@/ui/forms/Input'
import { useSubmit } from '@/ui/forms/useSubmit'
import { DayField } from '@/ui/pickers/DayField'
import { Group } from '@/ui/settings/Group'
import { Toggle } from '@/ui/settings/rows'
import { FormSheet } from '@/ui/sheets/FormSheet'
import { Muted } from '@/ui/text/Muted'

const WAYS = [
  { value: 'percent', label: 'نسبة %' },
  { value: 'amount', label: 'مبلغ' },
] as const

type TrancheFormProps = {
  project: Project
  /** The one to change. */
  tranche?: TrancheView
  onDone: () => void
}

export function TrancheForm({ project, tranche, onDone }: TrancheFormProps) {
  const decimals = useSetting('decimals')
  const [id] = useState(() => tranche?.id ?? newId())
  const [label, setLabel] = useState(tranche?.label ?? '')
  const mayBePercent = Boolean(project.contractValue || tranche?.pct)
  const [way, setWay] = useState(mayBePercent && !tranche?.amount ? 'percent' : 'amount')
  const [percent, setPercent] = useState(tranche?.pct ? formatPercent(tranche.pct) : '')
  const [amount, setAmount] = useState(tranche?.amount ? toDecimalString(tranche.amount, decimals) : '')
  const [dueOn, setDueOn] = useState<IsoDay | undefined>(tranche?.dueOn)
  const [isAdvance, setAdvance] = useState(tranche?.advance ?? false)
  const saving = useSubmit()

  const save = () => {
    const part =
      way === 'percent'
        ? { pct: parsePercent(percent, tranche?.pct) }
        : { amount: parseFilled(amount, decimals, tranche?.amount) }
    const typed = { id, projectId: project.id, label, dueOn, advance: isAdvance, ...part }
    const problem = trancheProblem(typed)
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
      closeWord="إلغاء"
      onSave={save}
      onClose={onDone}
    >
      <Field label="اسم الدفعة">
        <Input autoFocus={!tranche} placeholder="مثال: دفعة مقدمة" value={label} onChangeText={setLabel} />
      </Field>
      {tranche?.invoice ? (
        <Muted size={13}>{TRANCHE_BILLED}</Muted>
      ) : (
        <>
          {mayBePercent && <Segmented options={WAYS} value={way} onChange={setWay} />}
          {way === 'percent' ? (
            <Field label="النسبة من العقد">
              <PercentInput placeholder="30" value={percent} onChange={setPercent} />
            </Field>
          ) : (
            <Field label="المبلغ">
              <NumericInput placeholder="0" value={amount} onChangeText={setAmount} />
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
        onChange={setDueOn}
        onClear={() => setDueOn(undefined)}
      />
      {!(tranche?.invoiceId || tranche?.collectedOn) && (
        <Group>
          <Toggle
            label="هذه الدفعة المقدمة"
            hint="تُستلم في رصيد العميل ولا تُفوتر، ويُسترد جزء منها من كل مستخلص."
            value={isAdvance}
            onChange={setAdvance}
          />
        </Group>
      )}
    </FormSheet>
  )
}
