/** All members together: the search at the door, the list with its filters and figures, and what each plan earns. */

import type { CustomerRecord } from '@/core/parties/parties'
import { byId, groupBy, groupedBy, NO_ROWS, perRecord, type Rows } from '@/core/records/lists'
import { byName } from '@/core/records/names'
import type { RecordId } from '@/core/records/record'
import { cameBackOf } from '@/core/sales/dues'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { compareNames, compareText, normalizeArabic, searchKey } from '@/core/values/arabicText'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { digitsOnly } from '@/core/values/typedNumbers'
import type { MemberCheckIn, MemberSubscription } from './memberships'
import {
  currentSub,
  isLive,
  isOver,
  isSoon,
  isStanding,
  type MemberBooks,
  type MemberSubView,
  renewalSales,
  subsByMember,
} from './subscriptionState'

type Member = Pick<CustomerRecord, 'id' | 'name' | 'phone' | 'whatsapp'>

export type MemberMatch = {
  readonly customer: Pick<Member, 'id' | 'name' | 'phone'>
  /** Absent for a customer who never subscribed. */
  readonly view?: MemberSubView
}

export type MemberSubRow = {
  readonly customerId: RecordId
  readonly name: string
  readonly view: MemberSubView
}

export type MemberFilter = 'all' | 'active' | 'soon' | 'expired' | 'frozen'

/** Counts of members; `today` counts the day's check-ins. */
export type MemberFigures = Readonly<Record<Exclude<MemberFilter, 'all'> | 'upcoming' | 'today', number>>

export type PlanRevenue = { readonly plan: string; readonly terms: number; readonly total: MoneyAmount }

export const MEMBER_FILTERS: readonly { readonly value: MemberFilter; readonly label: string }[] = [
  { value: 'all', label: 'الكل' },
  { value: 'active', label: 'نشط' },
  { value: 'soon', label: 'ينتهي قريبًا' },
  { value: 'expired', label: 'انتهى' },
  { value: 'frozen', label: 'موقوف' },
]

const FILTER_TESTS = new Map<string, (view: MemberSubView) => boolean>([
  ['active', isLive],
  ['soon', isSoon],
  ['expired', isOver],
  ['frozen', (view) => view.state === 'frozen'],
])

// Fewer digits than these would match half the club.
const CARD_DIGITS = 3
const PHONE_DIGITS = 4

const checkInsByDay = groupedBy((checkIn: MemberCheckIn) => checkIn.date)

/** Newest first. */
export function checkInsOn(day: IsoDay, books: MemberBooks): MemberCheckIn[] {
  const ofDay = checkInsByDay(books.checkIns).get(day) ?? NO_ROWS
  return [...ofDay].sort((a, b) => compareText(b.createdAt, a.createdAt))
}

// The search runs at every keystroke, so names and cards are brought to their keys once.
const cardKeys = perRecord(({ cardCode = '' }: MemberSubscription) => ({
  key: normalizeArabic(cardCode),
  digits: digitsOnly(cardCode),
}))

const memberKeys = perRecord(({ name, phone = '', whatsapp = '' }: Member) => ({
  name: searchKey(name),
  phones: [phone, whatsapp].map(digitsOnly),
}))

/** The customers whose card bears this code, or its digits alone. */
function cardHoldersOf(code: string, subs: Rows<MemberSubscription>): ReadonlySet<RecordId> {
  const [key, digits] = [normalizeArabic(code), digitsOnly(code)]
  const isMeant = (sub: MemberSubscription) => {
    if (!sub.cardCode) return false
    const card = cardKeys(sub)
    return card.key === key || (digits.length >= CARD_DIGITS && card.digits === digits)
  }
  return new Set((subs ?? NO_ROWS).filter(isMeant).map(({ customerId }) => customerId))
}

/** A card that two customers share names neither. */
export function cardHolderOf(code: string, subs: Rows<MemberSubscription>): RecordId | undefined {
  const [holder, another] = code.trim() ? cardHoldersOf(code, subs) : []
  return another ? undefined : holder
}

