/** The one write that creates or changes a sale, a return or a quote, whichever screen or runner issues it. */

import { haveArrived } from '@/books/frame/arrival'
import { auditLabelOf } from '@/books/frame/auditLabel'
import { afterwards } from '@/books/frame/followUps'
import type { Serial } from '@/books/frame/numbering'
import { assertPeriodOpen } from '@/books/frame/periodLock'
import { getSettings } from '@/books/frame/settings'
import { INVOICES_STILL_LOADING, refuseWhileEffectsLoad } from '@/books/frame/stillLoading'
import { together } from '@/books/frame/together'
import { inTurn, untilOvertaken } from '@/books/frame/turns'
import { spendCredit } from '@/books/parties/credit'
import { customerNow, plannedCustomer } from '@/books/parties/customers'
import { newPayment } from '@/books/parties/putPayment'
import { tellCountsOfNow } from '@/books/stock/acrossPhones'
import { settleUnits } from '@/books/stock/lateUnits'
import { withProductsNow } from '@/books/stock/mergedGoods'
import { invoiceMoved, invoiceSnapshot } from '@/core/activity/snapshots'
import type { Books } from '@/core/books'
import { bankFor } from '@/core/money/paymentMethods'
import { creditFor, invoiceRemainingFor, priorBalanceOf, remainingOnceEdited } from '@/core/parties/remaining'
import { holdsOnSale, retentionAfterEdit } from '@/core/projects/contract/holds'
import { statementSaleProblem } from '@/core/projects/fund/fundStatement'
import { NO_ROWS } from '@/core/records/lists'
import { newId, type RecordId } from '@/core/records/record'
import {
  creditMovedProblem,
  editedSaleProblem,
  isChangedSince,
  linesAtStoredCosts,
} from '@/core/sales/builtOn'
import { withTruePayments } from '@/core/sales/collectedTwice'
import { belowReturnsProblem } from '@/core/sales/dues'
import { markedAsCopy } from '@/core/sales/duplicates'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { type CustomerSnapshot, customerSnapshot, storedSnapshot } from '@/core/sales/partyDetails'
import type { Payment } from '@/core/sales/payment'
import { FIRST_PAYMENT_NOTE, firstPaymentId, sumPayments } from '@/core/sales/payment'
import { capAllocations, linkedAllocations, returnableLines, returnsOfSale } from '@/core/sales/returns'
import type { EditedDocument } from '@/core/sales/returnsFollowing'
import { linesLimitProblem, totalsOnceEdited, withTax } from '@/core/sales/totals'
import { invoiceUnitsProblem, unitsOrderProblem } from '@/core/stock/invoiceUnits'
import { gatheredEditProblem } from '@/core/trash/gathered'
import type { MoneyAmount } from '@/core/values/money'
import { isPositive } from '@/core/values/numbers'
import { changedElsewhere, LedgerRefusal, refuseIf } from '@/core/values/refusal'
import { dueByTerms } from '@/core/wholesale/collections'
import type { WriteBatch } from '@/platform/database/types'
import { getData, storedRow } from '@/store/state/snapshot'
import { recordAudit } from '@/store/team/recordAudit'
import { batchMerge, batchPut } from '@/store/writes/batch'
import { requireUid } from '@/store/writes/paths'
import { documentsOnceEdited, followingReturns, putFollowing } from './followingReturns'
import { paymentsUnder } from './formerCustomer'
import { addedPaymentId, givingWay } from './handedOver'
import { expandedLines, linesInTheirUnits } from './invoiceLines'
import { nextInvoiceNumber } from './invoiceNumber'
import { type FirstMoney, type InvoiceInput, invoiceRecord } from './invoiceRecord'
import { movedPayments } from './movedPayments'
import { storedPaymentsOf } from './paymentsOf'
import { loweredPayments } from './reducePayments'
import { addInvoiceEffects } from './stockEffects'
import { storedInvoice } from './storedInvoice'

const OVER_CAP = 'تغيّرت الكميات المتاحة، أعد فتح الشاشة وحاول مجددًا.'
const LINK_LOST = 'لم يعد أي صنف في هذا الراجع مرتبطًا ببيعه. أعد فتح الراجع وعدّله من جديد.'

