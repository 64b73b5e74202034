import { useState } from 'react'

import { saveStyle } from '@/books/catalogue/styles/saveStyle'
import { styleCells } from '@/core/catalogue/styleStock'
import type { ProductStyle } from '@/core/catalogue/styles'
import type { RecordId } from '@/core/records/record'
import { useCapabilities } from '@/store/team/capabilities'
import { isAlike } from '@/store/views/likeness'
import { useProducts } from '@/store/views/lists'
import { useSetting } from '@/store/views/settings'
import { useKeptForm } from '@/ui/forms/useKeptForm'
import { useSubmit } from '@/ui/forms/useSubmit'
import { refusalText } from '@/ui/notices/refusals'
import { useLeaveQuestion } from '@/ui/page/useLeaveQuestion'
import { fieldsOf, fieldsProblem, inputOf, type StyleFields } from './styleForm'

/** A style as it is typed, and its saving. Without an `opened` one it is new. */
export function useStyleForm(opened: ProductStyle | undefined, onSaved: (id: RecordId) => void) {
  const decimals = useSetting('decimals')
  const { seeCost } = useCapabilities()
  const [first] = useState(() => (opened ? styleCells(opened, useProducts.read())[0]?.product : undefined))
  const setting = { first, decimals, seeCost }
  const [opening] = useState(() => fieldsOf(opened, setting))
  const [fields, setFields] = useState(opening)
  const change = (changed: Partial<StyleFields>) => setFields((before) => ({ ...before, ...changed }))
  // The same for a second press, which makes no second style.
  const givenId = useKeptForm(`style ${opened?.id}`, fields, opening, change)
  const leave = useLeaveQuestion(!isAlike(fields, opening, 1))
  const { isBusy, error, setError, submit } = useSubmit((failure) =>
    refusalText(failure, 'تعذّر حفظ الصنف. حاول مجددًا.'),
  )

  const save = () =>
    submit(async () => {
      const problem = fieldsProblem(fields)
      if (problem) return setError(problem)
      const { id } = await saveStyle({
        ...inputOf(fields, setting),
        ...(opened ? { id: opened.id, opened } : { givenId }),
      })
      leave(() => onSaved(id))
    })

  return { fields, change, seeCost, isBusy, error, save }
}
