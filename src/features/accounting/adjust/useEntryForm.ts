/*
 * Keeps a manual entry while it is typed, and posts it. Two copies carry the state: the form as it
 * stands, and the opening it started from; their difference decides whether typing is kept,
 * whether leaving asks first, and whether loading another entry needs consent. Any step that
 * begins afresh must therefore set both. Posting checks the form, saves it and then starts a blank
 * one.
 */
import { useMemo, useState } from 'react'

import { saveManualEntry } from '@/books/accounting/manualEntries'
import type { ManualEntry } from '@/core/accounting/manualEntry'
import { isAlike } from '@/store/views/likeness'
import { useSetting } from '@/store/views/settings'
import { useChart } from '@/store/views/statements'
import { useKeptTyping, withoutOpeningDay } from '@/ui/forms/useKeptForm'
import { useNewDay } from '@/ui/forms/useNewDay'
import { useOneAtATime } from '@/ui/forms/useOneAtATime'
import { alertRefusal } from '@/ui/notices/refusals'
import { askToDiscard, useLeaveQuestion } from '@/ui/page/useLeaveQuestion'
import type { PickerOption } from '@/ui/pickers/OptionSheet'
import {
  blankEntry,
  blankLine,
  type EntryForm,
  entryOf,
  formOf,
  type LineDraft,
  problemOf,
} from './entryForm'

/** The depth of a form's lines. */
const FORM_DEPTH = 3

/** The whole chart, and whatever else the loaded entry stands on. */
function useAccountChoices(lines: readonly LineDraft[]): readonly PickerOption[] {
  const { accounts } = useChart()
  return useMemo(() => {
    const choices = new Map(
      accounts.map(({ id, code, name }) => [id, { value: id, label: name, detail: code }]),
    )
    // An account that has left the chart is added under its stored name, or its id where that name
    // is empty. Without it, posting would find no label and write an empty account name.
    for (const { stored } of lines) {
      if (stored && !choices.has(stored.accountId)) {
        const { accountId: value, accountName } = stored
        choices.set(value, { value, label: accountName || value, detail: '' })
      }
    }
    return [...choices.values()]
  }, [accounts, lines])
}

/** The entry that is being written or changed, and its posting. */
export function useEntryForm() {
  const decimals = useSetting('decimals')
  const closedThrough = useSetting('booksClosedThrough')
  const [opening, setOpening] = useState(blankEntry)
  // blankEntry makes new ids at each call, so both states must begin from one result to count as
  // alike.
  const [form, setForm] = useState(opening)
  const [problem, setProblem] = useState<string>()
  const { isBusy, run } = useOneAtATime()
  const accounts = useAccountChoices(form.lines)
  const isWritten = !isAlike(form, opening, FORM_DEPTH)
  const change = (fields: Partial<EntryForm>) => setForm((before) => ({ ...before, ...fields }))
  // A new entry whose date was not touched is kept without it: opened on the 10th and restored on
  // the 11th, it is dated the 11th. A stored entry is kept whole.
  const typed = useMemo(() => {
    if (!isWritten) return undefined
    return form.isStored ? form : withoutOpeningDay(form, opening)
  }, [isWritten, form, opening])
  useKeptTyping('manual entry', typed, change)
  useNewDay((before, today) => {
    // A date that differs from the day just ended was chosen by the user, and stays.
    if (form.isStored || form.date !== before) return
    // The opening moves along with the form; otherwise an untouched form would count as written
    // after midnight.
    setOpening({ ...opening, date: today })
    change({ date: today })
  })
  useLeaveQuestion(isWritten)

  /** On the lines as they are by then: a choice and a keystroke may come before the form is drawn again. */
  const changeLines = (changed: (lines: readonly LineDraft[]) => readonly LineDraft[]) =>
    setForm((before) => ({ ...before, lines: changed(before.lines) }))

  const start = (next: EntryForm) => {
    setOpening(next)
    setForm(next)
    setProblem(undefined)
  }

  /** What was typed and not posted is given up only when the user agrees. */
  const replace = (next: EntryForm, then?: () => void) => {
    const begin = () => {
      start(next)
      then?.()
    }
    if (isWritten) askToDiscard(begin)
    else begin()
  }

  const post = () =>
    run(async () => {
      // Setting the result even when nothing was found clears the message of an earlier attempt.
      const found = problemOf(form, decimals, closedThrough) ?? undefined
      setProblem(found)
      if (found) return
      const nameOf = (accountId: string) => accounts.find(({ value }) => value === accountId)?.label ?? ''
      try {
        await saveManualEntry(entryOf(form, decimals, nameOf))
        // Reached only once the save has succeeded. A refusal leaves the form, its id included, as
        // it was for another try.
        start(blankEntry())
      } catch (error) {
        alertRefusal(error, 'تعذّر ترحيل القيد')
      }
    })

  return {
    form,
    accounts,
    problem,
    isBusy,
    change: (fields: Partial<Omit<EntryForm, 'lines'>>) => change(fields),
    changeLine: (key: LineDraft['key'], fields: Partial<LineDraft>) =>
      changeLines((lines) => lines.map((line) => (line.key === key ? { ...line, ...fields } : line))),
    addLine: () => changeLines((lines) => [...lines, blankLine()]),
    removeLine: (removed: LineDraft['key']) =>
      changeLines((lines) => lines.filter(({ key }) => key !== removed)),
    post,
    edit: (entry: ManualEntry, then: () => void) => replace(formOf(entry, decimals), then),
    startNew: () => replace(blankEntry()),
    /** An entry that was deleted is no longer changed. */
    forget: (id: string) => {
      // Begins without asking, even when changes were typed, and keeps the date for the blank
      // entry that follows.
      if (id === form.id) start(blankEntry(form.date))
    },
  }
}