/** The input once it is known which document it is. */
type Draft = InvoiceInput & { readonly id: RecordId }

/** A document as it will be stored, with all that its save writes. */
export type PlannedInvoice = {
  readonly invoice: InvoiceRecord
  /** What is paid with it, apart from the customer's credit. */
  readonly payments: readonly Payment[]
  /** The one that it takes. */
  readonly serial?: Serial
  /** What the same batch writes before it. */
  readonly after?: PlannedInvoice
  /**
   * Fills the batch it is handed and commits nothing itself. It is synchronous, so whatever has to
   * be awaited is done while planning.
   */
  readonly write: (writes: WriteBatch) => void
}

/**
 * Planning and writing share one turn, so the rows that the plan was checked against and the batch
 * built from it belong to the same callback. The id is returned because a new document may get it
 * only in plannedInvoice.
 */
export function saveInvoice(input: InvoiceInput): Promise<RecordId> {
  return inTurn(async () => {
    const { invoice, write } = await plannedInvoice(input)
    const isNew = !storedRow('invoices', invoice.id)
    await together((writes) => {
      write(writes)
      if (isNew) tellCountsOfNow(writes)
    })
    return invoice.id
  })
}

/**
 * For an operation that writes more than the document. Everything is checked by the time it ends. A new document
 * may follow `after` another one in the same batch, whose number, money and goods then count as written.
 */
export async function plannedInvoice(input: InvoiceInput, after?: PlannedInvoice): Promise<PlannedInvoice> {
  requireUid()
  const { opened, type } = input
  // What comes back of a sale that has just arrived may be cartons, where cans are counted by now.
  if (type === 'return' && haveArrived('stockMoves', 'catalog', 'batches')) await untilOvertaken(settleUnits)
  // The id is settled here, since the ids of payments and of spent credit are built from it; a
  // blank one counts as none. The form's opened copy goes through withProductsNow just as the
  // draft and the stored row do, so checkEdit compares rows that were treated alike.
  const draft = withProductsNow({
    ...input,
    id: input.id || newId(),
    ...(opened && { opened: { ...opened, invoice: withProductsNow(opened.invoice) } }),
  })
  const found = storedRow('invoices', draft.id)
  // The app ended before the form was emptied, and the list does not show yet that it was saved.
  if (!found && (await storedInvoice(draft.id))) throw new LedgerRefusal(INVOICES_STILL_LOADING)
  const stored = found && withProductsNow(found)
  await checkDraft(draft, stored)
  const { decimals } = await getSettings()
  // What is stored decides between edit and new, not whether the input had an id: an id that no
  // row has yet makes a new document under that id. `after` matters to a new one only.
  const planned = stored
    ? await plannedEdit(draft, stored, decimals)
    : await plannedNew(draft, decimals, after)
  const putProducts = await input.newProducts?.planned()
  if (!putProducts) return planned
  return {
    ...planned,
    write(writes) {
      planned.write(writes)
      putProducts(writes)
    },
  }
}

async function checkDraft(draft: Draft, stored?: InvoiceRecord): Promise<void> {
  // Both dates are handed over, so moving a document from one period to another asks about the
  // period it leaves as well as the one it enters.
  await assertPeriodOpen(draft.date, stored?.date)
  if (stored) {
    refuseWhileEffectsLoad()
    checkEdit(draft, stored)
  }
  if (draft.type === 'return') checkReturnedLines(draft, stored)
  const books = getData()
  refuseIf(invoiceUnitsProblem(draft, books.serialUnits, books.invoices, books))
  // The question is put for the stored row with the new date and lines laid over it, so moving the
  // day alone is checked too.
  if (stored) refuseIf(unitsOrderProblem({ ...stored, date: draft.date, items: draft.items }, books))
}

