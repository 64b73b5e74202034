/*
 * Turns a closing into an A4 print job and hands it to the bar that sends it. The job is put
 * together inside the callback, for the target it is given, from the closing, its rows and the
 * documents it gathers.
 */
import type { AccountClosing } from '@/core/parties/closing'
import { consolidate } from '@/core/parties/consolidation'
import { recordsWith } from '@/core/records/lists'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { decimalsOnPaper } from '@/core/sales/totals'
import { DocSendBar } from '@/features/print/DocSendBar'
import { usePrinting } from '@/features/print/usePrinting'
import { useRecord } from '@/store/state/snapshot'
import { useSettings } from '@/store/views/settings'
import type { ClosingRow } from './closingRows'

type ClosingPaperProps = {
  closing: AccountClosing
  rows: readonly ClosingRow[]
  /**
   * Full invoices, needed for consolidating their lines; the rows carry only totals. For a
   * supplier's closing this list is empty.
   */
  documents: readonly InvoiceRecord[]
}

/** The final invoice on its way to paper or into a file. */
export function ClosingPaper({ closing, rows, documents }: ClosingPaperProps) {
  const settings = useSettings()
  const project = useRecord('projects', closing.projectId)
  const printing = usePrinting((target) => {
    const gathered = recordsWith(closing.invoiceIds, documents)
    const consolidation = consolidate(gathered, settings.decimals)
    // One paper has one number of decimals, so the largest wins: with 2 in the settings and a
    // document that needs 3, all is printed with 3. With no documents the setting stands.
    const decimals = gathered.map((document) => decimalsOnPaper(document, settings.decimals))
    return {
      doc: { kind: 'closing', closing, consolidation, rows, projectName: project?.name },
      settings: { ...settings, decimals: Math.max(settings.decimals, ...decimals) },
      paper: 'a4',
      copies: 1,
      target,
    }
  }, 'مشاركة الفاتورة النهائية')
  return <DocSendBar paper="a4" printing={printing} />
}
