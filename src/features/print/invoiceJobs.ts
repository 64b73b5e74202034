/** Makes the job of an invoice that is to be printed or sent. */
import type { RecordId } from '@/core/records/record'
import type { DocumentType } from '@/core/sales/invoice'
import { resolvePaper } from '@/core/settings/devicePrint'
import type { Paper } from '@/core/settings/documentDesign'
import type { BusinessSettings } from '@/core/settings/settings'
import { getData } from '@/store/state/snapshot'
import { useClaimNumber } from '@/store/views/holds'
import { useInvoice } from '@/store/views/invoices'
import { currentDevicePrint } from './deviceSettings'
import type { PrintJob } from './resolvePrint'

type Target = PrintJob['target']

export function copiesButton(copies: number): string {
  return copies === 2 ? 'طباعة نسختين' : 'طباعة'
}

/** A quote is printed once. */
export function invoiceCopies(type: DocumentType | undefined, settings: BusinessSettings): 1 | 2 {
  return type === 'quote' ? 1 : (settings.printCopies?.invoice ?? 1)
}

/** On this phone's own paper, unless it becomes a file. */
export function paperFor(target: Target, { paper }: BusinessSettings): Paper {
  return resolvePaper(target === 'pdf' ? 'pdf' : 'print', { device: currentDevicePrint(), shop: paper })
}

/** With the figures of its page. Nothing while the books are loading, or where they don't hold the invoice. */
export function invoicePrintJob(id: RecordId, target: Target): PrintJob | undefined {
  const { settings } = getData()
  const found = useInvoice.read(id)
  if (!settings || !found) return undefined

  const { invoice, payments } = found
  return {
    doc: {
      kind: 'invoice',
      invoice: { ...invoice, remaining: invoice.due },
      payments,
      claimNo: useClaimNumber.read(id),
    },
    settings,
    paper: paperFor(target, settings),
    copies: target === 'printer' ? invoiceCopies(invoice.type, settings) : 1,
    target,
  }
}
