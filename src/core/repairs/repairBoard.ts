/** The repairs board: the tickets that a search finds, in one list for each status. */
import { groupBy, perRecord, type Rows } from '@/core/records/lists'
import { normalizeSerial } from '@/core/stock/serials'
import { compareText, searchKey, searchKeyOfAll } from '@/core/values/arabicText'
import { digitsOnly, toLatinDigits } from '@/core/values/typedNumbers'
import { knownStatus, type WorkOrder, type WorkOrderStatus } from './workOrders'

export type WorkOrderBoard = Readonly<Record<WorkOrderStatus, readonly WorkOrder[]>>

/** Any two digits are in nearly every phone number and IMEI. */
const SHORTEST_NUMBER_SEARCH = 3

/** Folding the texts of every ticket at each keystroke would make the search stutter. */
const keysOf = perRecord(
  ({ customerName, customerPhone, device, fault, serial = '', serial2 = '' }: WorkOrder) => ({
    text: searchKeyOfAll([customerName, device, fault]),
    numbers: [digitsOnly(toLatinDigits(customerPhone ?? '')), serial, serial2],
  }),
)

export function ticketMatches(ticket: WorkOrder, search: string): boolean {
  return matcherOf(search)(ticket)
}

function matcherOf(search: string): (ticket: WorkOrder) => boolean {
  const query = search.trim()
  if (!query) return () => true
  const words = searchKey(query)
  const number = normalizeSerial(query)
  const asksNumber = number.length >= SHORTEST_NUMBER_SEARCH
  return (ticket) => {
    if (ticket.number === query || ticket.number.endsWith(`-${query}`)) return true
    const { text, numbers } = keysOf(ticket)
    return text.includes(words) || (asksNumber && numbers.some((each) => each.includes(number)))
  }
}

/** Open tickets queue with the oldest first; delivered ones have the latest first. */
export function repairBoard(tickets: Rows<WorkOrder>, search = ''): WorkOrderBoard {
  const found = (tickets ?? []).filter(matcherOf(search))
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
