/** Where a member's subscription stands on a day. Nothing of it is stored: it follows from sales and check-ins. */
import type { Books } from '@/core/books'
import { byId, groupBy, groupedBy, NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { cameBackOf } from '@/core/sales/dues'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { salesIssuedBy } from '@/core/sales/recurring'
import { compareText } from '@/core/values/arabicText'
import { addDays, daysBetween, formatDay, type IsoDay, laterDay } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import { type MemberCheckIn, type MemberSubscription, termEnd } from './memberships'

export type MemberBooks = Pick<Books, 'memberSubs' | 'checkIns' | 'invoices' | 'recurring'>

export type SubState = 'upcoming' | 'active' | 'frozen' | 'expired' | 'used'

export type MemberSubView = {
  readonly sub: MemberSubscription
  readonly state: SubState
  /** With the renewals that were billed. */
  readonly endOn: IsoDay
  /** 0 on the last day, negative after it. */
  readonly daysLeft: number
  readonly visitsUsed: number
  /** Of a visits subscription only. */
  readonly visitsLeft?: number
  /** Its recurring invoice exists and is switched on. */
  readonly autoBilled: boolean
  /** Its sale came back whole. Whether the member may still come is for the club to say. */
  readonly isSoldBack: boolean
}

/** An active subscription with fewer days left is ending soon. */
export const SOON_DAYS = 7

export const RENEWAL_REMIND_DAYS = 3

export const SUB_STATE_LABEL: Readonly<Record<SubState, string>> = {
  upcoming: 'لم يبدأ',
  active: 'نشط',
  frozen: 'موقوف مؤقتًا',
  expired: 'انتهى',
  used: 'انتهت الزيارات',
}

export const SUB_STATE_TONE = {
  upcoming: 'muted',
  active: 'paid',
  frozen: 'due',
  expired: 'debt',
  used: 'debt',
} as const satisfies Record<SubState, string>

/** The sales that renewed a subscription, oldest first. The one that bought it is not among them. */
export function renewalSales(sub: MemberSubscription, books: MemberBooks): InvoiceRecord[] {
  return salesIssuedBy(sub.recurringId, books.invoices).filter(
    (sale) => sale.date >= sub.startOn && isStanding(sale, books),
  )
}

/** A sale that was voided bought nothing. */
export function isStanding({ id, total }: InvoiceRecord, { invoices }: MemberBooks): boolean {
  return total === 0 || cameBackOf(id, invoices) < total
}

export function renewalsBilled(sub: MemberSubscription, books: MemberBooks): number {
  return renewalSales(sub, books).length
}

/** The last day that is paid for: each renewal billed adds a term. */
export function effectiveEnd(sub: MemberSubscription, books: MemberBooks): IsoDay {
  const renewals = renewalSales(sub, books)
  const lastRenewal = renewals.at(-1)
  if (!lastRenewal) return sub.endOn
  // Months in which nothing was billed leave the count behind, but the last sale still buys its own term.
  return laterDay(
    termEnd(addDays(sub.endOn, 1), sub.months * renewals.length),
    addDays(termEnd(lastRenewal.date, sub.months), daysPausedSince(lastRenewal.date, sub)),
  )
}

function daysPausedSince(day: IsoDay, { freezes }: MemberSubscription): number {
  return sumOf(freezes, ({ from, to }) => Math.max(daysBetween(laterDay(from, day), to) + 1, 0))
}

const checkInsBySub = groupedBy((checkIn: MemberCheckIn) => checkIn.subId)

export function visitsUsed(sub: Pick<MemberSubscription, 'id'>, books: MemberBooks): number {
  return checkInsBySub(books.checkIns).get(sub.id)?.length ?? 0
}

function stateOn(day: IsoDay, sub: MemberSubscription, endOn: IsoDay, visitsLeft?: number): SubState {
  if (day < sub.startOn) return 'upcoming'
  // Before expiry: a pause moves the end only when it is over.
  if (sub.frozenFrom && sub.frozenFrom <= day) return 'frozen'
  if (endOn < day) return 'expired'
  return visitsLeft === 0 ? 'used' : 'active'
}

export function subView(sub: MemberSubscription, day: IsoDay, books: MemberBooks): MemberSubView {
  const endOn = effectiveEnd(sub, books)
  const used = visitsUsed(sub, books)
  const visitsLeft = sub.kind === 'visits' ? Math.max((sub.visits ?? 0) - used, 0) : undefined
  return {
    sub,
    state: stateOn(day, sub, endOn, visitsLeft),
    endOn,
    daysLeft: daysBetween(day, endOn),
    visitsUsed: used,
    visitsLeft,
    autoBilled: isAutoBilled(sub, books),
    isSoldBack: isSoldBack(sub, books),
  }
}

function isSoldBack({ invoiceId = '' }: MemberSubscription, books: MemberBooks): boolean {
  const sale = byId(books.invoices).get(invoiceId)
  return sale !== undefined && !isStanding(sale, books)
}

function isAutoBilled({ recurringId }: MemberSubscription, books: MemberBooks): boolean {
  return Boolean(recurringId && byId(books.recurring).get(recurringId)?.active)
}

export function isLive(view: MemberSubView): boolean {
  return view.state === 'active'
}

export function isSoon(view: MemberSubView, days = SOON_DAYS): boolean {
  return isLive(view) && view.daysLeft < days
}

/** Its time has run out, or its visits. */
export function isOver(view: MemberSubView): boolean {
  return view.state === 'expired' || view.state === 'used'
}

/** Each member's subscriptions, the latest start first. */
export const subsByMember = groupedBy(
  ({ customerId }: MemberSubscription) => customerId,
  (a, b) =>
    compareText(b.startOn, a.startOn) || compareText(b.createdAt, a.createdAt) || compareText(a.id, b.id),
)

export function subsOf(customerId: RecordId, books: MemberBooks): readonly MemberSubscription[] {
  return subsByMember(books.memberSubs).get(customerId) ?? NO_ROWS
}

/** The subscription that stands for a member at the door, or null when he never had one. */
export function currentSub(customerId: RecordId, day: IsoDay, books: MemberBooks): MemberSubView | null {
  const views = subsOf(customerId, books).map((sub) => subView(sub, day, books))
  const newestFirst = groupBy(views, (view) => view.state)
  return (
    newestFirst.get('active')?.[0] ??
    newestFirst.get('frozen')?.[0] ??
    newestFirst.get('upcoming')?.at(-1) ??
    newestFirst.get('used')?.[0] ??
    views.sort((a, b) => compareText(b.endOn, a.endOn))[0] ??
    null
  )
}

/** The first day of the member's next term: after all that he has bought and can still use, never before today. */
export function renewalStart(customerId: RecordId, today: IsoDay, books: MemberBooks): IsoDay {
  return subsOf(customerId, books)
    .map((sub) => subView(sub, today, books))
    .filter((view) => view.state !== 'used')
    .reduce((start, view) => laterDay(start, addDays(view.endOn, 1)), today)
}

/** Whose schedule bills the member on after this subscription: its own, or that of one he has bought to follow it. */
export function renewedBy(sub: MemberSubscription, books: MemberBooks): MemberSubscription | undefined {
  const end = effectiveEnd(sub, books)
  const following = subsOf(sub.customerId, books).filter(({ startOn }) => startOn > end)
  return [sub, ...following].find((each) => isAutoBilled(each, books))
}

export function freezeProblem(
  sub: MemberSubscription,
  pauseOn: IsoDay,
  today: IsoDay,
  books: MemberBooks,
): string | null {
  if (sub.frozenFrom) return 'هذا الاشتراك موقوف مؤقتًا من قبل.'
  const view = subView(sub, today, books)
  if (isOver(view)) return 'انتهى هذا الاشتراك، فلا يمكن إيقافه.'
  if (renewedBy(sub, books)) return 'أوقف الفوترة التلقائية أولًا، ثم أوقف الاشتراك مؤقتًا.'
  if (pauseOn < sub.startOn) return 'لا يمكن أن يبدأ الإيقاف قبل بداية الاشتراك.'
  return pauseOn > view.endOn ? 'لا يمكن أن يبدأ الإيقاف بعد انتهاء الاشتراك.' : null
}

/** What ends a pause and gives its days back, or the sentence that refuses. The write clears `frozenFrom`. */
export function resumePatch(
  { frozenFrom, endOn, freezes = [] }: Pick<MemberSubscription, 'frozenFrom' | 'endOn' | 'freezes'>,
  resumeOn: IsoDay,
): Required<Pick<MemberSubscription, 'endOn' | 'freezes'>> | string {
  if (!frozenFrom) return 'هذا الاشتراك غير موقوف.'
  if (resumeOn < frozenFrom) return 'لا يمكن أن يكون الاستئناف قبل بداية الإيقاف.'
  if (resumeOn === frozenFrom) return { endOn, freezes }
  return {
    endOn: addDays(endOn, daysBetween(frozenFrom, resumeOn)),
    freezes: [...freezes, { from: frozenFrom, to: addDays(resumeOn, -1) }],
  }
}

/** Whether to remind the member today. Nobody is reminded who renews by himself or has already bought again. */
export function renewalReminderToday(
  sub: MemberSubscription,
  today: IsoDay,
  books: MemberBooks,
): 'today' | 'before' | null {
  const view = subView(sub, today, books)
  const hasBoughtAgain = subsOf(sub.customerId, books).some((other) => other.startOn > sub.startOn)
  if (!isLive(view) || view.autoBilled || hasBoughtAgain) return null
  if (view.daysLeft === 0) return 'today'
  return view.daysLeft === RENEWAL_REMIND_DAYS ? 'before' : null
}

export function endsIn(daysLeft: number): string {
  if (daysLeft <= 0) return 'ينتهي اليوم'
  if (daysLeft === 1) return 'ينتهي غدًا'
  if (daysLeft === 2) return 'ينتهي بعد يومين'
  return `ينتهي بعد ${daysLeft} ${daysLeft <= 10 ? 'أيام' : 'يومًا'}`
}

/** The state in one line. */
export function subLine({ sub, state, endOn, daysLeft, visitsLeft, isSoldBack }: MemberSubView): string {
  switch (state) {
    case 'upcoming':
      return `يبدأ في ${formatDay(sub.startOn)}`
    case 'frozen':
      return `موقوف مؤقتًا منذ ${formatDay(sub.frozenFrom ?? sub.startOn)}`
    case 'expired':
      return `انتهى في ${formatDay(endOn)}`
    case 'used':
      return SUB_STATE_LABEL.used
    case 'active':
      return [
        endsIn(daysLeft),
        visitsLeft !== undefined && `الزيارات المتبقية ${visitsLeft}`,
        isSoldBack && 'أُلغي بيعه',
      ]
        .filter(Boolean)
        .join(' · ')
  }
}
