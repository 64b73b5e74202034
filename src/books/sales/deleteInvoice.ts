/** Deleting a sales document with its money and its stock moves, and putting all of that back. */

import type { DeletionOptions } from '@/books/frame/deletion'
import { addDeletion, chequeClosedSince, clearChequesAgain, putBack } from '@/books/frame/deletion'
import { refuseIfSettled } from '@/books/frame/moneyRecords'
import { assertPeriodOpen } from '@/books/frame/periodLock'
import { refuseWhileEffectsLoad } from '@/books/frame/stillLoading'
import { afterwards, together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { unvoidDocument } from '@/books/frame/voids'
import { clearTrash } from '@/books/frame/writeTrash'
import { syncExpiry } from '@/books/stock/expiry'
import { postMoves } from '@/books/stock/postMoves'
import { pairedCreditEntries } from '@/core/parties/partyEntry'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { builtOnProblem } from '@/core/sales/builtOn'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { type Payment, sumPayments } from '@/core/sales/payment'
import { capAllocations, linkedAllocations, returnableLines } from '@/core/sales/returns'
import { invoiceUnitsProblem } from '@/core/stock/invoiceUnits'
import { CUSTOMER_GONE } from '@/core/trash/restoreChecks'
import type { DeletedInvoice } from '@/core/trash/trashItem'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'
import { getData, storedRow } from '@/store/state/snapshot'
import { requireUid } from '@/store/writes/paths'
import { storedPaymentsOf } from './paymentsOf'

/** Its number stays taken. Gives all that was removed, for an undo. */
export function deleteInvoice(
  id: RecordId,
  options: DeletionOptions = {},
): Promise<DeletedInvoice | undefined> {
  return inTurn(async () => {
    requireUid()
    const invoice = storedRow('invoices', id)
    if (!invoice) return undefined
    refuseWhileEffectsLoad()
    refuseIf(builtOnProblem(getData().invoices, id))
    const payments = storedPaymentsOf(id)
    await assertPeriodOpen(invoice.date, ...payments.map(({ date }) => date))
    refuseIfSettled(payments.map((payment) => payment.id))

    return together((writes) => {
      const deleted = addDeletion(writes, 'invoice', id, options)
      afterwards(writes, () => syncExpiry(new Set(deleted?.moves.map(({ productId }) => productId))))
      return deleted
    })
  })
}

export type Restored = {
  /** Money that did not come back, each with its reason: its cheque or its debt was settled in another way meanwhile. */
  readonly leftOut: readonly string[]
}

/**
 * Puts back whatever of it the books lack: another phone may have brought back the sale itself, or parts of it.
 * It passes the checks of its first save again, since others have gone on selling and collecting.
 */
export function restoreInvoice(
  deleted: Omit<DeletedInvoice, 'entries'> & Partial<DeletedInvoice>,
): Promise<Restored> {
  return inTurn(async () => {
    requireUid()
    const { invoice, moves, entries = NO_ROWS, cheques } = deleted
    refuseWhileEffectsLoad()
    const missing = deleted.payments.filter(({ id }) => !storedRow('payments', id))
    await assertPeriodOpen(invoice.date, ...missing.map(({ date }) => date))
    checkRestored(invoice)

    const { kept, leftOut } = paymentsThatFit(deleted, missing)
    const gone = missing.filter((payment) => !kept.includes(payment))
    const spent = new Set(pairedCreditEntries(gone, entries))
    await together((writes) => {
      putBack(writes, 'invoices', [invoice])
      putBack(writes, 'payments', kept)
      putBack(
        writes,
        'entries',
        entries.filter((entry) => !spent.has(entry)),
      )
      clearChequesAgain(
        writes,
        cheques?.filter(({ paymentId }) => kept.some(({ id }) => id === paymentId)),
      )
      unvoidDocument(writes, invoice)
      clearTrash(writes, 'invoice', invoice.id)
      postMoves(writes, { written: moves.filter(({ id }) => !storedRow('stockMoves', id)) })
    })
    return { leftOut }
  })
}

function checkRestored(invoice: InvoiceRecord): void {
  if (storedRow('invoices', invoice.id)) return
  const { customerId = '', type, items } = invoice
  const { customers, invoices, serialUnits } = getData()
  if (customerId && customers && !storedRow('customers', customerId)) throw new LedgerRefusal(CUSTOMER_GONE)
  if (type === 'return') {
    const returnable = returnableLines(invoices, customerId, { walkIn: !customerId })
    if (capAllocations(linkedAllocations(items), returnable).refused.length > 0) {
      throw new LedgerRefusal('أُرجعت هذه البضاعة في مرتجع آخر بعد حذفه، أو تغيّرت فاتورة بيعها.')
    }
  }
  refuseIf(invoiceUnitsProblem(invoice, serialUnits, invoices))
}

/** Nothing is paid twice: neither by a cheque that was cashed anew, nor on a debt that was collected again. */
function paymentsThatFit(
  { invoice: { id, total }, payments, cheques }: Pick<DeletedInvoice, 'invoice' | 'payments' | 'cheques'>,
  missing: readonly Payment[],
): { readonly kept: readonly Payment[]; readonly leftOut: readonly string[] } {
  const ownIds = new Set(payments.map((payment) => payment.id))
  const paidSince = sumPayments(storedPaymentsOf(id).filter((payment) => !ownIds.has(payment.id)))
  const kept: Payment[] = []
  const leftOut: string[] = []
  for (const payment of missing) {
    const cheque = chequeClosedSince(cheques, payment.id)
    const isPaidAlready = paidSince > 0 && paidSince + sumPayments(kept) + payment.amount > total
    if (cheque) leftOut.push(`لم تعد دفعة الصك ${cheque.number}، فقد أُقفل من جديد بعد الحذف.`)
    else if (isPaidAlready) leftOut.push('لم تعد دفعة سُدّد دَينها من جديد بعد الحذف.')
    else kept.push(payment)
  }
  return { kept, leftOut }
}
