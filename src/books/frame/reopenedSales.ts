/**
 * Credit of a customer that has paid a sale may vanish afterwards: what he had paid ahead is deleted or lowered, or the
 * sale that he had paid too much for is raised. What it paid then asks for its money again.
 */
import type { PartyEntry } from '@/core/parties/partyEntry'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { documentsByCustomer, type InvoiceRecord } from '@/core/sales/invoice'
import type { Payment } from '@/core/sales/payment'
import { PAYMENTS } from '@/core/team/bookAccess'
import { entriesOfCustomer, paymentsOfInvoice } from '@/core/trash/companions'
import { paidFromLostCredit } from '@/core/trash/lostCredit'
import { LedgerRefusal } from '@/core/values/refusal'
import type { WriteBatch } from '@/platform/database/types'
import { getData, type StoreSnapshot, storedRow } from '@/store/state/snapshot'
import { getActingRole, getCapabilities } from '@/store/team/capabilities'
import { type Changes, changesIn, listAfter } from '@/store/writes/batch'
import { requireShopUid, requireUid } from '@/store/writes/paths'
import { haveArrived } from './arrival'
import { addDeletion, groupOfDeletion } from './deletion'

const SPENT_SINCE = 'سُدّدت بهذا الرصيد فاتورة أخرى بعد ذلك، فاطلب هذا ممن يملك حذف الدفعات.'

type ChangesOnAccounts = {
  readonly documents: Changes<InvoiceRecord>
  readonly payments: Changes<Payment>
  readonly entries: Changes<PartyEntry>
}

/**
 * For whatever a batch changes on customers' accounts. A new sale takes no credit away, and costs nothing here. The payments
 * go into the trash as one with what the batch deletes, and come back with it.
 */
export function reopenSales(writes: WriteBatch): void {
  const changes = {
    documents: changesIn(writes, 'invoices'),
    payments: changesIn(writes, 'payments'),
    entries: changesIn(writes, 'entries'),
  }
  const customers = new Set(whoseCredit(changes))
  if (customers.size === 0 || !haveArrived('invoices', 'payments', 'entries')) return
  const books = getData()
  for (const customerId of customers) {
    for (const payment of unpaidBy(changes, customerId, books)) {
      refuseIfNotHis(payment)
      addDeletion(writes, 'payment', payment.id, { trash: groupOfDeletion(writes) })
    }
  }
}

/** Those whose credit may be less after it. */
function whoseCredit({ documents, payments, entries }: ChangesOnAccounts): RecordId[] {
  const found: (RecordId | undefined)[] = []
  for (const { before, after } of documents.values()) {
    const isSame = before?.total === after?.total && before?.customerId === after?.customerId
    if (!isSame) found.push(before?.customerId)
  }
  for (const { before, after } of payments.values()) {
    const { invoiceId = '' } = before ?? after ?? {}
    const document = storedRow('invoices', invoiceId) ?? documents.get(invoiceId)?.after
    const isLess = before ? before.amount !== after?.amount : document?.type === 'return'
    if (isLess) found.push(document?.customerId)
  }
  for (const { before, after } of entries.values()) {
    const { party, partyId, batchId, amount = 0 } = before ?? after ?? {}
    // Credit that pays a sale was there.
    const isSame = before?.amount === after?.amount && before?.partyId === after?.partyId
    const isLess = before ? !isSame : amount > 0 && !batchId
    if (party === 'customer' && isLess) found.push(partyId)
  }
  return found.flatMap((id) => id || [])
}

function unpaidBy(
  changes: ChangesOnAccounts,
  customerId: RecordId,
  books: StoreSnapshot,
): readonly Payment[] {
  const documents = documentsByCustomer(books.invoices).get(customerId) ?? NO_ROWS
  const payments = documents.flatMap(({ id }) => paymentsOfInvoice(books, id))
  if (!payments.some(({ fromBalance }) => fromBalance)) return NO_ROWS
  const entries = entriesOfCustomer(books, customerId)
  const after = {
    documents: listAfter(documents, changes.documents).filter((each) => each.customerId === customerId),
    payments: listAfter(payments, changes.payments),
    entries: listAfter(entries, changes.entries).filter(
      ({ party, partyId }) => party === 'customer' && partyId === customerId,
    ),
  }
  const fixed = { closings: books.closings, closedThrough: books.settings?.booksClosedThrough }
  return paidFromLostCredit({ documents, payments, entries }, after, fixed)
}

/** The server would refuse the whole batch after the app has shown it as done. */
function refuseIfNotHis(payment: Payment): void {
  const { role, projects = NO_ROWS } = getActingRole()
  const shop = requireShopUid()
  const mayDelete = PAYMENTS.delete({
    member: { uid: requireUid(), shop, role, can: getCapabilities(), projects },
    before: payment,
    read: () => storedRow('invoices', payment.invoiceId),
  })
  if (!mayDelete) throw new LedgerRefusal(SPENT_SINCE)
}
