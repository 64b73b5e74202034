/** A delivery on its way: placed without a sale, sent out with a driver, brought back, delivered or called off. */
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { plannedCustomer } from '@/books/parties/customers'
import type { AuditInput } from '@/core/activity/auditEvent'
import { addressesWith, zoneById } from '@/core/food/addresses'
import { counterOrder } from '@/core/food/counterOrder'
import type { DeliveryDriver } from '@/core/food/drivers'
import { stationsOf } from '@/core/food/kitchen'
import type { CounterOrder } from '@/core/food/order'
import { waAutoFor } from '@/core/messaging/reminderPolicy'
import { goesByItself } from '@/core/messaging/scenarios'
import type { DeliveryAddress } from '@/core/parties/parties'
import { cleanText, newId, type RecordId, withoutAbsent } from '@/core/records/record'
import type { TillCart } from '@/core/till/cart'
import { type IsoDay, isoDay, isoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { roundHalfUp } from '@/core/values/numbers'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'
import type { WriteBatch } from '@/platform/database/types'
import { createCell, whenCell } from '@/store/base/cell'
import { getData, storedRow } from '@/store/state/snapshot'
import { recordAudit } from '@/store/team/recordAudit'
import { sendViaWhatsApp } from '@/store/webService/whatsapp'
import { batchMerge, batchPut } from '@/store/writes/batch'
import { currentActor, requireUid } from '@/store/writes/paths'
import { billProblem } from './billProblem'
import { cancelledOrder } from './cancelOrder'
import { nextOrderNumber } from './counterOrders'
import { storedOrder } from './storedOrder'

/**
 * Texts are taken as typed and trimmed on placing. An order needs a line with a quantity above 0,
 * the text of an address, and either a name or a customer.
 */
export type DeliveryInput = {
  /** Its id becomes the order's, so that a second press places nothing more. */
  readonly cart: TillCart
  /**
   * May be blank when `customerId` is given. The name of a stored customer goes before it.
   */
  readonly name: string
  /**
   * Goes on the order before the stored phone, but does not change the row of a customer who is
   * already known.
   */
  readonly phone?: string
  readonly customerId?: RecordId
  readonly address: DeliveryAddress
  /**
   * A zone that is no longer in the settings is left off the order and brings no fee.
   */
  readonly zoneId?: string
  /** Absent, the zone's. A typed 0 is free of charge. */
  readonly fee?: MoneyAmount
  /**
   * The day whose count gives the order its number; today when absent.
   */
  readonly date?: IsoDay
  readonly note?: string
}

export type PlacedDelivery = {
  readonly orderId: RecordId
  /** That the kitchen calls out. */
  readonly number: string
  /**
   * On a repeated call it is read from the stored order, not from the new input.
   */
  readonly customerId?: RecordId
}

const EMPTY_ORDER = 'الطلب فارغ.'
const NEEDS_NAME = 'اكتب اسم الزبون.'
const NEEDS_ADDRESS = 'اكتب العنوان.'
const NEEDS_REASON = 'اكتب سبب الإلغاء.'
const NO_LONGER_OPEN = 'هذا الطلب لم يعد مفتوحًا.'

/**
 * Bounds only the wait for the answer about the message. The order is already marked as out by
 * then.
 */
const LONGEST_WAIT_MS = 6_000

/**
 * Takes a turn because the list is read, changed and written back whole: two at once could lose an
 * address.
 */
export function saveCustomerAddress(customerId: RecordId, address: DeliveryAddress): Promise<void> {
  return inTurn(async () => {
    requireUid()
    await together((writes) => putAddress(writes, customerId, address))
  })
}

/**
 * Opens no turn and no batch of its own, so that placing an order can write the address together
 * with the order.
 */
function putAddress(writes: WriteBatch, customerId: RecordId, address: DeliveryAddress): void {
  const addresses = addressesWith(storedRow('customers', customerId)?.addresses, address)
  // An empty list writes nothing, not even a new `updatedAt`.
  if (addresses.length > 0) batchMerge(writes, 'customers', customerId, { addresses, updatedAt: isoTime() })
}

/** Cooked at once, and sold when its driver hands over the money. */
export function placeDeliveryOrder(input: DeliveryInput): Promise<PlacedDelivery> {
  // The whole operation is one turn. Between looking for the order, reading the next number and
  // writing, no other operation in turn can place the same cart or use the same number.
  return inTurn(async () => {
    requireUid()
    const { cart, phone, date: day = isoDay() } = input
    const id = cart.id ?? newId()
    // Only a cart that came with an id can have been placed before; a fresh id has nothing to look
    // up.
    const placed = cart.id ? await storedOrder(id) : undefined
    // Comes before the checks, so a repeated press gets the first answer even if the form has been
    // emptied since.
    if (placed) return withoutAbsent({ orderId: id, number: placed.number, customerId: placed.customerId })

    const name = cleanText(input.name)
    const text = cleanText(input.address.text)
    // Lines with a quantity of 0 do not count: a cart that holds nothing else is refused as empty.
    if (!cart.lines.some(({ qty }) => qty > 0)) throw new LedgerRefusal(EMPTY_ORDER)
    if (!name && !input.customerId) throw new LedgerRefusal(NEEDS_NAME)
    if (!text) throw new LedgerRefusal(NEEDS_ADDRESS)

    const known = storedRow('customers', input.customerId ?? '')
    // A new customer is only planned here and written in the batch below, so a failure before that
    // leaves none behind.
    const added = known ? undefined : plannedCustomer({ name: name ?? '', phone: cleanText(phone) })
    const customerId = known?.id ?? added?.id
    const zone = zoneById(getData().settings, input.zoneId)
    // Reading the number does not use it up. It is spent by `take`, once the writes are in the
    // batch.
    const { number, take } = nextOrderNumber(day)
    // Fields without a value are dropped. The fee is the typed one, else the zone's, else 0; it is
    // rounded and never below 0, and 0 becomes no field. With a zone at 5,000, a typed 3,000 gives
    // 3,000 and a typed 0 gives none.
    const order: CounterOrder = withoutAbsent({
      ...kitchenOrder({ id, number, day, cart }),
      customerId: customerId ?? cart.customerId,
      customerName: known?.name ?? name,
      phone: cleanText(phone) ?? known?.phone,
      address: text,
      landmark: cleanText(input.address.landmark),
      zoneId: zone?.id,
      deliveryFee: Math.max(0, roundHalfUp(input.fee ?? zone?.fee ?? 0)) || undefined,
      discount: cart.discount.value > 0 ? cart.discount : undefined,
      note: cleanText(input.note),
    })
    return together((writes) => {
      batchPut(writes, 'orders', order)
      // The new customer goes into the batch before the address is merged into the same document.
      added?.write(writes)
      if (customerId) putAddress(writes, customerId, { ...input.address, text, zoneId: zone?.id })
      // Comes last, so that an error in the steps above leaves the day's count where it was.
      take()
      return withoutAbsent({ orderId: id, number, customerId })
    })
  })
}

function kitchenOrder(order: Pick<CounterOrder, 'id' | 'number' | 'day'> & { readonly cart: TillCart }) {
  // `requireUid` is called only when the current actor gives no uid, so `by` is filled either way,
  // while `byName` may stay absent.
  const { uid: by = requireUid(), name: byName } = currentActor() ?? {}
  const { catalog, menu, settings } = getData()
  return counterOrder(
    { ...order, channel: 'delivery', at: isoTime(), by, byName },
    { catalog, menu, stations: stationsOf(settings) },
  )
}

/**
 * Merges only the fields it is given; one given as `undefined` is removed from the order. It opens
 * no turn, so its callers do.
 */
const mark = (orderId: RecordId, fields: object) =>
  together((writes) => batchMerge(writes, 'orders', orderId, fields))

/** `whatsapp` says whether its customer was told, which is no part of the operation: it may fail alone. */
export async function sendOut(
  orderId: RecordId,
  { id: driverId, name: driverName }: Pick<DeliveryDriver, 'id' | 'name'>,
  { whatsapp = true }: { readonly whatsapp?: boolean } = {},
): Promise<{ readonly whatsapp: boolean }> {
  // The turn ends with the mark. The message is sent outside it, so that a slow line does not hold
  // up the operations that wait their turn.
  const customerId = await inTurn(async () => {
    requireUid()
    const order = await storedOrder(orderId)
    // Refuses only an order that is found and not open. Sending an open one out again replaces its
    // driver and its time.
    if (order && order.status !== 'open') throw new LedgerRefusal(NO_LONGER_OPEN)
    await mark(orderId, { stage: 'out', driverId, driverName, outAt: isoTime() })
    return order?.customerId
  })
  const isWanted = whatsapp && goesByItself('waOrderOut', getData().settings?.notify)
  const { off } = waAutoFor(undefined, storedRow('customers', customerId ?? ''))
  // Nothing is sent unless the caller, the settings and the customer's own choice all allow it.
  return { whatsapp: isWanted && !off && (await isCustomerTold(orderId)) }
}

/** The counter does not wait for a line that hangs. */
async function isCustomerTold(orderId: RecordId): Promise<boolean> {
  // Stays `undefined` until the service answers, which tells no answer yet from a refusal.
  const told = createCell<boolean | undefined>(undefined)
  void sendViaWhatsApp('order', orderId).then(({ ok }) => told.set(ok))
  await whenCell(told, (answer) => answer !== undefined, LONGEST_WAIT_MS)
  // Without an answer in 6 seconds this is `false`, though the message may still arrive: it means
  // not known to be told.
  return told.get() ?? false
}

/** Back at the counter, for another driver. */
export function undoOut(orderId: RecordId): Promise<void> {
  // Merged as `undefined`, these remove every trace of the trip, so that the next driver starts
  // with a clean order.
  const trip = { driverId: undefined, driverName: undefined, outAt: undefined, deliveredAt: undefined }
  return inTurn(async () => {
    requireUid()
    const order = await storedOrder(orderId)
    // Whose money it was is read from the order.
    if (order) refuseIf(billProblem(order))
    await mark(orderId, { stage: 'ready', ...trip })
  })
}

/**
 * With `false` it takes back only the delivery: the order is out again with the same driver and
 * `outAt`, unlike after `undoOut`. The status is not touched, so the order stays as open as it
 * was.
 */
export function markDelivered(orderId: RecordId, isDelivered = true): Promise<void> {
  return inTurn(async () => {
    requireUid()
    await mark(
      orderId,
      isDelivered ? { stage: 'delivered', deliveredAt: isoTime() } : { stage: 'out', deliveredAt: undefined },
    )
  })
}

/** No sale is made of it, and nothing else is written in the books. */
export function cancelDelivery(orderId: RecordId, typedReason: string): Promise<void> {
  return inTurn(async () => {
    requireUid()
    const reason = cleanText(typedReason)
    if (!reason) throw new LedgerRefusal(NEEDS_REASON)
    const order = await storedOrder(orderId)
    // A second call ends here without an error and without a second audit event. A blank reason is
    // refused before this, even for a cancelled order.
    if (order?.status === 'cancelled') return
    // Its sale and the cash would stay behind.
    if (order) refuseIf(billProblem(order))
    await together(await cancelledOrder(orderId, reason, true))
    // Without a stored order there is no number, and `trim` takes off the space left at the end.
    const label = `طلب توصيل رقم ${order?.number ?? ''}`.trim()
    const event: AuditInput = { action: 'void', coll: 'orders', docId: orderId, label, reason }
    // Recorded after the cancellation has been awaited, so one that throws leaves no event behind.
    recordAudit(event)
  })
}
