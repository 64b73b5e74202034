/*
 * Lists the documents linked with the open one, each row leading to that document's own page. The
 * caller finds the links; the type of the open document decides only the heading, and with no
 * links nothing is drawn.
 */
import type { DocumentType, InvoiceRecord } from '@/core/sales/invoice'
import { documentName } from '@/core/sales/invoice'
import { formatDay } from '@/core/values/days'
import { invoiceHref } from '@/features/sales/rows/invoiceCommands'
import { useSetting } from '@/store/views/settings'
import { Panel } from '@/ui/panels/Panel'
import { PanelRow } from '@/ui/panels/PanelRow'
import { Amount } from '@/ui/text/Amount'

/**
 * Keyed by the type of the open document and not of those listed: a sale shows what came back from
 * it, a return shows what it came from.
 */
const HEADS = {
  sale: { title: 'ما رجع منها', icon: 'undo-left-round', tone: 'warn' },
  return: { title: 'راجع عن', icon: 'bill-list', tone: 'accent' },
  quote: { title: 'حُوّل إلى فاتورة', icon: 'bill-check', tone: 'paid' },
} as const

/** Leads from a document of this type to those that it is linked with. */
export function LinkedPanel({
  type,
  documents,
}: {
  type: DocumentType
  documents: readonly InvoiceRecord[]
}) {
  // Read before the early return, since hooks have to run in the same order on every render.
  const dateFormat = useSetting('dateFormat')
  if (documents.length === 0) return null
  return (
    <Panel {...HEADS[type]}>
      {documents.map((document) => (
        <PanelRow
          key={document.id}
          recordId={document.id}
          record={{ href: invoiceHref(document.id) }}
          title={documentName(document)}
          subtitle={[formatDay(document.date, dateFormat), document.returnReason].filter(Boolean).join(' · ')}
          trailing={<Amount value={document.total} />}
        />
      ))}
    </Panel>
  )
}
