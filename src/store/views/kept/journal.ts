/**
 * The journal, kept in parts. Each posting rule runs again only for the records that changed, and for those that it
 * posts together with them.
 */

import { movesByPurchaseNamed } from '@/core/accounting/boughtByAmount'
import { inOrderOfClose } from '@/core/accounting/journal/cashMoved'
import { postCreditOf, postCustomersCredit } from '@/core/accounting/journal/creditPostings'
import { postCustomerAccounts } from '@/core/accounting/journal/customerPostings'
import { type DrawerCount, drawerCounts, drawerDays, lateDays } from '@/core/accounting/journal/drawerCounts'
import type { Journal, JournalEntry } from '@/core/accounting/journal/journalEntry'
import {
  inOrderOfTime,
  POSTING_RULES,
  type PostingRule,
  postedBy,
  sortedJournal,
} from '@/core/accounting/journal/journalOf'
import {
  type JournalSources,
  journalInputsOf,
  journalSourcesOf,
  type Ledger,
} from '@/core/accounting/journal/journalOfLedger'
import { withLateCash } from '@/core/accounting/journal/lateCash'
import { postCounts, postDrawers, postHandovers } from '@/core/accounting/journal/moneyPostings'
import { postAppCommissions, postSettlements } from '@/core/accounting/journal/railPostings'
import { postDocuments, postPayments } from '@/core/accounting/journal/salesPostings'
import { postExpenses, postPayroll } from '@/core/accounting/journal/spendingPostings'
import { postStockMoves } from '@/core/accounting/journal/stockPostings'
import { postPurchases, postSupplierAccounts } from '@/core/accounting/journal/supplierPostings'
import { isAppMethod } from '@/core/money/rails'
import type { CardSettlement } from '@/core/money/settlement'
import type { Shift } from '@/core/money/shift'
import { entriesByCustomer, type PartyEntry } from '@/core/parties/partyEntry'
import { movesByIssue, type SiteIssue } from '@/core/projects/site/siteMaterials'
import { changesBetween, noteChanges } from '@/core/records/changes'
import { byId, groupedBy, groupedByEach, NO_ROWS, type Rows, recordsWith } from '@/core/records/lists'
import type { RecordId, StoredRecord } from '@/core/records/record'
import { mendSorted } from '@/core/records/sorted'
import { type Payment, paymentsByInvoice } from '@/core/sales/payment'
import { compareText } from '@/core/values/arabicText'
import { whenBooksClose } from '@/store/views/forgetting'
import { isAlike } from '@/store/views/likeness'
import { keptRows } from './keptRows'

type Part = (sources: JournalSources) => Journal

/**
 * Several rules can share one part, and their entries then come out of one run over the same
 * inputs.
 */
const posting =
  (...rules: PostingRule[]): Part =>
  (sources) =>
    postedBy(rules, journalInputsOf(sources))

/** A rule that posts each record of a collection without a look at the others. */
function postedAlone<Name extends keyof JournalSources>(rule: PostingRule, name: Name): Part {
  // The changed id is also the key of the entries, so this holds just for rules whose entries
  // carry the record's own id as `sourceId` and depend on no other record of the list.
  return keptRows<JournalSources, RecordId, JournalEntry>({
    rule: posting(rule),
    touched: { [name]: ({ id }: StoredRecord) => [id] },
    // The other collections pass through whole, since the rule may look things up in them.
    only: (sources, ids) => ({ ...sources, [name]: recordsWith(ids, sources[name] as Rows<StoredRecord>) }),
    keyOf: ({ sourceId }) => sourceId,
    order: inOrderOfTime,
  })
}

/**
 * For rules whose reach is not known: no record is tied to a key, and the rule gets the full
 * sources on each run.
 */
function postedWhole(rule: PostingRule): Part {
  return keptRows<JournalSources, RecordId, JournalEntry>({
    rule: posting(rule),
    touched: {},
    only: (sources) => sources,
    keyOf: ({ sourceId }) => sourceId,
    order: inOrderOfTime,
  })
}

