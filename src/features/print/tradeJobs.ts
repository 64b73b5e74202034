/**
 * Make the jobs of what the trades print: repairs, leases and kitchens. Each reads the books as they are now, and
 * gives nothing while a list that it needs is loading, or where they don't hold the record.
 */
import { stationsOf } from '@/core/food/kitchen'
import { cancelTicket, kitchenTicket } from '@/core/food/kitchenTickets'
import type { CounterOrder } from '@/core/food/order'
import { methodLabel } from '@/core/money/paymentMethods'
import { byId } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { depositFigures } from '@/core/rentals/leaseDeposits'
import { leaseSheetView } from '@/core/rentals/leaseSheet'
import { repairSheetView } from '@/core/repairs/repairSheet'
import type { Paper } from '@/core/settings/documentDesign'
import { wordsFor } from '@/core/trade/words'
import { getData } from '@/store/state/snapshot'
import type { PrintMark } from './document'
import { paperFor } from './invoiceJobs'
import type { PrintJob } from './resolvePrint'

type Target = PrintJob['target']

export function repairJob(
  workOrderId: RecordId,
  variant: 'receipt' | 'label',
  target: Target,
): PrintJob | undefined {
  const { settings, workOrders, entries, invoices } = getData()
  const workOrder = byId(workOrders).get(workOrderId)
  if (!settings || !workOrder) return undefined
  const sheet = repairSheetView(workOrder, { entries, invoices }, settings.decimals)
  return {
    doc: { kind: 'repair', sheet, variant },
    settings,
    paper: paperFor(target, settings),
    copies: 1,
    target,
  }
}

export function leaseJob(
  leaseId: RecordId,
  target: Target,
  marks?: readonly PrintMark[],
): PrintJob | undefined {
  const { settings, leases, units, properties, ...money } = getData()
  const lease = byId(leases).get(leaseId)
  if (!settings || !lease) return undefined
  const sheet = leaseSheetView(
    lease,
    byId(units).get(lease.unitId),
    byId(properties).get(lease.propertyId),
    depositFigures(lease, money).held,
  )
  return { doc: { kind: 'lease', sheet, marks }, settings, paper: 'a4', copies: 1, target }
}

type KitchenOptions = {
  /** In place of the station's own. */
  readonly paper?: Paper
  readonly tableName?: string
  /** Printed once more. */
  readonly copy?: boolean
}

/** Round 0 tells the station what to stop making. */
export function kitchenJob(
  order: CounterOrder,
  round: number,
  stationId: string,
  { paper, ...said }: KitchenOptions = {},
): PrintJob | undefined {
  const { settings } = getData()
  if (!settings) return undefined
  const stations = stationsOf(settings)
  const options = {
    ...said,
    words: wordsFor(settings),
    appName: order.app && methodLabel(order.app, settings.paymentMethods),
  }
  const ticket =
    round > 0
      ? kitchenTicket(order, round, stationId, stations, options)
      : cancelTicket(order, stationId, stations, options)
  if (!ticket) return undefined
  const ownPaper = stations.find(({ id }) => id === stationId)?.paper
  return {
    doc: { kind: 'kitchen', ticket },
    settings,
    paper: paper ?? ownPaper ?? '80mm',
    copies: 1,
    target: 'printer',
  }
}
