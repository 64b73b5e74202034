import { useState } from 'react'

import { savePurchaseReturn } from '@/books/purchases/purchaseReturns'
import type { MoneyAmount } from '@/core/values/money'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'
import type { BillSupplier } from '@/features/purchases/editor/purchaseForm'
import { isAlike } from '@/store/views/likeness'
import { usePeriodLock } from '@/store/views/settings'
import { changeForm } from '@/ui/forms/heldForm'
import { useKeptSource, withoutOpeningDay } from '@/ui/forms/useKeptForm'
import { useSubmit } from '@/ui/forms/useSubmit'
import { haptic } from '@/ui/motion/haptic'
import { refusalText } from '@/ui/notices/refusals'
import { useLeaveQuestion } from '@/ui/page/useLeaveQuestion'
import { useFormValue, useHeldForm } from './heldForm'
import { type ReturnForm, returnProblem, totalOf } from './returnForm'
import { itemsNow } from './useReturnLines'

export type SentBack = { readonly supplier: BillSupplier; readonly total: MoneyAmount }

/** Deep enough to tell a list of the same lines from a list with a changed one. */
const COMPARED_DEPTH = 2

const failureText = (error: unknown) => refusalText(error, 'تعذّر حفظ الإرجاع. حاول مجددًا.')

export function useSendingBack(opening: ReturnForm) {
  const held = useHeldForm()
  const locked = usePeriodLock(useFormValue(({ date }) => date))
  const { isBusy, error, submit } = useSubmit(failureText, locked)
  const [done, setDone] = useState<SentBack>()
  const [typed] = useState(() => ({
    get: () =>
      isAlike(held.get(), opening, COMPARED_DEPTH) ? undefined : withoutOpeningDay(held.get(), opening),
    subscribe: held.subscribe,
  }))
  const place = done ? undefined : `purchase return ${opening.supplier?.id} ${opening.lines[0]?.productId}`
  useKeptSource(place, typed, (kept) => changeForm(held, kept))
  useLeaveQuestion(useFormValue((form) => !isAlike(form, opening, COMPARED_DEPTH)) && !done)

  const save = () =>
    submit(async () => {
      const form = held.get()
      const { id, date, supplier, decimals, reason, note } = form
      const items = itemsNow(form)
      refuseIf(returnProblem(form, items))
      if (!supplier) throw new LedgerRefusal('اختر المورّد الذي تُرجَع إليه البضاعة.')
      await savePurchaseReturn({ id, date, supplierId: supplier.id, items, reason, note })
      haptic.success()
      setDone({ supplier, total: totalOf(items, decimals) })
    })

  return { save, isBusy, error, done }
}