/** By document: its own entry, and those of its payments. */
const sales = keptRows<JournalSources, RecordId, JournalEntry>({
  rule: posting(postDocuments, postPayments),
  touched: {
    invoices: ({ id }) => [id],
    // A payment touches its document and not itself, because both are posted under the id of the
    // invoice.
    payments: ({ invoiceId }) => [invoiceId],
    projectHolds: ({ invoiceId }) => [invoiceId],
  },
  // Narrows both lists by invoice. If one payment of invoice a changes, a and all its payments are
  // posted again, or the entries of the others would be missing from the group.
  only: (sources, ids) => ({
    ...sources,
    invoices: recordsWith(ids, sources.invoices),
    payments: ids.flatMap((id) => paymentsByInvoice(sources.payments).get(id) ?? NO_ROWS),
  }),
  // Must agree with the keys above. The entry of payment p on invoice a has p as its source and is
  // kept under a; a document, or a payment that is not found, falls back to the source id.
  keyOf: ({ source, sourceId }, { payments }) =>
    (source === 'payment' && byId(payments).get(sourceId)?.invoiceId) || sourceId,
  order: inOrderOfTime,
})

/**
 * A supplier's entry gets no key, so a batch id leads to customers alone.
 */
const entriesByBatch = groupedBy(({ party, batchId }: PartyEntry) =>
  party === 'customer' ? batchId : undefined,
)

/**
 * Payments in money get no key, even when they carry a batch id: here a batch ties spent credit to
 * the entries that it was taken from.
 */
const creditPaymentsByBatch = groupedBy(({ fromBalance, batchId }: Payment) =>
  fromBalance ? batchId : undefined,
)

const idsOf = (rows: Rows<StoredRecord>) => (rows ?? NO_ROWS).map(({ id }) => id)

/**
 * The set drops a record that was reached by two ways, which would otherwise be posted twice. It
 * compares objects, so two copies with one id would both stay.
 */
const inOrderOfIds = <Row extends StoredRecord>(rows: readonly Row[]) =>
  [...new Set(rows)].sort((a, b) => compareText(a.id, b.id))

/** The customers whose credit a payment spent; itself where that entry is gone. */
function accountsOf({ id, fromBalance, batchId = '' }: Payment, { entries }: JournalSources): RecordId[] {
  // Money paid in touches no credit, so it belongs to no account here.
  if (!fromBalance) return []
  const spent = entriesByBatch(entries).get(batchId) ?? NO_ROWS
  // The id of the payment stands in as its key, so that a payment without its entry still has a
  // group to be posted in.
  return spent.length > 0 ? spent.map(({ partyId }) => partyId) : [id]
}

/** By customer: all that was written on his account, with the payments that his credit made. */
const customerAccounts = keptRows<JournalSources, RecordId, JournalEntry>({
  rule: posting(postCustomerAccounts),
  touched: {
    customers: ({ id }) => [id],
    // The payments of the batch are named too, because their key depends on this entry: when it
    // goes, they move from the customer's id to their own.
    entries: ({ partyId, batchId = '' }, { payments }) => [
      partyId,
      ...idsOf(creditPaymentsByBatch(payments).get(batchId)),
    ],
    // Names both keys that the payment can have, its own and the customer's, so it is cleared from
    // the one and posted under the other.
    payments: (payment, sources) => [payment.id, ...accountsOf(payment, sources)],
    // A change to an invoice reaches the accounts whose credit paid for it, by way of its
    // payments.
    invoices: ({ id }, sources) =>
      (paymentsByInvoice(sources.payments).get(id) ?? NO_ROWS).flatMap((payment) =>
        accountsOf(payment, sources),
      ),
  },
  only(sources, ids) {
    // From the ids to entries, and from their batches to the payments. An id can also be that of a
    // payment without an entry, which is why `recordsWith` looks the same ids up among the
    // payments below.
    const entries = ids.flatMap((id) => entriesByCustomer(sources.entries).get(id) ?? NO_ROWS)
    const payments = entries.flatMap(
      ({ batchId = '' }) => creditPaymentsByBatch(sources.payments).get(batchId) ?? NO_ROWS,
    )
    return {
      ...sources,
      entries: inOrderOfIds(entries),
      payments: inOrderOfIds([...payments, ...recordsWith(ids, sources.payments)]),
    }
  },
  keyOf({ sourceId, customerId = sourceId }, sources) {
    const payment = byId(sources.payments).get(sourceId)
    // An entry can have one key, so a payment that spent the credit of several customers is kept
    // under the first. Other entries go by their customer, or by their source where they name
    // none.
    return (payment && accountsOf(payment, sources)[0]) ?? customerId
  },
  order: inOrderOfTime,
})

