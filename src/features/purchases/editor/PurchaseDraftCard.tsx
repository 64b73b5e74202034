/*
 * Offers an unfinished purchase draft above the open form, with a short line on what it holds,
 * until work begins on that form. The description is figured from the draft's own form, while the
 * decision to hide looks at the open form and its new files. Resuming and dropping are left to the
 * caller, whose handlers pass straight through to the card.
 */
import { ATTACHMENT_NOUN } from '@/core/attachments/fileTypes'
import { docRef } from '@/core/records/attachment'
import { counted, NOUNS } from '@/core/values/counted'
import { useNewFiles } from '@/features/attachments/useNewFiles'
import { useAttachmentCount } from '@/store/views/attachments'
import { useMoneyText } from '@/store/views/moneyText'
import type { Draft } from '@/store/writes/drafts'
import { DraftCard } from '@/ui/forms/DraftCard'
import { formFigures } from './formFigures'
import { useFormValue } from './heldForm'
import { hasUnsavedWork, type PurchaseForm } from './purchaseForm'

type PurchaseDraftCardProps = {
  draft: Draft<PurchaseForm>
  opening: PurchaseForm
  onResume: () => void
  onDrop: () => void
}

/** It makes way as soon as something is written here. */
export function PurchaseDraftCard({ draft: { id, at, form }, opening, ...ways }: PurchaseDraftCardProps) {
  const written = useMoneyText()
  const files = useAttachmentCount(docRef('purchase', id))
  const { hasNewFiles } = useNewFiles('purchase', opening.id, !opening.saved)
  const isWriting = useFormValue((open) => hasUnsavedWork(open, opening))
  // Checked after all the hooks, which must run in the same order at each drawing.
  if (isWriting || hasNewFiles) return null

  const { items, total } = formFigures(form)
  // A part that does not apply comes out as false or undefined, such as the total of a draft
  // without prices.
  const parts = [
    form.saved ? 'تعديلك على هذه الفاتورة' : 'فاتورة شراء',
    form.supplier?.name,
    items.length > 0 && counted(items.length, NOUNS.product),
    total > 0 && written(total),
    files > 0 && !form.saved && counted(files, ATTACHMENT_NOUN),
  ]
  return <DraftCard at={at} parts={parts} {...ways} />
}