function checkEdit(draft: Draft, stored: InvoiceRecord): void {
  const { invoices, projectHolds, fundStatements } = getData()
  // Payments are compared along with the document, so money collected elsewhere since the form was
  // opened also stops the save. Input without `opened` skips this comparison.
  if (draft.opened && isChangedSince(draft.opened, stored, sumPayments(storedPaymentsOf(stored.id)))) {
    throw changedElsewhere()
  }
  // A typed name is a customer as well.
  const edited = { ...draft, customerId: draft.customerId || customerOf(draft, stored)?.id }
  // Only a change of total, customer or project asks the fund statements. Correcting a note gets
  // past this line unasked; raising the total from 100 to 120 does not.
  if (movesTheBill(edited, stored)) refuseIf(statementSaleProblem(stored.id, fundStatements))
  const isClaim = projectHolds?.some(({ invoiceId }) => invoiceId === stored.id) ?? false
  const items = linesInTheirUnits(draft.items, stored)
  refuseIf(editedSaleProblem(stored, { ...edited, items }, invoices, isClaim))
}

/** A new day or note leaves the bill as it is. */
function movesTheBill(draft: Draft, stored: InvoiceRecord): boolean {
  // The total is computed afresh with the stored row at hand instead of being read from the draft.
  // The caller must have resolved the customer already, or a typed name would be compared as no
  // customer.
  const { total } = totalsOnceEdited(draft, getData().settings?.decimals, stored)
  return (
    total !== stored.total || draft.customerId !== stored.customerId || draft.projectId !== stored.projectId
  )
}

function checkReturnedLines({ id, items, customerId }: Draft, stored?: InvoiceRecord): void {
  const linked = linkedAllocations(items)
  // A return without any link to a sale has no quantities to be held against and passes. If its
  // stored version did have links, they were lost in the edit, and letting it through would free
  // its lines from the cap.
  if (linked.length === 0) {
    if (stored?.items.some((line) => line.sourceId)) throw new LedgerRefusal(LINK_LOST, 'return_link_lost')
    return
  }
  const saleIds = linked.map(({ invoiceId }) => invoiceId)
  const wanted = { walkIn: !customerId, saleIds, writtenId: id }
  const returnable = returnableLines(getData().invoices, customerId ?? '', wanted)
  if (capAllocations(linked, returnable).refused.length > 0)
    throw new LedgerRefusal(OVER_CAP, 'return_over_cap')
}

/** The document, its number, its customer, its goods and what was paid at once. */
async function plannedNew(typed: Draft, decimals: number, after?: PlannedInvoice): Promise<PlannedInvoice> {
  const draft = typed.asWritten ? typed : { ...typed, ...customerNow(typed) }
  // Looking up the number does not use it up: that happens with `serial.take` in the batch. A
  // document planned before this one hands over its serial, since its number is not stored yet.
  const { number, ...serial } = await nextInvoiceNumber(draft.type, { after: after?.serial })
  const customer = customerOf(draft)
  const customerId = draft.customerId || customer?.id
  const earlier = allThrough(after)
  const books = booksAfter(earlier, customerId)
  // The order matters: the payments need the record's total, the due date needs to know what they
  // leave open, and the copy mark goes on last, on the record as it will be stored.
  const record = recordOf(draft, { number, customerId }, decimals, { books, earlier })
  const { payments, fromCredit } = firstMoneyOf(record, draft, books)
  // With a total of 100, 60 handed over and 40 from credit, nothing is owed and no due date is set
  // from the terms. With 30 from credit, 10 stays open and the terms apply if the draft asks for
  // them.
  const isOwed = record.total > sumPayments(payments) + fromCredit
  const agreed = draft.dueByTerms && isOwed ? withTerms(record) : record
  const invoice = draft.isCopy ? markedAsCopy(agreed, getData().invoices) : agreed
  return {
    invoice,
    payments,
    serial,
    after,
    write(writes) {
      batchPut(writes, 'invoices', invoice)
      serial.take(writes)
      customer?.write(writes)
      // The quote changes in the same batch as the document made from it, so it is not marked
      // accepted without that document.
      if (draft.quoteId) {
        batchMerge(writes, 'invoices', draft.quoteId, { quoteStatus: 'accepted', convertedToId: invoice.id })
      }
      for (const payment of payments) batchPut(writes, 'payments', payment)
      payFromCredit(writes, invoice, fromCredit, `${invoice.id}-credit`)
      addInvoiceEffects(writes, invoice)
    },
  }
}

