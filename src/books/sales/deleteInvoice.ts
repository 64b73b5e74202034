/** Deleting a sales document with its money and its stock moves, and putting all of that back. */

import { shortfallBackWith, shortfallGoneWith } from '@/books/food/shortfall'
import { deliveryOf } from '@/books/food/soldDelivery'
import type { DeletionOptions, Restored } from '@/books/frame/deletion'
import {
  addDeletion,
  chequeClosedSince,
  chequeLeftOut,
  clearChequesAgain,
  putBack,
  refuseIfMadeAnew,
} from '@/books/frame/deletion'
import { asBouncedNow, refuseIfSettled } from '@/books/frame/moneyRecords'
import { assertPeriodOpen } from '@/books/frame/periodLock'
import { refuseWhileEffectsLoad } from '@/books/frame/stillLoading'
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { unvoidDocument, unvoidMoney } from '@/books/frame/voids'
import { clearTrash } from '@/books/frame/writeTrash'
import { CREDIT_SPENT } from '@/books/parties/credit'
import { entriesOf } from '@/books/parties/deleteEntry'
import { movesLeftOut } from '@/books/stock/firstBills'
import { withProductsNow } from '@/books/stock/mergedGoods'
import { storedMovesOf } from '@/books/stock/postMoves'
import { withCostsOfSale } from '@/books/stock/restoredReturns'
import { keepAsFound } from '@/books/stock/settleCounts'
import { postAmongOthers } from '@/books/stock/soldCosts'
import { keepRunsOfRest } from '@/books/stock/soldOfRuns'
import { keepFirstCounts } from '@/books/stock/unseenGoods'
import { type PartyEntry, pairedCreditEntries } from '@/core/parties/partyEntry'
import { openEntries } from '@/core/parties/reckoning'
import { creditBehind } from '@/core/parties/remaining'
import { lostStatementProblem } from '@/core/projects/fund/fundStatement'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { DEPOSIT_SPENT, depositBehind, isFromDeposit } from '@/core/rentals/leaseDeposits'
import { builtOnProblem, paidForBy } from '@/core/sales/builtOn'
import type { InvoiceLine, InvoiceRecord } from '@/core/sales/invoice'
import { firstPaymentId, type Payment, sumPayments } from '@/core/sales/payment'
import { capAllocations, linkedAllocations, returnableLines } from '@/core/sales/returns'
import { waiversLeft } from '@/core/sales/waivers'
import { invoiceUnitsProblem, unitsOrderProblem } from '@/core/stock/invoiceUnits'
import { gatheredProblem } from '@/core/trash/gathered'
import { CUSTOMER_GONE } from '@/core/trash/restoreChecks'
import { asPaymentAgain } from '@/core/trash/stayingMoney'
import type { DeletedInvoice } from '@/core/trash/trashItem'
import type { MoneyAmount } from '@/core/values/money'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'
import type { WriteBatch } from '@/platform/database/types'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchDelete } from '@/store/writes/batch'
import { requireUid } from '@/store/writes/paths'
import { asSoldNow, RETURN_OUTDATED } from './followingReturns'
import { storedPaymentsOf } from './paymentsOf'
import { asMadeNow } from './restoredToOrder'

const CREDIT_GONE = 'لم تعد دفعة بقيت رصيدًا للزبون بعد الحذف، فقد حُذف هذا الرصيد أو نُقل أو دخل فاتورة نهائية.'

/** Its number stays taken. Gives all that was removed, for an undo. */
export function deleteInvoice(
  id: RecordId,
  options: DeletionOptions = {},
): Promise<DeletedInvoice | undefined> {
  return inTurn(async () => {
    const deletion = await invoiceDeletion(id, options)
    if (!deletion) return undefined
    return together(deletion)
  })
}

/** For an operation that has more to write. Nothing for a document that is gone already. */
export async function invoiceDeletion(
  id: RecordId,
  options: DeletionOptions = {},
): Promise<((writes: WriteBatch) => DeletedInvoice | undefined) | undefined> {
  requireUid()
  const invoice = storedRow('invoices', id)
  if (!invoice) return undefined
  refuseWhileEffectsLoad()
  refuseIf(gatheredProblem(getData().closings, id))
  refuseIf(builtOnProblem(getData().invoices, id) ?? unitsOrderProblem({ ...invoice, items: [] }, getData()))
  const payments = storedPaymentsOf(id)
  await assertPeriodOpen(invoice.date, ...payments.map(({ date }) => date))
  refuseIfSettled(payments.map((payment) => payment.id))
  const reopenDelivery = await deliveryOf(invoice, false)
  const removeShortfall = await shortfallGoneWith(invoice)

  return (writes) => {
    const deleted = addDeletion(writes, 'invoice', id, options)
    reopenDelivery(writes)
    removeShortfall(writes)
    if (deleted) {
      postAmongOthers(writes, { removed: deleted.moves, document: invoice })
      keepAsFound(writes)
      keepRunsOfRest(writes, invoice)
      keepFirstCounts(writes, { before: { invoices: [invoice] }, moves: deleted.moves })
    }
    return deleted
  }
}

