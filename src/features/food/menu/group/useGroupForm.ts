import { useState } from 'react'

import { deleteModifierGroup, saveModifierGroup } from '@/books/food/menu'
import type { ModifierGroup } from '@/core/catalogue/menu'
import type { Product } from '@/core/catalogue/product'
import { newId } from '@/core/records/record'
import { writeMenu } from '@/features/food/menu/writeMenu'
import { isAlike } from '@/store/views/likeness'
import { useSetting } from '@/store/views/settings'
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

const FORM_DEPTH = 3

const toMenu = () => goBack('/menu')

/** Without an `opened` group it is a new one. */
export function useGroupForm(opened: ModifierGroup | undefined, catalog: readonly Product[]) {
  const decimals = useSetting('decimals')
  // Made with the form, so that a second press makes no second group.
  const [id] = useState(() => opened?.id ?? newId())
  const [asFound] = useState(opened)
  const [opening] = useState(() => openGroup(opened, decimals))
  const [form, setForm] = useState(opening)
  const [isTried, setTried] = useState(false)
  const leave = useLeaveQuestion(!isAlike(form, opening, FORM_DEPTH))
  const { isBusy, error, setError, submit } = useSubmit()
  const problem = formProblem(form, catalog, decimals)

  const change = (fields: Partial<GroupForm>) => setForm((before) => ({ ...before, ...fields }))
  const changeOption = (optionId: string, edit: (option: TypedOption) => TypedOption) =>
    setForm((before) => ({
      ...before,
      options: before.options.map((option) => (option.id === optionId ? edit(option) : option)),
    }))

  const save = () => {
    setTried(true)
    if (problem) return setError(undefined)
    return submit(async () => {
      await writeMenu(() => saveModifierGroup({ ...groupInput(form, decimals), id, opened: asFound }))
      leave(toMenu)
    })
  }

  const remove = async () => {
    setError(undefined)
    try {
      await writeMenu(() => deleteModifierGroup(id))
      // The page has closed the form with its group: `leave` would wait for it for ever.
      toMenu()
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
    addOption: () => change({ options: [...form.options, blankOption(form.options.at(-1)?.kind)] }),
    removeOption: (optionId: string) =>
      change({ options: form.options.filter((option) => option.id !== optionId) }),
    save,
    remove,
  }
}
