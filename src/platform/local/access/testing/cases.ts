/**
 * What the access rules must allow and refuse: the measure of both `rules.ts` and `firestore.rules`.
 * Each person's uid is his part in the business "owner". Whoever a case does not name is refused.
 */

import type { ShopMembership } from '@/core/team/membership'
import { aMembership } from '@/core/team/testing/fixtures'
import type { DocumentData } from '@/platform/database/types'
import { StoredTimestamp } from '@/platform/local/database/values/timestamps'

/** Everybody's sessions were once ended by a new password, which makes each request dearer. */
const rowOf = (uid: string, fields: Partial<ShopMembership>) =>
  aMembership({ uid, shopUid: 'owner', signedOutAt: '2026-01-15T08:00:00.000Z', ...fields })

/** Everybody signs in on the first of February. */
export const SIGNED_IN_AT = '2026-02-01T08:00:00.000Z'

/**
 * `memberOf` finds these rows at `memberships/owner/members/{uid}`. Each key must equal the uid in
 * its row: the tests take the people from the keys but store the rows by uid, so a person whose
 * two names differ would be judged as a stranger. `signedOut` has a sign-out of 1 March, later
 * than the common sign-in of 1 February, and so counts as no member. Somebody added here is asked
 * about in every case, and each case that lets him through must then name him.
 */
export const ROSTER = {
  partner: rowOf('partner', { role: 'partner' }),
  manager: rowOf('manager', { role: 'manager' }),
  accountant: rowOf('accountant', { role: 'accountant' }),
  cashier: rowOf('cashier', { role: 'cashier' }),
  /** A cashier who was given the expenses, and from whom the catalogue was taken. */
  granted: rowOf('granted', { role: 'cashier', grants: { manageExpenses: true, manageCatalogue: false } }),
  /** A cashier who only sells. */
  seller: rowOf('seller', { role: 'cashier', grants: { manageCatalogue: false, managePayments: false } }),
  /** An accountant who may only open closed books again. */
  reopener: rowOf('reopener', {
    role: 'accountant',
    grants: {
      reopenBooks: true,
      manageExpenses: false,
      seeReports: false,
      deletePayments: false,
      adjustAccounts: false,
      seeActivity: false,
    },
  }),
  engineer: rowOf('engineer', { role: 'engineer', projects: ['p1'], grants: { manageExpenses: true } }),
  /** A partner whose password was reset after he signed in. */
  signedOut: rowOf('signedOut', { role: 'partner', signedOutAt: '2026-03-01T08:00:00.000Z' }),
}

/**
 * Ties the lists of allowed people to the keys of the roster, so that a misspelt name does not
 * compile. The owner is recognised because his uid is that of the business, and the stranger
 * because no row is found for him; hence neither can come from the roster.
 */
export type Person = keyof typeof ROSTER | 'owner' | 'stranger'

/** Stands for whoever asks. */
export const HIMSELF = '(himself)'

/** The server's time at every request. */
export const NOW = StoredTimestamp.fromMillis(Date.parse('2026-02-02T08:00:00.000Z'))

/** Documents that the rules look up beside the one asked for. */
export const OTHER_DOCUMENTS = {
  'users/owner/invoices/sold': { createdBy: 'cashier' },
  'users/owner/staffCustodies/his': { holderUid: 'engineer', methodId: 'custody-his' },
  'users/owner/staffCustodies/others': { holderUid: 'cashier', methodId: 'custody-others' },
  'users/owner/purchases/bought': { createdBy: 'cashier', paidLater: [{ by: 'seller', amount: 2 }] },
  'users/owner/trash/purchase-gone': {
    payload: { purchase: { createdBy: 'cashier', paidLater: [{ by: 'seller', amount: 2 }] } },
  },
}

/**
 * One request, put in turn by everybody, and the full list of those who may make it. A case stands
 * by itself: nothing is written when it is judged, so no case can rely on what an earlier one did.
 */
export type AccessCase = {
  /**
   * Completes the test title "who may …", so it is worded as an infinitive without "to", such as
   * "delete a sale".
   */
  readonly to: string
  /**
   * `get` and `list` share the `read` rule but not always the answer, since a query is judged by
   * its filters and a `get` by the document. The engineer may get `projects/p1`, yet he may not
   * list `projects` without a filter. `listGroup` is sent as a `list` with `isGroup` set, and
   * reaches the collections of that name in every business.
   */
  readonly operation: 'get' | 'list' | 'listGroup' | 'create' | 'update' | 'delete'
  /**
   * The path of a collection for `list`, the bare name of one for `listGroup`, and the path of a
   * document for everything else: `users/owner/invoices` against `users/owner/invoices/i`. The
   * last segment of a document's path is the id that the rules see, which matters where it must
   * match a uid, as in `counters/cashier`.
   */
  readonly path: string
  /**
   * Left out, the document is not there, which differs from `{}`, a document without fields. The
   * seller may delete a sale that is gone but not the cashier's stored one, and the engineer may
   * learn that a photo is gone but not read the attachment of the owner.
   */
  readonly before?: DocumentData
  /** For an update, only the fields that change; `undefined` removes one. */
  readonly after?: DocumentData
  /** The fields that a query asks to be equal. */
  readonly where?: DocumentData
  /**
   * Complete and exact: a person too many fails the case just as one too few does. The order is
   * free, because the test sorts the names, but nobody may appear twice, since each person is
   * asked once. An empty list refuses the owner as well.
   */
  readonly allowed: readonly Person[]
}

/**
 * Under `users/owner` these two pass by their right to wipe the books before the rule of the
 * collection is asked. That is why they may delete the settings, although `delete` stands at
 * `nobody` there. The passage has limits: stale `linesAsOf` is refused before it, a collection
 * without a rule never reaches it, and outside `users` it does not exist, so that not even they
 * may change an event of the audit log.
 */
