/*
 * Looks up the work order that an invoice points to and draws one panel row that links to its
 * repair page.
 */
import { knownStatus, STATUS_LABEL, workOrderTitle } from '@/core/repairs/workOrders'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { useRecord } from '@/store/state/snapshot'
import { useCapabilities } from '@/store/team/capabilities'
import { Panel } from '@/ui/panels/Panel'
import { PanelRow } from '@/ui/panels/PanelRow'

/** Leads from the sale of a delivered device to its ticket. Nothing for any other sale. */
export function RepairOfSale({ invoice: { workOrderId } }: { invoice: InvoiceRecord }) {
  const { sell } = useCapabilities()
  const ticket = useRecord('workOrders', workOrderId)
  // Comes after both hooks, because React needs the same hooks to run on each render. Without the
  // sell capability nothing is drawn, even when the ticket exists.
  if (!ticket || !sell) return null
  const { id, number, device, status } = ticket
  return (
    <Panel title="الصيانة" icon="toolbox">
      <PanelRow
        title={workOrderTitle(number)}
        subtitle={`${device} · ${STATUS_LABEL[knownStatus(status)]}`}
        record={{ href: { pathname: '/repair/[id]', params: { id } } }}
      />
    </Panel>
  )
}
