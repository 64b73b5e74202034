/*
 * Runs the saving or the deletion of a purchase form, one at a time, and closes the editor once
 * either has succeeded. Both go through finish, which clears the last refusal, awaits the work,
 * drops the draft and sets isDone; an effect then goes back. A failure leaves the editor open and
 * is kept together with the form held at that moment, so its text shows only until another form
 * takes that one's place.
 */
import { useEffect, useState } from 'react'

import { deletePurchase } from '@/books/purchases/deletePurchase'
import { purchaseTitle } from '@/core/parties/supplierLedger'
import { LedgerRefusal, type RefusalCode, refusalCode } from '@/core/values/refusal'
import { useNewFiles } from '@/features/attachments/useNewFiles'
import { deletionMessage } from '@/features/purchases/deletionMessage'
import { showAlert } from '@/platform/device/alerts'
import { storedRow } from '@/store/state/snapshot'
import { useDraftKeeping } from '@/ui/forms/useDrafts'
import { useOneAtATime } from '@/ui/forms/useOneAtATime'
import { haptic } from '@/ui/motion/haptic'
import { sayOnLeaving } from '@/ui/notices/PartingWord'
import { refusalText } from '@/ui/notices/refusals'
import { goBack } from '@/ui/page/goBack'
import { useLeaveQuestion } from '@/ui/page/useLeaveQuestion'
import { PURCHASE_DRAFT } from './formDraft'
import { useFormValue, useHeldForm } from './heldForm'
import { hasUnsavedWork, type PurchaseForm } from './purchaseForm'
import { askingForm, saveForm } from './saveForm'

export type Saving = ReturnType<typeof useSaving>

/**
 * The form in `of` is compared by identity, not by content, so a new form object ends the refusal
 * even if its values are the same.
 */
type Refusal = { readonly text: string; readonly code?: RefusalCode; readonly of: PurchaseForm }

/** The ways out of the editor: Save, deleting the purchase, and leaving without either. The first two close it. */
export function useSaving(opening: PurchaseForm) {
  const held = useHeldForm()
  const id = useFormValue((form) => form.id)
  const { hasNewFiles, discard } = useNewFiles('purchase', id, !opening.saved)
  const dropDraft = useDraftKeeping(PURCHASE_DRAFT, held, opening, hasNewFiles)
  const { isBusy, run } = useOneAtATime()
  const [isDone, setDone] = useState(false)
  const [refusal, setRefusal] = useState<Refusal>()

  const finish = (work: () => Promise<unknown>, failure: string) =>
    run(async () => {
      setRefusal(undefined)
      try {
        await work()
        // Reached only once the work has resolved: a failed save keeps its draft.
        dropDraft()
        haptic.success()
        setDone(true)
      } catch (error) {
        // A LedgerRefusal is an expected answer and stays out of the console. Other errors are
        // logged, and shown to the user as well.
        if (!(error instanceof LedgerRefusal)) console.warn('purchase', error)
        haptic.warning()
        setRefusal({ text: refusalText(error, failure), code: refusalCode(error), of: held.get() })
      }
    })

  const save = () => {
    // Where askingForm gives a form, that one is put in place and nothing is saved in this press.
    const asking = askingForm(held.get())
    if (asking) {
      haptic.warning()
      return held.set(asking)
    }
    return finish(async () => {
      // saveForm resolves to an id, and the row is read back by it, so the title comes from the
      // stored bill and not from the typed form.
      const bill = storedRow('purchases', await saveForm(held.get()))
      sayOnLeaving(`${opening.saved ? 'حُفظت التعديلات على' : 'حُفظت'} ${purchaseTitle(bill ?? {})}`)
    }, 'تعذّر حفظ الفاتورة. حاول مجددًا.')
  }

  const remove = () =>
    showAlert({
      title: 'حذف فاتورة الشراء؟',
      message: deletionMessage(opening.id),
      buttons: [
        { text: 'رجوع', style: 'cancel' },
        {
          text: 'حذف',
          style: 'destructive',
          onPress: () => finish(() => deletePurchase(opening.id), 'تعذّر حذف الفاتورة. حاول مجددًا.'),
        },
      ],
    })

  const isWritten = useFormValue((form) => hasUnsavedWork(form, opening)) || hasNewFiles
  // After a success the form can still differ from the opening one, so isDone has to silence the
  // question before the effect goes back.
  useLeaveQuestion(isWritten && !isDone, () => {
    dropDraft()
    discard()
  })

  // In an effect, so that the question has been withdrawn by then.
  useEffect(() => {
    if (isDone) goBack()
  }, [isDone])

  // A refusal speaks of the form as it stood. It goes as soon as the user mends something.
  const error = useFormValue((form) => (refusal?.of === form ? refusal.text : undefined))
  // busy stays true after a success, so nothing can be pressed while the page closes. isOutdated
  // does not look at the form and lasts until finish runs again, whereas isMergedSince ends
  // together with the error text.
  return {
    save,
    remove,
    dropDraft,
    busy: isBusy || isDone,
    error,
    isOutdated: refusal?.code === 'changed_elsewhere',
    isMergedSince: error !== undefined && refusal?.code === 'merged_since',
  }
}
