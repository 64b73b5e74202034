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
      hasLineAt(order, station, (line) => line.round === round && liveLine(line))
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

/** One at most for each station of an order, and only where it has been told to make something. */
function cancelTickets(
  { id: orderId, printed = {}, lines }: CounterOrder,
  own: readonly string[],
): DueTicket[] {
  const wasTold = (station: string) =>
    Object.keys(printed).some((key) => key.endsWith(`:${station}`) && !key.startsWith('c:'))
  return own
    .filter((station) => !printed[cancelKey(station)] && wasTold(station))
    .filter((station) => hasLineAt({ lines }, station, (line) => line.round > 0 && !liveLine(line)))
    .map((station) => ({
      orderId,
      round: 0,
      station,
      key: cancelKey(station),
      stale: false,
      cancel: true,
    }))
}

function hasLineAt(
  { lines }: Pick<CounterOrder, 'lines'>,
  station: string,
  isMeant: (line: OrderLine) => boolean,
): boolean {
  return Object.values(lines).some((line) => isMeant(line) && lineAtStation(line, station))
}
