import type { RecordId } from '@/core/records/record'
import { useData } from '@/store/state/snapshot'
import { useInvoice } from '@/store/views/invoices'
import { StatePage } from '@/ui/page/StatePage'
import { useUntilLeft } from '@/ui/page/useUntilLeft'
import { InvoicePage } from './InvoicePage'
import { type InvoiceParams, useLongActions } from './useInvoicePage'

const GONE = {
  icon: 'zoom',
  title: 'هذا المستند غير موجود',
  body: 'ربما حُذف، أو هو من نشاط آخر.',
} as const

/** The page of one sale, quote or return, once it is there. */
export function InvoiceScreen({ id, opening }: { id: RecordId; opening: InvoiceParams }) {
  const found = useUntilLeft(id, useInvoice(id))
  const actions = useLongActions(id)
  // Without its payments a paid sale would read as a debt.
  const hasPayments = useData(({ payments }) => payments !== undefined)

  if (found && hasPayments) return <InvoicePage {...found} opening={opening} actions={actions} />
  return <StatePage title="المستند" empty={found === null ? GONE : undefined} />
}
