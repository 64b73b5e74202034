/**
 * Sales documents joined to their payments, their returns and their customer's account, and those that are still open.
 * One is joined when it is asked for.
 */
import type { Books } from '@/core/books'
import { withCover } from '@/core/parties/covered'
import { debtorKey } from '@/core/parties/debtorAccounts'
import { type ListedByName, underNameNow } from '@/core/parties/nameNow'
import { entriesByCustomer, type PartyEntry } from '@/core/parties/partyEntry'
import { datedLists } from '@/core/records/dated'
import { byId, groupedBy, NO_ROWS, type Rows, recordsWith } from '@/core/records/lists'
import { newestFirst, type RecordId } from '@/core/records/record'
import { type DueInvoice, linkedIds, withDues } from '@/core/sales/dues'
import { type InvoiceRecord, isLedgerDoc } from '@/core/sales/invoice'
import { bouncedByInvoice, isSettled, type Payment, paidByInvoice } from '@/core/sales/payment'
import { type DerivedInvoice, deriveState, isOverdue } from '@/core/sales/paymentState'
import { returnsOfSale } from '@/core/sales/returns'
import type { IsoDay } from '@/core/values/days'
import { keptRows } from './keptRows'

type SalesBooks = {
  readonly invoices?: Rows<InvoiceRecord>
  readonly payments?: Rows<Payment>
  readonly today: IsoDay
}

type AccountBooks = SalesBooks & { readonly entries?: Rows<PartyEntry> }

export const invoicesByDay = datedLists<InvoiceRecord>()

const derivedOf = new WeakMap<InvoiceRecord, DerivedInvoice>()
const dueOf = new WeakMap<DerivedInvoice, DueInvoice>()

function withPayments({ payments, today }: SalesBooks): (invoice: InvoiceRecord) => DerivedInvoice {
  const [sums, bouncedSums] = [paidByInvoice(payments), bouncedByInvoice(payments)]
  return (invoice) => {
    const amount = sums.get(invoice.id) ?? 0
    const bounced = bouncedSums.get(invoice.id) ?? 0
    const known = derivedOf.get(invoice)
    const isSame = known?.paid === amount && (known.bounced ?? 0) === bounced
    if (isSame && known.overdue === isOverdue(known, today)) return known
    const derived = deriveState(invoice, [{ amount }, { amount: bounced, bounced: true }], today)
    derivedOf.set(invoice, derived)
    return derived
  }
}

function withReturns(books: SalesBooks): (invoice: InvoiceRecord) => DueInvoice {
  const { invoices } = books
  const derive = withPayments(books)
  const linkedWith = (invoice: InvoiceRecord) =>
    recordsWith(linkedIds(invoice, invoices), invoices).filter(({ id }) => id !== invoice.id)

  return (invoice) => {
    const derived = derive(invoice)
    const known = dueOf.get(derived)
    // Nearly every document: what remains on it is what it asks for.
    const isAlone = invoice.type !== 'return' && returnsOfSale(invoices, invoice.id).length === 0
    if (isAlone && known?.due === derived.remaining && !known.isReturned) return known

    const [document] = withDues([derived, ...(isAlone ? NO_ROWS : linkedWith(invoice).map(derive))])
    const fresh = document as DueInvoice
    if (known?.due === fresh.due && known.isReturned === fresh.isReturned) return known
    dueOf.set(derived, fresh)
    return fresh
  }
}

/** Joins invoices to all that settles them. One whose record and state did not change comes back as the same object. */
export function withDue(books: AccountBooks): (invoice: InvoiceRecord) => DueInvoice {
  const join = withReturns(books)
  // Of an account that is still loading nobody can tell what it covers. And where nothing is open, nothing is covered.
  const open = books.entries && byId(unsettledDocuments(books))
  return (invoice) => open?.get(invoice.id) ?? join(invoice)
}

const listedAs = new WeakMap<DueInvoice, ListedByName<DueInvoice>>()

/** For lists, which call a customer by his present name. Where that is the one on the paper, it is the same object. */
export function withNameNow({ customers }: Pick<Books, 'customers'>) {
  return (document: DueInvoice): ListedByName<DueInvoice> => {
    const listed = underNameNow(document, customers)
    if (listed === document) return document
    const known = listedAs.get(document)
    if (known?.customerName === listed.customerName) return known
    listedAs.set(document, listed)
    return listed
  }
}

function openAmong(books: SalesBooks): DueInvoice[] {
  const isOpen = (invoice: InvoiceRecord) => isLedgerDoc(invoice) && !isSettled(invoice, books.payments)
  return (books.invoices ?? NO_ROWS).filter(isOpen).map(withReturns(books))
}

const openDocuments = keptRows<SalesBooks, RecordId, DueInvoice>({
  rule: openAmong,
  touched: {
    invoices: (invoice, { invoices }) => linkedIds(invoice, invoices),
    payments({ invoiceId }, { invoices }) {
      const invoice = byId(invoices).get(invoiceId)
      return invoice ? linkedIds(invoice, invoices) : [invoiceId]
    },
  },
  only: (books, ids) => ({ ...books, invoices: recordsWith(ids, books.invoices) }),
  keyOf: ({ id }) => id,
  order: newestFirst,
})

type OpenAccounts = Pick<AccountBooks, 'entries'> & { readonly open: readonly DueInvoice[] }

const openByDebtor = groupedBy<DueInvoice, string>(debtorKey, newestFirst)

const coveredAs = new WeakMap<DueInvoice, DueInvoice>()

function coveredAmong({ open, entries }: OpenAccounts): DueInvoice[] {
  return withCover(open, entries).map((covered, at) => {
    const document = open[at] as DueInvoice
    if (covered === document) return document
    const known = coveredAs.get(document)
    const isSame = known?.due === covered.due && known.offset === covered.offset
    if (isSame && known.uncovered === covered.uncovered) return known
    coveredAs.set(document, covered)
    return covered
  })
}

const coveredDocuments = keptRows<OpenAccounts, string, DueInvoice>({
  rule: coveredAmong,
  touched: { open: (document) => [debtorKey(document)], entries: ({ partyId }) => [partyId] },
  only: ({ open, entries }, keys) => ({
    open: keys.flatMap((key) => openByDebtor(open).get(key) ?? NO_ROWS),
    entries: keys.flatMap((key) => entriesByCustomer(entries).get(key) ?? NO_ROWS),
  }),
  keyOf: debtorKey,
  order: newestFirst,
})

/** The sales and returns that were paid less or more than their total, the newest first. All debts are added up from these. */
export function unsettledDocuments({
  invoices,
  payments,
  entries,
  today,
}: AccountBooks): readonly DueInvoice[] {
  return coveredDocuments({ open: openDocuments({ invoices, payments, today }), entries })
}
