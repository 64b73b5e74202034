/*
 * Wraps saving so that a form with no name on it, which would add a debt, is saved only after the
 * user agrees. Everything else goes straight to `save`.
 */
import { useRef } from 'react'

import { showAlert } from '@/platform/device/alerts'
import { useMoneyText } from '@/store/views/moneyText'
import { useWords } from '@/store/views/settings'
import { addedDebtOf } from './formFigures'
import { useHeldForm } from './heldForm'

/** Asks once whether a debt is meant to stand under no name, and then saves. */
export function useNamelessQuestion(save: () => void, onChooseCustomer: () => void): () => void {
  const held = useHeldForm()
  const { customer } = useWords()
  const written = useMoneyText()
  // Set only by agreeing, so a save that is tried again doesn't ask twice, while going to choose a
  // customer leaves the question standing.
  const isMeant = useRef(false)

  return () => {
    const form = held.get()
    // A name of spaces counts as none.
    const debt = form.party.name.trim() ? 0 : addedDebtOf(form)
    if (isMeant.current || debt <= 0) return save()
    showAlert({
      title: 'دين بلا اسم؟',
      message: `يبقى ${written(debt)} من هذه الفاتورة دون اسم صاحبها.`,
      buttons: [
        { text: `اختر ال${customer}`, style: 'cancel', onPress: onChooseCustomer },
        {
          text: 'احفظ بلا اسم',
          onPress: () => {
            isMeant.current = true
            save()
          },
        },
      ],
    })
  }
}
