/** The repairs board: the tickets that a search finds, in one list for each status. */
import { groupBy, type Rows } from '@/core/records/lists'
import { normalizeSerial } from '@/core/stock/serials'
import { arabicIncludes, compareText } from '@/core/values/arabicText'
import { digitsOnly, toLatinDigits } from '@/core/values/typedNumbers'
import { knownStatus, type WorkOrder, type WorkOrderStatus } from './workOrders'

export type WorkOrderBoard = Readonly<Record<WorkOrderStatus, readonly WorkOrder[]>>

/** Any two digits are in nearly every phone number and IMEI. */
const SHORTEST_NUMBER_SEARCH = 3

export function ticketMatches(ticket: WorkOrder, search: string): boolean {
  const query = search.trim()
  if (!query || ticket.number === query || ticket.number.endsWith(`-${query}`)) return true
  if ([ticket.customerName, ticket.device, ticket.fault].some((text) => arabicIncludes(text, query)))
    return true

  const typed = normalizeSerial(query)
  if (typed.length < SHORTEST_NUMBER_SEARCH) return false
  const phone = digitsOnly(toLatinDigits(ticket.customerPhone ?? ''))
  return [phone, ticket.serial, ticket.serial2].some((number) => number?.includes(typed))
}

/** Open tickets queue with the oldest first; delivered ones have the latest first. */
export function repairBoard(tickets: Rows<WorkOrder>, search = ''): WorkOrderBoard {
  const found = (tickets ?? []).filter((ticket) => ticketMatches(ticket, search))
  found.sort((a, b) => compareText(a.date, b.date) || compareText(a.createdAt, b.createdAt))
  const byStatus = groupBy(found, (ticket) => knownStatus(ticket.status))
  const listOf = (status: WorkOrderStatus) => byStatus.get(status) ?? []
  return {
    received: listOf('received'),
    checking: listOf('checking'),
    waiting: listOf('waiting'),
    ready: listOf('ready'),
    delivered: listOf('delivered').sort((a, b) =>
      compareText(b.deliveredAt ?? b.date, a.deliveredAt ?? a.date),
    ),
  }
}