/**
 * Puts back whatever of it the books lack: another phone may have brought back the sale itself, or parts of it.
 * It passes the checks of its first save again, since others have gone on selling and collecting. `alongside` adds what
 * returns with it.
 */
export function restoreInvoice(
  given: Omit<DeletedInvoice, 'entries'> & Partial<DeletedInvoice>,
  alongside?: (writes: WriteBatch) => void,
): Promise<Restored> {
  return inTurn(async () => {
    requireUid()
    const deleted = withCostsOfSale({
      ...given,
      invoice: withProductsNow(given.invoice),
      moves: withProductsNow({ items: given.moves }).items,
    })
    const { invoice, moves: goods } = asMadeNow({
      invoice: await asSoldNow(deleted.invoice, deleted.payments),
      moves: deleted.moves,
    })
    const { entries = NO_ROWS, cheques } = deleted
    refuseWhileEffectsLoad()
    refuseIfMadeAnew('invoices', invoice)
    const payments = [...deleted.payments, ...(deleted.stayed ?? NO_ROWS)]
    // Where another phone had cleared the same cheque, its money became credit after the deletion.
    const stayed = payments.filter((each) => deleted.stayed?.includes(each) || storedRow('entries', each.id))
    const missing = payments.filter(({ id }) => !storedRow('payments', id))
    await assertPeriodOpen(invoice.date, ...missing.map(({ date }) => date))
    checkRestored(invoice)
    if (missing.some(({ id }) => id === firstPaymentId(invoice.id))) checkPaidForBy(invoice)

    const credits = creditsThatStand(stayed)
    // One that is back already may ask for more by now.
    const paidFor = storedRow('invoices', invoice.id) ?? deleted.invoice
    const { kept, leftOut } = paymentsThatFit(
      { ...deleted, invoice: paidFor, payments, stayed },
      missing,
      credits,
    )
    const gone = missing.filter((payment) => !kept.includes(payment))
    const left = new Set(pairedCreditEntries(gone, entries))
    // The discount that it took back was deleted meanwhile.
    for (const entry of entries) {
      if (entry.returnId && waiversLeft(entriesOf(entry.party, entry.partyId)) < entry.amount) left.add(entry)
    }
    // Whoever saved it since has written its moves as it is now.
    const isSavedSince = storedRow('invoices', invoice.id) && storedMovesOf(invoice.id).length > 0
    // With their author they pass for as old as the invoice, and speak of the unit of its day.
    const lacking = movesLeftOut(invoice, goods).map((move) => ({ ...move, createdBy: invoice.createdBy }))
    const moves = isSavedSince
      ? NO_ROWS
      : [...goods.filter(({ id }) => !storedRow('stockMoves', id)), ...lacking]
    const closeDelivery = await deliveryOf(invoice, true)
    const returnShortfall = await shortfallBackWith(invoice)
    await together((writes) => {
      putBack(writes, 'invoices', [invoice])
      closeDelivery(writes)
      returnShortfall(writes)
      for (const payment of kept) {
        const credit = credits.get(payment.id)
        putBack(writes, 'payments', [credit ? asPaymentAgain(payment, credit) : asBouncedNow(payment)])
        if (credit) batchDelete(writes, 'entries', credit.id)
      }
      putBack(writes, 'entries', entries.filter((entry) => !left.has(entry)).map(asBouncedNow))
      clearChequesAgain(
        writes,
        cheques?.filter(({ paymentId }) => kept.some(({ id }) => id === paymentId)),
      )
      unvoidDocument(writes, invoice)
      for (const payment of kept) unvoidMoney(writes, payment)
      clearTrash(writes, 'invoice', invoice.id)
      postAmongOthers(writes, { written: moves, document: invoice })
      keepAsFound(writes)
      keepRunsOfRest(writes, undefined, invoice)
      const isGone = !storedRow('invoices', invoice.id)
      if (isGone) keepFirstCounts(writes, { after: { invoices: [invoice] }, moves: goods })
      alongside?.(writes)
    })
    return { leftOut }
  })
}

