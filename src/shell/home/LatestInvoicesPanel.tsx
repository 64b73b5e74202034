import { router } from 'expo-router'

import { InvoiceRow } from '@/features/sales/rows/InvoiceRow'
import { useInvoiceActions } from '@/features/sales/rows/useInvoiceActions'
import { useFirstLoadActive } from '@/store/sync/progress'
import { useCapabilities } from '@/store/team/capabilities'
import { useInvoices } from '@/store/views/invoices'
import { useSetting } from '@/store/views/settings'
import { EmptyState } from '@/ui/page/EmptyState'
import { Footer } from '@/ui/panels/Footer'
import { Panel } from '@/ui/panels/Panel'
import { MoneyColumn } from '@/ui/text/MoneyColumn'

const SHOWN = 5

/** The newest sales documents. In a new business it tells where the first one will appear. */
export function LatestInvoicesPanel() {
  const invoices = useInvoices(SHOWN)
  const currency = { decimals: useSetting('decimals'), symbol: useSetting('currencySymbol') }
  const recordOf = useInvoiceActions()
  if (!invoices) return null
  if (invoices.length === 0) return <FirstInvoice />
  return (
    <Panel title="آخر الحركات" icon="bill-list">
      <MoneyColumn amounts={invoices.map(({ total }) => total)}>
        {invoices.map((invoice) => (
          <InvoiceRow key={invoice.id} {...currency} invoice={invoice} record={recordOf(invoice)} divided />
        ))}
      </MoneyColumn>
      <Footer label="كل الحركات" onPress={() => router.navigate('/invoices')} />
    </Panel>
  )
}

function FirstInvoice() {
  const { sell } = useCapabilities()
  // While the books are arriving, the card of the first download says all that there is to say.
  if (useFirstLoadActive()) return null
  return (
    <EmptyState
      icon="file-text"
      title="دفترك جاهز لأول فاتورة"
      body="كل بيع يظهر هنا، وتتحدّث أرقامك معه، ولو بلا إنترنت."
      action={sell ? 'اكتب أول فاتورة' : undefined}
      onAction={() => router.push('/new')}
    />
  )
}
