/** Writes a planned sheet of past sales through the ordinary save. One that fails is listed, and the rest go on. */
import { startLongRun } from '@/books/frame/longRun'
import type { InvoiceInput } from '@/books/sales/invoiceRecord'
import { saveInvoice } from '@/books/sales/saveInvoice'
import type { ImportProgress, InvoiceImportGroup } from '@/core/imports/plannedRows'
import { invoiceImportMarker } from '@/core/records/marks'
import { withoutAbsent } from '@/core/records/record'
import { LedgerRefusal } from '@/core/values/refusal'
import { requireUid } from '@/store/writes/paths'

type InvoiceImportOptions = {
  /** The goods leave the stock now. Without it the lines name no products. */
  readonly adjustStock: boolean
}

type FailedGroup = { readonly ref: string; readonly reason: string }

export type InvoiceImportResult = {
  readonly added: number
  readonly skipped: number
  readonly failed: readonly FailedGroup[]
}

export async function applyInvoiceImport(
  plannedGroups: readonly InvoiceImportGroup[],
  options: InvoiceImportOptions,
  onProgress?: ImportProgress,
): Promise<InvoiceImportResult> {
  requireUid()
  const groups = plannedGroups.filter(({ outcome }) => outcome === 'add')
  const nextStep = startLongRun()
  const failed: FailedGroup[] = []
  for (const [index, group] of groups.entries()) {
    try {
      await nextStep()
      await saveInvoice(saleOf(group, options))
    } catch (error) {
      const reason = error instanceof LedgerRefusal ? error.message : 'تعذّر الحفظ. حاول مجددًا.'
      failed.push({ ref: group.ref, reason })
    }
    onProgress?.(index + 1, groups.length)
  }
  return { added: groups.length - failed.length, skipped: plannedGroups.length - groups.length, failed }
}

function saleOf(group: InvoiceImportGroup, { adjustStock }: InvoiceImportOptions): InvoiceInput {
  return {
    type: 'sale',
    date: group.date,
    customerId: group.matchedCustomerId,
    customerName: group.customerName,
    customerPhone: group.customerPhone,
    items: group.items.map(({ matchedProductId, name, qty, unitPrice, costAtSale }) =>
      withoutAbsent({
        productId: adjustStock ? matchedProductId : undefined,
        name,
        qty,
        unitPrice,
        costAtSale,
      }),
    ),
    discount: group.discount ?? { mode: 'amount', value: 0 },
    taxRate: group.taxRate,
    paymentType: (group.paid ?? 0) < group.total ? 'credit' : 'cash',
    notes: `${invoiceImportMarker(group.ref)}${group.notes ?? ''}`.trim(),
    initialPaid: group.paid,
    initialMethod: group.method,
    // What a customer has to his credit today did not pay for a sale of the past.
    skipAutoCredit: true,
  }
}