async function plannedEdit(typed: Draft, stored: InvoiceRecord, decimals: number): Promise<PlannedInvoice> {
  const { items, opened } = typed
  const draft = opened ? { ...typed, items: linesAtStoredCosts(items, opened.invoice, stored) } : typed
  const customer = customerOf(draft, stored)
  // The default runs only for a stored document without a number, so an ordinary edit keeps its
  // own and looks up none.
  const { number = (await nextInvoiceNumber(draft.type)).number } = stored
  const customerId = draft.customerId || customer?.id
  const edited = recordOf(draft, { number, customerId }, decimals, { stored })
  const { payments, leaveOthers } = await paymentsUnder(customerId, stored)
  const invoice = withTruePayments(edited, stored, payments)
  refuseIf(gatheredEditProblem(getData().closings, stored, invoice))
  const returns = await followingReturns({ before: stored, after: invoice }, decimals)
  // From here on, sums are taken from books that already hold the edited document and the returns
  // that follow it, so the check against returns and the remaining amounts do not use the old
  // price.
  const books = { ...getData(), invoices: documentsOnceEdited(invoice, returns) }
  if (invoice.type === 'sale') refuseIf(belowReturnsProblem(invoice, books.invoices))
  const movePayments = movedPayments(stored, invoice.date)
  const writePayments = await settlingPayments(invoice, stored, draft, { payments, books })
  const amount = retentionAfterEdit(stored, invoice)
  const [hold] = holdsOnSale(getData().projectHolds, invoice.id, 'retention')
  return {
    invoice,
    payments: NO_ROWS,
    write(writes) {
      batchPut(writes, 'invoices', invoice)
      customer?.write(writes)
      // First, since the others may delete some of them.
      movePayments(writes)
      leaveOthers(writes)
      writePayments(writes)
      // A claim's hold says what its retention lines say.
      if (hold && amount !== undefined && hold.amount !== amount) {
        batchMerge(writes, 'projectHolds', hold.id, { amount })
      }
      addInvoiceEffects(writes, invoice, stored)
      for (const back of returns) putFollowing(writes, back)
      afterwards(writes, () => {
        // Within this loop `edited` is a before-and-after pair, not the record of the same name
        // above. The document and each return that followed it are judged separately, and
        // auditEdit drops a pair in which nothing moved.
        for (const edited of [{ before: stored, after: invoice }, ...returns]) auditEdit(edited)
      })
    },
  }
}

function withTerms(sale: InvoiceRecord): InvoiceRecord {
  return { ...sale, dueDate: dueByTerms(storedRow('customers', sale.customerId ?? ''), sale.date) }
}

function customerOf({ customerId, customerName: name, customerPhone: phone }: Draft, stored?: InvoiceRecord) {
  // An old one may have a name without an account. So has what came back of it, and the two stay together.
  const isKept = stored && !stored.customerId && stored.customerName === name
  // No customer is planned when the id is known, or when an unchanged name without an account
  // already has returns. Giving only the sale an account would part it from them.
  if (customerId || (isKept && returnsOfSale(getData().invoices, stored.id).length > 0)) return undefined
  return plannedCustomer({ name, phone })
}

type Surroundings = {
  readonly stored?: InvoiceRecord
  readonly books?: Books
  readonly earlier?: readonly PlannedInvoice[]
}

function recordOf(
  draft: Draft,
  { number, customerId }: Pick<InvoiceRecord, 'number' | 'customerId'>,
  decimals: number,
  { stored, books = getData(), earlier = NO_ROWS }: Surroundings,
): InvoiceRecord {
  const { id, taxAmount } = draft
  const totals = totalsOnceEdited(draft, draft.decimals ?? decimals, stored)
  // A tax of 0 counts as given and goes through withTax; only a missing one leaves the computed
  // totals alone.
  const { subtotal, total } = taxAmount === undefined ? totals : withTax(totals, taxAmount)
  refuseIf(linesLimitProblem(draft.items, total))
  // An edit keeps the balance noted at first, even 0. Only a stored row without one, or a new
  // document, has it worked out.
  const priorBalance = stored?.priorBalance ?? owedBefore(draft, customerId, books)
  const items = expandedLines(
    draft,
    stored,
    earlier.map(({ invoice }) => invoice),
  )
  const details = customerDetails(customerId, stored)
  return invoiceRecord(
    draft,
    { id, number, customerId, ...details, priorBalance, items, subtotal, total },
    stored,
  )
}

