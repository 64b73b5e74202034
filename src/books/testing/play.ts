/** For tests: does a step of a history through the operations, the way its screen would. */

import { demoTrashEdits } from '@/books/frame/demoTrash'
import { deletePurchase } from '@/books/purchases/deletePurchase'
import { savePurchase } from '@/books/purchases/savePurchase'
import { addPayment, payCustomerAccount } from '@/books/sales/collect'
import { createCustomerReturn } from '@/books/sales/customerReturn'
import { deleteInvoice } from '@/books/sales/deleteInvoice'
import { deletePayment } from '@/books/sales/deletePayment'
import { storedPaymentsOf } from '@/books/sales/paymentsOf'
import { reducePayments } from '@/books/sales/reducePayments'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { saveCount } from '@/books/stock/adjustments'
import { restoreTrash } from '@/books/trash/restoreTrash'
import { owingSalesOf } from '@/core/parties/remaining'
import type { Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { type Payment, sumPayments } from '@/core/sales/payment'
import { aPurchase, aPurchaseItem } from '@/core/stock/testing/fixtures'
import type { TrashItem } from '@/core/trash/trashItem'
import { compareText } from '@/core/values/arabicText'
import { laterDay } from '@/core/values/days'
import { lineTotal } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { LedgerRefusal } from '@/core/values/refusal'
import { collection, getDb, getDocs } from '@/platform/database/database'
import { isDemo } from '@/store/demo/demoMode'
import { getData, storedRow } from '@/store/state/snapshot'
import { requireShopUid } from '@/store/writes/paths'
import type { Step, StepOf } from './steps'

type Lines = StepOf<'sell'>['lines']

type Player<Name extends Step['does']> = (
  step: StepOf<Name>,
  spared: readonly RecordId[],
) => Promise<RecordId | RecordId[] | undefined>

/**
 * Gives the ids of the documents and purchases that it wrote or paid. It leaves the `spared` ones alone,
 * and does nothing where it finds no record to work on.
 */
export async function play(step: Step, spared: readonly RecordId[] = []): Promise<RecordId[]> {
  // The compiler can't tie the name in `step.does` to the type of the same step, so the cast does
  // it. The type of `PLAYERS` still holds each player to its own step.
  const player = PLAYERS[step.does] as Player<Step['does']>
  try {
    // A player gives nothing, one id or a list, and all three become a list: undefined gives [],
    // 'a' gives ['a'], and ['a', 'b'] stays as it is.
    return [(await player(step, spared)) ?? []].flat()
  } catch (error) {
    // As on the screen: he reads the sentence, and nothing has been written.
    if (error instanceof LedgerRefusal) return []
    // Anything but a refusal by the books is an error in the program and has to fail the test.
    throw error
  }
}

/**
 * One player for each kind of step; a kind without one doesn't compile. Players that work on an
 * existing record find it with `picked` after the spared ones are taken out, and return early or
 * give undefined if nothing is left.
 */
const PLAYERS: { readonly [Name in Step['does']]: Player<Name> } = {
  sell: ({ customerId, lines, date, percentOff, taxRate, paid, method }) =>
    saveInvoice({
      type: 'sale',
      customerId,
      customerName: (customerId && storedRow('customers', customerId)?.name) ?? '',
      date,
      items: soldLines(lines),
      discount: { mode: 'percent', value: percentOff },
      taxRate,
      paymentType: 'credit',
      initialPaid: paid,
      initialMethod: method,
    }),

  async editSale({ pick, lines, lowersPayments }, spared) {
    const sale = picked(pick, sales(spared), numberOf)
    if (!sale) return
    // The stored sale is spread in with its id, so this changes it and adds no second one.
    await saveInvoice({ ...sale, items: soldLines(lines) })
    // The total is read again after the save, because the new lines have changed it. With 15,000
    // paid and a new total of 12,000, 3,000 is too much. The result is below zero where less was
    // paid than is due.
    const overpaid = sumPayments(storedPaymentsOf(sale.id)) - (storedRow('invoices', sale.id)?.total ?? 0)
    if (lowersPayments) await reducePayments(sale.id, overpaid)
    return sale.id
  },

  async takeBack({ pick, qty, refund, restock, date }, spared) {
    const sale = picked(pick, sales(spared), numberOf)
    if (!sale) return
    // Just the first line of the sale is returned, so the key under `restock` ends in #0, the
    // index of that line.
    const allocations = [{ invoiceId: sale.id, lineIndex: 0, qty }]
    const returnId = await createCustomerReturn(sale, {
      allocations,
      refundCash: refund,
      restock: { [`${sale.id}#0`]: restock },
      // Nothing comes back before it was sold.
      date: laterDay(date, sale.date),
    })
    // Both are given, because a return touches the sale that it was made from.
    return returnId ? [sale.id, returnId] : []
  },

  async pay({ pick, amount, method, date }, spared) {
    // Not limited to sales: a customer's return is among the invoices too and can be picked.
    const document = picked(pick, without(spared, getData().invoices), numberOf)
    if (document) await addPayment(document.id, amount, method, date)
    return document?.id
  },

  async collect({ customerId, amount, method, date }, spared) {
    // The money is spread over what the customer owes, and the call takes no list of sales to
    // avoid. So nothing is collected if one of his owing sales is spared.
    if (owingSalesOf(getData(), customerId).some(({ id }) => spared.includes(id))) return
    const { payments } = await payCustomerAccount(customerId, amount, method, date)
    return payments.map(({ invoiceId }) => invoiceId)
  },

  async deleteDocument({ pick }, spared) {
    const document = picked(pick, without(spared, getData().invoices), numberOf)
    if (document) await deleteInvoice(document.id)
    return document?.id
  },

  async deletePayment({ pick }, spared) {
    // `spared` names documents, so a payment is spared through the one that it was paid for.
    const payments = getData().payments?.filter(({ invoiceId }) => !spared.includes(invoiceId))
    const payment = picked(pick, payments, termsOf)
    if (payment) await deletePayment(payment.id)
    return payment?.invoiceId
  },

  async restore({ pick }, spared) {
    const items = (await trashItems()).filter((item) => !spared.includes(documentOf(item)))
    const item = picked(pick, items, ({ label, amount }) => `${label} ${amount}`)
    if (item) await restoreTrash([item])
    // For a payment this is the document it belongs to, since `play` promises ids of documents and
    // not of payments.
    return item && documentOf(item)
  },

  buy({ lines, date, isPaid }) {
    const bought = boughtLines(lines)
    const purchase = aPurchase({ ...bought, date, paid: isPaid ? bought.goodsTotal : 0 })
    // Without an id and a serial it is saved as a new purchase, not as a change to the one that
    // the fixture names.
    return savePurchase({ ...purchase, id: undefined, serial: undefined })
  },

  async editPurchase({ pick, lines }, spared) {
    const stored = picked(pick, without(spared, getData().purchases), ({ serial }) => `${serial}`)
    // The id and the day stay those of the stored purchase; the lines and their total are new.
    if (stored) await savePurchase(aPurchase({ id: stored.id, date: stored.date, ...boughtLines(lines) }))
    return stored?.id
  },

  async deletePurchase({ pick }, spared) {
    const stored = picked(pick, without(spared, getData().purchases), ({ serial }) => `${serial}`)
    if (stored) await deletePurchase(stored.id)
    return stored?.id
  },

  async count({ productId, counted, date }) {
    await saveCount([{ productId, counted }], date)
    // A count writes no document or purchase, so there is no id to give.
    return []
  },
}

export const trashCollection = () => collection(getDb(), 'users', requireShopUid(), 'trash')

/**
 * In a demo the deleted things are kept by the demo itself, so they are read there and not from
 * the database.
 */
export async function trashItems(): Promise<readonly TrashItem[]> {
  if (isDemo()) return demoTrashEdits().added
  const { docs } = await getDocs(trashCollection())
  return docs.map((row) => row.data() as TrashItem)
}

/** Ids are random, so the records are put in an order of their own: a history must do the same when it runs again. */
function picked<Row>(pick: number, rows: Rows<Row>, keyOf: (row: Row) => string): Row | undefined {
  // Sorts a copy, because the rows belong to the store's snapshot.
  const inOrder = [...(rows ?? [])].sort((a, b) => compareText(keyOf(a), keyOf(b)))
  // Any pick fits any number of rows: 7 among 3 rows gives index 1. With no rows the remainder is
  // NaN, and the result is undefined.
  return inOrder[pick % inOrder.length]
}

/**
 * The total is added because two documents can bear the same number.
 */
const numberOf = ({ number, total }: InvoiceRecord) => `${number} ${total}`

/**
 * A payment is ordered by the number of its document, not by that document's random id, which
 * would change the order from run to run.
 */
const termsOf = ({ invoiceId, date, amount, method }: Payment) =>
  [storedRow('invoices', invoiceId)?.number, date, amount, method].join(' ')

const documentOf = ({ payload, docId }: TrashItem) =>
  payload.kind === 'payment' ? payload.payment.invoiceId : docId

function without<Row extends { readonly id: RecordId }>(spared: readonly RecordId[], rows: Rows<Row>) {
  // Rows that aren't there stay undefined, which `picked` treats like an empty list.
  return rows?.filter(({ id }) => !spared.includes(id))
}

function sales(spared: readonly RecordId[]): Rows<InvoiceRecord> {
  return without(spared, getData().invoices)?.filter(({ type }) => type === 'sale')
}

function soldLines(lines: Lines) {
  return lines.map(({ productId, qty, price }) => {
    // Name and cost come from the catalogue as it is at this step, for an edit as well. A product
    // that is not found gives an empty name and no cost.
    const product = storedRow('catalog', productId)
    return { productId, name: product?.name ?? '', qty, unitPrice: price, costAtSale: product?.costPrice }
  })
}

function boughtLines(lines: Lines) {
  // The total is summed from the same lines as the items, so the two agree: 6 at 8,000 make
  // 48,000.
  return {
    items: lines.map(({ productId, qty, price }) => aPurchaseItem({ productId, qty, unitCost: price })),
    goodsTotal: sumOf(lines, ({ qty, price }) => lineTotal(price, qty)),
  }
}
