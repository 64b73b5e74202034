/*
 * Summarises an unsaved invoice draft and passes the parts to the shared draft card, which
 * receives the ways to resume and drop unchanged. Nothing is rendered once the open form differs
 * from its opening state.
 */
import { docTypeLabel } from '@/core/sales/invoice'
import { counted, NOUNS } from '@/core/values/counted'
import { useMoneyText } from '@/store/views/moneyText'
import type { Draft } from '@/store/writes/drafts'
import { DraftCard } from '@/ui/forms/DraftCard'
import { formFigures } from './formFigures'
import { useFormValue } from './heldForm'
import { hasUnsavedWork, type InvoiceForm } from './invoiceForm'

type InvoiceDraftCardProps = {
  draft: Draft<InvoiceForm>
  opening: InvoiceForm
  onResume: () => void
  onDrop: () => void
}

/** It makes way as soon as something is written here. */
export function InvoiceDraftCard({ draft: { at, form }, opening, ...ways }: InvoiceDraftCardProps) {
  const written = useMoneyText()
  const isWriting = useFormValue((open) => hasUnsavedWork(open, opening))
  if (isWriting) return null

  const { items, total } = formFigures(form)
  // An empty draft puts false in place of count and total, so neither "0 products" nor a total of
  // zero is offered as a part.
  const parts = [
    form.saved ? 'تعديلك على هذا المستند' : docTypeLabel(form),
    form.party.name,
    items.length > 0 && counted(items.length, NOUNS.product),
    items.length > 0 && written(total),
  ]
  return <DraftCard at={at} parts={parts} {...ways} />
}