/** By card, name or phone. The holder of the card comes first, then members, then other customers. */
export function findMembers(
  query: string,
  customers: Rows<Member>,
  today: IsoDay,
  books: MemberBooks,
  limit = 8,
): MemberMatch[] {
  if (!query.trim()) return []
  const [key, digits] = [searchKey(query), digitsOnly(query)]
  const cardHolders = cardHoldersOf(query, books.memberSubs)
  const isDialled = (phone: string) => digits.length >= PHONE_DIGITS && phone.includes(digits)
  const subscribed = subsByMember(books.memberSubs)
  const rankOf = (id: RecordId) => Number(cardHolders.has(id)) + Number(subscribed.has(id))

  return byName(customers)
    .filter((member) => {
      const { name, phones } = memberKeys(member)
      return cardHolders.has(member.id) || name.includes(key) || phones.some(isDialled)
    })
    .sort((a, b) => rankOf(b.id) - rankOf(a.id))
    .slice(0, limit)
    .map(({ id, name, phone }) => ({
      customer: { id, name, phone },
      view: currentSub(id, today, books) ?? undefined,
    }))
}

/** One row for each member, the one whose term ends first on top. */
export function memberRows(
  today: IsoDay,
  books: MemberBooks,
  customers?: readonly Pick<Member, 'id' | 'name'>[],
): MemberSubRow[] {
  return [...subsByMember(books.memberSubs).keys()]
    .flatMap((customerId) => {
      const view = currentSub(customerId, today, books)
      return view
        ? { customerId, name: byId(customers).get(customerId)?.name ?? view.sub.customerName, view }
        : []
    })
    .sort((a, b) => compareText(a.view.endOn, b.view.endOn) || compareNames(a.name, b.name))
}

export function filterRows(rows: readonly MemberSubRow[], filter: MemberFilter): MemberSubRow[] {
  const passes = FILTER_TESTS.get(filter)
  return passes ? rows.filter((row) => passes(row.view)) : [...rows]
}

export function memberFigures(
  rows: readonly MemberSubRow[],
  today: IsoDay,
  books: MemberBooks,
): MemberFigures {
  return {
    active: filterRows(rows, 'active').length,
    soon: filterRows(rows, 'soon').length,
    expired: filterRows(rows, 'expired').length,
    frozen: filterRows(rows, 'frozen').length,
    upcoming: rows.filter((row) => row.view.state === 'upcoming').length,
    today: checkInsOn(today, books).length,
  }
}

/** Every sale of a term, bought or renewed, with the name that its plan had then. */
function termSales(books: MemberBooks): { readonly plan: string; readonly sale: InvoiceRecord }[] {
  const subs = books.memberSubs ?? NO_ROWS
  const bought = subs.flatMap(({ invoiceId, planName }) => {
    const sale = invoiceId ? byId(books.invoices).get(invoiceId) : undefined
    return sale?.type === 'sale' && isStanding(sale, books) ? { plan: planName, sale } : []
  })
  // Where subscriptions share a recurring invoice, its sales count once: for the last of them.
  const renewing = new Map(subs.map((sub) => [sub.recurringId, sub]))
  const renewed = [...renewing.values()].flatMap((sub) =>
    renewalSales(sub, books).map((sale) => ({ plan: sub.planName, sale })),
  )
  return [...bought, ...renewed]
}

/** What each plan was sold for from one day to another, without what came back, the largest first. */
export function planRevenue(from: IsoDay, to: IsoDay, books: MemberBooks): PlanRevenue[] {
  const inWindow = termSales(books).filter(({ sale }) => from <= sale.date && sale.date <= to)
  return [...groupBy(inWindow, ({ plan }) => plan)]
    .map(([plan, terms]) => ({
      plan,
      terms: terms.length,
      total: sumOf(terms, ({ sale }) => sale.total - cameBackOf(sale.id, books.invoices)),
    }))
    .sort((a, b) => b.total - a.total || compareNames(a.plan, b.plan))
}