function owedBefore(
  { id, type }: Draft,
  customerId: RecordId | undefined,
  books: Books,
): MoneyAmount | undefined {
  return customerId && type !== 'quote' ? priorBalanceOf(books, customerId, id) : undefined
}

/** All that the batch writes up to here, in its order. */
function allThrough(planned: PlannedInvoice | undefined): readonly PlannedInvoice[] {
  // If C follows B and B follows A, the result for C is A, B, C.
  return planned ? [...allThrough(planned.after), planned] : NO_ROWS
}

/** The books as this customer finds them. For the documents of others they need not be indexed anew. */
function booksAfter(earlier: readonly PlannedInvoice[], customerId: RecordId | undefined): Books {
  const books = getData()
  const own = earlier.filter(({ invoice }) => customerId && invoice.customerId === customerId)
  if (own.length === 0) return books
  const { invoices = NO_ROWS, payments = NO_ROWS } = books
  return {
    ...books,
    invoices: [...invoices, ...own.map(({ invoice }) => invoice)],
    payments: [...payments, ...own.flatMap((planned) => planned.payments)],
  }
}

function customerDetails(customerId: RecordId | undefined, stored?: InvoiceRecord): CustomerSnapshot {
  const customer = customerId && storedRow('customers', customerId)
  if (customer) return customerSnapshot(customer)
  // With the customer's row gone, the details on the document survive as long as it stays with the
  // same customer. Two missing ids match as well, so an edited sale without an account keeps its
  // own.
  return stored?.customerId === customerId ? storedSnapshot(stored) : {}
}

/** What is handed over comes first, by whichever methods; the customer's credit then covers what it can of the rest. */
function firstMoneyOf(
  invoice: InvoiceRecord,
  { initialPaid = 0, alsoPaid = NO_ROWS, skipAutoCredit, ...initial }: FirstMoney,
  books: Books,
): { payments: Payment[]; fromCredit: MoneyAmount } {
  const { id, type, date, total } = invoice
  const first = {
    amount: initialPaid,
    method: initial.initialMethod || 'cash',
    bankAccountId: initial.initialBankAccountId,
    drawerOf: initial.initialDrawerOf,
  }
  const note = type === 'sale' ? FIRST_PAYMENT_NOTE : undefined
  const handedOver = type === 'quote' ? NO_ROWS : [{ ...first, note }, ...alsoPaid]
  // Counts down as tenders are taken. For a total of 100 and tenders of 70, 50 and 20, it takes
  // 70, then 30 of the 50, and drops the third, so the payments do not exceed the total.
  let left = total
  const paid = handedOver.flatMap((tender, at) => {
    const amount = isPositive(tender.amount) ? Math.min(tender.amount, left) : 0
    // When the total is below zero, the minimum above is negative; the floor keeps such a tender
    // from raising `left`, and it is then dropped.
    left -= Math.max(0, amount)
    // The number in the id is the tender's place in the list, so a first tender of nothing does
    // not shift the others: the next one is still `-paid-1`.
    return amount > 0
      ? { ...tender, id: at === 0 ? firstPaymentId(id) : `${id}-paid-${at}`, amount, left }
      : []
  })

  const fromCredit = skipAutoCredit ? 0 : creditCovering(invoice, left, books)
  // Total less `notPaid` is what had been paid up to and including this tender: 70 for the first
  // in the example above, 100 for the second. Taken out here, the helper value is not stored with
  // the payment.
  const payments = paid.map(({ left: notPaid, ...payment }) =>
    newPayment({
      ...payment,
      invoiceId: id,
      date,
      bankAccountId: bankFor(payment.method, payment.bankAccountId),
      remainingAtIssue:
        type === 'sale' ? remainingOnceEdited(books, invoice, total - notPaid, fromCredit) : undefined,
    }),
  )
  return { payments, fromCredit }
}