const OWNERS: Person[] = ['owner', 'partner']
/**
 * The manager joins the owners in undoing the work of others, such as deleting a sale or a
 * purchase bill. He has no passage around the rules, though: writing a new sale in the cashier's
 * name, rewriting a trace and handing out grants stay with `OWNERS`.
 */
const MANAGERS: Person[] = [...OWNERS, 'manager']
/**
 * Adds the accountant, who may delete a payment but not a sale. The groups grow step by step, but
 * the roles are no ladder: the audit log is open to the owners and the accountant and closed to
 * the manager, so that case spells out its people and does not use this list.
 */
const BOOKKEEPERS: Person[] = [...MANAGERS, 'accountant']
/**
 * `granted` is a cashier whom only his grant of `manageExpenses` puts here; the plain cashier may
 * not schedule an expense. The reopener is an accountant without that right and so is left out.
 * The engineer has the same grant in his row and is missing all the same: the cases demand that it
 * does not let him hire or post an adjustment.
 */
const EXPENSE_KEEPERS: Person[] = [...BOOKKEEPERS, 'granted']
/**
 * Eight people: the owner and all of the roster but the engineer and `signedOut`. With the seller
 * and the reopener in it, a case for this list also proves that the rule asks for no right that
 * was taken from either of them. Where a rule does ask for one, the case has to begin from a
 * smaller group.
 */
const OFFICE: Person[] = [...EXPENSE_KEEPERS, 'cashier', 'seller', 'reopener']
/**
 * The seven who remain once the seller is gone, whose row takes `managePayments` from him. The
 * reopener and `granted` stay, as their grants do not touch that right. In "receive a rep's cash"
 * the record even names the seller in `openedBy`, and he must still be refused.
 */
const CASH_KEEPERS: Person[] = OFFICE.filter((person) => person !== 'seller')
/**
 * Everybody whose membership is in force, nine in all. In a case about a building site this list
 * means that the engineer passes because the project, the custody or the document is his; the same
 * request for project `p2` falls back to `OFFICE`.
 */
const MEMBERS: Person[] = [...OFFICE, 'engineer']

/**
 * A case in short form, so that each fits on one line of a table. The four parts that every case
 * needs come by position, and `more` holds the documents or the filter, which many cases do
 * without.
 */
type Row = [
  to: string,
  operation: AccessCase['operation'],
  path: string,
  allowed: Person[],
  more?: Partial<AccessCase>,
]

/**
 * Joins the two parts of the path as they are, so `root` has to end in a slash unless it is empty:
 * `users/owner/` and `invoices/i` give `users/owner/invoices/i`. `more` is spread last and would
 * win over a value given by position.
 */
const under = (root: string, rows: Row[]): AccessCase[] =>
  rows.map(([to, operation, path, allowed, more]) => ({ to, operation, path: root + path, allowed, ...more }))

/**
 * Written by the cashier, so that he is let through as its author where the seller, who has the
 * same role, is refused: changing the total is for the managers and the cashier. Cases about one's
 * own sale put `HIMSELF` over `createdBy`. The type and the customer are there so that an update
 * has something to change, as from `c1` to `c2`.
 */
const sale = { type: 'sale', total: 9_000, customerId: 'c1', createdBy: 'cashier' }
/**
 * Two people have a claim on it: the seller took the payment, and the sale `sold` that it belongs
 * to was written by the cashier, as `OTHER_DOCUMENTS` says. This tells the rules apart. Both may
 * delete the payment, but of the two only the seller may lower it or move it to another sale. Were
 * both records by one person, a rule that looked at the wrong one would pass unnoticed.
 */
const payment = { amount: 9_000, method: 'cash', invoiceId: 'sold', createdBy: 'seller' }
/**
 * The cashier has no right to manage expenses, so he can change or delete this one only as its
 * author; the seller and the reopener, who did not write it, are refused. Recording it again from
 * another phone changes the amount from 4,000 to 4,001, so that the update is a real change and
 * not a repetition.
 */
const expense = { amount: 4_000, createdBy: 'cashier' }
/**
 * `fromCustody('his')` gives `custodyId: 'his'` and `method: 'custody-his'`, the pair that the
 * stored custody of the engineer has. The fields must agree: with the custody named but `method`
 * set to `cash`, the money would leave the cash box, and the engineer is refused. `others` is a
 * real custody too, held by the cashier, so it is refused to the engineer for its holder and not
 * for being absent.
 */
const fromCustody = (id: string) => ({ custodyId: id, method: `custody-${id}` })
/**
 * An expense that meets every condition set to the engineer: it is paid from his custody, names
 * him as holder and author, and lies on his project `p1`. The cases then spoil one thing at a
 * time, such as project `p2`, no holder or another's custody, and each alone must leave only the
 * office. Having no project at all is allowed. Those that create it put `HIMSELF` over
 * `createdBy`, or the office would be refused for writing in the engineer's name.
 */
const spend = {
  ...fromCustody('his'),
  amount: 4_000,
  projectId: 'p1',
  custodyHolder: 'engineer',
  createdBy: 'engineer',
}
/**
 * Added by the owner, so nobody else in the office can pass as its author. The case in which the
 * asker added it himself expects the same people, which shows that authorship gives no right to a
 * price. Stock is apart from the prices: anybody in the office may move it from 5 to 4, while the
 * seller and the reopener may not touch `salePrice` or `wholesalePrice`.
 */
const product = { salePrice: 3_000, wholesalePrice: 2_500, stock: 5, createdBy: 'owner' }
/**
 * `kind` decides who may purge it, and the cases replace it: an invoice is for the managers, a
 * payment for the bookkeepers as well, a closing for the whole office. `by` names the owner, who
 * may do all this anyway, so that nobody gets through merely for having deleted it himself. With
 * `by: 'engineer'` the engineer may take it back, though the trash is otherwise closed to him.
 */
