import type { RecordId } from '@/core/records/record'
import { useData } from '@/store/state/snapshot'
import { useInvoice } from '@/store/views/invoices'
import { EmptyState } from '@/ui/page/EmptyState'
import { Loading } from '@/ui/page/Loading'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { InvoicePage } from './InvoicePage'
import { type InvoiceParams, useLongActions } from './useInvoicePage'

/** The page of one sale, quote or return, once it is there. */
export function InvoiceScreen({ id, opening }: { id: RecordId; opening: InvoiceParams }) {
  const found = useInvoice(id)
  const actions = useLongActions(id)
  // Without its payments a paid sale would read as a debt.
  const hasPayments = useData(({ payments }) => payments !== undefined)

  if (found && hasPayments) return <InvoicePage {...found} opening={opening} actions={actions} />
  const isMissing = found === null && actions.busy !== 'delete'
  return (
    <Screen>
      <PageHeader back title="المستند" />
      {isMissing ? (
        <EmptyState icon="zoom" title="هذا المستند غير موجود" body="ربما حُذف، أو هو من نشاط آخر." />
      ) : (
        <Loading />
      )}
    </Screen>
  )
}
