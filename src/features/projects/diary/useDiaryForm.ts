import { useState } from 'react'

import { saveDiaryEntry } from '@/books/projects/diary'
import { ofProject } from '@/core/projects/project'
import { siteDiaryId } from '@/core/projects/site/siteDiary'
import type { RecordId } from '@/core/records/record'
import type { IsoDay } from '@/core/values/days'
import { parseQty } from '@/core/values/typedNumbers'
import { getData, storedRow } from '@/store/state/snapshot'
import { useKeptTyping } from '@/ui/forms/useKeptForm'
import { useSubmit } from '@/ui/forms/useSubmit'

export type MaterialDraft = {
  /** Stays its own while rows above it go. */
  readonly key: number
  readonly name: string
  readonly qty: string
  readonly unit: string
}

let lastKey = 0

export const blankMaterial = (): MaterialDraft => ({ key: ++lastKey, name: '', qty: '', unit: '' })

/** Keys are counted anew each time that the app starts. */
const withNewKey = (row: MaterialDraft): MaterialDraft => ({ ...row, key: ++lastKey })

/** What is stored of the day. Until it is written, as many were there as were marked for their wages. */
function fieldsOf(projectId: RecordId, date: IsoDay) {
  const marked = ofProject(getData().labourDays, projectId).filter((labour) => labour.date === date).length
  const entry = storedRow('siteDiary', siteDiaryId(date, projectId))
  const { workers = marked, workDone = '', materials = [], notes = '', weather = '' } = entry ?? {}
  return {
    workers: workers > 0 ? String(workers) : '',
    workDone,
    materials: materials.map(({ name, qty = '', unit = '' }) => ({
      ...blankMaterial(),
      name,
      qty: String(qty),
      unit,
    })) as readonly MaterialDraft[],
    notes,
    weather,
  }
}

type DiaryFields = ReturnType<typeof fieldsOf>

/** One day of the diary as it is typed. */
export function useDiaryForm(projectId: RecordId, opening: IsoDay, onSaved: () => void) {
  const open = (date: IsoDay) => ({
    date,
    opened: fieldsOf(projectId, date),
    typed: {} as Partial<DiaryFields>,
  })
  const [{ date, opened, typed }, setForm] = useState(() => open(opening))
  const { isBusy, error, setError, submit } = useSubmit()
  const isTyped = Object.keys(typed).length > 0
  const type = (change: Partial<DiaryFields>) =>
    setForm((before) => ({ ...before, typed: { ...before.typed, ...change } }))
  // On a site the phone is put away in the middle of a sentence.
  useKeptTyping(`diary ${siteDiaryId(date, projectId)}`, isTyped ? typed : undefined, (left) =>
    type(left.materials ? { ...left, materials: left.materials.map(withNewKey) } : left),
  )

  const save = () =>
    submit(async () => {
      // The office may have written more of the day since it was opened here.
      const { workers, materials, ...texts } = { ...fieldsOf(projectId, date), ...typed }
      await saveDiaryEntry({
        projectId,
        date,
        ...texts,
        workers: workers === '' ? undefined : Number(workers),
        materials: materials.map(({ name, qty, unit }) => ({ name, qty: parseQty(qty), unit })),
      })
      onSaved()
    })

  return {
    date,
    fields: { ...opened, ...typed },
    isTyped,
    type,
    turnTo: (day: IsoDay) => {
      setForm(open(day))
      setError(undefined)
    },
    isBusy,
    error,
    save,
  }
}
