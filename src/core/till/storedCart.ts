/** Reads carts that the device kept. What an older app, or a damaged device, left unfit in them is dropped. */
import type { ChoiceOption } from '@/core/food/dishChoice'
import { CHANNEL_LABEL, type ComboPart, type OrderChannel } from '@/core/food/kitchen'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import type { IsoTime } from '@/core/values/days'
import { isFiniteNumber, isPositive } from '@/core/values/numbers'
import { isPlainMap, type PlainMap } from '@/core/values/plainMap'
import { type CartLine, type DeliveryForm, EMPTY_CART, type TillCart } from './cart'

/** A sale that was set aside while another customer is served. */
export type HeldSale = Omit<TillCart, 'id'> & {
  /**
   * Identifies the entry among the held sales. The id that the cart had of its own is kept apart
   * in `saleId`.
   */
  readonly id: string
  readonly saleId?: RecordId
  readonly heldAt: IsoTime
}

export const HELD_LIMIT = 20

/**
 * A longer reference is cut to this many characters, not dropped.
 */
const APP_REF_LENGTH = 40

const textOf = (value: unknown) => (typeof value === 'string' ? value : undefined)

/** Blank is nothing. */
const wordOf = (value: unknown) => textOf(value) || undefined

const numberOf = (value: unknown) => (isFiniteNumber(value) ? value : undefined)

/**
 * Keeps, in their order, the entries that `read` accepts, so one damaged row does not cost the
 * others. A value that is no array and a list left without rows both give undefined: callers need
 * only one fallback for absent and empty.
 */
function listOf<Row>(value: unknown, read: (entry: PlainMap) => Row | undefined): Row[] | undefined {
  if (!Array.isArray(value)) return undefined
  const rows = value.flatMap((entry) => (isPlainMap(entry) && read(entry)) || [])
  return rows.length > 0 ? rows : undefined
}

/**
 * Builds the cart field by field, so keys that are not named here are left behind. A damaged field
 * falls back alone, and a damaged line goes without the rest of the cart.
 */
export function readCart(stored: unknown): TillCart {
  if (!isPlainMap(stored)) return EMPTY_CART
  const lines = listOf(stored.lines, readLine)
  return withoutAbsent({
    id: wordOf(stored.id),
    changedAt: wordOf(stored.changedAt),
    lines: lines ?? EMPTY_CART.lines,
    // An empty bill shows none, and would give it to whoever buys next.
    discount: lines ? readDiscount(stored.discount) : EMPTY_CART.discount,
    customerId: textOf(stored.customerId),
    customerName: textOf(stored.customerName),
    channel: readChannel(stored.channel),
    app: wordOf(stored.app),
    appRef: wordOf(stored.appRef)?.slice(0, APP_REF_LENGTH),
    wholesale: typeof stored.wholesale === 'boolean' ? stored.wholesale : undefined,
    delivery: isPlainMap(stored.delivery) ? readDelivery(stored.delivery) : undefined,
  })
}

/**
 * Text fields fall back to an empty string, and so does `fee`, which the form holds as text and
 * not as a number. The ids are left out when blank.
 */
function readDelivery(stored: PlainMap): DeliveryForm {
  return withoutAbsent({
    openedFor: wordOf(stored.openedFor),
    customerId: wordOf(stored.customerId),
    name: textOf(stored.name) ?? '',
    phone: textOf(stored.phone) ?? '',
    address: textOf(stored.address) ?? '',
    landmark: textOf(stored.landmark) ?? '',
    zoneId: wordOf(stored.zoneId),
    fee: textOf(stored.fee) ?? '',
    note: textOf(stored.note) ?? '',
  })
}

export function readHeldSales(stored: unknown): HeldSale[] {
  const read = (entry: PlainMap): HeldSale | undefined => {
    const [id, heldAt] = [textOf(entry.id), textOf(entry.heldAt)]
    // In a held entry `id` is the entry's own, so `readCart` gets `saleId` in its place. Without
    // this the cart would take the id of the held entry for that of its sale.
    const cart = readCart({ ...entry, id: entry.saleId })
    // An entry whose lines were all unfit is dropped as well. In the result `id` comes after the
    // spread cart, so it replaces the cart's id, which lives on as `saleId`.
    return id === undefined || heldAt === undefined || cart.lines.length === 0
      ? undefined
      : withoutAbsent({ ...cart, id, saleId: cart.id, heldAt })
  }
  return listOf(stored, read) ?? []
}

