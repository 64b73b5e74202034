/** The cards of the kitchen's screen: one for each open order, with the dishes that its stations make. */
import { methodLabel, type PaymentMethodEntry } from '@/core/money/paymentMethods'
import { perRecord, type Rows, rememberLast } from '@/core/records/lists'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import type { BusinessWords } from '@/core/trade/words'
import { compareText } from '@/core/values/arabicText'
import type { IsoTime } from '@/core/values/days'
import { isDeliveryOrder, tripOf } from './delivery'
import { channelLabel } from './kitchen'
import { type CounterOrder, lineAtStation, liveLine, type OrderLine, orderLines } from './order'

export type Lateness = 'ok' | 'amber' | 'red'

export type KitchenCardLine = { readonly key: string; readonly line: OrderLine; readonly ready: boolean }

export type KitchenCard = {
  readonly orderId: RecordId
  readonly number: string
  readonly channel: string
  readonly table?: string
  readonly since: IsoTime
  readonly lateness: Lateness
  readonly lines: readonly KitchenCardLine[]
  readonly ready: boolean
  /** The one that it is timed from. */
  readonly round: number
  readonly note?: string
  readonly delivery?: true
}

export const LATE_AMBER_MIN = 10
export const LATE_RED_MIN = 20

/** For so long an order that was marked ready can be taken back. */
export const UNDO_MS = 10_000

export function lateness(since: IsoTime, now = Date.now()): Lateness {
  const minutes = (now - Date.parse(since)) / 60_000
  if (minutes >= LATE_RED_MIN) return 'red'
  return minutes >= LATE_AMBER_MIN ? 'amber' : 'ok'
}

/** "4:07", or "1:02:05" from an hour on; empty for a time that can't be read. */
export function elapsed(since: IsoTime, now = Date.now()): string {
  const passed = Math.max(0, Math.floor((now - Date.parse(since)) / 1000))
  if (Number.isNaN(passed)) return ''
  const [hours, minutes, seconds] = [Math.floor(passed / 3600), Math.floor(passed / 60) % 60, passed % 60]
  const twoDigits = (part: number) => String(part).padStart(2, '0')
  return hours > 0
    ? `${hours}:${twoDigits(minutes)}:${twoDigits(seconds)}`
    : `${minutes}:${twoDigits(seconds)}`
}

/**
 * Those that wait come first, each group the oldest first. Without stations it shows the dishes of all.
 * A card stays the same object until its order or its lateness changes, so that a tick of the clock draws none anew:
 * hand over the same list of stations each time.
 */
export function kitchenCards(
  orders: Rows<CounterOrder>,
  stationIds: readonly string[] | undefined,
  now: number,
  words?: BusinessWords,
  methods?: Rows<PaymentMethodEntry>,
): KitchenCard[] {
  return (orders ?? [])
    .flatMap((order) => {
      const card = isInKitchen(order) ? cardOf(order)(stationIds, words, methods) : undefined
      return card ? timed(card)(card.ready ? 'ok' : lateness(card.since, now)) : []
    })
    .sort((a, b) => Number(a.ready) - Number(b.ready) || compareText(a.since, b.since))
}

function isInKitchen(order: CounterOrder): boolean {
  return order.status === 'open' && !(isDeliveryOrder(order) && tripOf(order))
}

type Untimed = Omit<KitchenCard, 'lateness'>

const timed = perRecord((card: Untimed) =>
  rememberLast((late: Lateness): KitchenCard => ({ ...card, lateness: late })),
)

/** Nothing where the stations have nothing to make. */
const cardOf = perRecord((order: CounterOrder) =>
  rememberLast(
    (
      stationIds: readonly string[] | undefined,
      words: BusinessWords | undefined,
      methods: Rows<PaymentMethodEntry>,
    ): Untimed | undefined => {
      const isMadeHere = (line: OrderLine) =>
        line.round > 0 && liveLine(line) && (stationIds?.some((id) => lineAtStation(line, id)) ?? true)
      const lines = orderLines(order).flatMap(([key, line]) =>
        isMadeHere(line) ? { key, line, ready: Boolean(line.readyAt) } : [],
      )
      if (lines.length === 0) return undefined

      const waiting = lines.filter(({ ready }) => !ready)
      const timedBy = waiting.length > 0 ? waiting : lines
      const round = Math.min(...timedBy.map(({ line }) => line.round))
      return withoutAbsent({
        orderId: order.id,
        number: order.number,
        channel: channelLabel(order.channel, order.app && methodLabel(order.app, methods), words),
        table: order.tableId || undefined,
        since: order.rounds[round]?.at ?? order.openedAt,
        lines,
        ready: waiting.length === 0,
        round,
        note: order.note || undefined,
        delivery: isDeliveryOrder(order) || undefined,
      })
    },
  ),
)