/** What his credit pays of the rest of a sale that comes onto his account. */
function creditCovering({ type, customerId }: InvoiceRecord, rest: MoneyAmount, books: Books): MoneyAmount {
  // Credit of 30 against a rest of 50 pays 30, credit of 80 pays 50, and a negative credit or rest
  // pays nothing.
  return type === 'sale' && customerId ? Math.max(0, Math.min(creditFor(books, customerId), rest)) : 0
}

function payFromCredit(
  writes: WriteBatch,
  sale: InvoiceRecord,
  amount: MoneyAmount,
  batchId: RecordId,
): void {
  const { id: invoiceId, customerId, date, projectId } = sale
  if (customerId && amount > 0)
    spendCredit(writes, { customerId, invoiceId, amount, date, projectId, batchId })
}

/**
 * Brings the payments of an edited document to what the form says. `payments` are those that stay on it. Money that was
 * collected later is not lowered with the price: what the sale has too much of it is the customer's credit. Whoever is given
 * the sale pays the rest from his credit, as he does of a new one.
 */
async function settlingPayments(
  invoice: InvoiceRecord,
  stored: InvoiceRecord,
  draft: Draft,
  { payments, books }: { readonly payments: readonly Payment[]; readonly books: Books },
): Promise<(writes: WriteBatch) => void> {
  const { id, total, customerId } = invoice
  const before = sumPayments(payments)
  // A form that says nothing of the paid amount means what is already paid, so nothing is added.
  const { paidInAll: paid = before, isPaidTyped, paymentType } = draft
  const hasAccount = Boolean(customerId || stored.customerId)
  // Money may stay only if the price fell, the paid amount was not typed, and there is an account,
  // new or former, to hold the surplus.
  const mayKeep = hasAccount && total < stored.total && !isPaidTyped
  const { taken, lowered } = givingWay(payments, books, { was: stored, paid, paymentType, mayKeep })
  refuseIf(creditMovedProblem(stored, invoice, before - taken))

  // Suppose 100 was paid, the price falls to 60 and the form says 60. If givingWay takes 40, 60
  // stays; if it takes nothing, 100 stays and the 40 too much becomes credit.
  const paidNow = Math.max(paid, before - taken)
  const isHisAlready = customerId === stored.customerId
  const fromCredit = isHisAlready ? 0 : creditCovering(invoice, total - paidNow, books)
  // Two phones that give it to the same customer write one.
  const payRest = (writes: WriteBatch) =>
    payFromCredit(writes, invoice, fromCredit, `${id}-credit-${customerId}`)
  if (paidNow === before) return payRest

  const remaining = remainingOnceEdited(books, invoice, paidNow, fromCredit)
  if (paid > before) {
    // Chooses only the payment's id. The amount is what the form says beyond the payments that
    // stay: 40 for 100 against 60.
    const isForNewPrice = total > stored.total && !isPaidTyped && invoiceRemainingFor(books, id) === 0
    const payment = settlingPayment(invoice, draft, {
      id: addedPaymentId(id, isForNewPrice),
      amount: paid - before,
      remainingAtIssue: remaining,
    })
    return (writes) => {
      batchPut(writes, 'payments', payment)
      payRest(writes)
    }
  }
  // Awaited before the writer is returned, since a batch is filled synchronously.
  const lowerPayments = await loweredPayments(id, { amount: taken, lowered, remaining })
  return (writes) => {
    lowerPayments(writes)
    payRest(writes)
  }
}

function settlingPayment(
  { id: invoiceId, date }: InvoiceRecord,
  { initialMethod, initialBankAccountId, initialDrawerOf: drawerOf }: Draft,
  added: Pick<Payment, 'id' | 'amount' | 'remainingAtIssue'>,
): Payment {
  const method = initialMethod || 'cash'
  const bankAccountId = bankFor(method, initialBankAccountId)
  return newPayment({
    ...added,
    invoiceId,
    date,
    method,
    bankAccountId,
    drawerOf,
    note: 'تسوية عند التعديل',
  })
}

function auditEdit({ before, after }: EditedDocument): void {
  if (!invoiceMoved(before, after)) return
  recordAudit({
    action: 'edit',
    coll: 'invoices',
    docId: after.id,
    label: auditLabelOf(after),
    before: invoiceSnapshot(before),
    after: invoiceSnapshot(after),
  })
}
