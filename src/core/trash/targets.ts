/** What can be deleted into the trash: the kinds of documents, who may delete each, and what one is called. */
import { activityLabel } from '@/core/activity/labels'
import type { Books, CollectionName, RecordOf } from '@/core/books'
import type { AccountClosing } from '@/core/parties/closing'
import { entryLabel, ON_ACCOUNT_NOTE, type PartyEntry } from '@/core/parties/partyEntry'
import { byId, type Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { numberInSeries } from '@/core/sales/documentNumbers'
import type { Capability, CapabilitySet } from '@/core/team/capabilities'
import { NOUNS, type NounForms } from '@/core/values/counted'
import type { MoneyAmount } from '@/core/values/money'
import { isFiniteNumber } from '@/core/values/numbers'

/**
 * `as const` keeps the literal names, from which RecordOfKind finds the type of a record, while
 * `satisfies` checks that each is a real collection. The keys also begin the ids of trash items,
 * so renaming one would part stored items from their kind.
 */
export const KIND_COLLECTION = {
  closing: 'closings',
  invoice: 'invoices',
  payment: 'payments',
  entry: 'entries',
  expense: 'expenses',
  customer: 'customers',
  purchase: 'purchases',
  product: 'catalog',
} as const satisfies Record<string, CollectionName>

export type DeleteKind = keyof typeof KIND_COLLECTION

export type DeleteTarget = { readonly kind: DeleteKind; readonly id: RecordId }

export type RecordOfKind<Kind extends DeleteKind> = RecordOf<(typeof KIND_COLLECTION)[Kind]>

/** What holds or names a record goes before it. */
export const DELETE_KIND_ORDER: readonly DeleteKind[] = [
  'closing',
  'invoice',
  'payment',
  'entry',
  'expense',
  'customer',
  'purchase',
  'product',
]

export const KIND_LABEL: { readonly [Kind in DeleteKind]: string } = {
  closing: 'فاتورة نهائية',
  invoice: 'فاتورة',
  payment: 'دفعة',
  entry: 'حركة',
  expense: 'مصروف',
  customer: 'زبون',
  purchase: 'فاتورة شراء',
  product: 'صنف',
}

/**
 * The forms stand in the order one, two, plural, bare singular.
 */
export const KIND_COUNT_NOUNS: { readonly [Kind in DeleteKind]: NounForms } = {
  closing: ['فاتورة نهائية واحدة', 'فاتورتين نهائيتين', 'فواتير نهائية', 'فاتورة نهائية'],
  invoice: NOUNS.invoice,
  payment: NOUNS.payment,
  entry: NOUNS.entry,
  expense: NOUNS.expense,
  customer: NOUNS.customer,
  purchase: NOUNS.purchase,
  product: NOUNS.product,
}

export const ENTRY_KIND_LABEL: ReadonlyMap<string, string> = new Map([
  ['opening', 'رصيد سابق'],
  ['adjustment', 'تسوية'],
  ['credit', ON_ACCOUNT_NOTE],
  ['bill', 'فاتورة مورّد'],
  ['fx', 'فرق صرف'],
])

/**
 * A kind without a row here would come out of requiredCapability as undefined, which mayDelete
 * takes as no restriction. A new kind therefore needs its row.
 */
const CAPABILITY_BY_KIND = new Map<string, Capability>([
  ['closing', 'closeAccounts'],
  ['invoice', 'deleteDocuments'],
  ['payment', 'deletePayments'],
  ['entry', 'adjustAccounts'],
  ['expense', 'manageExpenses'],
  ['customer', 'deleteDocuments'],
  ['purchase', 'manageCatalogue'],
  ['product', 'deleteDocuments'],
])

/**
 * Exceptions for entries that are really money or expenses. Kinds not listed, such as "opening"
 * and "adjustment", fall back to the row for entries above.
 */
const CAPABILITY_BY_ENTRY_KIND = new Map<string | undefined, Capability>([
  ['credit', 'deletePayments'],
  ['bill', 'manageExpenses'],
  ['fx', 'manageExpenses'],
])

/** One capability governs deleting, restoring and purging a kind. */
export function requiredCapability(kind: string, entry?: Pick<PartyEntry, 'kind'>): Capability | undefined {
  // An entry of kind "bill" gives manageExpenses and one of kind "opening" gives adjustAccounts.
  // An entry kind passed with any other document is ignored.
  return (kind === 'entry' && CAPABILITY_BY_ENTRY_KIND.get(entry?.kind)) || CAPABILITY_BY_KIND.get(kind)
}

/**
 * A caller that names no capabilities may delete everything. A purchase is all costs, so it is for those who see them.
 */
export function mayDelete(
  can: CapabilitySet | undefined,
  kind: DeleteKind,
  entry?: Pick<PartyEntry, 'kind'>,
): boolean {
  const capability = requiredCapability(kind, entry)
  if (!can || !capability) return true
  // Comparing with true refuses a capability that is merely absent from the set. A purchase needs
  // both manageCatalogue and seeCost.
  return can[capability] === true && (kind !== 'purchase' || can.seeCost)
}

/** A copy in the given order of kinds; equal kinds keep their places. */
export function inKindOrder<Row extends { readonly kind: DeleteKind }>(
  rows: readonly Row[],
  order: readonly DeleteKind[],
): Row[] {
  // Sorting works in place, hence the copy. A kind missing from `order` has index -1 and would
  // come first, so the order should name all kinds.
  return [...rows].sort((a, b) => order.indexOf(a.kind) - order.indexOf(b.kind))
}

/** Each after those of the rows that `before` names for it. Otherwise they keep their places. */
export function inOrderOf<Row>(rows: Iterable<Row>, before: (row: Row) => Iterable<Row>): Row[] {
  // Rows are compared by identity: `before` must return the same objects as `rows`, not copies. A
  // row given twice is kept once, at its first place.
  const all = new Set(rows)
  const seen = new Set<Row>()
  const ordered: Row[] = []
  const add = (row: Row) => {
    if (!all.has(row) || seen.has(row)) return
    // Marked before its predecessors are visited, so that a circle ends. If A and B each name the
    // other, starting at A gives B, A instead of endless recursion.
    seen.add(row)
    for (const earlier of before(row)) add(earlier)
    // Added only once all that it waits for is in. With rows A, B, C, where A names C, the result
    // is C, A, B.
    ordered.push(row)
  }
  for (const row of all) add(row)
  return ordered
}

export function recordsOfKind<Kind extends DeleteKind>(books: Books, kind: Kind): Rows<RecordOfKind<Kind>> {
  // The compiler can't link the kind to its collection here, so the cast does. Books may lack the
  // collection, and then this is undefined.
  return books[KIND_COLLECTION[kind]] as Rows<RecordOfKind<Kind>>
}

export function recordOfKind<Kind extends DeleteKind>(
  books: Books,
  kind: Kind,
  id: RecordId,
): RecordOfKind<Kind> | undefined {
  return byId(recordsOfKind(books, kind)).get(id)
}

/** A record together with its kind. It is how the trash holds one. */
type DeletedRecord = {
  /**
   * Builds one shape for each kind and joins them into a union, with the record under a field
   * named after its kind: { kind: 'invoice', invoice }. A TrashPayload fits this too, so the label
   * and amount functions serve both books and trash.
   */
  [Kind in DeleteKind]: { readonly kind: Kind } & { readonly [Field in Kind]: RecordOfKind<Kind> }
}[DeleteKind]

function recordOfTarget(books: Books, { kind, id }: DeleteTarget): DeletedRecord | undefined {
  const record = recordOfKind(books, kind, id)
  return record && ({ kind, [kind]: record } as DeletedRecord)
}

export function targetLabel(books: Books, target: DeleteTarget): string {
  const record = recordOfTarget(books, target)
  // A record that the books no longer hold is called by its kind alone.
  return record ? recordLabel(books, record) : KIND_LABEL[target.kind]
}

export function targetAmount(books: Books, target: DeleteTarget): MoneyAmount {
  const record = recordOfTarget(books, target)
  return record ? recordAmount(record) : 0
}

export function recordIn(deleted: DeletedRecord): RecordOfKind<DeleteKind> {
  // Works only as long as the field is named exactly like the kind.
  return (deleted as DeletedRecord & Record<DeleteKind, RecordOfKind<DeleteKind>>)[deleted.kind]
}

/** `books` lend the names of the records that it points to. */
export function recordLabel(books: Books, deleted: DeletedRecord): string {
  // Closings and account entries are named here; the other kinds take the wording of the activity
  // log.
  if (deleted.kind === 'closing') return closingLabel(deleted.closing)
  if (deleted.kind === 'entry') return accountEntryLabel(books, deleted.entry)
  const { label, detail } = activityLabel<CollectionName>(
    KIND_COLLECTION[deleted.kind],
    recordIn(deleted),
    books,
  )
  return withDetail(label, detail)
}

function closingLabel({ serial, series, partyName }: AccountClosing): string {
  const { closing } = KIND_LABEL
  // Serial 4 of سالم gives "فاتورة نهائية #4 · سالم". Without a serial the number is left out.
  return withDetail(serial ? `${closing} #${numberInSeries(serial, series)}` : closing, partyName)
}

function accountEntryLabel(books: Books, entry: PartyEntry): string {
  const { kind, amount, partyId } = entry
  const party = byId(books.customers).get(partyId) ?? byId(books.suppliers).get(partyId)
  // Credit that a customer pays in is negative, as asCredit writes it: a payment of 500 becomes
  // -500. A positive one runs the other way and needs its own label.
  const isMoneyBack = kind === 'credit' && amount > 0
  const label = isMoneyBack ? entryLabel(entry) : ENTRY_KIND_LABEL.get(kind)
  return withDetail(label ?? KIND_LABEL.entry, party?.name)
}

export function withDetail(label: string, detail: string | undefined): string {
  return detail ? `${label} · ${detail}` : label
}

/** The money that a document stands for. A quote stands for none. */
export function recordAmount(deleted: DeletedRecord): MoneyAmount {
  switch (deleted.kind) {
    case 'invoice':
      // A total that is not a finite number counts as 0, so that it can't spoil the sum of a whole
      // run.
      return deleted.invoice.type !== 'quote' && isFiniteNumber(deleted.invoice.total)
        ? deleted.invoice.total
        : 0
    case 'payment':
      return deleted.payment.amount
    case 'expense':
      return deleted.expense.amount
    case 'entry':
      // The sign of an entry tells its direction; here only the size matters, so -500 gives 500.
      return Math.abs(deleted.entry.amount)
    case 'purchase':
      return deleted.purchase.total
    default:
      // Closings, customers and products carry no amount. buildTrashItem turns this 0 into an
      // absent field.
      return 0
  }
}
