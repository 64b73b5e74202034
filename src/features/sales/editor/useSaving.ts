import { router } from 'expo-router'
import { useRef, useState } from 'react'

import { LedgerRefusal, refusalCode } from '@/core/values/refusal'
import { useDraftKeeping } from '@/ui/forms/useDrafts'
import { haptic } from '@/ui/motion/haptic'
import { refusalText } from '@/ui/notices/refusals'
import { useLeaveQuestion } from '@/ui/page/useLeaveQuestion'
import { INVOICE_DRAFT } from './formDraft'
import { useFormValue, useHeldForm } from './heldForm'
import { hasUnsavedWork, type InvoiceForm } from './invoiceForm'
import { saveForm } from './saveForm'

/** The two ways out of the editor: Save, which leads to the document's page, and leaving without it. */
export function useSaving(opening: InvoiceForm) {
  const held = useHeldForm()
  const dropDraft = useDraftKeeping(INVOICE_DRAFT, held, opening)
  const isWritten = useFormValue((form) => hasUnsavedWork(form, opening))
  const leave = useLeaveQuestion(isWritten, dropDraft)
  const [busy, setBusy] = useState(false)
  const [refusal, setRefusal] = useState<{ readonly text: string; readonly of: InvoiceForm }>()
  const [isOutdated, setOutdated] = useState(false)
  // A second tap can arrive before the button is drawn as busy.
  const isSaving = useRef(false)

  async function save() {
    if (isSaving.current) return
    isSaving.current = true
    setBusy(true)
    setRefusal(undefined)
    try {
      const id = await saveForm(held.get())
      dropDraft()
      const saved = opening.saved ? 'edit' : '1'
      leave(() => router.replace({ pathname: '/invoice/[id]', params: { id, saved } }))
      haptic.success()
    } catch (error) {
      if (!(error instanceof LedgerRefusal)) console.warn('saveInvoice', error)
      haptic.warning()
      setRefusal({ text: refusalText(error), of: held.get() })
      setOutdated(refusalCode(error) === 'changed_elsewhere')
      setBusy(false)
      isSaving.current = false
    }
  }

  // A refusal speaks of the form as it stood. It goes as soon as the user mends something.
  const error = useFormValue((form) => (refusal?.of === form ? refusal.text : undefined))
  return { save, busy, error, isOutdated, dropDraft }
}