type AccountEntries = Pick<JournalSources, 'customers'> & {
  readonly ofSales: Journal
  readonly ofAccounts: Journal
  /**
   * Set when a few customers are posted again. Left out on a full run, which then takes the
   * customers from the entries themselves.
   */
  readonly ids?: readonly RecordId[]
}

/**
 * An empty array adds nothing in `flatMap`, so entries without a customer drop out.
 */
const customersOf = (entries: Journal) => entries.flatMap(({ customerId }) => customerId || [])

/** By customer: read from the entries that the two parts before have made for him. */
const customersCredit = keptRows<AccountEntries, RecordId, JournalEntry>({
  rule({ ofSales, ofAccounts, customers, ids = customersOf([...ofSales, ...ofAccounts]) }) {
    const rule: PostingRule = (inputs, post) => {
      // A customer with five entries is listed five times, and the set makes sure that his credit
      // is posted once.
      for (const id of new Set(ids)) postCreditOf(id, [ofSales, ofAccounts], inputs, post)
    }
    return postedBy([rule], journalInputsOf({ customers }))
  },
  touched: {
    ofSales: ({ customerId }) => [customerId],
    ofAccounts: ({ customerId }) => [customerId],
    customers: ({ id }) => [id],
  },
  // Narrows the ids and not the journals, which the rule still receives whole.
  only: (entries, ids) => ({ ...entries, ids }),
  keyOf: ({ sourceId }) => sourceId,
  order: inOrderOfTime,
})

/**
 * Asks the same two kept parts that stand in `PARTS`, so the credit is read from the very entries
 * that end up in the journal.
 */
const creditPart: Part = (sources) =>
  customersCredit({
    ofSales: sales(sources),
    ofAccounts: customerAccounts(sources),
    customers: sources.customers,
  })

/**
 * A payment can stand in more than one settlement, so one id may lead to several.
 */
const settlementsByPayment = groupedByEach(({ paymentIds }: CardSettlement) => paymentIds)

/** A payment by a delivery app, and the payouts that take its estimate back. */
const withPayouts = (ids: readonly RecordId[], { settlements }: JournalSources) => [
  ...ids,
  ...ids.flatMap((id) => idsOf(settlementsByPayment(settlements).get(id))),
]

const appPaymentIds = (payments: readonly Payment[]) =>
  idsOf(payments.filter(({ method }) => isAppMethod(method)))

