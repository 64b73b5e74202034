/** The workshop's tickets, its board, and the money on each. */
import { byId } from '@/core/records/lists'
import { newestFirst, type RecordId } from '@/core/records/record'
import { repairBoard } from '@/core/repairs/repairBoard'
import { ticketFigures, type WorkOrder } from '@/core/repairs/workOrders'
import { viewHook } from './view'

/** The newest first. */
export const useWorkOrders = viewHook(({ workOrders }) => workOrders && [...workOrders].sort(newestFirst))

/** Null where there is no such ticket. */
export const useWorkOrder = viewHook(
  ({ workOrders }, id: RecordId) => workOrders && (byId(workOrders).get(id) ?? null),
)

export const useRepairBoard = viewHook(
  ({ workOrders }, search: string = '') => workOrders && repairBoard(workOrders, search),
)

export const useTicketFigures = viewHook(
  ({ entries, invoices, settings, today }, ticket: WorkOrder | null | undefined) =>
    ticket && entries && invoices
      ? ticketFigures(ticket, { entries, invoices }, settings.decimals, today)
      : undefined,
)
