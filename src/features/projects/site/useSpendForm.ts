/*
 * Holds the form for money spent out of one custody: the typed fields, the amount parsed from
 * them, and the spend once it is saved. The fields open through useOpenForm, and useKeptForm is
 * given them under a key of this custody. A save checks the project and the amount, passes the
 * write through submit, and sets the saved spend when the write resolves. From there startAnother
 * leads back to typing under a new id.
 */
import { useState } from 'react'

import { spendFromCustody } from '@/books/projects/custody/custodyMoney'
import type { Project } from '@/core/projects/project'
import type { StaffCustody } from '@/core/projects/site/custody'
import { newId, type RecordId } from '@/core/records/record'
import { type IsoDay, isoDay } from '@/core/values/days'
import { type MoneyAmount, parseMoney } from '@/core/values/money'
import { useSetting } from '@/store/views/settings'
import { useKeptForm } from '@/ui/forms/useKeptForm'
import { useOpenForm } from '@/ui/forms/useNewDay'
import { useSubmit } from '@/ui/forms/useSubmit'

type SpendForm = {
  /** Of the expense that it becomes, so that a second press writes nothing more, and a receipt finds it. */
  readonly id: RecordId
  /** The empty text for none, as with the category. */
  readonly projectId: RecordId
  readonly amount: string
  readonly categoryId: RecordId
  readonly note: string
  readonly date: IsoDay
}

export type SavedSpend = { readonly id: RecordId; readonly amount: MoneyAmount; readonly project?: Project }

/**
 * A function rather than a constant, since each spend needs an id of its own. Project and date are
 * left out, and startAnother relies on that to keep them.
 */
const blank = () => ({ id: newId(), amount: '', categoryId: '', note: '' })

type SpendOptions = { readonly projectId?: RecordId; readonly mayBeOnNone?: boolean }

export function useSpendForm(
  custody: StaffCustody,
  projects: readonly Project[],
  { projectId, mayBeOnNone = false }: SpendOptions,
) {
  const decimals = useSetting('decimals')
  const { isBusy, error, setError, submit } = useSubmit()
  const [saved, setSaved] = useState<SavedSpend>()
  // A project given by the caller wins. Without it, a sole project is chosen unless spending on
  // none is allowed: one project gives its id, two give the empty text and the user must pick.
  const { opening, form, setForm } = useOpenForm<SpendForm>(() => {
    const [first, ...others] = projects
    const only = others.length === 0 && !mayBeOnNone ? first?.id : undefined
    return { ...blank(), projectId: projectId ?? only ?? '', date: isoDay() }
  })
  const change = (fields: Partial<SpendForm>) => setForm((before) => ({ ...before, ...fields }))
  // After a save the key is undefined, so what was just written is no longer named as a form to
  // keep.
  useKeptForm(saved ? undefined : `custody spending ${custody.id}`, form, opening, change)
  const amount = parseMoney(form.amount, decimals)

  const save = () => {
    // With no projects to pick from, the spend passes without one.
    if (projects.length > 0 && !form.projectId && !mayBeOnNone) return setError('اختر المشروع.')
    if (amount <= 0) return setError('اكتب المبلغ.')
    return submit(async () => {
      const { id, note, date } = form
      await spendFromCustody(custody.id, {
        id,
        amount,
        date,
        note,
        projectId: form.projectId || undefined,
        categoryId: form.categoryId || undefined,
      })
      // Reached after the write has resolved; a failed write leaves the form unsaved, with its id
      // unchanged for the next press.
      setSaved({ id, amount, project: projects.find((project) => project.id === form.projectId) })
    })
  }

  /** On the same project and day. */
  const startAnother = () => {
    // The blank fields must be spread last, or the old id and amount would win.
    setForm({ ...form, ...blank() })
    setSaved(undefined)
  }

  return {
    form,
    /** Also what came back from an earlier start, which its fields don't know as typed. */
    isTyped: !saved && Boolean(form.amount || form.note),
    change,
    amount,
    isBusy,
    error,
    save,
    saved,
    startAnother,
  }
}
