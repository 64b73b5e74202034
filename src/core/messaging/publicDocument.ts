/**
 * What whoever has the link of a document may see: what its paper says, and nothing else of the books. Every field
 * is named here, so that one which a record gains later stays at home.
 */
import type { Books } from '@/core/books'
import type { AccountEntry } from '@/core/parties/accountMovements'
import { accountLines, type PartyStatementRow, type StatementLine } from '@/core/parties/accountStatement'
import { documentOnAccount, type PaidAcross, paidAcross } from '@/core/parties/remaining'
import { type MoneyRecordRef, moneyRecordView, type VoucherFields } from '@/core/parties/vouchers'
import { claimNumberOf } from '@/core/projects/contract/claims'
import { heldFor } from '@/core/projects/contract/holds'
import { byId, NO_ROWS, type Rows } from '@/core/records/lists'
import { oldestFirst, type RecordId, withoutAbsent } from '@/core/records/record'
import { type DueInvoice, type GivenBack, givenBackOf } from '@/core/sales/dues'
import { withGoodsApart } from '@/core/sales/exchangedGoods'
import { documentsByCustomer, type InvoiceLine, type InvoiceRecord } from '@/core/sales/invoice'
import { type PartyDetails, partyDetails } from '@/core/sales/partyDetails'
import { type Payment, paymentsByInvoice } from '@/core/sales/payment'
import type { DerivedInvoice } from '@/core/sales/paymentState'
import type { BusinessSettings } from '@/core/settings/settings'
import { defaultStamps, type StampRecord } from '@/core/settings/stamp'
import { underNumbersNow } from '@/core/stock/serials'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'

/** A receipt is for one payment, a group for all that one collection paid, a voucher for an expense. */
export const LINK_KINDS = ['invoice', 'receipt', 'voucher', 'group', 'statement'] as const

/**
 * Derived from the array, so the names to check at run time and the type stay in step.
 */
export type LinkKind = (typeof LINK_KINDS)[number]

/**
 * Five kinds of link come down to three kinds of sheet: a receipt, a group and a voucher are all
 * shown as vouchers.
 */
type Sheet =
  | {
      readonly kind: 'invoice'
      readonly invoice: DerivedInvoice & Partial<Pick<DueInvoice, 'isReturned' | 'adjusted' | 'offset'>>
      readonly payments: readonly Payment[]
      readonly givenBack?: GivenBack
      readonly across?: PaidAcross
      readonly claimNo?: number
    }
  | { readonly kind: 'voucher'; readonly vouchers: readonly VoucherFields[] }
  | {
      readonly kind: 'statement'
      readonly party: 'customer'
      readonly props: {
        readonly name: string
        readonly phone?: string
        readonly details: PartyDetails
        readonly lines: readonly PartyStatementRow[]
        readonly held: MoneyAmount
        readonly to: IsoDay
      }
    }

/**
 * Only the sheet carries figures. The settings are partial, because they are cut down to the names
 * in SETTINGS plus the ways to pay that the sheet mentions.
 */
export type PublicDocument = {
  readonly doc: Sheet
  readonly settings: Partial<BusinessSettings>
  /** The stamps on it. Each picture is asked for by its kind. */
  readonly marks: readonly Pick<StampRecord, 'kind' | 'placement' | 'scale'>[]
  /** The customer may still say yes to it. */
  readonly isOffer?: boolean
}

/** The collections that the documents are made of. */
export const PUBLISHED_BOOKS = [
  'invoices',
  'payments',
  'entries',
  'customers',
  'suppliers',
  'expenses',
  'purchases',
  'closings',
  'projectHolds',
  'serialUnits',
  'stamps',
] as const satisfies readonly (keyof Books)[]

/**
 * paymentMethods and bankAccounts are left out on purpose, since waysToPay adds them cut down to
 * what was used. showStamp is left out too: it only decides whether there are marks. A name that
 * is no setting fails to compile.
 */
const SETTINGS = [
  'merchantName',
  'merchantPhone',
  'merchantPhone2',
  'merchantNote',
  'merchantAddress',
  'merchantCity',
  'merchantEmail',
  'merchantSocial',
  'merchantTaxNumber',
  'merchantCommercialReg',
  'currencySymbol',
  'decimals',
  'dateFormat',
  'theme',
  'paper',
  'template',
  'logo',
  'logoPosition',
  'logoScale',
  'letterhead',
  'showSignature',
  'showTafqit',
  'terms',
  'termsPoints',
  'docTextScale',
  'docAccent',
  'docInk',
  'hidePoweredBy',
] as const satisfies readonly (keyof BusinessSettings)[]

/**
 * The id, the items and `due` are missing here because invoiceSheet writes them itself: a blank
 * id, items cut down by LINE, and `due` under the name `remaining`.
 */
