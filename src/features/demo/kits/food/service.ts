/** What a food business sells: over the counter, on account, and as orders that its kitchen has before it. */
import { packOfLine } from '@/core/catalogue/packs'
import type { ChoiceOption } from '@/core/food/dishChoice'
import type { OrderChannel } from '@/core/food/kitchen'
import type { CounterOrder, OrderLine } from '@/core/food/order'
import type { CustomerRecord } from '@/core/parties/parties'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import { type InvoiceLine, type InvoiceRecord, NO_DISCOUNT } from '@/core/sales/invoice'
import type { Payment } from '@/core/sales/payment'
import { linesWithRecipes } from '@/core/sales/soldRecipes'
import type { IsoTime } from '@/core/values/days'
import { lineTotal, type MoneyAmount } from '@/core/values/money'
import { roundHalfUp, roundTo, sumOf } from '@/core/values/numbers'
import { rowIn } from '@/features/demo/toolbox/rowIn'
import { OFFICE } from '@/features/demo/toolbox/stamps'
import { DEMO_ACTOR, DEMO_UID } from '@/store/demo/demoMode'
import type { FoodDays } from './foodDays'
import type { Larder } from './larder'

/** The quantity counts packs where the sale has a pack for the product. */
export type DishPick = readonly [productId: RecordId, qty: number, options?: readonly ChoiceOption[]]

/**
 * `per` is the number of base units in one pack, and `price` is for the whole pack. Without a
 * price the units sell at the product's own sale price.
 */
export type PackTable = Readonly<
  Record<RecordId, { readonly per: number; readonly price?: MoneyAmount; readonly unit: string }>
>

/** Which station of the kitchen makes a product. */
export type StationOf = (productId: RecordId) => string

/**
 * `n` sets the invoice date and the due date, while `when` only stamps the rows. Nothing derives
 * one from the other, so a caller must pass two values that mean the same day.
 */
export type SaleSpec = {
  readonly n: number
  readonly when: IsoTime
  readonly picks: readonly DishPick[]
  readonly pack?: PackTable
  readonly customerId?: RecordId
  /** Null leaves all of it on the customer's account. */
  readonly method: string | null
  /** In thousandths; all of it where it is left out. */
  readonly paid?: MoneyAmount
  readonly channel?: OrderChannel
  readonly orderId?: RecordId
  readonly notes?: string
}

type CounterSpec = {
  readonly minutes: number
  readonly number: number
  readonly picks: readonly DishPick[]
  readonly channel: OrderChannel
  readonly method?: string
  readonly station: StationOf
  /** So many of its lines are ready. */
  readonly readyLines?: number
  readonly open?: boolean
  readonly waiter?: string
}

/**
 * Used only where an invoice is not paid in full; a paid one has no due date.
 */
const DAYS_TO_PAY = 7

/** How long a dish takes, and how long its guest then stays. */
const COOKED_IN = 4
/**
 * Both times are counted from the opening of the order, not one after the other. An order opened
 * 68 minutes ago is ready at 64 and closed at 58 minutes ago.
 */
const SERVED_IN = 10

/**
 * The lists and the serial live in this closure and are shared by all the methods it returns.
 * Callers get the very arrays that sales are pushed to, so they see later rows too, and customers
 * must be in their list before a sale names them.
 */