const trashed = { kind: 'invoice', by: 'owner', payload: { kind: 'invoice' } }
/**
 * Days are compared as texts, which works because the year comes first. From `2025-12-31`, a move
 * to `2025-11-30` is smaller and opens days again, which the reopener may do; `2026-01-31` is
 * larger and takes the right to manage settings. A lock that is removed counts as an empty text,
 * smaller than any day, and so as opening everything.
 */
const closed = { booksClosedThrough: '2025-12-31' }
/**
 * Only fields that differ are judged, each by its own rule. Adding a deposit's method sends
 * `theme` again with equal content in a new object; were that taken for a change, the whole office
 * could not add a method, since `theme` needs `manageSettings`. The lock is missing here, so
 * closing the books starts from an empty text and moves forward.
 */
const settings = { key: 'app', decimals: 3, theme: { mode: 'dark' }, paymentMethods: [{ id: 'cash' }] }

// biome-ignore format: one case to a line
const BOOKS = under('users/owner/', [
  ['read the invoices', 'list', 'invoices', OFFICE],
  ['write a sale', 'create', 'invoices/i', OFFICE, { after: { ...sale, createdBy: HIMSELF } }],
  ["put the cashier's sale back from the trash", 'create', 'invoices/i', [...MANAGERS, 'cashier'], { after: { ...sale, updatedBy: HIMSELF } }],
  ['tag or renumber a sale', 'update', 'invoices/i', OFFICE, { before: sale, after: { tags: ['t'], number: '2' } }],
  ['change what a sale came to', 'update', 'invoices/i', [...MANAGERS, 'cashier'], { before: sale, after: { total: 1 } }],
  ['change a quote', 'update', 'invoices/i', OFFICE, { before: { ...sale, type: 'quote' }, after: { total: 1 } }],
  ['turn a sale into a quote', 'update', 'invoices/i', [...MANAGERS, 'cashier'], { before: sale, after: { type: 'quote' } }],
  ['make a quote a sale in the same document', 'update', 'invoices/i', [...MANAGERS, 'cashier'], { before: { ...sale, type: 'quote' }, after: { type: 'sale' } }],
  ['correct the costs of a sale', 'update', 'invoices/i', OFFICE, { before: { ...sale, updatedAt: '2' }, after: { items: [], linesAsOf: '2' } }],
  ['correct the costs of a sale that another has edited since', 'update', 'invoices/i', [], { before: { ...sale, updatedAt: '2' }, after: { items: [], linesAsOf: '1' } }],
  ['merge products on a bill that another has edited since', 'update', 'purchases/p', [], { before: { updatedAt: '2' }, after: { items: [], linesAsOf: '1' } }],
  ['mark a quote as accepted', 'update', 'invoices/i', OFFICE, { before: { ...sale, type: 'quote' }, after: { quoteStatus: 'accepted' } }],
  ['move a sale to another customer', 'update', 'invoices/i', [...MANAGERS, 'cashier'], { before: sale, after: { customerId: 'c2' } }],
  ["make another's sale his own", 'update', 'invoices/i', [...MANAGERS, 'cashier'], { before: sale, after: { createdBy: HIMSELF } }],
  ['delete a sale', 'delete', 'invoices/i', [...MANAGERS, 'cashier'], { before: sale }],
  ['delete a sale that is gone', 'delete', 'invoices/i', OFFICE],
  ['number a receipt', 'update', 'payments/p', OFFICE, { before: payment, after: { receiptNumber: 1 } }],
  ["write a sale in the cashier's name", 'create', 'invoices/i', [...OWNERS, 'cashier'], { after: sale }],
  ['lower a payment', 'update', 'payments/p', [...BOOKKEEPERS, 'seller'], { before: payment, after: { amount: 1 } }],
  ['say that a payment was by card', 'update', 'payments/p', [...BOOKKEEPERS, 'seller'], { before: payment, after: { method: 'card' } }],
  ['say that a payment came from credit', 'update', 'payments/p', [...BOOKKEEPERS, 'seller'], { before: payment, after: { fromBalance: true } }],
  ['move a payment to another sale', 'update', 'payments/p', [...BOOKKEEPERS, 'seller'], { before: payment, after: { invoiceId: 'other' } }],
  ["collect in the seller's name", 'create', 'payments/p', [...OWNERS, 'seller'], { after: payment }],
  ["put the seller's payment back from the trash", 'create', 'payments/p', [...BOOKKEEPERS, 'seller'], { after: { ...payment, updatedBy: HIMSELF } }],
  ['delete a payment', 'delete', 'payments/p', [...BOOKKEEPERS, 'seller', 'cashier'], { before: payment }],
  ['move stock', 'update', 'catalog/c', OFFICE, { before: product, after: { stock: 4, usageCount: 1 } }],
  ['change a price', 'update', 'catalog/c', [...EXPENSE_KEEPERS, 'cashier'], { before: product, after: { salePrice: 1 } }],
  ['change the price of what he added', 'update', 'catalog/c', [...EXPENSE_KEEPERS, 'cashier'], { before: { ...product, createdBy: HIMSELF }, after: { salePrice: 1 } }],
  ['change a wholesale price', 'update', 'catalog/c', [...EXPENSE_KEEPERS, 'cashier'], { before: product, after: { wholesalePrice: 1 } }],
  ['delete a product', 'delete', 'catalog/c', [...MANAGERS, 'cashier'], { before: product }],
  ['add a customer', 'create', 'customers/c', OFFICE, { after: {} }],
  ['delete a customer', 'delete', 'customers/c', MANAGERS, { before: { createdBy: 'owner' } }],
  ['own a customer whom another added', 'update', 'customers/c', MANAGERS, { before: { createdBy: 'manager' }, after: { createdBy: HIMSELF } }],
  ['correct the phone of a customer', 'update', 'customers/c', OFFICE, { before: { createdBy: 'owner', creditLimit: 9 }, after: { phone: '1' } }],
  ['raise what a customer may owe', 'update', 'customers/c', [...MANAGERS, 'cashier'], { before: { createdBy: 'owner', creditLimit: 9 }, after: { creditLimit: 99 } }],
  ['give a customer more time to pay', 'update', 'customers/c', [...MANAGERS, 'cashier'], { before: { createdBy: 'owner' }, after: { paymentTermsDays: 90 } }],
  ['delete a supplier', 'delete', 'suppliers/s', EXPENSE_KEEPERS, { before: { createdBy: 'owner' } }],
  ['delete a purchase bill', 'delete', 'purchases/p', MANAGERS, { before: { createdBy: 'owner' } }],
  ['take back the purchase bill that he wrote', 'delete', 'purchases/p', OFFICE, { before: { createdBy: HIMSELF } }],
  ['delete a return to a supplier', 'delete', 'purchaseReturns/r', MANAGERS, { before: { createdBy: 'owner' } }],
  ["give a supplier in the owner's name", 'create', 'suppliers/s', ['owner', 'partner'], { after: { createdBy: 'owner' } }],
  ['delete a repair ticket', 'delete', 'workOrders/w', MANAGERS, { before: { createdBy: 'owner' } }],
  ['take back the ticket that he wrote', 'delete', 'workOrders/w', OFFICE, { before: { createdBy: HIMSELF } }],
  ["put the owner's closing back", 'create', 'closings/c', OFFICE, { after: { createdBy: 'owner', updatedBy: HIMSELF } }],
  ['post the same schedule on two phones', 'update', 'recurring/r', OFFICE, { before: { createdBy: 'owner' }, after: { createdBy: HIMSELF } }],
  ["replace a sale's stock moves", 'delete', 'stockMoves/m', OFFICE, { before: { createdBy: 'owner' } }],
  ["book a driver's shortfall", 'create', 'payroll/p', OFFICE, { after: {} }],
  ["change another's payment of a salary", 'update', 'payroll/p', EXPENSE_KEEPERS, { before: { amount: 9_000, createdBy: 'owner' }, after: { amount: 1 } }],
  ["delete another's payment of a salary", 'delete', 'payroll/p', EXPENSE_KEEPERS, { before: { amount: 9_000, createdBy: 'owner' } }],
  ['file a salary under a project', 'update', 'payroll/p', OFFICE, { before: { amount: 9_000, createdBy: 'owner' }, after: { projectId: 'p1' } }],
  ['record an expense', 'create', 'expenses/e', OFFICE, { after: { ...expense, createdBy: HIMSELF } }],
  ['change an expense', 'update', 'expenses/e', [...EXPENSE_KEEPERS, 'cashier'], { before: expense, after: { amount: 1 } }],
  ['record a due expense that another phone has recorded', 'update', 'expenses/e', [...EXPENSE_KEEPERS, 'cashier'], { before: expense, after: { amount: 4_001, createdBy: HIMSELF } }],
  ['unlink an expense from its project', 'update', 'expenses/e', MEMBERS, { before: spend, after: { projectId: undefined } }],
  ['delete an expense', 'delete', 'expenses/e', [...EXPENSE_KEEPERS, 'cashier'], { before: expense }],
  ['schedule an expense', 'create', 'expenseSchedules/s', EXPENSE_KEEPERS, { after: {} }],
  ['hire', 'create', 'employees/e', EXPENSE_KEEPERS, { after: {} }],
  ['post an adjustment', 'create', 'manualEntries/m', EXPENSE_KEEPERS, { after: {} }],
  ['add a stamp', 'create', 'stamps/s', MANAGERS, { after: {} }],
  ['read the staff files', 'list', 'hrFiles', EXPENSE_KEEPERS],
  ['correct a punch', 'create', 'attendanceFixes/f', EXPENSE_KEEPERS, { after: {} }],
  ['read the work schedules', 'list', 'schedules', EXPENSE_KEEPERS],
  ['change a work schedule', 'update', 'schedules/s', [...MANAGERS, 'granted'], { before: {}, after: { name: 'x' } }],

  ['add a plan for members', 'create', 'memberPlans/m', [...MANAGERS, 'cashier'], { after: { createdBy: HIMSELF } }],
  ["delete a member's term", 'delete', 'memberSubs/m', MANAGERS, { before: { createdBy: 'owner' } }],
  ['price a list', 'update', 'priceLists/l', [...MANAGERS, 'cashier'], { before: {}, after: { prices: { p: 1 } } }],
  ["write down a rep's van", 'create', 'vanLoads/v', [...BOOKKEEPERS, 'seller'], { after: { repUid: 'seller' } }],
  ["take over another's van", 'update', 'vanLoads/v', BOOKKEEPERS, { before: { repUid: 'owner' }, after: { repUid: HIMSELF } }],
  ["delete a rep's van", 'delete', 'vanLoads/v', [...BOOKKEEPERS, 'seller'], { before: { repUid: 'seller' } }],
  ['open a drawer', 'create', 'shifts/s', OFFICE, { after: { openedBy: HIMSELF } }],
  ['count his drawer', 'update', 'shifts/s', OFFICE, { before: { openedBy: HIMSELF }, after: { closedAt: SIGNED_IN_AT, counted: 1 } }],
  ["count another's drawer", 'update', 'shifts/s', MANAGERS, { before: { openedBy: 'gone' }, after: { closedAt: SIGNED_IN_AT, counted: 1 } }],
  ["count an opening of another's drawer", 'update', 'shifts/s', OFFICE, { before: { openedBy: 'gone' }, after: { drawerOpens: 1 } }],
  ['count a closed drawer anew', 'update', 'shifts/s', MANAGERS, { before: { closedAt: SIGNED_IN_AT, counted: 1 }, after: { counted: 2 } }],
  ['say who shared a closed drawer', 'update', 'shifts/s', MANAGERS, { before: { closedAt: SIGNED_IN_AT }, after: { sharedWith: ['seller'] } }],
  ['count an opening of a closed drawer', 'update', 'shifts/s', OFFICE, { before: { closedAt: SIGNED_IN_AT }, after: { drawerOpens: 1 } }],
  ["delete another's open drawer", 'delete', 'shifts/s', MANAGERS, { before: { openedBy: 'gone' } }],
  ['delete a closed drawer', 'delete', 'shifts/s', MANAGERS, { before: { closedAt: SIGNED_IN_AT } }],
  ["receive a rep's cash", 'create', 'shifts/s', CASH_KEEPERS, { after: { openedBy: 'seller', repCash: true } }],
  ["take a rep's cash into his own drawer", 'create', 'shifts/s', CASH_KEEPERS, { after: { openedBy: 'seller', repCash: true, drawerOf: HIMSELF } }],
  ["put a rep's cash into another's drawer", 'create', 'shifts/s', BOOKKEEPERS, { after: { openedBy: HIMSELF, repCash: true, drawerOf: 'seller' } }],
  ["take a rep's cash out of another's drawer", 'delete', 'shifts/s', BOOKKEEPERS, { before: { repCash: true, drawerOf: 'seller' } }],
  ["make a rep's handover a shift of the till", 'update', 'shifts/s', CASH_KEEPERS, { before: { repCash: true }, after: { repCash: undefined } }],
  ["delete a rep's handover", 'delete', 'shifts/s', CASH_KEEPERS, { before: { repCash: true } }],

  ['read a lease', 'get', 'leases/l', OFFICE, { before: {} }],
  ['write a lease', 'create', 'leases/l', EXPENSE_KEEPERS, { after: { createdBy: HIMSELF } }],
  ['receive a deposit', 'update', 'leases/l', EXPENSE_KEEPERS, { before: { createdBy: 'owner' }, after: { createdBy: 'owner', deposits: {} } }],
  ['delete a rented unit', 'delete', 'units/u', EXPENSE_KEEPERS, { before: {} }],
  ['read a collection that no area keeps', 'get', 'secrets/s', [], { before: {} }],
  ['start a collection that no area keeps', 'create', 'secrets/s', [], { after: {} }],

  ['leave a trace of his deletion', 'create', 'trail/t', MEMBERS, { after: { coll: 'payments', docId: 'p', by: HIMSELF } }],
  ["delete in the cashier's name", 'create', 'voids/v', [...OWNERS, 'cashier'], { after: { number: '7', deletedBy: 'cashier' } }],
  ['delete what another phone has just deleted', 'update', 'voids/v', MEMBERS, { before: { number: '7', total: 9_000, deletedBy: 'owner' }, after: { deletedBy: HIMSELF } }],
  ['rewrite a trace', 'update', 'voids/v', OWNERS, { before: { number: '7', total: 9_000 }, after: { total: 1, deletedBy: HIMSELF } }],
  ['clear a trace on a restore', 'delete', 'trail/t', OFFICE, { before: {} }],
  ['open the trash', 'list', 'trash', OFFICE],
  ['put what he deleted into the trash', 'create', 'trash/t', MEMBERS, { after: { ...trashed, by: HIMSELF } }],
  ["put something into the trash in another's name", 'create', 'trash/t', [...OWNERS, 'engineer'], { after: { ...trashed, by: 'engineer' } }],
  ['purge a deleted sale', 'delete', 'trash/t', MANAGERS, { before: trashed }],
  ['write over a deleted sale', 'update', 'trash/t', MANAGERS, { before: trashed, after: { by: HIMSELF, payload: {} } }],
  ['purge a deleted payment', 'delete', 'trash/t', BOOKKEEPERS, { before: { ...trashed, kind: 'payment' } }],
  ['purge a deleted bill', 'delete', 'trash/t', EXPENSE_KEEPERS, { before: { ...trashed, kind: 'entry', payload: { kind: 'entry', entry: { kind: 'bill' } } } }],
  ['purge a deleted purchase', 'delete', 'trash/t', MANAGERS, { before: { ...trashed, kind: 'purchase' } }],
  ['purge a deleted closing', 'delete', 'trash/t', OFFICE, { before: { ...trashed, kind: 'closing' } }],
  ['take his own deletion back', 'delete', 'trash/t', [...MANAGERS, 'engineer'], { before: { ...trashed, by: 'engineer' } }],

  ['read the settings', 'get', 'meta/settings', MEMBERS, { before: settings }],
  ['change the decimals', 'update', 'meta/settings', MANAGERS, { before: settings, after: { decimals: 2 } }],
  ['change a setting inside a map', 'update', 'meta/settings', MANAGERS, { before: settings, after: { theme: { mode: 'light' } } }],
  ['close the books', 'update', 'meta/settings', MANAGERS, { before: settings, after: closed }],
  ['lift the period lock', 'update', 'meta/settings', [...MANAGERS, 'reopener'], { before: closed, after: { booksClosedThrough: undefined, bookClosings: [] } }],
  ['move the period lock back', 'update', 'meta/settings', [...MANAGERS, 'reopener'], { before: closed, after: { booksClosedThrough: '2025-11-30' } }],
  ['close the books through what is no day', 'update', 'meta/settings', OWNERS, { before: closed, after: { booksClosedThrough: 9 } }],
  ['move the period lock on', 'update', 'meta/settings', MANAGERS, { before: closed, after: { booksClosedThrough: '2026-01-31' } }],
  ["add a deposit's method", 'update', 'meta/settings', OFFICE, { before: settings, after: { theme: { mode: 'dark' }, paymentMethods: [] } }],
  ['set the attendance rules', 'create', 'meta/settings', [...MANAGERS, 'granted'], { after: { key: 'app', hr: {} } }],
  ['add an account to the chart', 'update', 'meta/settings', BOOKKEEPERS, { before: settings, after: { customAccounts: [] } }],
  ['wipe the settings', 'delete', 'meta/settings', OWNERS, { before: settings }],
  ['begin to restore a backup', 'update', 'meta/settings', OWNERS, { before: { ...settings, ...closed }, after: { decimals: undefined, paymentMethods: undefined, booksClosedThrough: undefined, restoring: { to: 'backup' } } }],
  ['end the restore with the period lock of the file', 'update', 'meta/settings', OWNERS, { before: { key: 'app', restoring: { to: 'backup' } }, after: { ...settings, ...closed, restoring: undefined } }],
  ["move the cashier's counter", 'create', 'counters/cashier', [...OWNERS, 'cashier'], { after: { nextNumber: 2 } }],
  ["read the engineer's counter", 'get', 'counters/engineer', [...OWNERS, 'engineer']],
])

