/** Judges a set of deletions together: which may go, which go along with another, and which stay and why. */

import type { Books } from '@/core/books'
import { settledPaymentIds } from '@/core/money/settlement'
import { projectsByCustomer } from '@/core/projects/project'
import { groupBy, NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { builtOn, builtOnProblem, exchangedMoneyProblem } from '@/core/sales/builtOn'
import type { CapabilitySet } from '@/core/team/capabilities'
import { DRAWER_NAMED, namedDrawerProblem } from '@/core/till/othersDrawers'
import { counted, NOUNS } from '@/core/values/counted'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { anyDayLockProblem } from '@/core/values/refusal'
import { creditSpentBy, entriesOfCustomer, exchangeDifferencesOf, paymentsOfInvoice } from './companions'
import {
  DELETE_KIND_ORDER,
  type DeleteKind,
  type DeleteTarget,
  inKindOrder,
  inOrderOf,
  KIND_COUNT_NOUNS,
  mayDelete,
  type RecordOfKind,
  recordOfKind,
  targetAmount,
  targetLabel,
} from './targets'

/**
 * The keys are the reasons themselves, and `SkipReason` is derived from them, so a new reason
 * cannot be added without its text.
 */
export const SKIP_TEXT = {
  missing: 'لم يعد موجودًا',
  closed_period: 'داخل فترة مقفلة',
  in_closing: 'داخل فاتورة نهائية، احذفها قبله أو معه',
  has_return: 'رجعت منه بضاعة، احذف المرتجع قبله أو معه',
  has_exchange: 'دفع ثمن بضاعة أخرى، احذف فاتورتها قبله أو معه',
  settled: 'ضمن مستحقات بطاقات سُجّل استلامها',
  no_permission: 'ليست لديك صلاحية حذفه',
  drawer_named: DRAWER_NAMED,
  has_documents: 'بقيت له مستندات لم تُحذف',
  has_project: 'له مشروع، احذف المشروع أولًا',
  not_here: 'لا يُحذف من هنا',
} as const

export type SkipReason = keyof typeof SKIP_TEXT

export type SkippedTarget = {
  readonly target: DeleteTarget
  readonly reason: SkipReason
  /**
   * Made when the verdict is noted, and also for a record that is missing.
   */
  readonly label: string
}

export type DeleteTotals = {
  readonly count: number
  /**
   * The amount covers what is in `run`; money that is merely carried is not added.
   */
  readonly byKind: { readonly [Kind in DeleteKind]: { readonly count: number; readonly amount: MoneyAmount } }
  /**
   * Counts targets that were asked for and go with another. Companions that nobody named are left
   * out, and `count` does not include either.
   */
  readonly carried: number
}

export type DeletePreflight = {
  /** What may be deleted, in the order in which to do it. */
  readonly run: readonly DeleteTarget[]
  /** Taken along by a target of `run`, as a payment is by its invoice. */
  readonly carried: readonly DeleteTarget[]
  readonly skipped: readonly SkippedTarget[]
  readonly totals: DeleteTotals
}

type PreflightOptions = {
  readonly can?: CapabilitySet
  /** Who deletes. */
  readonly uid?: string
  /**
   * The last closed day, itself included: a payment of 2024-05-01 is locked when this is
   * 2024-05-01.
   */
  readonly closedThrough?: IsoDay
  /**
   * Lifts the lock on days alone. Rights, drawers, closings and settlements still decide.
   */
  readonly overrideLock?: boolean
}

/**
 * The first two are also the names of lists in `Hearing`, which `note` relies on to file a target.
 * Whatever else is a reason to skip.
 */
type Verdict = 'run' | 'carried' | SkipReason

/** The targets, and what has been decided of them so far. Each kind is judged on the kinds before it. */
type Hearing = Pick<PreflightOptions, 'can' | 'uid'> & {
  /**
   * Stays as it was throughout; what is already decided reaches the later judges as sets of ids.
   */
  readonly books: Books
  readonly closedThrough?: IsoDay
  readonly targetsByKind: ReadonlyMap<DeleteKind, readonly DeleteTarget[]>
  readonly run: DeleteTarget[]
  readonly carried: DeleteTarget[]
  readonly skipped: SkippedTarget[]
}

type Ids = ReadonlySet<RecordId>

const idsOf = (rows: readonly { readonly id: RecordId }[]): Ids => new Set(rows.map(({ id }) => id))

/**
 * The order of the calls matters, not that of the targets. Closings come first because they hold
 * invoices and entries, then invoices because they carry payments, then payments and expenses
 * because both carry entries. Customers come last, since they may go only once what stands on
 * their account is settled.
 */
export function preflightDeletes(
  books: Books,
  targets: readonly DeleteTarget[],
  { can, uid, closedThrough, overrideLock }: PreflightOptions = {},
): DeletePreflight {
  const hearing: Hearing = {
    books,
    can,
    uid,
    closedThrough: overrideLock ? undefined : closedThrough,
    targetsByKind: groupBy(targets, (target) => target.kind),
    run: [],
    carried: [],
    skipped: [],
  }

  // A closing that was refused still holds what it covers; only one that will be deleted lets go.
  // With closing-1 among the targets and allowed, the invoice in it can run.
  const held = heldByClosings(books, idsOf(judgeByDay(hearing, 'closing')))
  const invoices = judgeInvoices(hearing, held)
  const invoiceIds = idsOf(invoices)
  // The first part takes in payments that nobody named, since they go with their invoice. The
  // second gives only those that run by themselves, so a carried payment is not listed twice.
  const payments = [
    ...invoices.flatMap(({ id }) => paymentsOfInvoice(books, id)),
    ...judgePayments(hearing, held, invoiceIds),
  ]
  // Judging the expenses happens inside this expression, and their verdicts are noted on the way.
  // It has to come before the entries, or an exchange difference would be judged as if its expense
  // stayed.
  const carriedEntries = [
    ...creditSpentBy(books, payments),
    ...judgeByDay(hearing, 'expense').flatMap(({ id }) => exchangeDifferencesOf(books, id)),
  ]
  const entries = judgeEntries(hearing, held, idsOf(carriedEntries))
  // Carried and deleted entries are both gone by the time the customer goes, so neither can hold
  // him back.
  judgeCustomers(hearing, held, invoiceIds, idsOf([...carriedEntries, ...entries]))
  // Noted without a lookup, so even one that no longer exists gets this reason and not 'missing'.
  for (const kind of ['purchase', 'product'] as const) {
    for (const id of targetIds(hearing, kind)) note(hearing, { kind, id }, 'not_here')
  }

  const { carried, skipped } = hearing
  // The order of judging is not the order of deleting: expenses are judged before entries but
  // deleted after them. Within a kind the order of the verdicts is kept.
  const run = inKindOrder(hearing.run, DELETE_KIND_ORDER)
  return { run, carried, skipped, totals: totalsOf(books, run, carried.length) }
}

/** Each once, in the order given. */
function targetIds(hearing: Hearing, kind: DeleteKind): Ids {
  return idsOf(hearing.targetsByKind.get(kind) ?? NO_ROWS)
}

function note(hearing: Hearing, target: DeleteTarget, verdict: Verdict): void {
  if (verdict === 'run' || verdict === 'carried') hearing[verdict].push(target)
  else hearing.skipped.push({ target, reason: verdict, label: targetLabel(hearing.books, target) })
}

/** Notes the verdict on every target of a kind, and gives the records that will be deleted. */
function judge<Kind extends DeleteKind>(
  hearing: Hearing,
  kind: Kind,
  verdictOn: (record: RecordOfKind<Kind>) => Verdict,
  ids: Iterable<RecordId> = targetIds(hearing, kind),
): RecordOfKind<Kind>[] {
  const deleted: RecordOfKind<Kind>[] = []
  // Each id is judged once and in turn, so a verdict may build on those before it, as
  // `judgeInvoices` does.
  for (const id of ids) {
    const record = recordOfKind(hearing.books, kind, id)
    // A record that is gone is reported as such before rights are looked at.
    const verdict = record ? verdictOn(record) : 'missing'
    note(hearing, { kind, id }, verdict)
    // Carried records are noted but not returned, because whatever carries them already accounts
    // for them.
    if (record && verdict === 'run') deleted.push(record)
  }
  return deleted
}

/**
 * One closed day among the records is enough to hold them all.
 */
function isLocked({ closedThrough }: Hearing, records: readonly { readonly date: IsoDay }[]): boolean {
  const days = records.map(({ date }) => date)
  return anyDayLockProblem(days, closedThrough) !== null
}

/** Whoever may not say whose drawer the cash was in could not put these back, so he can't delete them. */
function isDrawerNamed({ uid, can }: Hearing, records: Parameters<typeof namedDrawerProblem>[0]): boolean {
  return namedDrawerProblem(records, uid, can) !== null
}

/**
 * Payments have no set of their own: they are held through their invoice.
 */
type Held = { readonly invoices: Ids; readonly entries: Ids; readonly customers: Ids }

/** What the closings that stay cover, and whose they are. */
function heldByClosings(books: Books, deletedClosings: Ids): Held {
  // Closings that were not chosen stay, and so do those that were chosen but refused.
  const staying = (books.closings ?? NO_ROWS).filter(({ id }) => !deletedClosings.has(id))
  return {
    invoices: new Set(staying.flatMap((closing) => closing.invoiceIds ?? NO_ROWS)),
    entries: new Set(staying.flatMap((closing) => closing.entryIds ?? NO_ROWS)),
    customers: new Set(staying.flatMap(({ party, partyId }) => (party === 'customer' ? partyId : NO_ROWS))),
  }
}

/** Nothing holds a closing or an expense: only the right and the day decide. */
function judgeByDay(hearing: Hearing, kind: 'closing' | 'expense') {
  // Several reasons may apply and only the first is shown, so the order of the checks decides what
  // the user reads.
  return judge(hearing, kind, (record) => {
    if (!mayDelete(hearing.can, kind)) return 'no_permission'
    if (isDrawerNamed(hearing, [record])) return 'drawer_named'
    return isLocked(hearing, [record]) ? 'closed_period' : 'run'
  })
}

function judgeInvoices(hearing: Hearing, held: Held) {
  const { books, can } = hearing
  const settled = settledPaymentIds(books.settlements)
  // Invoices already allowed to go in this pass. What is built on a document no longer holds it
  // once it is in here.
  const gone = new Set<RecordId>()
  return judge(
    hearing,
    'invoice',
    (invoice) => {
      // They go with the invoice, so their drawers, days and settlements count against it. The
      // right to delete payments is not asked for: the right to delete the invoice is enough.
      const payments = paymentsOfInvoice(books, invoice.id)
      if (!mayDelete(can, 'invoice')) return 'no_permission'
      if (isDrawerNamed(hearing, payments)) return 'drawer_named'
      if (held.invoices.has(invoice.id)) return 'in_closing'
      if (isLocked(hearing, [invoice, ...payments])) return 'closed_period'
      if (payments.some(({ id }) => settled.has(id))) return 'settled'
      // If invoice-1 and its return invoice-2 are chosen but the new goods stay, the return is
      // judged first and refused, so it is not in `gone` and invoice-1 is refused as well. With
      // all three chosen, the new goods go first and free the other two in turn.
      if (builtOnProblem(books.invoices, invoice.id, (id) => gone.has(id))) {
        return invoice.type === 'return' ? 'has_exchange' : 'has_return'
      }
      // Added only after the last check; any earlier, a refused document would release the one
      // beneath it.
      gone.add(invoice.id)
      return 'run'
    },
    // What was built on a document goes first, and so lets go of it.
    inOrderOf(targetIds(hearing, 'invoice'), (id) => builtOn(books.invoices, id).map((above) => above.id)),
  )
}

function judgePayments(hearing: Hearing, held: Held, deletedInvoices: Ids) {
  const settled = settledPaymentIds(hearing.books.settlements)
  return judge(hearing, 'payment', (payment) => {
    // Comes before the right and the other checks, as the invoice has already passed them on
    // behalf of its payments.
    if (deletedInvoices.has(payment.invoiceId)) return 'carried'
    if (!mayDelete(hearing.can, 'payment')) return 'no_permission'
    if (isDrawerNamed(hearing, [payment])) return 'drawer_named'
    // Closings list invoices and entries, so a payment is looked up by the invoice it pays.
    if (held.invoices.has(payment.invoiceId)) return 'in_closing'
    if (isLocked(hearing, [payment])) return 'closed_period'
    if (exchangedMoneyProblem(hearing.books.invoices, payment)) return 'has_exchange'
    return settled.has(payment.id) ? 'settled' : 'run'
  })
}

function judgeEntries(hearing: Hearing, held: Held, carriedEntries: Ids) {
  const settled = settledPaymentIds(hearing.books.settlements)
  return judge(hearing, 'entry', (entry) => {
    // Must come first: an exchange difference that the user may not delete alone still goes with
    // its expense.
    if (carriedEntries.has(entry.id)) return 'carried'
    // The entry is passed along because the right depends on its kind: without the right to manage
    // expenses, an exchange difference is refused while an opening balance may go.
    if (!mayDelete(hearing.can, 'entry', entry)) return 'no_permission'
    if (isDrawerNamed(hearing, [entry])) return 'drawer_named'
    if (held.entries.has(entry.id)) return 'in_closing'
    if (isLocked(hearing, [entry])) return 'closed_period'
    // Settlements list ids of entries too, for card money that no longer pays a sale.
    return settled.has(entry.id) ? 'settled' : 'run'
  })
}

/** A customer takes the entries that are left of his account with him; his documents must go first. */
function judgeCustomers(hearing: Hearing, held: Held, deletedInvoices: Ids, goneEntries: Ids): void {
  const settled = settledPaymentIds(hearing.books.settlements)
  // An invoice without a customer adds undefined, which matches no customer.
  const withInvoices = new Set<RecordId | undefined>()
  for (const { id, customerId } of hearing.books.invoices ?? NO_ROWS) {
    if (!deletedInvoices.has(id)) withInvoices.add(customerId)
  }
  judge(hearing, 'customer', (customer) => {
    // Only what is left of the account is judged. An entry that was chosen but refused is still
    // here and can hold the customer too.
    const entries = entriesOfCustomer(hearing.books, customer.id).filter(({ id }) => !goneEntries.has(id))
    if (!mayDelete(hearing.can, 'customer')) return 'no_permission'
    if (isDrawerNamed(hearing, entries)) return 'drawer_named'
    if (withInvoices.has(customer.id) || held.customers.has(customer.id)) return 'has_documents'
    // The closing that holds the entry stays, so the entry cannot go with him.
    if (entries.some(({ id }) => held.entries.has(id))) return 'has_documents'
    // It would go on being billed to him.
    if (projectsByCustomer(hearing.books.projects).has(customer.id)) return 'has_project'
    // An opening balance of 2024-01-01 keeps him when the books are closed through 2024-01-31,
    // even if his invoice goes.
    if (isLocked(hearing, entries)) return 'closed_period'
    return entries.some(({ id }) => settled.has(id)) ? 'settled' : 'run'
  })
}

function totalsOf(books: Books, run: readonly DeleteTarget[], carried: number): DeleteTotals {
  const runByKind = groupBy(run, (target) => target.kind)
  // Walks the fixed order and not the groups, so a kind with nothing to delete is still there with
  // a count of 0 and `totalsText` can read it without a check.
  const byKind = DELETE_KIND_ORDER.map((kind) => {
    const ofKind = runByKind.get(kind) ?? NO_ROWS
    return [kind, { count: ofKind.length, amount: sumOf(ofKind, (target) => targetAmount(books, target)) }]
  })
  return { count: run.length, byKind: Object.fromEntries(byKind), carried }
}

export function totalsText({ byKind }: DeleteTotals): string {
  return DELETE_KIND_ORDER.filter((kind) => byKind[kind].count > 0)
    .map((kind) => counted(byKind[kind].count, KIND_COUNT_NOUNS[kind]))
    .join('، ')
}

/** So many documents. A customer who goes alone is none: `first` is the kind of the first of them. */
export function documentsText(count: number, first?: DeleteKind): string {
  // `first` matters only when the count is 1; a customer among several is counted as a document.
  return counted(count, count === 1 && first === 'customer' ? NOUNS.customer : NOUNS.document)
}

export function deletionLabel(count: number, first?: DeleteKind): string {
  return `حذف ${documentsText(count, first)}`
}

export function confirmTitle(count: number, first?: DeleteKind): string {
  return `${deletionLabel(count, first)}؟`
}

/** The reasons in the order in which they first occur. */
export function skippedByReason(
  skipped: readonly SkippedTarget[],
): { reason: SkipReason; text: string; items: SkippedTarget[] }[] {
  const byReason = groupBy(skipped, ({ reason }) => reason)
  // Items keep the order of the verdicts, which runs kind by kind and not as the targets were
  // chosen.
  return [...byReason].map(([reason, items]) => ({ reason, text: SKIP_TEXT[reason], items }))
}
