/** How a demo shop sells, to its customers and to whoever walks in, and how it is paid. */
import { packLine, packOfLine, packPrice } from '@/core/catalogue/packs'
import type { Product } from '@/core/catalogue/product'
import { onAccount } from '@/core/parties/balances'
import type { CustomerRecord } from '@/core/parties/parties'
import type { PartyEntry } from '@/core/parties/partyEntry'
import { addTo } from '@/core/records/lists'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import { type InvoiceLine, type InvoiceRecord, NO_DISCOUNT } from '@/core/sales/invoice'
import { FIRST_PAYMENT_NOTE, type Payment } from '@/core/sales/payment'
import { computeTotals } from '@/core/sales/totals'
import { warrantyEnd } from '@/core/sales/warranty'
import { allocate, type BatchTake, type LiveBatch } from '@/core/stock/batches'
import { type SerialUnit, soldUnitOf } from '@/core/stock/serials'
import type { StockMove } from '@/core/stock/stockMove'
import { unitStates } from '@/core/stock/unitStates'
import { addDays, type IsoDay, type IsoTime, isoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { roundTo, sumOf } from '@/core/values/numbers'
import { d, rng } from './amounts'
import { rowIn } from './rowIn'
import type { Script } from './script'
import type { Shelf } from './shelf'
import type { SaleLineSpec, SaleSpec, ShelfProduct } from './shopRecords'
import { at, OFFICE } from './stamps'

/** What this customer pays, in place of the product's own price. */
export type PriceOf = (
  product: Product,
  day: IsoDay,
  customer?: CustomerRecord,
  pack?: string,
) => MoneyAmount | undefined

/**
 * The amount is already settled here: `sellNow` has replaced 'all' by the total.
 */
type PaidPart = { readonly amount: MoneyAmount; readonly method: string }

/** A document before it has its number and its author. */
type Draft = Omit<InvoiceRecord, 'number' | 'createdAt'> & { readonly createdAt: IsoTime }

/**
 * Walk-ins start at 9, and the last of them falls in the hour of 19 at the latest.
 */
const TICKET_HOURS = 11
const CARD_SHARE = 0.18

/**
 * Telling and selling are apart: `sale`, `collect`, `credit` and `walkIn` put steps on the script,
 * and only when it is played do those steps write documents, payments and stock moves. Every
 * document goes through `issue`, and every payment on one through `pay`, so that numbers, balances
 * and paid sums stay in step.
 */
export function createSelling(
  { on, next }: Script,
  shelf: Shelf,
  serialUnits: readonly SerialUnit[],
  priceOf?: PriceOf,
) {
  // Nothing here fills this list. It is handed out below, and a customer must be in it before
  // anything looks him up.
  const customers: CustomerRecord[] = []
  const invoices: InvoiceRecord[] = []
  const payments: Payment[] = []
  const credits: PartyEntry[] = []
  // These maps follow the lists during the replay: documents by id, then the sum and the count of
  // the payments on each.
  const invoiceById = new Map<RecordId, InvoiceRecord>()
  const paidOn = new Map<RecordId, MoneyAmount>()
  const paymentsOn = new Map<RecordId, number>()
  // What each customer owes after the steps played so far. It falls below zero when he has paid in
  // more than he owed.
  const owedBy = new Map<RecordId, MoneyAmount>()

  const customer = (id: RecordId) => rowIn(customers, id)

  // It finds only what has been issued already, so a step that asks for an invoice must be played
  // after the sale.
  function invoice(id: RecordId): InvoiceRecord {
    const found = invoiceById.get(id)
    if (!found) throw new Error(`demo: no invoice ${id}`)
    return found
  }

  // The goods are announced to the shelf while the script is still being told. A walk-in played
  // earlier can then see that they are needed later, and leave them. The id comes back before the
  // invoice exists, so `invoice` cannot find it until the step is played.
  function sale(spec: SaleSpec): RecordId {
    const { date, hour, minute } = spec
    for (const { productId, qty, pack } of spec.lines) {
      if (productId) shelf.expect(productId, at(date, hour, minute), shelf.baseQty({ productId, qty, pack }))
    }
    on(date, hour, minute, () => sellNow(spec))
    return spec.id
  }

  // Builds the lines, checks the payments against the total, and only then hands everything to
  // `issue`. It writes at once, so it has to be called when the replay has reached the time of the
  // sale.
  function sellNow(spec: SaleSpec): InvoiceRecord {
    const { id, date, customerId, discount = NO_DISCOUNT } = spec
    const createdAt = at(date, spec.hour, spec.minute)
    const buyer = customerId ? customer(customerId) : undefined

    // The moves reach the shelf only in `issue`, so until then the shelf still shows the stock
    // from before the sale. This map carries what earlier lines took: with 10 in a batch, a first
    // line of 6 leaves 4 for a second line of the same product.
    const heldNow = new Map<RecordId, readonly LiveBatch[]>()
    const moves: StockMove[] = []
    const items = spec.lines.map((line, place): InvoiceLine => {
      // A line without a product is a service: it has no cost, moves no stock, and is free if no
      // price is given.
      if (!line.productId) {
        return { name: line.name ?? 'خدمة', qty: line.qty, unitPrice: line.price ?? 0, costAtSale: 0 }
      }
      const product = shelf.product(line.productId)
      const item = goodsLine(line, product, date, buyer)
      // `item.qty` is in the product's own unit, while `line.qty` may count packs: 3 cartons of 12
      // take 36 from the batches.
      const takes = takesOf(product, item.qty, date, heldNow)
      product.usageCount += 1
      product.lastUsedAt = createdAt
      if (product.trackStock) {
        // Goods without batches still need one move. The empty part gives it the whole quantity
        // and no batch.
        const parts: Partial<BatchTake>[] = takes ? [...takes] : [{}]
        const moveId = `sm-${id}-${place + 1}`
        parts.forEach(({ batchId, qty = item.qty }, part) => {
          // One move is `sm-packs-1`; two batches give `sm-packs-1-1` and `sm-packs-1-2`, so that
          // ids stay unique.
          const own = parts.length > 1 ? `${moveId}-${part + 1}` : moveId
          const move = {
            id: own,
            productId: product.id,
            qty: -qty,
            date,
            reason: 'sale',
            invoiceId: id,
          } as const
          moves.push(withoutAbsent({ ...move, pack: packOfLine(item), batchId, createdAt }))
        })
      }
      return withoutAbsent({ ...item, batches: takes })
    })

    const { subtotal, total } = computeTotals(items, discount, 3, 0)
    // 'all' can only be worked out here, once the lines and the discount have given the total.
    const paid = spec.paid.map(({ amount, method }) => ({
      amount: amount === 'all' ? total : amount,
      method,
    }))
    const paidTotal = sumOf(paid, ({ amount }) => amount)
    if (paidTotal > total) throw new Error(`demo: ${id} is paid more than its total`)
    // Only a known customer may leave a rest, since the balance is kept by customer id.
    if (paidTotal < total && !buyer) {
      throw new Error(`demo: ${id} leaves money owed with nobody to owe it`)
    }

    // More than the total was refused above, so this means exactly paid. Otherwise the due date is
    // the one given, or the customer's own days after the sale, or 30 days where he has none.
    const isPaid = paidTotal >= total
    return issue(
      withoutAbsent({
        id,
        type: 'sale',
        date,
        customerId,
        customerName: buyer?.name ?? '',
        customerPhone: buyer?.phone,
        items,
        discount,
        taxRate: 0,
        subtotal,
        total,
        paymentType: isPaid ? 'cash' : 'credit',
        dueDate: isPaid ? undefined : (spec.dueDate ?? addDays(date, buyer?.paymentTermsDays ?? 30)),
        notes: spec.notes,
        workOrderId: spec.workOrderId,
        createdAt,
      }),
      moves,
      paid,
    )
  }

  function goodsLine(
    line: SaleLineSpec,
    product: ShelfProduct,
    date: IsoDay,
    buyer: CustomerRecord | undefined,
  ): InvoiceLine {
    const pack = shelf.packOf(product, line.pack)
    // The line's own price comes first, then what `priceOf` says, then the price of the catalogue;
    // a price of 0 counts as given. With a pack, it is the price of the whole pack: a carton of 12
    // at 30 dinars is written as 12 at 2.5 each.
    const price = line.price ?? priceOf?.(product, date, buyer, line.pack) ?? packPrice(product, pack)
    return withoutAbsent({
      productId: product.id,
      name: line.name ?? product.name,
      ...(pack ? packLine(pack, line.qty, price) : { qty: line.qty, unitPrice: price }),
      costAtSale: shelf.costNow(product.id),
      unit: product.unit,
      units: line.units && soldUnits(line.units, product, date),
      warrantyUntil: warrantyEnd(date, product.warrantyMonths) ?? undefined,
    })
  }

  // Works out anew where every unit is, from what was received up to that day and from the
  // invoices played so far. A unit sold by an earlier step, not yet received, or of another
  // product stops the script.
  function soldUnits(ids: readonly RecordId[], product: ShelfProduct, date: IsoDay) {
    const received = serialUnits.filter(({ receivedOn }) => receivedOn <= date)
    const withUnits = invoices.filter(({ items }) => items.some(({ units }) => units))
    const states = unitStates(received, withUnits)
    return ids.map((id) => {
      const state = states.get(id)
      if (state?.status !== 'stock' || state.unit.productId !== product.id) {
        throw new Error(`demo: unit ${id} is not on the shelf`)
      }
      return soldUnitOf(state.unit)
    })
  }

  /** Which batches the goods come from; nothing for a product that has none. Lowers what `heldNow` knows of them. */
  function takesOf(
    product: ShelfProduct,
    qty: number,
    date: IsoDay,
    heldNow: Map<RecordId, readonly LiveBatch[]>,
  ): readonly BatchTake[] | undefined {
    // Undefined, not an empty list, tells `sellNow` to write a single move without a batch.
    if (!product.trackStock || !shelf.hasBatches(product.id)) return undefined
    const held = heldNow.get(product.id) ?? shelf.held(product.id)
    const { takes, rest } = allocate(qty, held, [], date)
    // A rest means that the batches usable on that day cannot cover the line, even if the
    // product's stock figure could.
    if (rest > 0) throw new Error(`demo: ${product.name} has only expired or no stock left on ${date}`)
    const taken = new Map(takes.map((take) => [take.batchId, take.qty]))
    // Rounded to thousandths, as the shelf does, so that a remainder of the subtraction does not
    // pass for stock. Taking 36 from batches of 10 and 60 leaves 0 and 34, and the first is then
    // dropped.
    const after = held.map(({ batch, left }) => ({
      batch,
      left: roundTo(left - (taken.get(batch.id) ?? 0), 3),
    }))
    // An empty list is stored too. Without it the next line would ask the shelf again and find the
    // goods that this one has taken.
    heldNow.set(
      product.id,
      after.filter(({ left }) => left > 0),
    )
    return takes
  }

  /** Writes a document of any type under the next number, with what it moves and what is paid on it. */
  function issue(draft: Draft, moves: readonly StockMove[], paid: readonly PaidPart[]): InvoiceRecord {
    const { id, type, customerId, total, date, createdAt } = draft
    // The number is drawn when the step is played, so numbers follow the order of time and not
    // that of telling. The prior balance is read before this document is added to it, and is 0
    // without a customer.
    const invoice: InvoiceRecord = {
      ...draft,
      number: String(next.invoice++),
      priorBalance: (customerId && owedBy.get(customerId)) || 0,
      updatedAt: createdAt,
      ...OFFICE,
    }
    invoices.push(invoice)
    invoiceById.set(id, invoice)
    // A quote asks for no money, so it leaves the balance alone. For other documents `pay` takes
    // off again what is paid.
    if (customerId && type !== 'quote') addTo(owedBy, customerId, onAccount(type, total))
    // Each move also makes the shelf forget its list of held batches, so the next sale sees what
    // is left. A move that brings the stock below zero throws.
    for (const move of moves) shelf.move(move)
    const note = type === 'sale' ? FIRST_PAYMENT_NOTE : undefined
    // A payment of zero is skipped and uses up no receipt number.
    for (const { amount, method } of paid) if (amount > 0) pay(invoice, amount, method, date, createdAt, note)
    return invoice
  }

  function pay(
    { id, type, customerId }: InvoiceRecord,
    amount: MoneyAmount,
    method: string,
    date: IsoDay,
    createdAt: IsoTime,
    note?: string,
  ): void {
    // What is paid back to a customer goes out, under the number of a payout.
    const isRefund = type === 'return'
    // Only one of the two counters moves, so receipts and payouts each keep a series without gaps.
    const serial = isRefund ? next.payout++ : next.receipt++
    // Counted before the row is written, because the id uses the count: the second payment on
    // `first` is `pay-first-2`.
    addTo(paymentsOn, id, 1)
    addTo(paidOn, id, amount)
    // The opposite of what `issue` added, so a document paid in full at once leaves the balance as
    // it was.
    if (customerId) addTo(owedBy, customerId, -onAccount(type, amount))
    payments.push(
      withoutAbsent({
        id: `pay-${id}-${paymentsOn.get(id)}`,
        invoiceId: id,
        amount,
        date,
        method,
        ...(isRefund ? { payoutNumber: serial } : { receiptNumber: serial }),
        groupId: `${isRefund ? 'pg' : 'rg'}-${serial}`,
        note,
        createdAt,
        ...OFFICE,
      }),
    )
  }

  // A number is in dinars and goes through `d`; 'rest' takes what is still owed, which is already
  // in the unit of the books.
  function collect(
    invoiceId: RecordId,
    amount: 'rest' | number,
    day: IsoDay,
    hour = 10,
    method = 'cash',
    note?: string,
  ): void {
    on(day, hour, 0, () => {
      // Worked out when the step is played, since payments told elsewhere may come before it.
      const owed = invoice(invoiceId).total - (paidOn.get(invoiceId) ?? 0)
      const collected = amount === 'rest' ? owed : d(amount)
      // An invoice that is already paid fails here as well, even with 'rest', because nothing is
      // left to collect.
      if (collected > owed || collected <= 0) {
        throw new Error(`demo: ${invoiceId} is owed ${owed}, not ${collected}`)
      }
      pay(invoice(invoiceId), collected, method, day, at(day, hour), note)
    })
  }

  // Money on the customer's account and not on an invoice: it lowers his balance, but `collect`
  // still sees each invoice as unpaid by it.
  function credit(
    id: RecordId,
    customerId: RecordId,
    amount: number,
    day: IsoDay,
    hour = 10,
    note?: string,
    method = 'cash',
  ): void {
    // Called for its error alone, so that an unknown customer stops the script when it is told and
    // not when it is played.
    customer(customerId)
    on(day, hour, 0, () => {
      const row = { id, party: 'customer', partyId: customerId, kind: 'credit', amount: -d(amount) } as const
      addTo(owedBy, customerId, row.amount)
      credits.push(
        withoutAbsent({ ...row, groupId: id, date: day, method, note, createdAt: at(day, hour), ...OFFICE }),
      )
    })
  }

  // Both ends are days from today and both are included: from -2 to -2 is one day.
  function walkIns(
    from: number,
    to: number,
    count: (day: IsoDay) => number,
    lines: (draw: () => number, day: IsoDay) => readonly SaleLineSpec[],
    seed: number,
  ): void {
    const today = isoDay()
    // One row of draws serves the whole range, so a change to one day's count or basket shifts
    // every later ticket.
    const draw = rng(seed)
    for (let offset = from; offset <= to; offset++) {
      const date = addDays(today, offset)
      const tickets = count(date)
      for (let ticket = 0; ticket < tickets; ticket++) {
        // Spreads the day's tickets evenly from 9 o'clock: four of them fall in the hours 9, 11,
        // 14 and 17.
        const hour = 9 + Math.floor((ticket * TICKET_HOURS) / Math.max(tickets, 1))
        // The order of the draws is what makes the same seed give the same books.
        const minute = 5 + Math.floor(draw() * 50)
        const wanted = lines(draw, date)
        const method = draw() < CARD_SHARE ? 'card' : 'cash'
        walkIn({ id: `t-${date}-${ticket + 1}`, date, hour, minute, lines: wanted }, method)
      }
    }
  }

  /** Sells what the shelf can spare, and nothing at all where that is nothing. */
  function walkIn(ticket: Omit<SaleSpec, 'paid' | 'customerId'>, method: string): void {
    const { date, hour, minute } = ticket
    // The shelf is looked at only when the step is played, with the earlier sales and purchases
    // already done. Walk-ins announce nothing beforehand, so they hold no goods back from one
    // another.
    on(date, hour, minute, () => {
      const lines = ticket.lines.filter((line) => canSpare(line, date, at(date, hour, minute)))
      if (lines.length > 0) sellNow({ ...ticket, lines, paid: [{ amount: 'all', method }] })
    })
  }

  /** Walk-ins leave what a later step of the script needs, and never bring a product below its mark. */
  function canSpare({ productId, qty, pack }: SaleLineSpec, date: IsoDay, time: IsoTime): boolean {
    if (!productId) return true
    const { lowStockAt = 0 } = shelf.product(productId)
    // The greater of the two, not their sum. With 5 in stock, 4 ordered for later and a mark of 1,
    // the first walk-in may take one, as 5 covers 1 + 4; the next may not, as 4 does not.
    const reserved = Math.max(shelf.owedAfter(productId, time), lowStockAt)
    return shelf.sellable(productId, date) >= shelf.baseQty({ productId, qty, pack }) + reserved
  }

  // `sellNow` and `issue` write at once and belong inside a step of the script. The lists are the
  // live ones, complete only after the replay.
  return {
    customers,
    invoices,
    payments,
    credits,
    customer,
    invoice,
    sale,
    sellNow,
    issue,
    collect,
    credit,
    walkIns,
    walkIn,
  }
}
