import { recounted } from '@/features/sales/editor/formLines'
import type { DraftedForm } from '@/ui/forms/useDrafts'
import { hasUnsavedWork, type PurchaseForm, withDaysNow } from './purchaseForm'

/** A purchase that was never saved: an evening's work, where the goods of a journey are written up. */
export const PURCHASE_DRAFT: DraftedForm<PurchaseForm> = {
  kind: { name: 'purchase', shape: 1 },
  path: '/purchase',
  hasUnsavedWork,
  collection: 'purchases',
  isWhole: ({ lines, extras }) => Array.isArray(lines) && Array.isArray(extras),
  isSameKind: () => true,
  movedToToday(form, writtenOn, today) {
    if (form.saved) return withDaysNow(form)
    return form.date === writtenOn ? { ...form, date: today } : form
  },
  recounted,
}
