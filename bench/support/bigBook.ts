/** The books of a busy shop: always the same for the same size and last day, and no two lists shared. */
import type { Books, CollectionName, RecordOf } from '@/core/books'
import { anExpense, aSettlement, aTransfer } from '@/core/money/testing/fixtures'
import type { RecordId } from '@/core/records/record'
import {
  aCustomer,
  anInvoice,
  anInvoiceLine,
  aPartyEntry,
  aPayment,
  aSupplier,
} from '@/core/sales/testing/fixtures'
import { aProduct, aPurchase, aStockMove } from '@/core/stock/testing/fixtures'
import { DAY_MS, type IsoDay, isoTime } from '@/core/values/days'

/** 100,000 are two years. */
const RECORDS_A_DAY = 137
/**
 * These three kinds make 2,360 records, which count towards the size asked for. A smaller size
 * still gets all of them, but no trade.
 */
const CUSTOMERS = 1_500
const SUPPLIERS = 60
const PRODUCTS = 800
const METHODS = ['cash', 'cash', 'cash', 'card', 'bank']

/** Whole numbers below a limit, from a fixed seed. */
function dice(): (limit: number) => number {
  // The product stays near 10^14 at most, well within the whole numbers that a double holds
  // exactly, so the sequence is the same on every machine. One sequence serves the whole book: a
  // roll added or moved changes everything generated after it.
  let state = 20_240_507
  return (limit) => {
    state = (state * 48_271) % 2_147_483_647
    return state % limit
  }
}

/**
 * Books of at least `size` records, nearly all of which the journal posts. As in the store, each list
 * is ordered by random ids and not by time, and its records have been through JSON.
 */
export function bigBook(size: number, lastDay: IsoDay = '2024-12-30'): Books {
  const roll = dice()
  const span = (size / RECORDS_A_DAY) * DAY_MS
  // Dates parse as midnight UTC, so a day is added to let the span end with the last day and not
  // at its start.
  const start = Date.parse(lastDay) + DAY_MS - span
  let unsettled: RecordId[] = []
  const lists = new Map<CollectionName, { readonly id: string }[]>()
  let count = 0

  // Besides storing the record, this moves the count on, and the count is also the clock, part of
  // each stamped id and what ends the main loop.
  function put<Name extends CollectionName>(name: Name, record: RecordOf<Name>): RecordOf<Name> {
    const list = lists.get(name) ?? []
    list.push(record)
    lists.set(name, list)
    count += 1
    return record
  }

  // Time follows the count: at 50,000 of 100,000 records it is halfway through the span. The count
  // at the end of the id keeps ids apart even if the rolls repeat, provided that each stamp is put
  // before the next is made.
  function stamp() {
    const createdAt = isoTime(start + Math.floor((span * count) / size))
    const id = [roll(2 ** 30), roll(2 ** 30), roll(2 ** 30), count].map((part) => part.toString(16)).join('-')
    return { id, date: createdAt.slice(0, 10), createdAt, createdBy: 'owner' }
  }

  const amount = () => (1 + roll(400)) * 250
  const method = () => METHODS[roll(METHODS.length)] ?? 'cash'
  const customerId = () => `customer-${roll(CUSTOMERS)}`
  const supplierId = () => `supplier-${roll(SUPPLIERS)}`
  const productId = () => `product-${roll(PRODUCTS)}`

  function soldLine() {
    const costAtSale = amount()
    return anInvoiceLine({
      productId: productId(),
      qty: 1 + roll(4),
      unitPrice: costAtSale + 1_500,
      costAtSale,
    })
  }

  // An invoice has one to four lines. One in six stays without a payment, and the others are paid
  // in full. Card payments wait in the unsettled list for the next settlement.
  function sell(type: 'sale' | 'return') {
    const items = Array.from({ length: 1 + roll(4) }, soldLine)
    const { id, total } = put(
      'invoices',
      anInvoice({ ...stamp(), type, number: String(count), customerId: customerId(), items }),
    )
    if (roll(6) === 0) return
    const payment = put('payments', aPayment({ ...stamp(), invoiceId: id, amount: total, method: method() }))
    if (payment.method === 'card') unsettled.push(payment.id)
  }

  // The limits are running totals out of 100: 72 sales, 3 returns, 10 expenses with a category, 2
  // with a supplier, 4 purchases, and so on down to one settlement.
  function trade() {
    const chance = roll(100)
    if (chance < 75) sell(chance < 72 ? 'sale' : 'return')
    else if (chance < 85)
      put('expenses', anExpense({ ...stamp(), amount: amount(), categoryId: `x-${roll(12)}` }))
    else if (chance < 87)
      put('expenses', anExpense({ ...stamp(), amount: amount(), supplierId: supplierId() }))
    else if (chance < 91) put('purchases', aPurchase({ ...stamp(), supplierId: supplierId(), paid: 5_000 }))
    else if (chance < 95)
      put('entries', aPartyEntry({ ...stamp(), partyId: customerId(), amount: -amount() }))
    else if (chance < 98)
      put('stockMoves', aStockMove({ ...stamp(), productId: productId(), unitCost: amount() }))
    else if (chance < 99) put('transfers', aTransfer({ ...stamp(), amount: amount() }))
    else {
      put('settlements', aSettlement({ ...stamp(), paymentIds: unsettled }))
      // A new list, not the old one emptied, because the settlement was just given the old one.
      unsettled = []
    }
  }

  for (let at = 0; at < CUSTOMERS; at++)
    put('customers', aCustomer({ id: `customer-${at}`, name: `زبون ${at}` }))
  for (let at = 0; at < SUPPLIERS; at++)
    put('suppliers', aSupplier({ id: `supplier-${at}`, name: `مورّد ${at}` }))
  for (let at = 0; at < PRODUCTS; at++)
    put('catalog', aProduct({ id: `product-${at}`, name: `صنف ${at}`, costAnchor: { qty: 10, cost: 2_000 } }))
  // A paid invoice adds two records at once, so the book can end one above the size.
  while (count < size) trade()

  // Ids compare as text, so customer-10 comes before customer-2.
  for (const list of lists.values()) list.sort((a, b) => (a.id < b.id ? -1 : 1))
  return JSON.parse(JSON.stringify(Object.fromEntries(lists)))
}

/** The same records in new lists, so that nothing remembered about the old ones helps. */
export function inNewLists(books: Books): Books {
  // Only the lists are new. The records in them are the same objects, so changing one would change
  // both books.
  return Object.fromEntries(Object.entries(books).map(([name, rows]) => [name, [...rows]]))
}
