/*
 * Runs restoreProblem over one table of cases. A row gives the payload, the books and the options
 * of a restore, together with the exact text expected, or null where nothing stands in the way.
 * Several rows also fix the order of the checks: the right to restore comes first, then the closed
 * period, then the records that the payload names. Where a row breaks two rules, its text must be
 * that of the earlier check.
 */
import type { Books } from '@/core/books'
import type { TrailEntry } from '@/core/records/trail'
import { aCustomer, anInvoice, anInvoiceLine, aPartyEntry, aPayment } from '@/core/sales/testing/fixtures'
import { aMergeRecord } from '@/core/stock/merge/testing/fixtures'
import { aProduct, aPurchase } from '@/core/stock/testing/fixtures'
import { capabilitiesFor, capabilitiesOf } from '@/core/team/capabilities'
import { aTrashItem } from '@/core/trash/testing/fixtures'
import { restoreProblem } from './restoreChecks'
import type { TrashPayload } from './trashItem'

/**
 * The payment is six days older than the invoice, so a lock through 2024-05-01 can only catch the
 * invoice by its payment.
 */
const invoice: TrashPayload = {
  kind: 'invoice',
  invoice: anInvoice({ date: '2024-05-07' }),
  payments: [aPayment({ date: '2024-05-01' })],
  moves: [],
  entries: [],
}
const payment: TrashPayload = { kind: 'payment', payment: aPayment(), entries: [] }
const merge: TrashPayload = {
  kind: 'product',
  product: aProduct({ id: 'dropped' }),
  merge: aMergeRecord({ mergedOn: '2024-05-07' }),
}

/**
 * A trail entry telling that one product was merged into another. Two of them with the ids swapped
 * make a circle, in which each product was dropped for the other.
 */
const merged = (docId: string, mergedInto: string): TrailEntry => ({
  id: docId,
  action: 'delete',
  at: '2024-05-07T08:00:00.000Z',
  by: 'owner',
  coll: 'catalog',
  docId,
  label: docId,
  mergedInto,
})

/**
 * The options come from the signature of restoreProblem, so a row can set `can`, `closedThrough`
 * or `alsoRestoring` under its own name and the compiler checks it.
 */
type Case = Parameters<typeof restoreProblem>[2] & {
  readonly what: string
  readonly payload: TrashPayload
  readonly books?: Books
  readonly problem: string | null
}

// A row without `books` runs on empty ones, where no customer, invoice or product exists. A row
// without `can` is held back by no right. The invoice paid in the closed period has no customer in
// its books either, yet expects the text of the lock, as links are looked at last. `alsoRestoring`
// holds ids of trash items, kind first: invoice "invoice-1" is "invoice-invoice-1".
it.each<Case>([
  {
    what: 'an invoice of a known customer',
    payload: invoice,
    books: { customers: [aCustomer()] },
    problem: null,
  },
  {
    what: 'an invoice whose customer is gone',
    payload: invoice,
    problem: 'زبونها في السلة أو حُذف، استعده أولًا',
  },
  {
    what: 'what a customer paid in advance, who is gone',
    payload: { kind: 'entry', entry: aPartyEntry() },
    problem: 'زبونها في السلة أو حُذف، استعده أولًا',
  },
  { what: 'a payment alone', payload: payment, problem: 'فاتورتها في السلة أو حُذفت، استعدها أولًا' },
  {
    what: 'a return before its sale',
    payload: {
      ...invoice,
      invoice: anInvoice({ type: 'return', items: [anInvoiceLine({ sourceId: 's' })] }),
    },
    books: { customers: [aCustomer()] },
    problem: 'فاتورتها في السلة أو حُذفت، استعدها أولًا',
  },
  {
    what: 'a payment with its invoice',
    payload: payment,
    alsoRestoring: new Set(['invoice-invoice-1']),
    problem: null,
  },
  {
    what: 'an invoice paid in the closed period',
    payload: invoice,
    closedThrough: '2024-05-01',
    problem: 'داخل فترة مقفلة',
  },
  {
    what: 'a customer with an entry in the closed period',
    payload: { kind: 'customer', customer: aCustomer(), entries: [aPartyEntry()] },
    closedThrough: '2024-12-31',
    problem: 'داخل فترة مقفلة',
  },
  {
    what: 'a bill without the right to expenses, before its day is looked at',
    payload: { kind: 'entry', entry: aPartyEntry({ kind: 'bill' }) },
    can: { ...capabilitiesOf('manager'), manageExpenses: false },
    closedThrough: '2024-12-31',
    problem: 'ليست لديك صلاحية حذفه',
  },
  {
    what: 'a purchase without the right to see costs',
    payload: { kind: 'purchase', purchase: aPurchase(), moves: [], batches: [], units: [], issues: [] },
    can: capabilitiesOf('cashier'),
    problem: 'ليست لديك صلاحية حذفه',
  },
  {
    what: 'a merge by a cashier, who may delete but not merge',
    payload: merge,
    can: capabilitiesFor('cashier', { deleteDocuments: true }),
    problem: 'ليست لديك صلاحية حذفه',
  },
  { what: 'a merge whose kept product is gone', payload: merge, problem: 'الصنف الذي دُمج فيه حُذف' },
  {
    what: 'a merge whose kept product another phone has merged into this one',
    payload: merge,
    books: { trail: [merged('dropped', 'kept'), merged('kept', 'dropped')] },
    problem: null,
  },
  {
    what: 'a merge that is undone already',
    payload: merge,
    books: { catalog: [aProduct({ id: 'kept' }), aProduct({ id: 'dropped' })] },
    problem: 'الصنف موجود في الأصناف بالفعل',
  },
])('judges the restore of $what', ({ payload, books = {}, problem, ...options }) => {
  // What is left of the row goes in as the options. `what` travels along and is not read.
  expect(restoreProblem(books, aTrashItem({ payload }), options)).toBe(problem)
})