const INVOICE = [
  'number',
  'type',
  'customerName',
  'customerPhone',
  'customerTradeName',
  'customerAddress',
  'customerTaxNumber',
  'customerCommercialReg',
  'date',
  'discount',
  'taxRate',
  'subtotal',
  'total',
  'paymentType',
  'dueDate',
  'notes',
  'validUntil',
  'quoteStatus',
  'acceptedAt',
  'salesOrder',
  'paid',
  'status',
  'overdue',
  'isReturned',
  'adjusted',
  'offset',
] as const satisfies readonly (keyof DueInvoice)[]

/**
 * The serial units are not listed, because serialsOf adds them with ids of its own.
 */
const LINE = [
  'name',
  'qty',
  'unitPrice',
  'unit',
  'packUnit',
  'packQty',
  'warrantyUntil',
  'restock',
  'hold',
] as const satisfies readonly (keyof InvoiceLine)[]

/**
 * The method and the bank account go out as ids, which the reader can name only through the lists
 * from waysToPay. The payment's own id and its invoiceId are replaced in invoiceSheet.
 */
const PAYMENT = [
  'amount',
  'date',
  'method',
  'bankAccountId',
  'fromBalance',
  'bounced',
] as const satisfies readonly (keyof Payment)[]

/**
 * Copies the named fields instead of deleting the others, so a field that nobody listed cannot
 * slip through.
 */
function only<Fields extends object, Name extends keyof Fields>(
  fields: Fields,
  names: readonly Name[],
): Pick<Fields, Name> {
  // Object.fromEntries forgets which keys it was given, hence the cast.
  return withoutAbsent(Object.fromEntries(names.map((name) => [name, fields[name]]))) as Pick<Fields, Name>
}

/** Nothing where the books do not hold it any more. */
export function publicDocument(
  books: Books,
  settings: BusinessSettings,
  kind: LinkKind,
  id: RecordId,
  today: IsoDay,
): PublicDocument | undefined {
  const doc = sheetOf(books, settings, kind, id, today)
  // A statement bears no stamps. Whether an offer is open is read from the stored record, because
  // the sheet no longer holds convertedToId, and only for an invoice link, because under the other
  // kinds the id belongs to another collection.
  return (
    doc && {
      doc,
      settings: { ...only(settings, SETTINGS), ...waysToPay(doc, settings) },
      marks: doc.kind === 'statement' ? NO_ROWS : publicStamps(books, settings).map(placeOf),
      isOffer: kind === 'invoice' && mayBeAccepted(byId(books.invoices).get(id), today),
    }
  )
}

/**
 * A record that is not found, or is no quote, gives false.
 */
export function mayBeAccepted(quote: InvoiceRecord | undefined, today: IsoDay): boolean {
  if (quote?.type !== 'quote' || quote.acceptedAt || quote.convertedToId) return false
  // The last day still counts: a quote valid until 2026-03-30 can be accepted on that day and not
  // on 2026-03-31. Days are compared as text, which needs both in the same ISO form. Without
  // validUntil it never runs out.
  return quote.quoteStatus !== 'declined' && !(quote.validUntil && quote.validUntil < today)
}

/**
 * Leaves the picture out, along with whatever else the stamp's record holds.
 */
const placeOf = ({ kind, placement, scale }: StampRecord) => ({ kind, placement, scale })

/** The stamp and the signature that every document carries. */
export function publicStamps(
  { stamps }: Pick<Books, 'stamps'>,
  { showStamp }: Pick<BusinessSettings, 'showStamp'>,
): StampRecord[] {
  return showStamp ? defaultStamps(stamps) : []
}

function sheetOf(
  books: Books,
  settings: BusinessSettings,
  kind: LinkKind,
  id: RecordId,
  today: IsoDay,
): Sheet | undefined {
  // The same id means an invoice, a payment, a collection, an expense or a customer, depending on
  // the kind beside it.
  switch (kind) {
    case 'invoice':
      return invoiceSheet(books, id, today)
    case 'receipt':
      return voucherSheet(books, { kind: 'payment', paymentId: id })
    case 'group':
      return voucherSheet(books, { kind: 'group', groupId: id })
    case 'voucher':
      return voucherSheet(books, { kind: 'expense', expenseId: id })
    case 'statement':
      return statementSheet(books, settings, id, today)
  }
}

