/** Terms of a plan: sold to a member, paused and resumed, deleted. The sale of each stays in the books. */
import { putEdited } from '@/books/frame/putEdited'
import { together } from '@/books/frame/together'
import { deleteWithTrail, untrail } from '@/books/frame/trail'
import { inTurn } from '@/books/frame/turns'
import { plannedCustomer } from '@/books/parties/customers'
import type { InvoiceInput } from '@/books/sales/invoiceRecord'
import { plannedInvoice } from '@/books/sales/saveInvoice'
import { type MemberPlan, type MemberSubscription, termEnd, termLine } from '@/core/memberships/memberships'
import { broughtForwardBy, resumedTerms } from '@/core/memberships/renewals'
import { currentSub, freezeProblem, renewalStart } from '@/core/memberships/subscriptionState'
import { CHOOSE_MEMBER, CHOOSE_PLAN, memberSubProblem, type TermSale } from '@/core/memberships/termSale'
import { cleanText, newId, type RecordId, withoutAbsent } from '@/core/records/record'
import { NO_DISCOUNT } from '@/core/sales/invoice'
import type { RecurringInvoice } from '@/core/sales/recurring'
import { addDays, type IsoDay, isoDay, isoTime, laterDay } from '@/core/values/days'
import { roundHalfUp } from '@/core/values/numbers'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchDelete, batchPut } from '@/store/writes/batch'
import { requireUid } from '@/store/writes/paths'
import { putDoc } from '@/store/writes/primitives'
import { refuseWhileMembersLoad } from './arrival'
import { moveRenewals, plannedRenewals, postponeRenewals, stopReplaced } from './autoBilling'
import { storedTerm } from './storedTerm'

export type TermSaleInput = TermSale & {
  /** Made by the form when it opens, so that a second press sells nothing more. */
  readonly id?: RecordId
}

export type SoldTerm = {
  readonly subId: RecordId
  readonly customerId: RecordId
  readonly invoiceId: RecordId
  readonly recurringId?: RecordId
}

/**
 * Everything is checked and planned first, then written in one batch: the term, a new member, the
 * sale and the schedule. The term is built first because the sale takes its invoice id, dates and
 * price from it.
 */
export function saveMemberSub({ id = newId(), ...form }: TermSaleInput): Promise<SoldTerm> {
  return inTurn(async () => {
    requireUid()
    const sold = storedRow('memberSubs', id)
    // A repeated press gets the ids of the first sale, whatever its form says now. Calls run in
    // turn, so the first is finished before the second looks here.
    if (sold) return soldTerm(sold)
    const plan = storedRow('memberPlans', form.planId)
    refuseIf(memberSubProblem(form, plan))
    if (!plan) throw new LedgerRefusal(CHOOSE_PLAN)
    refuseWhileMembersLoad()

    // One who was deleted on another phone meanwhile is taken in anew: the door lets nobody in whom it does not know.
    const known = form.customerId ? storedRow('customers', form.customerId) : undefined
    const customer = known
      ? undefined
      : plannedCustomer({ name: form.customerName, phone: cleanText(form.customerPhone) })
    const customerId = known?.id ?? customer?.id
    if (!customerId) throw new LedgerRefusal(CHOOSE_MEMBER)

    const term = newTerm(id, customerId, form, plan)
    // `endOn` is the last day paid for, so a term through 19 April is first renewed on 20 April.
    const renewals = form.autoBill ? plannedRenewals(term, addDays(term.endOn, 1)) : undefined
    // Planned before the batch begins, so a refusal here leaves neither a term nor a new member
    // behind.
    const sale = await plannedInvoice(saleOf(term, form))
    const written = withoutAbsent({ ...term, recurringId: renewals?.id })
    await together((writes) => {
      batchPut(writes, 'memberSubs', written)
      customer?.write(writes)
      sale.write(writes)
      if (renewals) {
        batchPut(writes, 'recurring', renewals)
        // A term with its own schedule stops those that it replaces. A term without one leaves
        // them running and only moves them past the days it has just sold.
        stopReplaced(writes, written)
      } else postponeRenewals(writes, [written])
    })
    return soldTerm(written)
  })
}

/**
 * A term stored without an invoice gives an empty invoice id, as the result type requires one.
 */
function soldTerm({ id, customerId, invoiceId = '', recurringId }: MemberSubscription): SoldTerm {
  return withoutAbsent({ subId: id, customerId, invoiceId, recurringId })
}

