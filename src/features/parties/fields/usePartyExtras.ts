import { useState } from 'react'

import { filledCount } from '@/core/parties/partyForms'
import { emailProblem } from '@/core/records/fieldCleaners'

/** The optional fields of a party's form as they are typed. `shown` are those that this member sees; all without it. */
export function usePartyExtras<Form extends Readonly<Record<string, string>> & { readonly email: string }>(
  open: () => Form,
  shown?: readonly (keyof Form & string)[],
) {
  const [opened] = useState(open)
  const [extras, setExtras] = useState(opened)
  const [hasTried, setTried] = useState(false)

  const isEmailWrong = emailProblem(extras.email) !== undefined
  const countIn = (form: Form) => filledCount<keyof Form & string>(form, shown)
  return {
    opened,
    extras,
    changeExtra: (field: keyof Form, text: string) => setExtras((before) => ({ ...before, [field]: text })),
    filled: countIn(extras),
    wasFilled: countIn(opened) > 0,
    /** Known only once somebody has tried to save. */
    hasProblem: hasTried && isEmailWrong,
    /** Asked before a save. From then on what is wrong is shown. */
    passes() {
      setTried(true)
      return !isEmailWrong
    },
  }
}