/** Without what the customer owes beside it. */
function invoiceSheet(
  { invoices, payments, entries, projectHolds, serialUnits }: Books,
  id: RecordId,
  today: IsoDay,
): Sheet | undefined {
  const stored = byId(invoices).get(id)
  if (!stored) return undefined
  // Works out the document against the whole account, and its `due` is what the sheet shows as
  // remaining.
  const invoice = documentOnAccount(stored, { invoices, payments, entries }, today)
  // Ids of the books are blanked or replaced by positions. The payments are therefore sorted and
  // set apart before they are numbered, and they are copied first because sort changes its array
  // in place.
  return withoutAbsent({
    kind: 'invoice',
    invoice: {
      ...only(invoice, INVOICE),
      id: '',
      remaining: invoice.due,
      items: invoice.items.map((line) => ({ ...only(line, LINE), ...serialsOf(line, serialUnits) })),
    },
    payments: withGoodsApart([...(paymentsByInvoice(payments).get(id) ?? NO_ROWS)].sort(oldestFirst), {
      invoices,
      payments,
    }).map((payment, at) => ({ ...only(payment, PAYMENT), id: String(at), invoiceId: '' })),
    givenBack: givenBackOf(invoice, { invoices, payments }),
    across: paidAcross(stored, { invoices, payments, entries }),
    claimNo: claimNumberOf(id, invoices, projectHolds) ?? undefined,
  })
}

function serialsOf({ units }: InvoiceLine, register: Books['serialUnits']): Pick<InvoiceLine, 'units'> {
  // Without units it gives an empty object, so the line gets no `units` key at all. Otherwise the
  // units are looked up in the register, and each id becomes its position.
  return units
    ? { units: underNumbersNow(units, register).map((unit, at) => ({ ...unit, id: String(at) })) }
    : {}
}

function voucherSheet(books: Books, record: MoneyRecordRef): Sheet | undefined {
  const vouchers = moneyRecordView(books, record)?.fields.map(withoutAbsent)
  // Where there is no such money record there is no sheet, and so no document.
  return vouchers && { kind: 'voucher', vouchers }
}

function statementSheet(
  { invoices, payments, entries, customers, closings, projectHolds }: Books,
  settings: BusinessSettings,
  customerId: RecordId,
  to: IsoDay,
): Sheet | undefined {
  const customer = byId(customers).get(customerId)
  if (!customer) return undefined
  // A customer without documents still gets a statement, built from his entries and closings.
  const documents = documentsByCustomer(invoices).get(customerId) ?? NO_ROWS
  // Customers and suppliers are separate collections, so the id counts only together with the kind
  // of party.
  const isHis = (row: AccountEntry | NonNullable<typeof closings>[number]) =>
    row.party === 'customer' && row.partyId === customerId
  // Payments are reached through his documents, so no other customer's payment gets in.
  const lines = accountLines([...documents].sort(oldestFirst), entries?.filter(isHis), {
    payments: documents.flatMap(({ id }) => paymentsByInvoice(payments).get(id) ?? NO_ROWS),
    closings: closings?.filter(isHis),
    paidBy: settings,
  })
  // Children are taken out of each row and rebuilt by `movement`, since spreading the row would
  // carry their unlisted fields along. Only the outer rows have a balance.
  return {
    kind: 'statement',
    party: 'customer',
    props: withoutAbsent({
      name: customer.name,
      phone: customer.phone,
      details: partyDetails(customer),
      lines: lines.map(({ balance, children, ...line }, at) =>
        withoutAbsent({ ...movement(line, at), balance, children: children?.map(movement) }),
      ),
      held: heldFor({ customerId }, invoices, projectHolds).held,
      to,
    }),
  }
}

/**
 * Takes the position as its second argument, so it can be handed straight to map. Keys start again
 * from 0 among the children of each row.
 */
const movement = (line: StatementLine, at: number): StatementLine => ({
  ...only(line, ['date', 'label', 'ref', 'paidHow', 'partOf', 'debit', 'credit']),
  key: String(at),
})

/** The names of the methods and bank accounts that it was paid by, and of no others. */
function waysToPay(
  doc: Sheet,
  { paymentMethods, bankAccounts }: BusinessSettings,
): Pick<BusinessSettings, 'paymentMethods' | 'bankAccounts'> {
  // A statement counts as paid by nothing here, so both of its lists come out empty.
  const paid: Rows<Pick<VoucherFields, 'method' | 'bankAccountId'>> =
    doc.kind === 'invoice' ? doc.payments : doc.kind === 'voucher' ? doc.vouchers : NO_ROWS
  // Each entry is cut down to its id and its name, so the other details of a bank account stay
  // behind.
  return {
    paymentMethods: paymentMethods
      .filter(({ id }) => paid.some(({ method }) => method === id))
      .map(({ id, label }) => ({ id, label })),
    bankAccounts: (bankAccounts ?? NO_ROWS)
      .filter(({ id }) => paid.some(({ bankAccountId }) => bankAccountId === id))
      .map(({ id, name }) => ({ id, name })),
  }
}