function newTerm(
  id: RecordId,
  customerId: RecordId,
  form: TermSale,
  { id: planId, name: planName, kind, months, visits, price }: MemberPlan,
): MemberSubscription {
  const today = isoDay()
  const books = getData()
  const current = currentSub(customerId, today, books)?.sub
  // A start chosen on the form wins. Otherwise the term begins after what the member already has:
  // with a term through 2025-04-19, on 2025-04-20.
  const startOn = form.startOn ?? renewalStart(customerId, today, books)
  // Name, kind, months, visits and price are copied from the plan, so later changes to it leave
  // this term alone. The price on the form comes before that of the plan, even when it is 0. The
  // invoice id is made here so that term and sale can name each other within one batch.
  return withoutAbsent({
    id,
    customerId,
    customerName: storedRow('customers', customerId)?.name ?? form.customerName.trim(),
    planId,
    planName,
    kind,
    months,
    visits: kind === 'visits' ? visits : undefined,
    startOn,
    endOn: termEnd(startOn, months),
    price: Math.max(roundHalfUp(form.price ?? price), 0),
    invoiceId: newId(),
    renewsId: current?.id,
    cardCode: cleanText(form.cardCode) ?? current?.cardCode,
    note: cleanText(form.note),
    createdAt: isoTime(),
  })
}

/**
 * Paid means a cash sale with the whole price received at once, by whatever method. Otherwise it
 * is a credit sale, due on the first day of the term but not before today: sold on 20 March for 20
 * April, it falls due on 20 April.
 */
function saleOf(
  term: MemberSubscription,
  { customerPhone, paid, method, bankAccountId, drawerOf }: TermSale,
): InvoiceInput {
  const { customerId, customerName, invoiceId, planName, startOn, endOn, price } = term
  const date = isoDay()
  return {
    id: invoiceId,
    type: 'sale',
    customerId,
    customerName,
    customerPhone,
    date,
    items: [{ name: termLine(planName, startOn, endOn), qty: 1, unitPrice: price, costAtSale: 0 }],
    discount: NO_DISCOUNT,
    ...(paid
      ? {
          paymentType: 'cash',
          initialPaid: price,
          initialMethod: method,
          initialBankAccountId: bankAccountId,
          initialDrawerOf: drawerOf,
        }
      : { paymentType: 'credit', dueDate: laterDay(startOn, date) }),
  }
}

/**
 * Only the first day of the pause is stored. The end of the term stays as it is until the member
 * resumes, when the length of the pause is known.
 */
export function freezeMemberSub(termId: RecordId, frozenFrom: IsoDay = isoDay()): Promise<void> {
  return inTurn(async () => {
    requireUid()
    const term = storedTerm(termId)
    refuseWhileMembersLoad()
    refuseIf(freezeProblem(term, frozenFrom, isoDay(), getData()))
    await together((writes) => putEdited(writes, 'memberSubs', { ...term, frozenFrom }, term))
  })
}

export function resumeMemberSub(termId: RecordId, resumeOn: IsoDay = isoDay()): Promise<void> {
  return inTurn(async () => {
    requireUid()
    const term = storedTerm(termId)
    refuseWhileMembersLoad()
    // Gives either the words of a refusal or the changed terms: this one with its later end, and a
    // bought term that follows and has to move with it.
    const changed = resumedTerms(term, resumeOn, getData())
    if (typeof changed === 'string') throw new LedgerRefusal(changed)
    await together((writes) => {
      for (const each of changed) putEdited(writes, 'memberSubs', each, storedTerm(each.id))
      // The ends have moved, so renewals that would fall on days now covered must move as well.
      postponeRenewals(writes, changed)
    })
  })
}

/** Undoes a pause or its end with the term as it was stored before. */
export async function restoreMemberSub(term: MemberSubscription): Promise<void> {
  requireUid()
  await putDoc('memberSubs', term)
}

/** The renewals that were billed stay in the books as well. */
export function deleteMemberSub(termId: RecordId): Promise<MemberSubscription> {
  return inTurn(async () => {
    requireUid()
    refuseWhileMembersLoad()
    const term = storedTerm(termId)
    await together((writes) => {
      deleteWithTrail(writes, 'memberSubs', term)
      // Schedules that waited for this term to pass may bill earlier again, for example on 30
      // April instead of 30 May.
      moveRenewals(writes, broughtForwardBy(term, isoDay(), getData()))
      const { recurringId } = term
      // The schedule goes with its term, or it would go on billing for it. It may have been
      // deleted already, hence the look into the store.
      if (recurringId && storedRow('recurring', recurringId)) batchDelete(writes, 'recurring', recurringId)
    })
    // Handed back so that the deletion can be undone. The schedule is not part of it, so a caller
    // who wants that back must read it beforehand.
    return term
  })
}

/** Takes a deletion back, with the schedule that was deleted beside the term. */
export function undeleteMemberSub(term: MemberSubscription, schedule?: RecurringInvoice): Promise<void> {
  return inTurn(async () => {
    requireUid()
    refuseWhileMembersLoad()
    await together((writes) => {
      batchPut(writes, 'memberSubs', term)
      untrail(writes, 'memberSubs', term.id)
      if (schedule) batchPut(writes, 'recurring', schedule)
      // The days of this term are covered again, so the renewals that its deletion brought forward
      // have to wait for it once more.
      postponeRenewals(writes, [term])
    })
  })
}