// biome-ignore format: one case to a line
const SITES = under('users/owner/', [
  ["read the engineer's project", 'get', 'projects/p1', MEMBERS, { before: {} }],
  ['read another project', 'get', 'projects/p2', OFFICE, { before: {} }],
  ['list the projects', 'list', 'projects', OFFICE],
  ["change the engineer's project", 'update', 'projects/p1', OFFICE, { before: {}, after: { name: 'x' } }],
  ['read the workers', 'list', 'workers', MEMBERS],
  ['read all expenses', 'list', 'expenses', OFFICE],
  ["read his project's expenses", 'list', 'expenses', MEMBERS, { where: { projectId: 'p1' } }],
  ["read another project's diary", 'list', 'siteDiary', OFFICE, { where: { projectId: 'p2' } }],
  ["read his custody's expenses", 'list', 'expenses', MEMBERS, { where: { custodyHolder: 'engineer' } }],
  ["read his custody's feedings", 'list', 'transfers', MEMBERS, { where: { custodyHolder: 'engineer' } }],
  ["read another's custody", 'list', 'staffCustodies', OFFICE, { where: { holderUid: 'cashier' } }],
  ['feed his custody', 'create', 'transfers/t', OFFICE, { after: { custodyHolder: 'engineer' } }],
  ['spend from his custody', 'create', 'expenses/e', MEMBERS, { after: { ...spend, createdBy: HIMSELF } }],
  ['spend on no project', 'create', 'expenses/e', MEMBERS, { after: { ...spend, createdBy: HIMSELF, projectId: undefined } }],
  ['spend on another project', 'create', 'expenses/e', OFFICE, { after: { ...spend, createdBy: HIMSELF, projectId: 'p2' } }],
  ['spend from the cash box', 'create', 'expenses/e', OFFICE, { after: { ...spend, createdBy: HIMSELF, custodyHolder: undefined } }],
  ['spend from the cash box under the name of his custody', 'create', 'expenses/e', OFFICE, { after: { ...spend, createdBy: HIMSELF, method: 'cash' } }],
  ["spend from another's custody", 'create', 'expenses/e', OFFICE, { after: { ...spend, createdBy: HIMSELF, ...fromCustody('others') } }],
  ['say that the cash box paid what he spent', 'update', 'expenses/e', EXPENSE_KEEPERS, { before: spend, after: { amount: 1, method: 'cash' } }],
  ['undo his spend', 'delete', 'expenses/e', [...EXPENSE_KEEPERS, 'engineer'], { before: spend }],
  ['delete what the office booked to his custody', 'delete', 'expenses/e', EXPENSE_KEEPERS, { before: { ...spend, createdBy: 'owner' } }],
  ['add the category of wages', 'create', 'categories/x-wage', MEMBERS, { after: { kind: 'expense' } }],
  ['show the hidden category of wages again', 'update', 'categories/x-wage', MEMBERS, { before: { kind: 'expense', archived: true }, after: { archived: undefined } }],
  ['rename a category', 'update', 'categories/x-wage', OFFICE, { before: { kind: 'expense', name: 'أجور' }, after: { name: 'نثريات' } }],
  ['mark a day on his project', 'create', 'labourDays/d', MEMBERS, { after: { projectId: 'p1' } }],
  ['take over a day of another project', 'update', 'labourDays/d', OFFICE, { before: { projectId: 'p2' }, after: { projectId: 'p1' } }],
  ['attach his photo', 'create', 'documents/d', MEMBERS, { after: { createdBy: HIMSELF } }],
  ['see that his photo is gone', 'get', 'documents/d', MEMBERS],
  ["read another's attachment", 'get', 'documents/d', OFFICE, { before: { createdBy: 'owner' } }],
])

