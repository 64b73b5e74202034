/*
 * Edits the fund terms of a project inside its panel. The draft starts from the stored contract,
 * is handed to useKeptForm under a key of the project, and is checked before it is turned into the
 * input that saveFundTerms takes.
 */
import { useState } from 'react'

import { saveFundTerms } from '@/books/projects/fund/terms'
import type { Project } from '@/core/projects/project'
import { FundTermsFields } from '@/features/projects/fund/terms/FundTermsFields'
import {
  type FundTermsDraft,
  termsDraftOf,
  termsDraftProblem,
  termsInputOf,
} from '@/features/projects/fund/terms/fundTermsDraft'
import { useBearersLocked } from '@/store/views/funds'
import { useContract } from '@/store/views/projects'
import { useSetting } from '@/store/views/settings'
import { PanelForm } from '@/ui/forms/PanelForm'
import { useKeptForm } from '@/ui/forms/useKeptForm'
import { useSubmit } from '@/ui/forms/useSubmit'

export function TermsForm({ project, onDone }: { project: Project; onDone: () => void }) {
  const decimals = useSetting('decimals')
  const stored = useContract(project.id)
  // Built once, so a contract that changes while the form is open doesn't replace what is being
  // typed. The same object tells unsaved work by identity: a change that is typed and then undone
  // still counts as one.
  const [opening] = useState(() => termsDraftOf(stored, { decimals }))
  const [draft, setDraft] = useState<FundTermsDraft>(opening)
  const change = (fields: Partial<FundTermsDraft>) => setDraft((before) => ({ ...before, ...fields }))
  useKeptForm(`fund terms ${project.id}`, draft, opening, change)
  const { isBusy, error, setError, submit } = useSubmit()
  const areLocked = useBearersLocked(project.id)

  const save = () => {
    // The terms are checked against the contract value of the project as it was passed in, because
    // this form doesn't edit that value.
    const problem = termsDraftProblem(draft, project.contractValue, decimals)
    if (problem) return setError(problem)
    // onDone runs after the save has succeeded, so a failed one leaves the form and its draft on
    // the screen.
    return submit(async () => {
      await saveFundTerms(termsInputOf(draft, project.id, decimals, stored), project)
      onDone()
    })
  }

  return (
    <PanelForm
      action="احفظ"
      busy={isBusy}
      error={error}
      hasUnsavedWork={draft !== opening}
      onSave={save}
      onCancel={onDone}
    >
      <FundTermsFields draft={draft} onChange={setDraft} bearersLocked={areLocked} />
    </PanelForm>
  )
}
