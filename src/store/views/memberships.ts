/** The members of a club: their plans, terms and visits as they stand today, or on another day. */
import {
  cardHolderOf,
  checkInsOn,
  findMembers,
  memberFigures,
  memberRows,
  planRevenue,
} from '@/core/memberships/memberList'
import { type MemberCheckIn, plansInOrder } from '@/core/memberships/memberships'
import {
  currentSub,
  type MemberBooks,
  type MemberSubView,
  renewalStart,
  renewedBy,
  subsOf,
  subView,
} from '@/core/memberships/subscriptionState'
import { byId, groupedBy, NO_ROWS } from '@/core/records/lists'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import type { IsoDay } from '@/core/values/days'
import { sharedView, type ViewBooks, viewHook } from './view'

/** One object until one of its lists changes. Without the schedules, every term only looks as if it ended by itself. */
const memberBooks = sharedView(
  ({ memberSubs, checkIns, invoices, recurring }): MemberBooks | undefined =>
    memberSubs && checkIns && invoices && { memberSubs, checkIns, invoices, recurring: recurring ?? NO_ROWS },
)

export const useMemberBooks = viewHook(memberBooks)

/** Those on sale first. */
export const useMemberPlans = viewHook(({ memberPlans }) => memberPlans && plansInOrder(memberPlans))

const rowsOn = sharedView((books: ViewBooks, day: IsoDay) => {
  const members = memberBooks(books)
  return members && memberRows(day, members, books.customers)
})

/** One for each member, the term that ends first on top. */
export const useMemberRows = viewHook((books, day: IsoDay = books.today) => rowsOn(books, day))

export const useMemberFigures = viewHook((books, day: IsoDay = books.today) => {
  const members = memberBooks(books)
  const rows = rowsOn(books, day)
  return members && rows && memberFigures(rows, day, members)
})

const MOST_VISITS = 10

/** Their ids begin with the day, so the latest comes last. */
const visitsByMember = groupedBy(({ customerId }: MemberCheckIn) => customerId)

/** What one member has: the term that stands for him and the one that renews it, all his terms, and his latest visits. */
export const useMemberFile = viewHook(
  (books, customerId: RecordId | undefined, day: IsoDay = books.today) => {
    const members = memberBooks(books)
    if (!members || !customerId) return undefined
    const current = currentSub(customerId, day, members) ?? undefined
    return {
      current,
      renewedBy: current && renewedBy(current.sub, members),
      terms: subsOf(customerId, members).map((sub) => subView(sub, day, members)),
      visits: (visitsByMember(members.checkIns).get(customerId) ?? NO_ROWS).slice(-MOST_VISITS).reverse(),
    }
  },
)

export type MemberFile = NonNullable<ReturnType<typeof useMemberFile>>

/** The latest first. */
export const useCheckInsToday = viewHook((books, day: IsoDay = books.today) => {
  const members = memberBooks(books)
  return members && checkInsOn(day, members)
})

/** By card, name or phone. Nobody is found while the books load. */
export const useMemberSearch = viewHook((books, query: string, day: IsoDay = books.today) => {
  const members = memberBooks(books)
  return members && books.customers ? findMembers(query, books.customers, day, members) : NO_ROWS
})

/** The one customer whose card bears this code. */
export const useCardHolder = viewHook(({ memberSubs, customers }, code: string) => {
  const holder = cardHolderOf(code, memberSubs)
  return holder && byId(customers).has(holder) ? holder : undefined
})

/** A customer, with the term that stands for him. */
export const useMember = viewHook((books, id: RecordId | undefined, day: IsoDay = books.today) => {
  const members = memberBooks(books)
  const customer = id && byId(books.customers).get(id)
  if (!members || !customer) return undefined
  return { customer, view: currentSub(customer.id, day, members) ?? undefined }
})

export type Member = NonNullable<ReturnType<typeof useMember>>

export type NextTerm = {
  readonly startOn: IsoDay
  readonly current?: MemberSubView
  /** The day on which his present term is billed again by itself. */
  readonly billedOn?: IsoDay
}

/** What a further term of a member follows. Without an id he is new. */
export const useNextTerm = viewHook((books, customerId: RecordId | undefined): NextTerm | undefined => {
  const members = memberBooks(books)
  if (!members) return undefined
  if (!customerId) return { startOn: books.today }
  const current = currentSub(customerId, books.today, members) ?? undefined
  const renewing = current && renewedBy(current.sub, members)
  const schedule = byId(members.recurring).get(renewing?.recurringId ?? '')
  return withoutAbsent({
    startOn: renewalStart(customerId, books.today, members),
    current,
    billedOn: schedule?.nextRunOn,
  })
})

/** What each plan was sold for from one day to another, the largest first. */
export const usePlanRevenue = viewHook((books, from: IsoDay, to: IsoDay) => {
  const members = memberBooks(books)
  return members && planRevenue(from, to, members)
})
