/** Begins a savings goal, or changes one. */
import { useState } from 'react'

import { savePfGoal } from '@/books/personal/goals'
import type { PersonalGoal } from '@/core/personal/goals'
import { byId } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { SpaceForm } from '@/features/personal/pieces/SpaceForm'
import { usePersonalBooks, usePersonalCurrencies } from '@/store/views/personal'
import { useSubmit } from '@/ui/forms/useSubmit'
import { useTypedFields } from '@/ui/forms/useTypedFields'
import { goBack } from '@/ui/page/goBack'
import { StatePage } from '@/ui/page/StatePage'
import { useLeaveQuestion } from '@/ui/page/useLeaveQuestion'
import { GoalFields } from './GoalFields'
import { goalFormOf, goalInputOf, isWhole } from './goalForm'

/** Without an id, or with one that no goal has any more, it begins a new one. */
export function GoalFormScreen({ id = '' }: { id?: RecordId }) {
  const books = usePersonalBooks()
  if (!books) return <StatePage title="هدف ادخار" />
  return <EditedGoal key={id} stored={byId(books.pfGoals).get(id)} />
}

function EditedGoal({ stored }: { stored: PersonalGoal | undefined }) {
  // The form keeps what it opened with, also when the goal changes on another device.
  const [saved] = useState(stored)
  const { home } = usePersonalCurrencies()
  const {
    fields: form,
    type: change,
    isTyped,
  } = useTypedFields(() => goalFormOf(saved, home), `personal goal ${saved?.id}`)
  const { isBusy, error, submit } = useSubmit()
  const leave = useLeaveQuestion(isTyped)

  const save = () =>
    submit(async () => {
      await savePfGoal(goalInputOf(form, saved))
      leave(goBack)
    })
  return (
    <SpaceForm
      title={saved ? 'تعديل الهدف' : 'هدف جديد'}
      action={saved ? 'احفظ التعديل' : 'ابدأ الادخار'}
      busy={isBusy}
      incomplete={!isWhole(form)}
      error={error}
      onSave={save}
    >
      <GoalFields form={form} change={change} saved={saved} />
    </SpaceForm>
  )
}
