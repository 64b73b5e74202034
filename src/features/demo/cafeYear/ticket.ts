/** One sale of the café's year, with all the records that it leaves behind. */
import type { CounterOrder } from '@/core/food/order'
import type { RecordId } from '@/core/records/record'
import { type InvoiceLine, type InvoiceRecord, NO_DISCOUNT } from '@/core/sales/invoice'
import { FIRST_PAYMENT_NOTE, type Payment } from '@/core/sales/payment'
import type { StockMove } from '@/core/stock/stockMove'
import type { IsoDay, IsoTime } from '@/core/values/days'
import { lineTotal } from '@/core/values/money'
import { roundTo, sumOf } from '@/core/values/numbers'
import { CAFE_ORDERS } from '@/features/demo/kits/food/cafeMenu'
import { at } from '@/features/demo/toolbox/stamps'
import { DEMO_ACTOR } from '@/store/demo/demoMode'
import type { cafeShelf, Sold } from './cafeShelf'

/**
 * All but the order is ready at once. The order is a function so that the caller pays only for
 * those it keeps.
 */
type Ticket = {
  readonly invoice: InvoiceRecord
  readonly payment: Payment
  readonly moves: readonly StockMove[]
  readonly order: () => CounterOrder
}

const CASHIER = { createdBy: 'cashier', createdByName: DEMO_ACTOR.name } as const

/** The draws of a ticket come in this order: minute, two for its size, dish and quantity of each line, channel, method. */
export function ticketWriter({ sold }: ReturnType<typeof cafeShelf>, draw: () => number) {
  // An id that is not among the sold products is skipped. One that CAFE_ORDERS lists twice stays
  // twice, and is then drawn twice as often.
  const dishes = CAFE_ORDERS.flatMap((id) => sold.get(id) ?? [])

  return (n: number, date: IsoDay, hour: number, orderNumber: number): Ticket => {
    // This must stay the first draw. Here and below a draw is taken to be at least 0 and below 1,
    // which gives minutes 0 to 59.
    const when = at(date, hour, Math.floor(draw() * 60))
    // Between 1 and 4 lines. Draws of 0.7 and 0.3 give 1 + 2 + 1 = 4; draws of 0.2 and 0.8 give 1
    // + 0 + 0 = 1.
    const size = 1 + Math.floor(draw() * 3) + (draw() < 0.5 ? 1 : 0)
    // The same dish can be drawn more than once. It then stands on separate lines, which movesOf
    // adds up again.
    const picks = Array.from({ length: size }, () => {
      // The cast holds as long as there is at least one dish, since a draw below 1 keeps the index
      // inside the list.
      const dish = dishes[Math.floor(draw() * dishes.length)] as Sold
      return { dish, qty: draw() < 0.85 ? 1 : 2 }
    })
    const items = picks.map(lineOf)
    const total = sumOf(items, ({ unitPrice, qty }) => lineTotal(unitPrice, qty))
    // The channel is drawn while this object is built, so it must come before the payment, whose
    // method is the last draw.
    const invoice: InvoiceRecord = {
      id: `inv${n}`,
      number: `INV-${n}`,
      type: 'sale',
      customerName: '',
      date,
      items,
      discount: NO_DISCOUNT,
      subtotal: total,
      total,
      paymentType: 'cash',
      notes: `طلب رقم ${orderNumber}`,
      orderId: `ord${n}`,
      channel: draw() < 0.7 ? 'takeaway' : 'dinein',
      createdAt: when,
      updatedAt: when,
      ...CASHIER,
    }
    // Pays the whole total at the moment of sale, hence nothing remaining.
    const payment: Payment = {
      id: `pay${n}`,
      invoiceId: invoice.id,
      amount: total,
      date,
      method: draw() < 0.85 ? 'cash' : 'card',
      note: FIRST_PAYMENT_NOTE,
      remainingAtIssue: 0,
      createdAt: when,
      ...CASHIER,
    }
    return {
      invoice,
      payment,
      moves: movesOf(picks, invoice.id, date, when),
      // Makes no draw, so the records of later tickets are the same whether it is called or not.
      order: () => orderOf(invoice, String(orderNumber), when),
    }
  }
}

type Picked = { readonly dish: Sold; readonly qty: number }

/**
 * Price and cost are copied onto the line as they are at the sale. A product without a recipe gets
 * no recipe key at all, rather than an undefined one.
 */
function lineOf({ dish: { product, recipe }, qty }: Picked): InvoiceLine {
  const { id: productId, name, salePrice: unitPrice, costPrice: costAtSale } = product
  const line = { productId, name, qty, unitPrice, costAtSale }
  return recipe ? { ...line, recipe: { uses: recipe.uses, absorbed: recipe.absorbed } } : line
}

/** One for each product: first what was sold as it stood on the shelf, then what went into the dishes. */
function movesOf(
  picks: readonly Picked[],
  invoiceId: RecordId,
  date: IsoDay,
  createdAt: IsoTime,
): StockMove[] {
  // Maps keep the order of first insertion, so the moves come out in the order in which the picks
  // first touched each product.
  const resold = new Map<RecordId, number>()
  const used = new Map<RecordId, { qty: number; readonly dishes: Set<string> }>()
  for (const { dish, qty } of picks) {
    const { id, name } = dish.product
    if (!dish.recipe) resold.set(id, (resold.get(id) ?? 0) + qty)
    for (const use of dish.recipe?.uses ?? []) {
      const sum = used.get(use.productId) ?? { qty: 0, dishes: new Set() }
      // Two of a dish that uses 0.2 of an ingredient and one of a dish that uses 0.1 add up to
      // 0.5, in a single move.
      sum.qty += use.qty * qty
      sum.dishes.add(name)
      used.set(use.productId, sum)
    }
  }

  // Invoice and product alone form the id, which is why the quantities must be summed beforehand:
  // two moves of one product would share it.
  const moveOf = (productId: RecordId, qty: number): StockMove => ({
    id: `m${invoiceId}-${productId}`,
    productId,
    qty: -qty,
    date,
    reason: 'sale',
    createdAt,
    invoiceId,
  })
  // Rounded once, after the summing, so that the small errors of adding fractions do not reach the
  // records. The note names each dish that used the ingredient once.
  return [
    ...Array.from(resold, ([productId, qty]) => moveOf(productId, qty)),
    ...Array.from(used, ([productId, { qty, dishes }]) => ({
      ...moveOf(productId, roundTo(qty, 3)),
      note: [...dishes].join('، '),
    })),
  ]
}

function orderOf(
  { id, orderId = '', date, channel, items }: InvoiceRecord,
  number: string,
  when: IsoTime,
): CounterOrder {
  // Lines are keyed by their place, not by product, because a product can stand on two lines and
  // the second would replace the first.
  const lines = items.map(({ productId, name, qty, unitPrice }, place) => {
    const line = { productId, name, qty, unitPrice, station: 'main', round: 1, addedAt: when, readyAt: when }
    return [`k${place}`, line] as const
  })
  // A finished order: one round, and one bill under the invoice's id that holds each line key. All
  // its times are the moment of sale, so it opens and closes at once.
  return {
    id: orderId,
    number,
    day: date,
    channel: channel === 'dinein' ? 'dinein' : 'takeaway',
    lines: Object.fromEntries(lines),
    rounds: { 1: { at: when } },
    bills: { [id]: { lineKeys: lines.map(([key]) => key), at: when } },
    stage: 'served',
    status: 'closed',
    openedAt: when,
    closedAt: when,
    createdAt: when,
  }
}
