import { useState } from 'react'

import type { FundMoney } from '@/books/projects/fund/batches'
import type { MoneyDirection } from '@/core/money/paymentMethods'
import type { Project } from '@/core/projects/project'
import { newId } from '@/core/records/record'
import { isoDay } from '@/core/values/days'
import { type MoneyAmount, parseFilled, toDecimalString } from '@/core/values/money'
import { useTender } from '@/features/parties/useTender'
import { useSetting } from '@/store/views/settings'
import { useSubmit } from '@/ui/forms/useSubmit'
import { refusalText } from '@/ui/notices/refusals'

/** What is asked wherever money goes into a client's fund or out of it. */
export function useFundMoney(project: Project, direction: MoneyDirection, proposed: MoneyAmount = 0) {
  const decimals = useSetting('decimals')
  // Made as the form opens, so that a second press records nothing more.
  const [id] = useState(newId)
  const [filled] = useState(proposed)
  const [typed, setTyped] = useState(filled > 0 ? toDecimalString(filled, decimals) : '')
  const [date, setDate] = useState(() => isoDay())
  const [note, setNote] = useState('')
  const tender = useTender(direction)
  const { isBusy, error, setError, submit } = useSubmit((failure) =>
    refusalText(failure, 'تعذّر التسجيل. حاول مجددًا.'),
  )

  const amount = parseFilled(typed, decimals, filled)
  const { method, bankAccountId } = tender
  const money = { project, amount, method, bankAccountId, date, note } satisfies FundMoney
  return { id, money, typed, setTyped, setDate, setNote, tender, isBusy, error, setError, submit }
}

export type FundMoneyForm = ReturnType<typeof useFundMoney>