const appCommissions = keptRows<JournalSources, RecordId, JournalEntry>({
  rule: posting(postAppCommissions),
  touched: {
    payments: (payment, sources) => withPayouts(appPaymentIds([payment]), sources),
    // A payout touches the payments that it lists and the other payouts that list them. If s1 and
    // s2 both name p1, a change to s1 posts s2 again as well.
    settlements: ({ id, paymentIds = NO_ROWS }, sources) => [id, ...withPayouts(paymentIds, sources)],
    // The invoice matters through its payments, and those by other methods than an app are passed
    // over.
    invoices: ({ id }, sources) =>
      withPayouts(appPaymentIds(paymentsByInvoice(sources.payments).get(id) ?? NO_ROWS), sources),
  },
  only(sources, ids) {
    // An id may be that of a payout, whose payments have to be fetched first; the next line then
    // adds the payouts that share them.
    const named = recordsWith(ids, sources.settlements).flatMap(({ paymentIds = NO_ROWS }) => paymentIds)
    const all = withPayouts([...ids, ...named], sources)
    return {
      ...sources,
      payments: inOrderOfIds(recordsWith(all, sources.payments)),
      settlements: inOrderOfIds(recordsWith(all, sources.settlements)),
    }
  },
  keyOf: ({ sourceId }) => sourceId,
  order: inOrderOfTime,
})

const issuesByPurchase = groupedBy(({ purchaseId }: SiteIssue) => purchaseId)

/** Goods that were bought by one purchase share what it has paid. */
const boughtTogether = (purchaseId: RecordId | undefined, { stockMoves }: JournalSources) =>
  purchaseId ? idsOf(movesByPurchaseNamed(stockMoves).get(purchaseId)) : NO_ROWS

/** A site issue is one entry, and every other counted move has its own. */
const countedStock = keptRows<JournalSources, RecordId, JournalEntry>({
  rule: posting(postStockMoves),
  touched: {
    // A move without a site issue uses its own id. The others bought by the same purchase come
    // along, since a change in one shifts the share of each.
    stockMoves: ({ id, siteIssueId = id, boughtBy }, sources) => [
      id,
      siteIssueId,
      ...boughtTogether(boughtBy, sources),
    ],
    // What paid for the goods can be an expense or, on the next line, an account entry; either one
    // leads to the moves that name it.
    expenses: ({ id }, sources) => boughtTogether(id, sources),
    entries: ({ id }, sources) => boughtTogether(id, sources),
    siteIssues: ({ id }, { stockMoves }) => [id, ...idsOf(movesByIssue(stockMoves).get(id))],
    // The purchase reaches stock entries through the site issues that name it.
    purchases: ({ id }, { siteIssues }) => idsOf(issuesByPurchase(siteIssues).get(id)),
  },
  only(sources, ids) {
    const own = recordsWith(ids, sources.stockMoves)
    // From a move to its issue, and then to all moves of that issue, as they make up one entry. If
    // m1 belongs to issue i, asking for m1 brings in i and its other moves, or the entry would
    // come out too small.
    const issueIds = [...ids, ...own.map(({ siteIssueId = '' }) => siteIssueId)]
    const issued = issueIds.flatMap((id) => movesByIssue(sources.stockMoves).get(id) ?? NO_ROWS)
    return {
      ...sources,
      stockMoves: inOrderOfIds([...own, ...issued]),
      siteIssues: recordsWith(issueIds, sources.siteIssues),
    }
  },
  keyOf: ({ sourceId }) => sourceId,
  order: inOrderOfTime,
})

/** Of a rule that is not named here, all is posted anew when something that it reads has changed. */
const KEPT_PARTS = new Map<PostingRule, readonly Part[]>([
  [postPurchases, [postedAlone(postPurchases, 'purchases')]],
  [postSupplierAccounts, [postedAlone(postSupplierAccounts, 'entries')]],
  [postDocuments, [sales]],
  [postPayments, NO_ROWS],
  [postCustomerAccounts, [customerAccounts]],
  [postSettlements, [postedAlone(postSettlements, 'settlements')]],
  [postAppCommissions, [appCommissions]],
  [postExpenses, [postedAlone(postExpenses, 'expenses')]],
  [postPayroll, [postedAlone(postPayroll, 'payroll')]],
  [postStockMoves, [countedStock]],
  [postCustomersCredit, [creditPart]],
  [postDrawers, NO_ROWS],
  [postHandovers, NO_ROWS],
])

