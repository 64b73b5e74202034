/** How the audit trail names a sales document. */
import { DOC_TYPE_LABEL, type InvoiceRecord } from '@/core/sales/invoice'

export function auditLabelOf({ type, number }: Pick<InvoiceRecord, 'type' | 'number'>): string {
  return `${DOC_TYPE_LABEL[type]} #${number}`
}
