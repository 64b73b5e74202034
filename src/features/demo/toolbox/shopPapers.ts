/** The papers of a demo shop that are no sales: offers, goods that a customer brought back, and cheques. */
import type { Cheque } from '@/core/money/cheques'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import { NO_DISCOUNT } from '@/core/sales/invoice'
import { computeTotals } from '@/core/sales/totals'
import { returnTakes } from '@/core/stock/batches'
import { invoiceMoves } from '@/core/stock/invoiceMoves'
import { addDays, type IsoDay } from '@/core/values/days'
import { d } from './amounts'
import { rowIn } from './rowIn'
import type { ShopKit } from './shopKit'

type Offer = {
  readonly id: RecordId
  readonly date: IsoDay
  readonly customerId: RecordId
  /** How many of each product. */
  readonly goods: Readonly<Record<RecordId, number>>
  /**
   * Counted from `date`: an offer of the 1st with 14 here has `validUntil` on the 15th.
   */
  readonly validDays: number
}

export function offer(kit: ShopKit, { id, date, customerId, goods, validDays }: Offer): void {
  // Read while the kit is still being told, not during the replay, so the customer has to be added
  // before the offer.
  const { name: customerName, phone: customerPhone } = kit.customer(customerId)
  kit.on(date, 12, 20, () => {
    const items = Object.entries(goods).map(([productId, qty]) => {
      // Read when the step is replayed, so the line holds the price and cost that the product has
      // at that moment.
      const { name, unit, salePrice: unitPrice, costPrice: costAtSale } = kit.product(productId)
      return withoutAbsent({ productId, name, unit, qty, unitPrice, costAtSale })
    })
    const { subtotal, total } = computeTotals(items)
    const draft = withoutAbsent({ id, date, customerId, customerName, customerPhone, items, subtotal, total })
    // The two lists are the stock moves and the payments, as in `takeBack`. Both are empty, since
    // an offer moves no goods and brings in no money.
    kit.issue(
      {
        ...draft,
        type: 'quote',
        discount: NO_DISCOUNT,
        taxRate: 0,
        paymentType: 'credit',
        quoteStatus: 'open',
        validUntil: addDays(date, validDays),
        createdAt: kit.at(date, 12, 20),
      },
      [],
      [],
    )
  })
}

type TakenBack = {
  readonly id: RecordId
  readonly date: IsoDay
  /** The sale and the index of its line. */
  readonly invoiceId: RecordId
  /**
   * Counted from 0: the first line of the sale is 0.
   */
  readonly line: number
  readonly qty: number
  readonly reason: string
}

/** The goods go back on the shelf. What was paid for them is paid back, else the customer owes that much less. */
export function takeBack(kit: ShopKit, { id, date, invoiceId, line, qty, reason }: TakenBack): void {
  // Steps run in the order of time, so the sale must come before 17:10 of this day.
  // `sellOnAccount` sells at 17:30, so its goods can come back on the next day at the earliest.
  kit.on(date, 17, 10, () => {
    const sale = kit.invoice(invoiceId)
    const sold = sale.items[line]
    if (!sold) throw new Error(`demo: ${invoiceId} has no line ${line}`)
    const { productId, name, unit, unitPrice, costAtSale, units } = sold
    // Worked out from the batches that the sale took from, for the returned quantity alone. A line
    // sold without batches leaves this undefined.
    const batches = sold.batches && returnTakes(sold.batches, qty).takes
    const goods = { productId, name, unit, unitPrice, costAtSale, units, batches }
    // `qty` is what came back, not what was sold. `sourceId` and `sourceLine` tie the line to the
    // one it reverses.
    const items = [withoutAbsent({ ...goods, qty, sourceId: invoiceId, sourceLine: line })]
    const { subtotal, total } = computeTotals(items)
    const createdAt = kit.at(date, 17, 10)
    // Made from the same items as the paper, so that stock and totals speak of the same goods.
    const moves = invoiceMoves(
      { id, type: 'return', date, items },
      (product) => kit.product(product).trackStock,
    )
    const { customerId, customerName, customerPhone, paymentType } = sale
    // Moves are numbered from 1 within the return: the second move of a return `r-1` is
    // `sm-r-1-2`. A cash sale is paid back in full by one cash payment; with any other payment
    // type no payment is written, and the return stands against the account.
    kit.issue(
      {
        ...withoutAbsent({ id, date, customerId, customerName, customerPhone, items, subtotal, total }),
        type: 'return',
        discount: NO_DISCOUNT,
        taxRate: 0,
        paymentType,
        returnOfId: invoiceId,
        returnReason: reason,
        createdAt,
      },
      moves.map((move, place) => ({ ...move, id: `sm-${id}-${place + 1}`, createdAt })),
      paymentType === 'cash' ? [{ amount: total, method: 'cash' }] : [],
    )
  })
}

type ChequeSpec = Pick<Cheque, 'id' | 'number' | 'bank' | 'date' | 'dueDate'> & { readonly dinars: number }

/** A customer's cheque, which waits for its day. */
export function chequeFrom(kit: ShopKit, customerId: RecordId, { dinars, ...cheque }: ChequeSpec): void {
  // Unlike an offer, a cheque is not queued: `kit.cheque` adds it to the list at once, so the
  // customer must already be known.
  const party = {
    partyType: 'customer',
    partyId: customerId,
    partyName: kit.customer(customerId).name,
  } as const
  kit.cheque({ ...cheque, ...party, kind: 'received', amount: d(dinars), status: 'pending' })
}

/** The shop's own cheque, which its supplier holds until its day. */
export function chequeTo(kit: ShopKit, supplierId: RecordId, { dinars, ...cheque }: ChequeSpec): void {
  // Looked up among the suppliers told so far, so `addSuppliers` has to run first.
  const { name } = rowIn(kit.suppliers, supplierId)
  const party = { partyType: 'supplier', partyId: supplierId, partyName: name } as const
  kit.cheque({ ...cheque, ...party, kind: 'issued', amount: d(dinars), status: 'pending' })
}
