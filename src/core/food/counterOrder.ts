/** The kitchen order that a sale at the counter makes. */
import { type MenuEntry, menuIndex } from '@/core/catalogue/menu'
import { type Catalogue, productsById } from '@/core/catalogue/product'
import type { Rows } from '@/core/records/lists'
import { cleanText, withoutAbsent } from '@/core/records/record'
import type { KitchenStation } from '@/core/settings/areaSettings'
import type { CartLine, TillCart } from '@/core/till/cart'
import { type IsoTime, isoTime } from '@/core/values/days'
import { cookedName } from './dishChoice'
import { comboParts, stationFor } from './kitchen'
import type { CounterOrder, OrderLine } from './order'

export type CounterOrderInput = Pick<CounterOrder, 'id' | 'number' | 'day' | 'channel' | 'app' | 'appRef'> & {
  readonly cart: Pick<TillCart, 'lines' | 'customerId' | 'customerName'>
  /**
   * This one time marks the opening, the first round and the bill, and the times of the lines
   * count up from it.
   */
  readonly at: IsoTime
  /** Who places it. */
  readonly by?: string
  /**
   * Kept on the order as `waiterName`, apart from the `by` that marks lines, round and bill.
   */
  readonly byName?: string
  /** The sale that bills all of it. */
  readonly invoiceId?: string
}

type Kitchen = {
  readonly catalog: Catalogue
  readonly menu: Rows<MenuEntry>
  readonly stations: readonly KitchenStation[]
}

/** Its lines keep the keys of the cart's. */
export function counterOrder(input: CounterOrderInput, kitchen: Kitchen): CounterOrder {
  const { id, number, day, channel, app, appRef, cart, at, by, byName, invoiceId } = input
  // The round and the bill share this mark. Without a `by` it holds the time alone.
  const mark = withoutAbsent({ at, by })
  // Lines without a positive quantity are dropped here, before the bill lists its keys. `place`
  // still counts them, which leaves gaps in the times but keeps the order. Keys must differ within
  // a cart, as a repeated key would overwrite the earlier line.
  const lines = Object.fromEntries(
    cart.lines.flatMap((line, place) =>
      line.qty > 0 ? [[line.key, { ...orderLine(line, kitchen), ...sentAs(place, at, by) }]] : [],
    ),
  )
  // An order without an `invoiceId` has no `bills` field at all. With one, the sale bills exactly
  // the lines that were kept.
  return withoutAbsent({
    id,
    number,
    day,
    channel,
    customerId: cart.customerId,
    customerName: cleanText(cart.customerName),
    app,
    appRef: cleanText(appRef),
    lines,
    rounds: { 1: mark },
    bills: invoiceId ? { [invoiceId]: { lineKeys: Object.keys(lines), ...mark } } : undefined,
    status: 'open' as const,
    openedAt: at,
    openedBy: by,
    waiterName: byName,
    createdAt: at,
  })
}

/** A millisecond apart, so that the kitchen reads them in the cart's order. */
function sentAs(place: number, at: IsoTime, by: string | undefined) {
  // For an order at 10:00:00.000, the third cart line gets 10:00:00.002. Equal times would leave
  // the sequence of the lines undecided.
  return withoutAbsent({ round: 1, addedBy: by, addedAt: isoTime(Date.parse(at) + place) })
}

/**
 * Builds what the line is, and leaves out of its return type the fields that `sentAs` adds about
 * when and by whom it was sent.
 */
function orderLine(
  line: CartLine,
  { catalog, menu, stations }: Kitchen,
): Omit<OrderLine, 'round' | 'addedBy' | 'addedAt'> {
  const {
    productId = '',
    baseId = '',
    name,
    qty,
    unitPrice,
    options,
    note,
    station,
    pack,
    batchId,
    units,
  } = line
  const product = productsById(catalog).get(productId)
  const entries = menuIndex(menu)
  // The base product is tried first, because a size such as "tea-large" may have no entry of its
  // own and is found under "tea".
  const entry = entries.get(baseId) ?? entries.get(productId)
  // The parts are worked out for the whole quantity of the line, not for one dish.
  const parts = comboParts(product, qty, { catalog, menu, stations })
  // A station already set on the cart line wins over the one worked out from product, menu entry
  // and stations. Empty options, blank notes and empty parts become undefined so that no field is
  // written for them.
  return withoutAbsent({
    productId: line.productId,
    name,
    kitchenName: cookedName(entry, productId),
    qty,
    unitPrice,
    options: options?.length ? options : undefined,
    note: cleanText(note),
    station: station || stationFor(product, entry, stations),
    parts: parts.length > 0 ? parts : undefined,
    pack,
    batchId,
    units,
  })
}
