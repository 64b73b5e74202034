/*
 * Holds the typed fields of a form that puts money into a client's fund or takes it out, and turns
 * them into one money object ready to be recorded. The fields pass through useTender, which is
 * told the direction and gives back the method, account and drawer; the amount is parsed anew on
 * each render. The form that uses this runs its write through `submit` and calls `setDone` itself,
 * since nothing here does.
 */
import { useState } from 'react'

import type { FundMoney } from '@/books/projects/fund/batches'
import type { Project } from '@/core/projects/project'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { type IsoDay, isoDay } from '@/core/values/days'
import { type MoneyAmount, parseFilled, toDecimalString } from '@/core/values/money'
import { type TenderChoice, useTender } from '@/features/parties/useTender'
import type { WorkItemDraft } from '@/features/projects/fund/rounds/workItemDrafts'
import { useSetting } from '@/store/views/settings'
import { useSubmit } from '@/ui/forms/useSubmit'
import { useTypedFields } from '@/ui/forms/useTypedFields'
import { refusalText } from '@/ui/notices/refusals'

const DIRECTIONS = { batch: 'in', spending: 'out', return: 'out' } as const

type FundFields = TenderChoice & {
  readonly amount: string
  readonly date: IsoDay
  readonly note: string
  /** What a batch is meant for. */
  readonly workItems: readonly WorkItemDraft[]
  /** What was spent on. */
  readonly categoryId: RecordId
  readonly workItemId: RecordId
}

/** What is asked wherever money goes into a client's fund or out of it. */
export function useFundMoney(kind: keyof typeof DIRECTIONS, project: Project, proposed: MoneyAmount = 0) {
  const decimals = useSetting('decimals')
  // The first proposal is kept for as long as the form lives. Otherwise a later render with
  // another proposal would part the filled text from the amount it stands for.
  const [filled] = useState(proposed)
  const [isDone, setDone] = useState(false)
  // With its id, a second press records nothing more.
  const { fields, type, isTyped, id } = useTypedFields<FundFields>(
    () => ({
      amount: filled > 0 ? toDecimalString(filled, decimals) : '',
      date: isoDay(),
      note: '',
      workItems: NO_ROWS,
      categoryId: '',
      workItemId: '',
    }),
    isDone ? undefined : `fund ${kind} ${project.id}`,
  )
  const tender = useTender(DIRECTIONS[kind], fields, type, { asksDrawer: true })
  const { isBusy, error, setError, submit } = useSubmit((failure) =>
    refusalText(failure, 'تعذّر التسجيل. حاول مجددًا.'),
  )

  // Text left as it was filled gives back `filled` itself and not a rounded reading of it.
  const amount = parseFilled(fields.amount, decimals, filled)
  const { date, note } = fields
  const { method, bankAccountId, drawerOf } = tender
  const money = { project, amount, method, bankAccountId, drawerOf, date, note } satisfies FundMoney
  return { id, money, fields, type, isTyped, tender, isDone, setDone, isBusy, error, setError, submit }
}