/** Such a cart leaves nothing on the device. */
export function isEmptyCart(cart: Omit<TillCart, 'id'>): boolean {
  // A discount or a time of change does not make a cart worth keeping. What is left counts unless
  // it is undefined or blank: `wholesale: false` is a choice, and so is a delivery form with
  // nothing filled in.
  const { lines, discount: _ofLines, changedAt: _at, ...chosen } = cart
  return lines.length === 0 && Object.values(chosen).every((choice) => choice === undefined || choice === '')
}

/**
 * Mode and value are taken together or not at all, since a number means nothing without knowing
 * whether it is an amount or a percentage.
 */
function readDiscount(stored: unknown): TillCart['discount'] {
  if (!isPlainMap(stored)) return EMPTY_CART.discount
  const { mode, value } = stored
  return (mode === 'amount' || mode === 'percent') && isFiniteNumber(value)
    ? { mode, value }
    : EMPTY_CART.discount
}

function readChannel(stored: unknown): OrderChannel | undefined {
  // Searching the keys of the label table means that a channel added there is read back without a
  // change here.
  return Object.keys(CHANNEL_LABEL).find((channel): channel is OrderChannel => channel === stored)
}

function readLine(stored: PlainMap): CartLine | undefined {
  const { qty, unitPrice } = stored
  const [key, name] = [textOf(stored.key), textOf(stored.name)]
  // Only these four decide whether a line survives. A price of 0 passes, but a quantity of 0 does
  // not.
  if (key === undefined || name === undefined || !isPositive(qty) || !isFiniteNumber(unitPrice)) {
    return undefined
  }
  // The other fields cost only themselves when unfit: `cost` becomes 0, and `priceTouched` is kept
  // only if it is exactly true.
  return withoutAbsent({
    key,
    productId: textOf(stored.productId),
    name,
    qty,
    unitSince: wordOf(stored.unitSince),
    unitPrice,
    cost: numberOf(stored.cost) ?? 0,
    priceTouched: stored.priceTouched === true || undefined,
    pack: readPack(stored.pack),
    batchId: wordOf(stored.batchId),
    units: listOf(stored.units, readUnit),
    options: listOf(stored.options, readOption),
    note: wordOf(stored.note),
    station: wordOf(stored.station),
    parts: listOf(stored.parts, readPart),
    baseId: wordOf(stored.baseId),
    addCosts: readCosts(stored.addCosts),
  })
}

function readPack(stored: unknown): CartLine['pack'] {
  if (!isPlainMap(stored)) return undefined
  const unit = wordOf(stored.unit)
  return unit && isPositive(stored.per) ? { unit, per: stored.per } : undefined
}

/**
 * A unit needs both its id and its first serial; an unfit second serial is merely left out.
 */
function readUnit({ id, serial, serial2 }: PlainMap) {
  if (typeof id !== 'string' || typeof serial !== 'string') return undefined
  return withoutAbsent({ id, serial, serial2: wordOf(serial2) })
}

function readOption({ kind, label, ...stored }: PlainMap): ChoiceOption | undefined {
  if (typeof label !== 'string' || !(kind === 'add' || kind === 'omit' || kind === 'note')) return undefined
  return withoutAbsent({
    kind,
    label,
    productId: textOf(stored.productId),
    qty: numberOf(stored.qty),
    price: numberOf(stored.price),
    groupId: textOf(stored.groupId),
    optionId: textOf(stored.optionId),
  })
}

function readPart({ productId, name, qty, station }: PlainMap): ComboPart | undefined {
  return typeof productId === 'string' &&
    typeof name === 'string' &&
    isFiniteNumber(qty) &&
    typeof station === 'string'
    ? { productId, name, qty, station }
    : undefined
}

/**
 * Drops single costs that are no finite number: { a: 500, b: 'x' } becomes { a: 500 }, and a map
 * with none left becomes undefined.
 */
function readCosts(stored: unknown): CartLine['addCosts'] {
  if (!isPlainMap(stored)) return undefined
  const costs = Object.entries(stored).filter((entry): entry is [string, number] => isFiniteNumber(entry[1]))
  return costs.length > 0 ? Object.fromEntries(costs) : undefined
}
