/** Every numbered paper that the business issued, as the lines of one list. */
import type { Books } from '@/core/books'
import type { Expense } from '@/core/expenses/expense'
import { recordLinks } from '@/core/records/links'
import { byId, NO_ROWS } from '@/core/records/lists'
import { cleanText, type RecordId, withoutAbsent } from '@/core/records/record'
import { numberInSeries } from '@/core/sales/documentNumbers'
import { DOC_TYPE_LABEL, type DocumentType, type InvoiceRecord } from '@/core/sales/invoice'
import type { Payment } from '@/core/sales/payment'
import { groupAmounts } from '@/core/sales/paymentGroup'
import { compareText } from '@/core/values/arabicText'
import type { IsoDay, IsoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { type AccountClosing, closingTitle } from './closing'
import { underNameNow } from './nameNow'
import type { PartyEntry } from './partyEntry'
import { VOUCHER_LABEL } from './vouchers'

/**
 * One shape for every sort of paper. Each row builder below fills it from its own sort of record,
 * and `documentRows` puts the results together.
 */
export type DocumentRow = {
  /** One of the four in `DOCUMENT_KEY`. */
  readonly key: string
  /**
   * An invoice brings its own type. Both a customer's payment with a payout number and a numbered
   * expense are 'payout', so the kind does not tell which record is behind a row; the prefix of
   * the key does.
   */
  readonly kind: DocumentType | 'receipt' | 'payout' | 'closing'
  readonly number: string
  readonly label: string
  /** The party as it is called now; may be empty. */
  readonly subtitle: string
  /** The name on the paper, where that is another. */
  readonly writtenName?: string
  readonly date: IsoDay
  readonly createdAt?: IsoTime
  readonly amount: MoneyAmount
  readonly href: string
}

/** The keys of the rows. All money that was recorded together is one paper, under the id of its group. */
export const DOCUMENT_KEY = {
  // The prefixes keep rows apart when records of different collections have the same id.
  invoice: (id: RecordId) => `i-${id}`,
  // A payment `p1` in group `g1` gives `r-g1`, and without a group, or with an empty one, `r-p1`.
  // An entry of group `g1` gives `r-g1` too, so a list may hold only one row for a group.
  voucher: ({ id, groupId }: Pick<Payment, 'id' | 'groupId'>) => `r-${groupId || id}`,
  expense: (id: RecordId) => `x-${id}`,
  closing: (id: RecordId) => `cl-${id}`,
}

const RECEIPT = { kind: 'receipt', label: VOUCHER_LABEL.receipt } as const
/**
 * Stands in for the invoice of a payment when that is not found, so the payment still gets its
 * row.
 */
const NOBODY = { customerName: '' }
const PAYOUT = { kind: 'payout', label: VOUCHER_LABEL.payout } as const

/**
 * Newest first: the day on the paper decides, then the time it was recorded, both compared from
 * `b` to `a`. The key settles what is still equal, so the result does not depend on the order in
 * which the rows came.
 */
export function documentRowOrder(a: DocumentRow, b: DocumentRow): number {
  return compareText(b.date, a.date) || compareText(b.createdAt, a.createdAt) || compareText(a.key, b.key)
}

export function invoiceRow(invoice: InvoiceRecord, customers: Parties): DocumentRow {
  const { id, type, number, date, createdAt, total } = invoice
  return {
    key: DOCUMENT_KEY.invoice(id),
    kind: type,
    number,
    label: DOC_TYPE_LABEL[type],
    ...partyOf(invoice, customers),
    date,
    createdAt,
    amount: total,
    href: recordLinks.invoice(id),
  }
}

type Parties = Books['customers'] | Books['suppliers']

function partyOf(
  { customerId, customerName: written }: Pick<InvoiceRecord, 'customerId' | 'customerName'>,
  parties: Parties,
): Pick<DocumentRow, 'subtitle' | 'writtenName'> {
  // `underNameNow` works with the field names of an invoice. Closings pass their party under the
  // same names, with the suppliers as `parties` where needed.
  const { customerName, writtenName } = underNameNow({ customerId, customerName: written }, parties)
  // A name that cleans to nothing becomes an empty subtitle, while an absent `writtenName` is left
  // out of the row altogether.
  return withoutAbsent({ subtitle: cleanText(customerName) ?? '', writtenName })
}

/** In no order. What concerns suppliers is only for those who manage expenses. */
export function documentRows(books: Books, managesExpenses: boolean): DocumentRow[] {
  // Without the permission this stays undefined and adds no rows. Payouts to customers come from
  // the payments instead, and are listed for everyone.
  const payouts = managesExpenses ? books.expenses?.filter(({ payoutNumber }) => payoutNumber) : undefined
  // A closing without a serial is no numbered paper and is left out, whoever asks.
  const closings = books.closings?.filter(
    ({ serial, party }) => serial && (managesExpenses || party !== 'supplier'),
  )
  return [
    ...(books.invoices ?? NO_ROWS).map((invoice) => invoiceRow(invoice, books.customers)),
    ...customerVoucherRows(books),
    ...(payouts ?? NO_ROWS).map((expense) => expenseRow(expense, books)),
    ...(closings ?? NO_ROWS).map((closing) => closingRow(closing, books)),
  ]
}

/** All the rows of one collection are one receipt, listed by the first that carries a number. */
function customerVoucherRows(books: Books): Iterable<DocumentRow> {
  const amounts = groupAmounts(books.payments, books.entries)
  // The paper states the amount of its whole group where there is one, otherwise that of the
  // single row.
  const amountOf = ({ groupId = '', amount }: Payment | PartyEntry) => amounts.get(groupId) ?? amount

  // Keyed by the group, or by the payment's own id if it has none, so a collection that was split
  // over several invoices takes one place.
  const rows = new Map<RecordId, DocumentRow>()
  for (const payment of books.payments ?? NO_ROWS) {
    // Skipped before the group is marked as listed, so a later payment of the same group that has
    // a number can still stand for it.
    if (!payment.receiptNumber && !payment.payoutNumber) continue
    const id = payment.groupId || payment.id
    if (!rows.has(id)) rows.set(id, paymentRow(payment, amountOf(payment), books))
  }
  // Entries come after the payments and add a row only for a group that no numbered payment has
  // listed. One without a group is passed over even if it has a number, since its link leads to
  // the group's voucher.
  for (const entry of books.entries ?? NO_ROWS) {
    const { groupId, receiptNumber } = entry
    if (groupId && receiptNumber && !rows.has(groupId))
      rows.set(groupId, creditRow(entry, amountOf(entry), books))
  }
  return rows.values()
}

function paymentRow(payment: Payment, amount: MoneyAmount, { invoices, customers }: Books): DocumentRow {
  const { id, groupId, invoiceId, receiptNumber, payoutNumber = 0, series, date, createdAt } = payment
  // A payout number that is absent or zero makes it a receipt.
  const { kind, label } = payoutNumber ? PAYOUT : RECEIPT
  // The party is found through the invoice that was paid, and the link opens the voucher of the
  // whole group if there is one.
  return {
    key: DOCUMENT_KEY.voucher(payment),
    kind,
    number: numberInSeries(receiptNumber || payoutNumber, series),
    label,
    ...partyOf(byId(invoices).get(invoiceId) ?? NOBODY, customers),
    date,
    createdAt,
    amount,
    href: groupId ? recordLinks.groupVoucher(groupId) : recordLinks.paymentVoucher(id),
  }
}

/**
 * Called only for entries that have both a group and a receipt number, so the fallbacks for these
 * are never used. A customer who is not found leaves the subtitle empty.
 */
function creditRow(entry: PartyEntry, amount: MoneyAmount, { customers }: Books): DocumentRow {
  return {
    key: DOCUMENT_KEY.voucher(entry),
    kind: RECEIPT.kind,
    number: numberInSeries(entry.receiptNumber ?? 0, entry.series),
    label: RECEIPT.label,
    subtitle: byId(customers).get(entry.partyId)?.name ?? '',
    date: entry.date,
    createdAt: entry.createdAt,
    amount,
    href: recordLinks.groupVoucher(entry.groupId ?? ''),
  }
}

function expenseRow(expense: Expense, { suppliers }: Books): DocumentRow {
  const { id, payoutNumber = 0, series, supplierId = '', note, date, createdAt, amount } = expense
  // The supplier's present name comes first; the note takes its place only when no supplier is
  // found.
  return {
    key: DOCUMENT_KEY.expense(id),
    kind: PAYOUT.kind,
    number: numberInSeries(payoutNumber, series),
    label: PAYOUT.label,
    subtitle: byId(suppliers).get(supplierId)?.name ?? cleanText(note) ?? '',
    date,
    createdAt,
    amount,
    href: recordLinks.expenseVoucher(id),
  }
}

function closingRow(closing: AccountClosing, { customers, suppliers }: Books): DocumentRow {
  // Renamed to the fields that `partyOf` reads, for suppliers as well as customers.
  const { party, partyId: customerId, partyName: customerName } = closing
  return {
    key: DOCUMENT_KEY.closing(closing.id),
    kind: 'closing',
    number: numberInSeries(closing.serial ?? 0, closing.series),
    label: closingTitle(closing),
    ...partyOf({ customerId, customerName }, party === 'supplier' ? suppliers : customers),
    date: closing.date,
    createdAt: closing.createdAt,
    amount: closing.balance,
    href: recordLinks.closing(closing.id),
  }
}
