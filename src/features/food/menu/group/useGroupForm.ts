/*
 * Runs the form of one option group, from opening it to saving or deleting it. The group is turned
 * into text once, edits go through `change` and `changeOption`, and each render works out the
 * current problem from the text. Saving turns the text back into a group and leaves the page only
 * after the write has succeeded. Both save and delete go through writeMenu, which refuses them in
 * the demo.
 */
import { useState } from 'react'

import { deleteModifierGroup, saveModifierGroup } from '@/books/food/menu'
import type { ModifierGroup } from '@/core/catalogue/menu'
import type { Product } from '@/core/catalogue/product'
import { writeMenu } from '@/features/food/menu/writeMenu'
import { isAlike } from '@/store/views/likeness'
import { useSetting } from '@/store/views/settings'
import { useKeptForm } from '@/ui/forms/useKeptForm'
import { useSubmit } from '@/ui/forms/useSubmit'
import { refusalText } from '@/ui/notices/refusals'
import { goBack } from '@/ui/page/goBack'
import { useLeaveQuestion } from '@/ui/page/useLeaveQuestion'
import {
  blankOption,
  formProblem,
  type GroupForm,
  groupInput,
  openGroup,
  type TypedOption,
} from './groupForm'

/**
 * A form nests three deep: its own fields, the list of options, and the fields of each option.
 */
const FORM_DEPTH = 3

const toMenu = () => goBack('/menu')

/** Without an `opened` group it is a new one. */
export function useGroupForm(opened: ModifierGroup | undefined, catalog: readonly Product[]) {
  const decimals = useSetting('decimals')
  // Held from the first render, so a later change of `opened` does not replace the group that the
  // edits started from. It is sent along with the save.
  const [asFound] = useState(opened)
  // The untouched form, against which the question on leaving compares the edits.
  const [opening] = useState(() => openGroup(opened, decimals))
  const [form, setForm] = useState(opening)
  const change = (fields: Partial<GroupForm>) => setForm((before) => ({ ...before, ...fields }))
  // The same for a second press, which makes no second group.
  const idOfNew = useKeptForm(`menu group ${opened?.id}`, form, opening, change)
  const id = asFound?.id ?? idOfNew
  const [isTried, setTried] = useState(false)
  const leave = useLeaveQuestion(!isAlike(form, opening, FORM_DEPTH))
  const { isBusy, error, setError, submit } = useSubmit()
  const problem = formProblem(form, catalog, decimals)

  const changeOption = (optionId: string, edit: (option: TypedOption) => TypedOption) =>
    setForm((before) => ({
      ...before,
      options: before.options.map((option) => (option.id === optionId ? edit(option) : option)),
    }))

  const save = () => {
    setTried(true)
    // A refusal from an earlier try hides the form's own problem, as `error` is shown first, so it
    // is cleared here.
    if (problem) return setError(undefined)
    return submit(async () => {
      await writeMenu(() => saveModifierGroup({ ...groupInput(form, decimals), id, opened: asFound }))
      leave(toMenu)
    })
  }

  // Works without `submit`, so it clears the old error and words the refusal itself.
  const remove = async () => {
    setError(undefined)
    try {
      await writeMenu(() => deleteModifierGroup(id))
      leave(toMenu)
    } catch (failure) {
      setError(refusalText(failure, 'تعذّر الحذف. حاول مجددًا.'))
    }
  }

  return {
    form,
    isBusy,
    problem: error ?? (isTried ? problem : null),
    change,
    changeOption,
    // The new option takes the kind of the last one, which spares a choice when several alike are
    // added. With an empty list the kind is undefined, and blankOption falls back to an add-on.
    addOption: () => change({ options: [...form.options, blankOption(form.options.at(-1)?.kind)] }),
    removeOption: (optionId: string) =>
      change({ options: form.options.filter((option) => option.id !== optionId) }),
    save,
    remove,
  }
}