/**
 * An empty list is not nullish, so a rule mapped to `NO_ROWS` gets no part at all instead of the
 * fallback. Payments are posted with their documents, and drawers and handovers follow after the
 * counts.
 */
const PARTS = POSTING_RULES.flatMap((rule) => KEPT_PARTS.get(rule) ?? [postedWhole(rule)])

/** The parts under their numbers. */
type Counted = Pick<JournalSources, 'shifts'> & { readonly [part: number]: Journal }

/**
 * A shift stands under each of its days, so a drawer open past midnight is found from either date.
 */
const drawersByDay = groupedByEach(drawerDays)

const drawersBefore = groupedByEach(lateDays)

/**
 * The first ten characters of the time are its date: `2024-05-09T08:00:00.000Z` gives
 * `2024-05-09`.
 */
const openedByDay = groupedBy(({ openedAt }: Shift) => openedAt.slice(0, 10))

/**
 * Leads from a journal entry such as `payment:p` to the shifts that counted it.
 */
const handoversByEntry = groupedByEach(({ countedEntries }: Shift) => countedEntries)

/** Those that were open when it was written, or closed shortly before, and those into which a rep has handed over its cash. */
const drawersWith = ({ id, at }: JournalEntry, counted: Counted) => [
  ...idsOf(drawersByDay(counted.shifts).get(at.slice(0, 10))),
  ...idsOf(drawersBefore(counted.shifts).get(at.slice(0, 10))),
  ...(handoversByEntry(counted.shifts).get(id) ?? NO_ROWS).flatMap((handover) =>
    drawersBeside(handover, counted),
  ),
]

/** With the drawers that were open on the same days: cash that counts in one of them counts in no other. */
const drawersBeside = (shift: Shift, { shifts }: Counted) => [
  shift.id,
  ...drawerDays(shift).flatMap((day) => idsOf(drawersByDay(shifts).get(day))),
]

/** By shift. */
const countsOfDrawers = keptRows<Counted, RecordId, DrawerCount>({
  // `Object.values` gives number keys in rising order, so the journals arrive in the order of
  // `PARTS`. The functions spread into `touched` have the same numbers, so callers must spread the
  // parts in that order too.
  rule: ({ shifts, ...parts }) => drawerCounts(shifts, ...Object.values(parts)),
  touched: {
    ...PARTS.map(() => drawersWith),
    // A shift also bears on the drawers that have its opening day among their late days, whether
    // it came, changed or went.
    shifts: (shift, counted) => [
      ...drawersBeside(shift, counted),
      ...idsOf(drawersBefore(counted.shifts).get(shift.openedAt.slice(0, 10))),
    ],
  },
  only(counted, ids) {
    // The drawers asked for are not enough: cash is shared out among those open together, and a
    // shift opened on a late day has a claim as well. Without them a drawer would count cash that
    // belongs to another.
    const beside = recordsWith(ids, counted.shifts).flatMap((shift) => [
      ...drawersBeside(shift, counted),
      ...lateDays(shift).flatMap((day) => idsOf(openedByDay(counted.shifts).get(day))),
    ])
    return { ...counted, shifts: recordsWith(beside, counted.shifts) }
  },
  keyOf: ({ shift }) => shift.id,
  order: (a, b) => inOrderOfClose(a.shift, b.shift),
})

/** A correction may reach any later drawer, so the counts are compared with each other anew each time. There are few. */
const drawers = keptRows<{ readonly counts: readonly DrawerCount[] }, RecordId, JournalEntry>({
  // The rule reads the counts alone, so the inputs are made from empty sources.
  rule: ({ counts }) => postedBy([(_, post) => postCounts(counts, post)], journalInputsOf({})),
  touched: {},
  only: (all) => all,
  keyOf: ({ sourceId }) => sourceId,
  order: inOrderOfTime,
})

/**
 * An entry matters to a handover if the rep's shift lists its id; entries that no shift lists
 * touch nothing.
 */
