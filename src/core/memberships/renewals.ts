/** How one term of a member follows another, so that no day is paid for twice and none that was paid for is lost. */
import { byId } from '@/core/records/lists'
import type { RecurringInvoice } from '@/core/sales/recurring'
import { MAX_DAY_OF_MONTH, type Rhythm, rhythmFields } from '@/core/sales/rhythm'
import { addDays, dayParts, daysBetween, type IsoDay, isoDay, laterDay } from '@/core/values/days'
import { type MemberSubscription, rhythmForMonths, termEnd } from './memberships'
import {
  effectiveEnd,
  type MemberBooks,
  renewalsBilled,
  resumePatch,
  subsOf,
  visitsUsed,
} from './subscriptionState'

/** The rhythm in which such a term is billed again from this day on; null for one that cannot renew itself. */
export function renewalRhythm(
  { kind, months }: Pick<MemberSubscription, 'kind' | 'months'>,
  nextRunOn: IsoDay,
): (Rhythm & { readonly nextRunOn: IsoDay }) | null {
  const key = kind === 'period' && rhythmForMonths(months)
  if (!key) return null
  const { month, day } = dayParts(nextRunOn)
  return {
    ...rhythmFields(key),
    dayOfMonth: Math.min(day, MAX_DAY_OF_MONTH),
    month: key === 'y1' ? month : undefined,
    nextRunOn,
  }
}

/** The first day from `from` on for which a renewal of this term sells no day that the member has bought already. */
export function nextRenewalOn(sub: MemberSubscription, from: IsoDay, books: MemberBooks): IsoDay {
  const end = effectiveEnd(sub, books)
  // A term that starts while this one lasts is something else that he has beside it.
  const following = subsOf(sub.customerId, books).filter((other) => other.startOn > end)
  return following.reduceRight(
    (day, other) => {
      const otherEnd = effectiveEnd(other, books)
      const isSoldTwice = other.startOn <= termEnd(day, sub.months) && otherEnd >= day
      return isSoldTwice ? addDays(otherEnd, 1) : day
    },
    laterDay(from, addDays(end, 1)),
  )
}

/**
 * The terms that change as a pause ends, this one first, or the sentence that refuses. It gets its days back, and
 * those that he bought to follow it wait until they are used.
 */
export function resumedTerms(
  sub: MemberSubscription,
  resumeOn: IsoDay,
  books: MemberBooks,
): readonly MemberSubscription[] | string {
  const patch = resumePatch(sub, resumeOn)
  if (typeof patch === 'string') return patch
  const resumed = { ...sub, ...patch, frozenFrom: undefined }
  const following = subsOf(sub.customerId, books)
    .filter((other) => other.startOn > effectiveEnd(sub, books))
    .filter((other) => effectiveEnd(other, books) >= resumeOn || hasWaited(other, sub, books))
    .reverse()

  let end = effectiveEnd(resumed, books)
  const moved: MemberSubscription[] = []
  for (const next of following) {
    if (next.startOn > end) break
    const waiting = waitingUntil(end, next, hasWaited(next, sub, books) ? undefined : resumeOn)
    end = effectiveEnd(waiting, books)
    moved.push(waiting)
  }
  return [resumed, ...moved]
}

/** Its days ran while he was away: he paid for it ahead, and was seen before the pause, but not since it began. */
function hasWaited(term: MemberSubscription, paused: MemberSubscription, books: MemberBooks): boolean {
  const boughtOn = isoDay(new Date(term.createdAt ?? term.startOn))
  const isUsed = visitsUsed(term, books) > 0 || renewalsBilled(term, books) > 0
  return boughtOn < term.startOn && !isUsed && visitsUsed(paused, books) > 0
}

/** One that is on already pauses meanwhile; one that is not begins later. */
function waitingUntil(lastDay: IsoDay, term: MemberSubscription, usedUntil?: IsoDay): MemberSubscription {
  const isOn = usedUntil !== undefined && term.startOn <= usedUntil
  const days = daysBetween(isOn ? usedUntil : term.startOn, lastDay) + 1
  return {
    ...term,
    endOn: addDays(term.endOn, days),
    ...(isOn
      ? { freezes: [...(term.freezes ?? []), { from: usedUntil, to: lastDay }] }
      : { startOn: addDays(term.startOn, days) }),
  }
}

export type MovedRenewal = {
  readonly term: MemberSubscription
  readonly schedule: RecurringInvoice
  readonly nextRunOn: IsoDay
}

/** The renewals that wait longer once these terms of one member are written, so that no day is billed to him twice. */
export function postponedBy(written: readonly MemberSubscription[], books: MemberBooks): MovedRenewal[] {
  const [{ customerId } = { customerId: '' }] = written
  const stored = subsOf(customerId, books)
  const after = {
    ...books,
    memberSubs: [...stored.filter(({ id }) => !byId(written).has(id)), ...written],
  }
  return stored.flatMap((before) => {
    const schedule = byId(books.recurring).get(before.recurringId ?? '')
    const term = byId(after.memberSubs).get(before.id)
    if (!schedule?.active || !term) return []
    const nextRunOn = nextRenewalOn(term, schedule.nextRunOn, after)
    return nextRunOn > nextRenewalOn(before, schedule.nextRunOn, books) ? { term, schedule, nextRunOn } : []
  })
}

/** The renewals that waited only for this term to be over, and need not once it is deleted. */
export function broughtForwardBy(
  deleted: MemberSubscription,
  today: IsoDay,
  books: MemberBooks,
): MovedRenewal[] {
  const awaited = addDays(effectiveEnd(deleted, books), 1)
  const stored = subsOf(deleted.customerId, books).filter(({ id }) => id !== deleted.id)
  return stored.flatMap((term) => {
    const schedule = byId(books.recurring).get(term.recurringId ?? '')
    if (!schedule?.active || schedule.nextRunOn !== awaited) return []
    const nextRunOn = nextRenewalOn(term, today, { ...books, memberSubs: stored })
    return nextRunOn < awaited ? { term, schedule, nextRunOn } : []
  })
}

/**
 * The schedules that stop as this term begins to bill itself: those of the terms before and after it. One that the
 * member has beside it is something else, and goes on.
 */
export function replacedSchedules(sub: MemberSubscription, books: MemberBooks): RecurringInvoice[] {
  const end = effectiveEnd(sub, books)
  return subsOf(sub.customerId, books).flatMap((other) => {
    const schedule = byId(books.recurring).get(other.recurringId ?? '')
    const isBeside = other.startOn <= end && effectiveEnd(other, books) >= sub.startOn
    return schedule?.active && !isBeside ? schedule : []
  })
}
