/*
 * Drives the sending back of goods to a supplier: it watches the held form, keeps unsaved typing,
 * asks before leaving, and saves. Whether something counts as typed is decided in one place, by
 * comparing the form with its opening state, and both the kept draft and the leave question rest
 * on that. Once a save succeeds, `done` is set, which ends the keeping and silences the question.
 * The inputs live in the held form rather than in this hook's state, so the callbacks read them at
 * the moment they run.
 */
import { useEffect, useState } from 'react'

import { savePurchaseReturn } from '@/books/purchases/purchaseReturns'
import type { MoneyAmount } from '@/core/values/money'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'
import type { BillSupplier } from '@/features/purchases/editor/purchaseForm'
import { isAlike } from '@/store/views/likeness'
import { usePeriodLock } from '@/store/views/settings'
import { useKeptSource, withoutOpeningDay } from '@/ui/forms/useKeptForm'
import { openingBeside, useNewDay } from '@/ui/forms/useNewDay'
import { useSubmit } from '@/ui/forms/useSubmit'
import { haptic } from '@/ui/motion/haptic'
import { refusalText } from '@/ui/notices/refusals'
import { useLeaveQuestion } from '@/ui/page/useLeaveQuestion'
import { useFormValue, useHeldForm } from './heldForm'
import { type ReturnForm, returnProblem, totalOf } from './returnForm'
import { changeReturn, itemsNow } from './useReturnLines'

export type SentBack = { readonly supplier: BillSupplier; readonly total: MoneyAmount }

/** Down to the fields of the lines. */
const COMPARED_DEPTH = 3

/** Prices that were filled in change by themselves. */
const withoutFilledIn = (form: ReturnForm) => ({
  ...form,
  lines: form.lines.map(({ auto, cost, ...line }) => ({ ...line, cost: cost === auto ? undefined : cost })),
})

/**
 * Both sides lose their filled-in prices first. A line with `auto` 500 and `cost` 500 compares as
 * having no cost, while a cost of 450 stays and counts as typed.
 */
const isTyped = (form: ReturnForm, opening: ReturnForm) =>
  !isAlike(withoutFilledIn(form), withoutFilledIn(openingBeside(form, opening)), COMPARED_DEPTH)

const failureText = (error: unknown) => refusalText(error, 'تعذّر حفظ الإرجاع. حاول مجددًا.')

export function useSendingBack(opening: ReturnForm) {
  const held = useHeldForm()
  const locked = usePeriodLock(useFormValue(({ date }) => date))
  const { isBusy, error, setError, submit } = useSubmit(failureText, locked)
  // A refusal speaks of the form as it stood.
  useEffect(() => held.subscribe(() => setError(undefined)), [held, setError])
  const [done, setDone] = useState<SentBack>()
  // The state initializer builds this source once, so its identity stays the same across renders.
  // It therefore keeps the `opening` of the first render, while `get` reads the current form.
  const [typed] = useState(() => ({
    get: () => {
      const form = held.get()
      return isTyped(form, opening) ? withoutOpeningDay(form, openingBeside(form, opening)) : undefined
    },
    subscribe: held.subscribe,
  }))
  // The key joins the supplier and the first product of the opening, so drafts begun from
  // different goods stay apart. It becomes undefined after saving.
  const place = done ? undefined : `goods sent back ${opening.supplier?.id} ${opening.lines[0]?.productId}`
  useKeptSource(place, typed, (kept) => changeReturn(held, kept))
  // The date follows the calendar only while it still equals the day that ended; a different date
  // chosen by the user is left alone.
  useNewDay((before, today) => {
    if (held.get().date === before) changeReturn(held, { date: today })
  })
  useLeaveQuestion(useFormValue((form) => isTyped(form, opening)) && !done)

  const save = () =>
    submit(async () => {
      const form = held.get()
      const { id, date, supplier, decimals, reason, note } = form
      const items = itemsNow(form)
      // The checks stand inside `submit`, so a refusal reaches `error` by the same path as a
      // failed save, and nothing is written before they pass.
      refuseIf(returnProblem(form, items))
      if (!supplier) throw new LedgerRefusal('اختر المورّد الذي تُرجَع إليه البضاعة.')
      await savePurchaseReturn({ id, date, supplierId: supplier.id, items, reason, note })
      haptic.success()
      setDone({ supplier, total: totalOf(items, decimals) })
    })

  return { save, isBusy, error, done }
}