/** What stayed of a deleted sale's money, unless it was deleted or moved since, or a final invoice counts it as credit. */
function creditsThatStand(stayed: readonly Payment[]): ReadonlyMap<RecordId, PartyEntry> {
  const stored = stayed.flatMap(({ id }) => storedRow('entries', id) ?? NO_ROWS).filter(({ moved }) => !moved)
  return new Map(openEntries(stored, getData().closings).map((credit) => [credit.id, credit]))
}

function checkRestored(invoice: InvoiceRecord): void {
  if (storedRow('invoices', invoice.id)) return
  const { customerId = '', type, items } = invoice
  const books = getData()
  const { customers, invoices, serialUnits, fundStatements } = books
  refuseIf(lostStatementProblem(invoice.id, fundStatements))
  if (customerId && customers && !storedRow('customers', customerId)) throw new LedgerRefusal(CUSTOMER_GONE)
  if (type === 'return') {
    const linked = linkedAllocations(items)
    const saleIds = linked.map(({ invoiceId }) => invoiceId)
    const returnable = returnableLines(invoices, customerId, { walkIn: !customerId, saleIds })
    const isOver = capAllocations(linked, returnable).refused.length > 0
    const isOfOneProject = new Set(returnable.map(({ projectId }) => projectId)).size <= 1
    if (isOver || !isOfOneProject || !items.every(namesItsSaleLine)) {
      throw new LedgerRefusal(RETURN_OUTDATED)
    }
  }
  refuseIf(invoiceUnitsProblem(invoice, serialUnits, invoices, books) ?? unitsOrderProblem(invoice, books))
}

/** No money moved when returned goods paid for these: without the return, the drawer would be expected to hold more. */
function checkPaidForBy(invoice: InvoiceRecord): void {
  const returnId = paidForBy(invoice)
  if (returnId && !storedRow('invoices', returnId)) {
    throw new LedgerRefusal('دُفع ثمنها ببضاعة رجعت، ومرتجعها في السلة أو حُذف. استعد المرتجع أولًا.')
  }
}

/** False where the sale was edited since, and has other goods in that place. */
function namesItsSaleLine({ sourceId = '', sourceLine, productId, name }: InvoiceLine): boolean {
  const sold = sourceLine === undefined ? undefined : storedRow('invoices', sourceId)?.items[sourceLine]
  return !sold || (productId ? sold.productId === productId : sold.name.trim() === name.trim())
}

/**
 * Nothing is paid twice: neither by a cheque that was cashed anew, nor on a debt that was collected again, nor
 * from credit or a deposit that was spent on something else.
 */
function paymentsThatFit(
  {
    invoice: { id, total, customerId = '' },
    payments,
    cheques,
    stayed = NO_ROWS,
  }: Omit<DeletedInvoice, 'entries'>,
  missing: readonly Payment[],
  credits: ReadonlyMap<RecordId, PartyEntry>,
): { readonly kept: readonly Payment[]; readonly leftOut: readonly string[] } {
  const ownIds = new Set(payments.map((payment) => payment.id))
  const standing = storedPaymentsOf(id)
  const isPaidSince = standing.some((payment) => !ownIds.has(payment.id))
  // Without what pays the sale as money again.
  const hisCredit = (payment: Payment) =>
    creditBehind(payment, getData(), customerId) + sumPayments([...credits.values()])
  const kept: Payment[] = []
  const leftOut: string[] = []
  for (const payment of missing) {
    const cheque = chequeClosedSince(cheques, payment)
    const isPaidAlready = isPaidSince && sumPayments([...standing, ...kept, payment]) > total
    if (cheque) leftOut.push(chequeLeftOut(cheque))
    else if (stayed.includes(payment) && !credits.has(payment.id)) leftOut.push(CREDIT_GONE)
    else if (payment.fromBalance && creditNeeded([...kept, payment], total) > hisCredit(payment))
      leftOut.push(CREDIT_SPENT)
    else if (
      isFromDeposit(payment) &&
      sumPayments([...kept, payment].filter(isFromDeposit)) > depositBehind(payment.id, getData())
    )
      leftOut.push(DEPOSIT_SPENT)
    else if (isPaidAlready) leftOut.push('لم تعد دفعة سُدّد دَينها من جديد بعد الحذف.')
    else kept.push(payment)
  }
  return { kept, leftOut }
}

/** What they pay beyond the sale is his credit again. */
function creditNeeded(payments: readonly Payment[], total: MoneyAmount): MoneyAmount {
  const fromCredit = sumPayments(payments.filter(({ fromBalance }) => fromBalance))
  return fromCredit - Math.max(0, sumPayments(payments) - total)
}
