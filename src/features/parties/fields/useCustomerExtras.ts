import { useState } from 'react'

import type { CustomerRecord } from '@/core/parties/parties'
import { type CustomerExtras, customerExtras, filledCount, SHOWN_TO_SELLER } from '@/core/parties/partyForms'
import { emailProblem } from '@/core/records/fieldCleaners'
import { useCapabilities } from '@/store/team/capabilities'
import { useSetting } from '@/store/views/settings'

/** The optional fields of a customer's form as they are typed. */
export function useCustomerExtras(customer?: CustomerRecord) {
  const decimals = useSetting('decimals')
  const { manageCatalogue: maySetTerms } = useCapabilities()
  const [opened] = useState(() => customerExtras(customer, decimals))
  const [extras, setExtras] = useState(opened)
  const [hasTried, setTried] = useState(false)

  const isEmailWrong = emailProblem(extras.email) !== undefined
  const countIn = (form: CustomerExtras) => filledCount(form, maySetTerms ? undefined : SHOWN_TO_SELLER)
  return {
    opened,
    extras,
    changeExtra: (field: keyof CustomerExtras, text: string) =>
      setExtras((before) => ({ ...before, [field]: text })),
    maySetTerms,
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