/** All whose records say in whose drawer their cash counts. */
const CASH = ['payments', 'expenses', 'payroll', 'entries', 'purchases', 'transfers']

// biome-ignore format: one case to a line
const DRAWERS_KEPT = ['entries', 'transfers'].flatMap((name) => under(`users/owner/${name}/`, [
  [`put back from the trash what another had paid of ${name} from a third's drawer`, 'create', 'r', OFFICE, { after: { createdBy: 'owner', updatedBy: HIMSELF, drawerOf: 'seller' } }],
]))

// biome-ignore format: one case to a line
const DRAWERS = CASH.flatMap((name) => under(`users/owner/${name}/`, [
  [`put cash of ${name} into another's drawer`, 'create', 'r', BOOKKEEPERS, { after: { createdBy: HIMSELF, drawerOf: 'seller' } }],
  [`say that cash of ${name} went through his own drawer`, 'update', 'r', BOOKKEEPERS, { before: { createdBy: 'owner' }, after: { drawerOf: HIMSELF } }],
  [`take his ${name} out of another's drawer`, 'update', 'r', BOOKKEEPERS, { before: { createdBy: HIMSELF, drawerOf: 'seller' }, after: { drawerOf: undefined } }],
  [`correct his ${name} and leave them in another's drawer`, 'update', 'r', OFFICE, { before: { createdBy: HIMSELF, drawerOf: 'seller' }, after: { amount: 1 } }],
]))

