/** What is printed for one station of the kitchen: the dishes of one round, or those it must stop making. */
import type { KitchenStation } from '@/core/settings/areaSettings'
import type { BusinessWords } from '@/core/trade/words'
import { compareText } from '@/core/values/arabicText'
import type { IsoTime } from '@/core/values/days'
import type { Quantity } from '@/core/values/units'
import { isToStop } from './dueTickets'
import { channelLabel, DEFAULT_STATION } from './kitchen'
import { type CounterOrder, type OrderLine, orderLines } from './order'

export type KitchenTicketLine = {
  readonly qty: Quantity
  readonly name: string
  /** What is left out of the dish, what is added to it, and how else it was chosen. */
  readonly omits: readonly string[]
  readonly adds: readonly string[]
  readonly notes: readonly string[]
  readonly note?: string
  readonly seat?: string
  /** The dish that it is a part of. */
  readonly from?: string
  readonly voided?: true
}

export type KitchenTicket = {
  readonly orderNumber: string
  readonly channel: string
  readonly table?: string
  readonly waiter?: string
  readonly at: IsoTime
  /** 0 on a cancel ticket. */
  readonly round: number
  readonly roundLabel?: string
  readonly station: string
  readonly stationName: string
  readonly lines: readonly KitchenTicketLine[]
  readonly note?: string
  readonly cancel?: true
  /** Printed once more. */
  readonly copy?: true
}

type TicketOptions = {
  readonly words?: BusinessWords
  /** Of the delivery app that brought the order. */
  readonly appName?: string
  readonly tableName?: string
  readonly copy?: boolean
}

/** A dish is sold under its name and its choices. The kitchen reads those apart from the name. */
export function kitchenName(line: Pick<OrderLine, 'name' | 'kitchenName' | 'options'>): string {
  const { name, options = [] } = line
  if (line.kitchenName) return line.kitchenName
  const chosen = new Set(options.filter(({ kind }) => kind !== 'add').map(({ label }) => label))
  const [dish = '', ...rest] = name.split('، ')
  return [dish, ...rest.filter((piece) => !chosen.has(piece))].join('، ')
}

function stationLines(line: OrderLine, station: string, isCancelled: boolean): KitchenTicketLine[] {
  const { options = [], parts, note, seat } = line
  const labels = (isMeant: (kind: string | undefined) => boolean) =>
    options.filter(({ kind }) => isMeant(kind)).map(({ label }) => label)
  const common = {
    omits: labels((kind) => kind === 'omit'),
    notes: labels((kind) => kind !== 'omit' && kind !== 'add'),
    ...(note && { note }),
    ...(seat && { seat }),
    ...(isCancelled && { voided: true as const }),
  }
  const dish = kitchenName(line)
  if (parts?.length)
    return parts
      .filter((part) => part.station === station)
      .map(({ qty, name }) => ({ ...common, qty, name, adds: [], from: dish }))
  if ((line.station || DEFAULT_STATION.id) !== station) return []
  const adds = labels((kind) => kind === 'add').map((label) => `+ ${label}`)
  return [{ ...common, qty: line.qty, name: dish, adds }]
}

function ticketOf(
  order: CounterOrder,
  station: string,
  stations: readonly KitchenStation[],
  { words, appName, copy }: TicketOptions,
) {
  return {
    orderNumber: order.number,
    channel: channelLabel(order.channel, appName, words),
    ...(order.tableId && { table: order.tableId }),
    ...(order.waiterName && { waiter: order.waiterName }),
    station,
    stationName: stations.find(({ id }) => id === station)?.name ?? DEFAULT_STATION.name,
    ...(copy && { copy: true as const }),
  }
}

/** Nothing where the round has no dish for the station. */
export function kitchenTicket(
  order: CounterOrder,
  round: number,
  station: string,
  stations: readonly KitchenStation[],
  options: TicketOptions = {},
): KitchenTicket | undefined {
  const lines = orderLines(order).flatMap(([, line]) =>
    line.round === round && !line.void ? stationLines(line, station, false) : [],
  )
  if (lines.length === 0) return undefined
  return {
    ...ticketOf(order, station, stations, options),
    ...(options.tableName && { table: options.tableName }),
    at: order.rounds[round]?.at ?? order.openedAt,
    round,
    ...(round > 1 && { roundLabel: `إضافة ${round}` }),
    lines,
    ...(order.note && { note: order.note }),
  }
}

/** All that was voided after it had been sent to the station, and that it has not been told of yet. */
export function cancelTicket(
  order: CounterOrder,
  station: string,
  stations: readonly KitchenStation[],
  options: TicketOptions = {},
): KitchenTicket | undefined {
  const ordered = orderLines(order).map(([, line]) => line)
  const lines = ordered.flatMap((line) =>
    isToStop(line, station, order.printed) ? stationLines(line, station, true) : [],
  )
  if (lines.length === 0) return undefined
  const voidedAt = ordered.flatMap((line) => line.void?.at ?? []).sort(compareText)
  return {
    ...ticketOf(order, station, stations, options),
    at: voidedAt.at(-1) ?? order.openedAt,
    round: 0,
    lines,
    cancel: true,
  }
}