export function createService({ day, at, ago, today }: FoodDays, larder: Larder) {
  const customers: CustomerRecord[] = []
  const invoices: InvoiceRecord[] = []
  const payments: Payment[] = []
  const orders: CounterOrder[] = []
  let nextNumber = 0

  const customer = (id: RecordId) => rowIn(customers, id)

  // Turns picks into invoice lines counted in base units. Two packs of 24 at 48000 each become qty
  // 48 at a unit price of 2000, with packQty 2 kept beside them. A product with no pack keeps its
  // own quantity and price.
  function itemsOf(picks: readonly DishPick[], packs: PackTable): InvoiceLine[] {
    return picks.flatMap(([productId, qty, options = []]) => {
      const { name, unit, salePrice, costPrice } = larder.product(productId)
      const pack = packs[productId]
      const line = withoutAbsent({
        productId,
        name,
        qty: qty * (pack?.per ?? 1),
        unitPrice: pack?.price ? roundHalfUp(pack.price / pack.per) : salePrice,
        costAtSale: costPrice,
        unit,
        packUnit: pack?.unit,
        packQty: pack && qty,
      })
      // Only an added option with a price above zero gets a line of its own; other choices stay
      // off the invoice. Its quantity follows the dish: 2 burgers with 3 portions each make 6.
      // Having no productId, the line moves no stock.
      const addOns = options.flatMap(({ kind, label, price, qty: portions = 1 }) =>
        kind === 'add' && price
          ? { name: `+ ${label}`, qty: qty * portions, unitPrice: price, costAtSale: 0, addOn: true }
          : [],
      )
      return [line, ...addOns]
    })
  }

  // Quantities are summed per product first, because the move's id is built from invoice and
  // product: two dishes that share an ingredient would otherwise give two moves with the same id.
  function takeFromStock({ id: invoiceId, items, date, createdAt }: InvoiceRecord): void {
    const taken = new Map<RecordId, number>()
    // Rounding to three decimals after each addition keeps binary fractions from piling up, so 0.1
    // and 0.2 make 0.3.
    const take = (productId: RecordId, qty: number) =>
      taken.set(productId, roundTo((taken.get(productId) ?? 0) + qty, 3))
    // A line with a recipe takes its ingredients and never the dish itself. A line without one
    // takes the product, provided that its stock is tracked.
    for (const { productId, qty, recipe } of items) {
      if (!productId) continue
      if (recipe) for (const use of recipe.uses) take(use.productId, qty * use.qty)
      else if (larder.product(productId).trackStock) take(productId, qty)
    }
    for (const [productId, qty] of taken) {
      // An ingredient taken through a recipe usually has no line of its own on the invoice, and
      // then the move carries no pack.
      const line = items.find((item) => item.productId === productId)
      const move = { id: `sm-${invoiceId}-${productId}`, productId, qty: -qty, date, reason: 'sale' } as const
      larder.stockMoves.push(withoutAbsent({ ...move, pack: line && packOfLine(line), invoiceId, createdAt }))
    }
  }

  function sale(spec: SaleSpec): InvoiceRecord {
    const { n, when, picks, pack = {}, customerId, method, channel, orderId, notes } = spec
    // One serial names the invoice, its printed number and its payment, so the three can be
    // matched by number.
    const number = nextNumber++
    const buyer = customerId ? customer(customerId) : undefined
    // The recipes must be on the lines before takeFromStock runs, since it reads them from the
    // finished invoice.
    const items = linesWithRecipes(itemsOf(picks, pack), {
      catalog: larder.products,
      invoiceOf: () => undefined,
    })
    const subtotal = sumOf(items, ({ unitPrice, qty }) => lineTotal(unitPrice, qty))
    // A null method wins over any `paid` amount. Otherwise a missing amount means the full
    // subtotal, while an explicit 0 stays 0.
    const paid = method === null ? 0 : (spec.paid ?? subtotal)
    // A sale of 10000 with 4000 paid is on credit and falls due seven days later. A subtotal of 0
    // counts as paid even with a null method.
    const isPaid = paid >= subtotal
    const invoice: InvoiceRecord = withoutAbsent({
      id: `fi-${number}`,
      number: String(number),
      type: 'sale',
      date: day(n),
      customerId,
      customerName: buyer?.name ?? '',
      customerPhone: buyer?.phone,
      items,
      discount: NO_DISCOUNT,
      subtotal,
      total: subtotal,
      paymentType: isPaid ? 'cash' : 'credit',
      dueDate: isPaid ? undefined : day(n + DAYS_TO_PAY),
      priorBalance: 0,
      channel,
      orderId,
      notes,
      createdAt: when,
      updatedAt: when,
      ...OFFICE,
    })
    invoices.push(invoice)
    // A sale with nothing paid leaves no payment row, so the list holds no zero amounts from here.
    if (method !== null && paid > 0) {
      payments.push({
        id: `fpm-${number}`,
        invoiceId: invoice.id,
        amount: paid,
        date: invoice.date,
        method,
        createdAt: when,
        ...OFFICE,
      })
    }
    takeFromStock(invoice)
    return invoice
  }

  // Keys follow the place of the pick: l1, l2 and so on. The counter relies on that order when it
  // marks the first lines as ready.
  function linesOf(
    picks: readonly DishPick[],
    addedAt: IsoTime,
    station: StationOf,
  ): Record<string, OrderLine> {
    return Object.fromEntries(
      picks.map(([productId, qty, options], place) => {
        const { name, salePrice: unitPrice } = larder.product(productId)
        const line = { productId, name, qty, unitPrice, options, station: station(productId) }
        return [`l${place + 1}`, withoutAbsent({ ...line, round: 1, addedAt })]
      }),
    )
  }

  return {
    customers,
    invoices,
    payments,
    orders,
    customer,
    sale,
    linesOf,
    // A function, because a plain property would keep the value the serial had when the service
    // was created.
    nextNumber: () => nextNumber,

    // Call this before the first sale that should carry the new serial; until then numbering
    // starts at 0. Going back to a used number would repeat invoice ids.
    startSerial(number: number): void {
      nextNumber = number
    },

    /** An order taken today and paid at once. It is served, unless it is still `open`. */
    counter(spec: CounterSpec): InvoiceRecord {
      const { minutes, number, picks, channel, method = 'cash', station, readyLines = 0, open, waiter } = spec
      const [id, openedAt] = [`ro-${number}`, ago(minutes)]
      const notes = `طلب رقم ${number}`
      const invoice = sale({ n: 0, when: openedAt, picks, channel, method, orderId: id, notes })

      // Held at one minute ago or earlier, so that an order of 2 minutes is not marked ready in
      // the future.
      const readyAt = ago(Math.max(1, minutes - COOKED_IN))
      const lines = Object.entries(linesOf(picks, openedAt, station)).map(
        ([key, line], place) => [key, place < readyLines ? { ...line, readyAt } : line] as const,
      )
      const mark = { at: openedAt, by: DEMO_UID }
      const served = { stage: 'served', closedAt: ago(Math.max(0, minutes - SERVED_IN)) } as const
      // One bill covers every line, as the sale above has already taken the whole amount. That
      // holds for an open order too: `open` changes only the status and leaves out the served
      // stage and closing time.
      orders.push({
        id,
        number: String(number),
        day: today,
        channel,
        lines: Object.fromEntries(lines),
        rounds: { 1: mark },
        bills: { [invoice.id]: { lineKeys: lines.map(([key]) => key), ...mark } },
        ...(open ? { status: 'open' } : { status: 'closed', ...served }),
        openedAt,
        openedBy: DEMO_UID,
        waiterName: waiter ?? DEMO_ACTOR.name,
        createdAt: openedAt,
      })
      return invoice
    },

    // Adds a payment for an earlier invoice and leaves the invoice row as it was, so a credit sale
    // keeps its payment type. The caller supplies a unique id; the serial is not used.
    collect(
      id: RecordId,
      invoiceId: RecordId,
      offset: number,
      amount: MoneyAmount,
      method: string,
      hour = 12,
    ): void {
      const createdAt = at(offset, hour)
      payments.push({ id, invoiceId, amount, date: day(offset), method, createdAt, ...OFFICE })
    },
  }
}
