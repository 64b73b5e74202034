import { counted, NOUNS } from '@/core/values/counted'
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
export function PurchaseDraftCard({ draft: { at, form }, opening, ...ways }: PurchaseDraftCardProps) {
  const written = useMoneyText()
  const isWriting = useFormValue((open) => hasUnsavedWork(open, opening))
  if (isWriting) return null

  const { items, total } = formFigures(form)
  const parts = [
    form.saved ? 'تعديلك على هذه الفاتورة' : 'فاتورة شراء',
    form.supplier?.name,
    items.length > 0 && counted(items.length, NOUNS.product),
    total > 0 && written(total),
  ]
  return <DraftCard at={at} parts={parts} {...ways} />
}
