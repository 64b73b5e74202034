/*
 * Builds a valid purchase form with one line, whose defaults give way to the fields passed in.
 */
import { DEFAULT_SETTINGS } from '@/core/settings/settings'
import { newForm, type PurchaseForm } from '@/features/purchases/editor/purchaseForm'
import type { PurchaseFormLine } from '@/features/purchases/editor/purchaseLine'

/** One piece of rice for a dinar. */
export function aFormLine(fields: Partial<PurchaseFormLine> = {}): PurchaseFormLine {
  // A second line on the same form needs its own key, or both are 'line'.
  return { key: 'line', name: 'أرز', productId: 'product', qty: '1', cost: '1', ...fields }
}

export function aForm(fields: Partial<PurchaseForm> = {}): PurchaseForm {
  // Lines passed in replace the default one, not join it.
  return { ...newForm('2024-05-07', DEFAULT_SETTINGS), id: 'bill', lines: [aFormLine()], ...fields }
}
