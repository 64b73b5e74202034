/** Terms that renew themselves: a recurring invoice sells the next one on the day after all that is paid for. */
import { putEdited } from '@/books/frame/putEdited'
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { customerNow } from '@/books/parties/customers'
import { plannedRecurring } from '@/books/sales/recurringInvoices'
import type { MemberSubscription } from '@/core/memberships/memberships'
import {
  type MovedRenewal,
  nextRenewalOn,
  postponedBy,
  renewalRhythm,
  replacedSchedules,
} from '@/core/memberships/renewals'
import { CANNOT_RENEW_ITSELF } from '@/core/memberships/termSale'
import type { RecordId } from '@/core/records/record'
import { holdPatch, type RecurringInvoice } from '@/core/sales/recurring'
import { firstRunOn } from '@/core/sales/rhythm'
import { addDays, type IsoDay, isoDay } from '@/core/values/days'
import { LedgerRefusal } from '@/core/values/refusal'
import type { WriteBatch } from '@/platform/database/types'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchMerge, batchPut } from '@/store/writes/batch'
import { requireUid } from '@/store/writes/paths'
import { refuseWhileMembersLoad } from './arrival'
import { storedTerm } from './storedTerm'

const NOTE = 'تجديد تلقائي للاشتراك'

type Renewed = Pick<
  MemberSubscription,
  'customerId' | 'customerName' | 'planName' | 'kind' | 'months' | 'price' | 'recurringId'
>

/** A schedule that was deleted is set up again under its id, so the renewals that it billed go on counting. */
export function plannedRenewals(term: Renewed, firstRun: IsoDay): RecurringInvoice {
  const rhythm = renewalRhythm(term, firstRun)
  if (!rhythm) throw new LedgerRefusal(CANNOT_RENEW_ITSELF)
  const name = `اشتراك ${term.planName.replace(/^اشتراك\s*/, '')}`.trim()
  return plannedRecurring({
    ...rhythm,
    id: term.recurringId,
    ...customerNow(term),
    lines: [{ name, qty: 1, unitPrice: term.price, costAtSale: 0 }],
    note: NOTE,
    active: true,
    everyRun: true,
  })
}

/** Gives the id of the schedule, if there is one. */
export function setMemberSubAutoBill(termId: RecordId, on: boolean): Promise<RecordId | undefined> {
  return inTurn(async () => {
    requireUid()
    refuseWhileMembersLoad()
    const term = storedTerm(termId)
    const schedule = scheduleOf(term)
    if (!on) {
      if (schedule?.active) {
        await together((writes) => batchMerge(writes, 'recurring', schedule.id, { active: false }))
      }
      return schedule?.id
    }

    if (schedule?.active) return schedule.id
    // Until it is resumed, nobody knows on which day it ends.
    if (term.frozenFrom) throw new LedgerRefusal('استأنف الاشتراك أولًا، ثم شغّل الفوترة التلقائية.')
    const from = schedule ? missedRunsLeftOut(schedule) : addDays(term.endOn, 1)
    const nextRunOn = nextRenewalOn(term, from, getData())
    const renewals = schedule ?? plannedRenewals(term, nextRunOn)
    await together((writes) => {
      if (schedule) batchNextRenewal(writes, term, schedule, nextRunOn)
      else batchPut(writes, 'recurring', renewals)
      if (renewals.id !== term.recurringId) {
        putEdited(writes, 'memberSubs', { ...term, recurringId: renewals.id }, term)
      }
      stopReplaced(writes, term)
    })
    return renewals.id
  })
}

/** Nobody is billed by two terms of which one follows the other. */
export function stopReplaced(writes: WriteBatch, term: MemberSubscription): void {
  for (const { id } of replacedSchedules(term, getData()))
    batchMerge(writes, 'recurring', id, { active: false })
}

/** What fell due while it was switched off is never billed. */
function missedRunsLeftOut(schedule: RecurringInvoice): IsoDay {
  const today = isoDay()
  return schedule.nextRunOn < today ? firstRunOn(schedule, today) : schedule.nextRunOn
}

function batchNextRenewal(
  writes: WriteBatch,
  term: MemberSubscription,
  schedule: RecurringInvoice,
  nextRunOn: IsoDay,
): void {
  const rhythm = nextRunOn === schedule.nextRunOn ? undefined : renewalRhythm(term, nextRunOn)
  const fields = { ...rhythm, active: true }
  batchMerge(writes, 'recurring', schedule.id, { ...fields, ...holdPatch({ ...schedule, ...fields }) })
}

/** Beside writing these terms of one member: whoever renews by hand is not billed for the same days as well. */
export function postponeRenewals(writes: WriteBatch, written: readonly MemberSubscription[]): void {
  moveRenewals(writes, postponedBy(written, getData()))
}

export function moveRenewals(writes: WriteBatch, moved: readonly MovedRenewal[]): void {
  for (const { term, schedule, nextRunOn } of moved) batchNextRenewal(writes, term, schedule, nextRunOn)
}

function scheduleOf({ recurringId }: MemberSubscription): RecurringInvoice | undefined {
  return recurringId ? storedRow('recurring', recurringId) : undefined
}
