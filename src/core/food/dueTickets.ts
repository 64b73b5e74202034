/** Which kitchen tickets a device has still to print. */
import type { Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { KitchenStation } from '@/core/settings/areaSettings'
import { type CounterOrder, lineAtStation, lineStations, liveLine, type OrderLine } from './order'

export type DueTicket = {
  readonly orderId: RecordId
  /** 0 for what a station is to stop making. */
  readonly round: number
  readonly station: string
  /** Under which the order notes that it was printed. */
  readonly key: string
  /** Sent so long ago that nobody waits for it any more. */
  readonly stale: boolean
  readonly cancel?: true
  /** On a cancel ticket: how many lines were called off by then. */
  readonly calledOff?: number
}

export const STALE_PRINT_MS = 2 * 60 * 60_000

export function printKey(round: number, station: string): string {
  return `${round}:${station}`
}

export function cancelKey(station: string): string {
  return `c:${station}`
}

export function roundsOf({ rounds, lines }: Pick<CounterOrder, 'rounds' | 'lines'>): number[] {
  const numbers = [...Object.keys(rounds).map(Number), ...Object.values(lines).map(({ round }) => round)]
  return [...new Set(numbers.filter((round) => round > 0))].sort((a, b) => a - b)
}

export function stationsOfRound({ lines }: Pick<CounterOrder, 'lines'>, round: number): string[] {
  return [
    ...new Set(Object.values(lines).flatMap((line) => (line.round === round ? lineStations(line) : []))),
  ]
}

/** Of the stations whose tickets this device prints. */
export function ticketsDue(
  orders: Rows<CounterOrder>,
  stations: readonly KitchenStation[],
  device: string,
  now = Date.now(),
): DueTicket[] {
  const own = stations.flatMap(({ id, printer }) => (printer?.device === device ? id : []))
  if (own.length === 0) return []
  return (orders ?? [])
    .filter(({ status }) => status !== 'merged')
    .flatMap((order) => [...roundTickets(order, own, now), ...cancelTickets(order, own)])
}

function roundTickets(order: CounterOrder, own: readonly string[], now: number): DueTicket[] {
  return roundsOf(order).flatMap((round) => {
    const sentAt = Date.parse(order.rounds[round]?.at ?? order.openedAt)
    const isWaited = (station: string) =>
      own.includes(station) &&
      !order.printed?.[printKey(round, station)] &&
      linesAt(order, station, (line) => line.round === round && liveLine(line)).length > 0
    return stationsOfRound(order, round)
      .filter(isWaited)
      .map((station) => ({
        orderId: order.id,
        round,
        station,
        key: printKey(round, station),
        stale: now - sentAt > STALE_PRINT_MS,
      }))
  })
}

/** Only for a station that has been told to make something. */
function cancelTickets(
  { id: orderId, printed = {}, lines }: CounterOrder,
  own: readonly string[],
): DueTicket[] {
  const wasTold = (station: string) =>
    Object.keys(printed).some((key) => key.endsWith(`:${station}`) && !key.startsWith('c:'))
  return own
    .filter(
      (station) =>
        wasTold(station) &&
        linesAt({ lines }, station, (line) => isToStop(line, station, printed)).length > 0,
    )
    .map((station) => ({
      orderId,
      round: 0,
      station,
      key: cancelKey(station),
      stale: false,
      cancel: true as const,
      calledOff: linesAt({ lines }, station, (line) => !liveLine(line)).length,
    }))
}

/**
 * A dish that was called off before its round was printed stood on no ticket, and one that a cancel ticket has named is
 * not named again: the cook would leave out another that is still wanted.
 */
export function isToStop(
  { round, void: voided }: Pick<OrderLine, 'round' | 'void'>,
  station: string,
  printed: CounterOrder['printed'] = {},
): boolean {
  if (!voided || !(round > 0)) return false
  const [sentAt = '', stoppedAt = ''] = [printKey(round, station), cancelKey(station)].map(
    (key) => printed[key]?.at,
  )
  return voided.at >= sentAt && voided.at > stoppedAt
}

function linesAt(
  { lines }: Pick<CounterOrder, 'lines'>,
  station: string,
  isMeant: (line: OrderLine) => boolean,
): OrderLine[] {
  return Object.values(lines).filter((line) => isMeant(line) && lineAtStation(line, station))
}