const handoversWith = ({ id }: JournalEntry, { shifts }: Counted) => idsOf(handoversByEntry(shifts).get(id))

const handovers = keptRows<Counted, RecordId, JournalEntry>({
  // The journals are passed on in number order, with that of the drawers last, because `closed`
  // below puts it there.
  rule({ shifts, ...parts }) {
    const rule: PostingRule = (inputs, post) => postHandovers(inputs, post, ...Object.values(parts))
    return postedBy([rule], journalInputsOf({ shifts }))
  },
  touched: { ...[...PARTS, drawers].map(() => handoversWith), shifts: ({ id }) => [id] },
  // Narrows the shifts, while the journals stay whole for looking up the entries that a handover
  // counted.
  only: (counted, ids) => ({ ...counted, shifts: recordsWith(ids, counted.shifts) }),
  keyOf: ({ sourceId }) => sourceId,
  order: inOrderOfTime,
})

/**
 * The three belong to one run and must be replaced together: the next mending compares new parts
 * with `parts` and applies the difference to `journal`.
 */
type Kept = {
  readonly parts: readonly Journal[]
  readonly counts: readonly DrawerCount[]
  readonly journal: Journal
}

let last: Kept | undefined

// Otherwise the next books to be opened would be mended from the journal of these.
whenBooksClose(() => {
  last = undefined
})

/** The journal from one of earlier parts; nothing where it has to be put together anew. */
function mended(
  journal: Journal,
  before: readonly Journal[],
  after: readonly Journal[],
): Journal | undefined {
  // Parts are matched by position, which holds because the order of `PARTS` is fixed and the
  // drawers and handovers are always added last.
  const changes = after.map((part, at) => changesBetween(before[at] ?? NO_ROWS, part))
  const known = changes.flatMap((change) => change ?? [])
  // Parts that changed too much give undefined and were dropped above, so a shorter list means
  // that at least one difference is unknown. Mending with the rest would leave old entries of that
  // part in the journal.
  if (known.length < changes.length) return undefined
  const all = {
    gone: known.flatMap(({ gone }) => gone),
    come: known.flatMap(({ come }) => come),
  }
  const next = mendSorted(journal, all, inOrderOfTime)
  // Hands the difference on with the two lists, so that whoever compares them later need not work
  // it out again.
  noteChanges(journal, next, all)
  return next
}

/** What the counts of closed drawers tell, each for itself. */
export function keptDrawerCounts(books: Ledger): readonly DrawerCount[] {
  const sources = journalSourcesOf(books)
  // These counts come without the late cash that `keptJournal` adds, so the two can differ for the
  // same drawer.
  return countsOfDrawers({ ...PARTS.map((part) => part(sources)), shifts: sources.shifts })
}

/** The same list for as long as none of its entries has changed. */
export function keptJournal(books: Ledger): Journal {
  const sources = journalSourcesOf(books)
  const { shifts } = sources
  // Must come first: the counts read these entries, the drawers read the counts, and the handovers
  // read all of them.
  const posted = PARTS.map((part) => part(sources))
  // A sale on the day of a closed drawer has it counted anew, mostly with the same figures.
  const told = withLateCash(countsOfDrawers({ ...posted, shifts }), shifts)
  // Figures that are alike keep the old list, so the drawers are asked with the same object and
  // need not be posted again.
  const counts = last && isAlike(last.counts, told, 2) ? last.counts : told
  const closed = [...posted, drawers({ counts })]
  // Numbers the journals once more, now with the drawers at the place after the last of `PARTS`,
  // where `handovers` expects them.
  const parts = [...closed, handovers({ ...closed, shifts })]
  // Sorts from nothing on the first call, after books were closed, or when a part could not be
  // compared.
  const journal = (last && mended(last.journal, last.parts, parts)) ?? sortedJournal(parts.flat())
  last = { parts, counts, journal }
  return journal
}
