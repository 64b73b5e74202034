/** What the kitchen is to make for one sale or delivery, and the marks that are put on it afterwards. */
import type { Expense } from '@/core/expenses/expense'
import type { RecordId, StoredRecord } from '@/core/records/record'
import type { Discount } from '@/core/sales/invoice'
import type { PayrollEntry } from '@/core/staff/payroll'
import type { CartLine } from '@/core/till/cart'
import { compareText } from '@/core/values/arabicText'
import type { IsoDay, IsoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import type { Quantity } from '@/core/values/units'
import type { ChoiceOption } from './dishChoice'
import { type ComboPart, DEFAULT_STATION, type OrderChannel } from './kitchen'

/** When something was done, and by which user. */
type Mark = { readonly at: IsoTime; readonly by?: string }

/** For an order that is sold later: what of the stock it takes. */
type GoodsSold = Pick<CartLine, 'pack' | 'batchId' | 'units'>

export type OrderLine = GoodsSold & {
  /** Absent for a free line. */
  readonly productId?: RecordId
  readonly name: string
  /** What the cook reads instead. */
  readonly kitchenName?: string
  readonly qty: Quantity
  /** Without the add-ons. */
  readonly unitPrice: MoneyAmount
  readonly options?: readonly ChoiceOption[]
  readonly note?: string
  readonly station: string
  /** What a combo is made of, each part at its own station. */
  readonly parts?: readonly ComboPart[]
  /** The round it was sent to the kitchen in, from 1. */
  readonly round: number
  readonly addedBy?: string
  readonly addedAt: IsoTime
  readonly readyAt?: IsoTime
  /** A voided line never counts again. `made` tells whether the kitchen had already made it. */
  readonly void?: Mark & { readonly reason: string; readonly made: boolean }
  readonly seat?: string
}

/** Money that was missing when a driver was settled, under one id whichever way it was written down. */
export type Shortfall = {
  readonly id: RecordId
  readonly expense?: Expense
  readonly advance?: PayrollEntry
}

type Delivery = {
  readonly phone?: string
  readonly address?: string
  readonly landmark?: string
  readonly zoneId?: string
  readonly deliveryFee?: MoneyAmount
  readonly discount?: Discount
  readonly note?: string
  readonly driverId?: string
  readonly driverName?: string
  readonly outAt?: IsoTime
  readonly deliveredAt?: IsoTime
  /** Deleted with the sale of this order, the last of its handover, until one of those sales comes back. */
  readonly lostShortfall?: Shortfall
}

/** Its parts are maps, not lists, so that two devices can each mark their own line without undoing the other. */
export type CounterOrder = StoredRecord &
  Delivery & {
    /** Counts from 1 on each device and day. */
    readonly number: string
    readonly day: IsoDay
    readonly channel?: OrderChannel
    readonly customerId?: RecordId
    readonly customerName?: string
    /** The payment method of the delivery app that brought it, and that app's own reference. */
    readonly app?: string
    readonly appRef?: string
    /** By the key of the cart's line. */
    readonly lines: Readonly<Record<string, OrderLine>>
    /** By round number. */
    readonly rounds: Readonly<Record<string, Mark>>
    /** By the id of the sale that billed these lines. `by` is whose drawer took the cash. */
    readonly bills?: Readonly<Record<RecordId, Mark & { readonly lineKeys: readonly string[] }>>
    readonly status: 'open' | 'closed' | 'cancelled' | 'merged'
    /** Absent while it is in the kitchen. */
    readonly stage?: 'ready' | 'served' | 'out' | 'delivered'
    readonly openedAt: IsoTime
    readonly openedBy?: string
    readonly waiterName?: string
    readonly closedAt?: IsoTime
    /** The kitchen tickets that were printed, by ticket key. */
    readonly printed?: Readonly<Record<string, { readonly at: IsoTime; readonly device: string }>>
    /** When a kitchen screen first showed each round. */
    readonly seen?: Readonly<Record<string, IsoTime>>
    readonly tableId?: string
  }

/** In the order in which the kitchen reads them. */
export function orderLines({ lines }: Pick<CounterOrder, 'lines'>): [key: string, line: OrderLine][] {
  return Object.entries(lines).sort(
    ([keyA, a], [keyB, b]) => compareText(a.addedAt, b.addedAt) || compareText(keyA, keyB),
  )
}

export function liveLine(line: Pick<OrderLine, 'void'>): boolean {
  return !line.void
}

/** A combined dish is made where its parts are, and nowhere else. */
export function lineStations({ parts, station }: Pick<OrderLine, 'parts' | 'station'>): readonly string[] {
  return parts?.length ? parts.map((part) => part.station) : [station || DEFAULT_STATION.id]
}

export function lineAtStation(line: Pick<OrderLine, 'parts' | 'station'>, stationId: string): boolean {
  return lineStations(line).includes(stationId)
}
