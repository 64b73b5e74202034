/** A repair ticket as the customer sees it, on paper or behind a link: no staff names, no workshop note. */
import type { IsoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import {
  depositOf,
  isWorkOrderStatus,
  knownStatus,
  STATUS_LABEL,
  statusLabel,
  type TicketBooks,
  type TicketFigures,
  ticketCharge,
  type WorkOrder,
  type WorkOrderStatus,
  workOrderTitle,
} from './workOrders'

type ShownFields = Pick<
  WorkOrder,
  | 'number'
  | 'date'
  | 'customerName'
  | 'customerPhone'
  | 'device'
  | 'serial'
  | 'serial2'
  | 'fault'
  | 'accessories'
  | 'condition'
  | 'estimate'
  | 'promisedOn'
  | 'unrepaired'
  | 'lines'
>

/** The copy of a ticket that is read outside the books. Nothing in it can be counted on to be there. */
export type PublicTicket = Partial<ShownFields> & {
  readonly status?: string
  readonly log?: readonly { readonly status: string; readonly at: IsoTime }[]
  /** The deposits, already added up. */
  readonly deposit?: MoneyAmount
}

export type RepairSheetView = ShownFields &
  Required<Pick<ShownFields, 'accessories' | 'unrepaired' | 'lines'>> &
  Pick<TicketFigures, 'deposit' | 'planned' | 'due'> & {
    readonly title: string
    readonly status: WorkOrderStatus
    readonly statusLabel: string
    readonly log: readonly {
      readonly status: WorkOrderStatus
      readonly label: string
      readonly at: IsoTime
    }[]
  }

export function repairSheetView(
  ticket: WorkOrder,
  { entries }: TicketBooks,
  decimals: number,
): RepairSheetView {
  return publicRepairView({ ...ticket, deposit: depositOf(ticket, entries) }, decimals)
}

/** Every field is named here, so that whatever else a ticket holds stays inside the shop. */
export function publicRepairView(copy: PublicTicket, decimals: number): RepairSheetView {
  const status = knownStatus(copy.status)
  return {
    title: workOrderTitle(copy.number),
    number: copy.number ?? '',
    date: copy.date ?? '',
    customerName: copy.customerName ?? '',
    customerPhone: copy.customerPhone,
    device: copy.device ?? '',
    serial: copy.serial,
    serial2: copy.serial2,
    fault: copy.fault ?? '',
    accessories: copy.accessories ?? [],
    condition: copy.condition,
    estimate: copy.estimate,
    promisedOn: copy.promisedOn,
    status,
    statusLabel: statusLabel({ status, unrepaired: copy.unrepaired }),
    unrepaired: !!copy.unrepaired,
    lines: copy.lines ?? [],
    ...ticketCharge(copy, copy.deposit ?? 0, decimals),
    log: shownLog(copy.log ?? []),
  }
}

function shownLog(log: NonNullable<PublicTicket['log']>): RepairSheetView['log'] {
  return log.flatMap(({ status, at }) =>
    isWorkOrderStatus(status) ? { status, label: STATUS_LABEL[status], at } : [],
  )
}