/**
 * `paidFrom('seller', 'cashier')` gives two payments of 2, the cashier's last. The order carries
 * the meaning: the cashier may add or take over the last payment for his own drawer, but a new
 * drawer on the first of two needs a bookkeeper. All amounts are alike, so the cases differ in
 * drawers and number alone.
 */
const paidFrom = (...drawers: string[]) => ({ paidLater: drawers.map((by) => ({ by, amount: 2 })) })
/**
 * Holds the drawer fixed and varies the amount. From 2 to 3, more leaves the seller's drawer,
 * which takes him or a bookkeeper; from 2 to 1 anybody in the office may do it. The 2 must match
 * the bills `bought` and `gone` in `OTHER_DOCUMENTS`: with it a bill comes back as it was, and
 * with 3 it claims a payment that was never recorded.
 */
const paidBySeller = (amount: number) => ({ paidLater: [{ by: 'seller', amount }] })

// biome-ignore format: one case to a line
const PAID_LATER = under('users/owner/purchases/', [
  ["pay the rest of a bill from the cashier's drawer", 'update', 'p', [...BOOKKEEPERS, 'cashier'], { before: paidFrom('seller'), after: paidFrom('seller', 'cashier') }],
  ["lay the last payment of a bill on the cashier's drawer", 'update', 'p', [...BOOKKEEPERS, 'cashier'], { before: paidFrom('seller'), after: paidFrom('cashier') }],
  ['take off what was paid last', 'update', 'p', OFFICE, { before: paidFrom('seller', 'cashier'), after: paidFrom('seller') }],
  ["lay an earlier payment of a bill on another's drawer", 'update', 'p', BOOKKEEPERS, { before: paidFrom('seller', 'cashier'), after: paidFrom('manager', 'cashier') }],
  ["add a payment from another's drawer before one from the cashier's", 'update', 'p', BOOKKEEPERS, { before: {}, after: paidFrom('seller', 'cashier') }],
  ["pay more from the seller's drawer", 'update', 'p', [...BOOKKEEPERS, 'seller'], { before: paidBySeller(2), after: paidBySeller(3) }],
  ["take off a part of what was paid from the seller's drawer", 'update', 'p', OFFICE, { before: paidBySeller(2), after: paidBySeller(1) }],
  ["write a bill that was paid later from the cashier's drawer", 'create', 'p', [...BOOKKEEPERS, 'cashier'], { after: { createdBy: HIMSELF, ...paidFrom('cashier') } }],
  ["write a bill that was paid later from the seller's drawer", 'create', 'p', [...BOOKKEEPERS, 'seller'], { after: { createdBy: HIMSELF, ...paidFrom('seller') } }],
  ["write a bill in the seller's name", 'create', 'p', [...BOOKKEEPERS, 'seller'], { after: { createdBy: 'seller', updatedBy: HIMSELF } }],
  ["put back the cashier's bill, on which the seller has paid", 'create', 'gone', OFFICE, { after: { createdBy: 'cashier', updatedBy: HIMSELF, ...paidBySeller(2) } }],
  ['put it back with more from that drawer', 'create', 'gone', [...BOOKKEEPERS, 'seller'], { after: { createdBy: 'cashier', updatedBy: HIMSELF, ...paidBySeller(3) } }],
  ["put it back in another's name", 'create', 'gone', BOOKKEEPERS, { after: { createdBy: 'manager', updatedBy: HIMSELF, ...paidBySeller(2) } }],
  ['type it anew', 'create', 'anew', OFFICE, { after: { createdBy: HIMSELF, inPlaceOf: 'gone', ...paidBySeller(2) } }],
])

