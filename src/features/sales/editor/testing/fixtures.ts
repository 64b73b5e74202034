import { DEFAULT_SETTINGS } from '@/core/settings/settings'
import { blankLine, type EditLine } from '@/features/sales/editor/editLine'
import { type InvoiceForm, newForm } from '@/features/sales/editor/invoiceForm'

export function anEditLine(fields: Partial<EditLine> = {}): EditLine {
  return { ...blankLine(), name: 'سكر', price: '100', ...fields }
}

/** A new sale of 100 to a walk-in customer, paid in full. */
export function aForm(fields: Partial<InvoiceForm> = {}): InvoiceForm {
  return { ...newForm({ today: '2024-05-07' }, DEFAULT_SETTINGS), lines: [anEditLine()], ...fields }
}
