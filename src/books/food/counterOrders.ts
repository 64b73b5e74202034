/** The order that a sale at the counter sends to the kitchen, and its number of the day. */
import { currentSeries } from '@/books/frame/numbering'
import { counterOrder } from '@/core/food/counterOrder'
import { stationsOf } from '@/core/food/kitchen'
import type { CounterOrder } from '@/core/food/order'
import { cleanText, newId, type RecordId } from '@/core/records/record'
import type { TillCart } from '@/core/till/cart'
import { type IsoDay, isoDay, isoTime } from '@/core/values/days'
import type { WriteBatch } from '@/platform/database/types'
import { readPositiveKey, writeLastingKey } from '@/store/base/deviceKeys'
import { getData } from '@/store/state/snapshot'
import { batchPut } from '@/store/writes/batch'
import { currentActor, requireUid, shopUid } from '@/store/writes/paths'

type OrderedSale = Pick<CounterOrder, 'channel' | 'app' | 'appRef'> & {
  readonly cart: TillCart
  /** The sale that pays for it. */
  readonly invoiceId: RecordId
  /** The sale's; today without one. */
  readonly day?: IsoDay
}

export type PlannedOrder = {
  readonly order: CounterOrder
  /** What the sale's document says of it. */
  readonly notes: string
  /** In the batch of its sale, so that neither is there without the other. */
  readonly write: (writes: WriteBatch) => void
}

/** For the sale at the till, in its turn. A sale that is refused after all takes no number. */
export function plannedOrder({ invoiceId, day = isoDay(), ...sale }: OrderedSale): PlannedOrder {
  const { uid: by = requireUid(), name: byName } = currentActor() ?? {}
  const { catalog, menu, settings } = getData()
  const { number, take } = nextOrderNumber(day)
  const order = counterOrder(
    { ...sale, id: newId(), number, day, at: isoTime(), by, byName, invoiceId },
    { catalog, menu, stations: stationsOf(settings) },
  )
  return {
    order,
    notes: notesOf(order),
    write(writes) {
      batchPut(writes, 'orders', order)
      take()
    },
  }
}

/** Each device counts for itself, from 1 every day. Members are told apart by their series. */
export function nextOrderNumber(day: IsoDay): { readonly number: string; readonly take: () => void } {
  const key = `orders:no:${shopUid() ?? 'local'}:${day}`
  const next = (readPositiveKey(key) ?? 0) + 1
  return { number: `${currentSeries()}${next}`, take: () => writeLastingKey(key, String(next)) }
}

function notesOf({ number, app, appRef }: CounterOrder): string {
  const own = `طلب رقم ${number}`
  if (!cleanText(appRef)) return own
  const method = app && getData().settings?.paymentMethods.find(({ id }) => id === app)
  return `${own} · ${method ? method.label : 'التطبيق'} ${appRef}`
}