/**
 * `deletedBill('bought', paidBySeller(2))` carries the same author and payments as the stored bill
 * `bought`, so any member may put it into the trash. With `{}` the payments are missing, as on a
 * phone that had not heard of them, and that passes too; with 3 it says more than the bill did.
 * `docId` belongs to the path as well: `bought` filed under `purchase-new` is refused to all but
 * the owners. `by` has to stay at the top level, where `HIMSELF` is replaced.
 */
const deletedBill = (docId: string, paid: DocumentData) => ({
  by: HIMSELF,
  docId,
  payload: { purchase: { createdBy: 'cashier', ...paid } },
})

/** What comes back is as the trash has it. */
// biome-ignore format: one case to a line
const BILLS_IN_TRASH = under('users/owner/trash/', [
  ['delete a bill on which the seller has paid', 'create', 'purchase-bought', MEMBERS, { after: deletedBill('bought', paidBySeller(2)) }],
  ['delete it without having seen that', 'create', 'purchase-bought', MEMBERS, { after: deletedBill('bought', {}) }],
  ['delete what another phone has just deleted', 'create', 'purchase-gone', MEMBERS, { after: deletedBill('gone', paidBySeller(2)) }],
  ['say of a deleted bill that more was paid from that drawer', 'create', 'purchase-bought', [...BOOKKEEPERS, 'seller'], { after: deletedBill('bought', paidBySeller(3)) }],
  ['put a bill into the trash that never was', 'create', 'purchase-new', BOOKKEEPERS, { after: deletedBill('new', paidBySeller(2)) }],
  ['put a deleted bill in the place of another', 'create', 'purchase-new', OWNERS, { after: deletedBill('bought', paidBySeller(2)) }],
])

/**
 * Used as `before`, so that the row under change is the one that `memberOf` reads for the same
 * person. This matters where he changes himself, as when the cashier renames or removes himself.
 * An update sends the whole row with the change laid over it, so `uid` and `shopUid` stay right
 * unless a case alters them; with `shopUid: 'other'` the row is out of its place and everybody is
 * refused.
 */
const { partner, manager, cashier, granted, engineer } = ROSTER
/**
 * The partner's row with the mark of an owner. Without the mark either owner may remove him; with
 * it nobody may, not even the owner of the business. It stays out of `ROSTER`, since it serves
 * only as the document under change, while the partner who asks is still read from his plain row.
 */
