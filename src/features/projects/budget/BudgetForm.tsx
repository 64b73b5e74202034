/*
 * Edits a project's budget as one text field for each kind of cost. The stored amounts become
 * decimal texts when the form opens, typing changes only those texts, and saving parses them all
 * back and stores them as one budget. The form closes through onDone after a successful save or on
 * cancel.
 */
import { useState } from 'react'

import { saveBudget } from '@/books/projects/budget'
import { COST_KINDS, type CostKind } from '@/core/projects/costKinds'
import type { Project } from '@/core/projects/project'
import { parseFilled, toDecimalString } from '@/core/values/money'
import { useContract } from '@/store/views/projects'
import { useSetting } from '@/store/views/settings'
import { Field } from '@/ui/forms/Field'
import { NumericInput } from '@/ui/forms/Input'
import { PanelForm } from '@/ui/forms/PanelForm'
import { useSubmit } from '@/ui/forms/useSubmit'
import { useTypedFields } from '@/ui/forms/useTypedFields'

type Texts = { readonly [Kind in CostKind]: string }

export function BudgetForm({ project, onDone }: { project: Project; onDone: () => void }) {
  const decimals = useSetting('decimals')
  const stored = useContract(project.id)?.budget
  // Held from the first render, so a budget that changes in the store meanwhile does not alter
  // what the typed texts are parsed against.
  const [opening] = useState(stored)
  const { fields, type, isTyped } = useTypedFields<Texts>(() => {
    const texts = COST_KINDS.map(({ value }) => {
      // A missing amount and a zero both open as an empty field, where the placeholder shows 0.
      const amount = opening?.[value]
      return [value, amount ? toDecimalString(amount, decimals) : '']
    })
    return Object.fromEntries(texts)
  }, `budget ${project.id}`)
  const { isBusy, error, submit } = useSubmit()

  const save = () =>
    submit(async () => {
      // Every kind is parsed, touched or not, with the same decimals its text was written with.
      const amounts = COST_KINDS.map(({ value }) => [
        value,
        parseFilled(fields[value], decimals, opening?.[value]),
      ])
      // Awaited before onDone: a save that throws leaves the form open with the typed texts still
      // in it.
      await saveBudget(project.id, Object.fromEntries(amounts))
      onDone()
    })

  return (
    <PanelForm
      action="احفظ"
      busy={isBusy}
      error={error}
      hasUnsavedWork={isTyped}
      onSave={save}
      onCancel={onDone}
    >
      {COST_KINDS.map(({ value, label }, place) => (
        <Field key={value} label={label}>
          <NumericInput
            autoFocus={place === 0}
            placeholder="0"
            value={fields[value]}
            onChangeText={(text) => type({ [value]: text })}
          />
        </Field>
      ))}
    </PanelForm>
  )
}