const secondOwner = rowOf('partner', { role: 'partner', owner: true })

// biome-ignore format: one case to a line
const TEAM = under('memberships/owner/', [
  ['read the roster', 'list', 'members', MEMBERS],
  ['learn that his session is over', 'get', 'members/signedOut', [...MEMBERS, 'signedOut'], { before: ROSTER.signedOut }],
  ['rename the cashier', 'update', 'members/cashier', [...MANAGERS, 'cashier'], { before: cashier, after: { name: 'x', email: '' } }],
  ['make the cashier an accountant', 'update', 'members/cashier', MANAGERS, { before: cashier, after: { role: 'accountant' } }],
  ['make the cashier a manager', 'update', 'members/cashier', OWNERS, { before: cashier, after: { role: 'manager' } }],
  ['make the manager a cashier', 'update', 'members/manager', OWNERS, { before: manager, after: { role: 'cashier' } }],
  ['give the role of owner', 'update', 'members/cashier', [], { before: cashier, after: { role: 'owner' } }],
  ['give the mark of an owner', 'update', 'members/partner', [], { before: partner, after: { owner: true } }],
  ['grant to the cashier', 'update', 'members/cashier', OWNERS, { before: cashier, after: { grants: { seeCost: true } } }],
  ['grant to the partner', 'update', 'members/partner', ['owner'], { before: partner, after: { grants: { sell: false } } }],
  ['take grants away', 'update', 'members/granted', OWNERS, { before: granted, after: { grants: undefined } }],
  ['drop the grants with the role', 'update', 'members/granted', MANAGERS, { before: granted, after: { role: 'accountant', grants: undefined } }],
  ['give a job, grants rewritten in another order', 'update', 'members/granted', MANAGERS, { before: granted, after: { job: 'rep', grants: { manageCatalogue: false, manageExpenses: true } } }],
  ['give the engineer a project', 'update', 'members/engineer', OWNERS, { before: engineer, after: { projects: ['p1', 'p2'] } }],
  ['undo a forced sign-out', 'update', 'members/cashier', [], { before: cashier, after: { signedOutAt: undefined } }],
  ['point a row at another business', 'update', 'members/cashier', [], { before: cashier, after: { shopUid: 'other' } }],
  ['let the stranger in', 'create', 'members/stranger', [], { after: rowOf('stranger', { shopName: undefined }) }],
  ['give the owner a row', 'create', 'members/owner', [], { after: rowOf('owner', { shopName: undefined }) }],
  ['remove the cashier', 'delete', 'members/cashier', [...MANAGERS, 'cashier'], { before: cashier }],
  ['remove the partner', 'delete', 'members/partner', OWNERS, { before: partner }],
  ["remove an owner's row", 'delete', 'members/partner', [], { before: secondOwner }],
  ["register the cashier's phone", 'update', 'devices/t', ['cashier'], { before: { uid: 'seller' }, after: { uid: 'cashier' } }],
  ["register a stranger's phone", 'create', 'devices/t', [], { after: { uid: 'stranger' } }],
  ['take his phone off after leaving', 'delete', 'devices/t', ['stranger'], { before: { uid: 'stranger' } }],
  ['read the tokens of the phones', 'list', 'devices', []],
])

// biome-ignore format: one case to a line
const ELSEWHERE = under('', [
  ["find the cashier's businesses", 'listGroup', 'members', ['cashier'], { where: { uid: 'cashier' } }],
  ['read every roster', 'listGroup', 'members', []],
  ["read every business's invoices", 'listGroup', 'invoices', [], { where: { uid: 'owner' } }],
  ['read the audit log', 'list', 'audit/owner/events', [...OWNERS, 'accountant']],
  ['add an event', 'create', 'audit/owner/events/e', MEMBERS, { after: { by: HIMSELF, at: NOW } }],
  ["add an event in the engineer's name", 'create', 'audit/owner/events/e', ['engineer'], { after: { by: 'engineer', at: NOW } }],
  ["add an event at the phone's time", 'create', 'audit/owner/events/e', [], { after: { by: HIMSELF, at: StoredTimestamp.fromMillis(0) } }],
  ['change an event', 'update', 'audit/owner/events/e', [], { before: { by: 'owner' }, after: { amount: 1 } }],
  ['delete an event', 'delete', 'audit/owner/events/e', [], { before: { by: 'owner' } }],
  ["read the cashier's conversation", 'list', 'assistant/owner/people/cashier/messages', ['cashier']],
  ["write the engineer's thread", 'create', 'assistant/owner/people/engineer', ['engineer'], { after: {} }],
  ['hide a roster in his own conversation', 'create', 'assistant/owner/people/cashier/members/m', [], { after: { uid: 'stranger', shopUid: 'owner', role: 'cashier' } }],
  ['hide one deeper', 'create', 'assistant/owner/people/cashier/messages/m/members/m', [], { after: { uid: 'stranger' } }],
  ['see who may approve', 'get', 'approvers/owner', OFFICE],
  ['make himself an approver', 'create', 'approvers/owner', [], { after: {} }],
  ['read the configuration', 'get', 'config/app', [...MEMBERS, 'signedOut', 'stranger']],
  ['write the configuration', 'create', 'config/app', [], { after: {} }],
  ["read the owner's account", 'get', 'accounts/owner', [], { before: {} }],
  ['read the invites', 'list', 'invites', []],
])

/**
 * The tests run what is listed here and nothing else, so a new table of cases has no effect until
 * it is added. The order does not matter. `DRAWERS` holds its four cases once for each of the six
 * collections in `CASH`, 24 in all, and a collection added there is tested without further work.
 */
export const ACCESS_CASES: readonly AccessCase[] = [
  ...BOOKS,
  ...DRAWERS,
  ...DRAWERS_KEPT,
  ...PAID_LATER,
  ...BILLS_IN_TRASH,
  ...SITES,
  ...TEAM,
  ...ELSEWHERE,
]
