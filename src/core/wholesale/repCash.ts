/**
 * The cash in a rep's hands: what he has taken and paid out, less what he has handed over. A handover remembers the
 * journal entries that it counted, so an entry which reaches the books after it counts in the next one, whenever it
 * was written.
 */

import { cashMoved, idsOfDrawer, isWithin, movesCash } from '@/core/accounting/journal/cashMoved'
import { type Journal, type JournalEntry, OPENING_ENTRY_ID } from '@/core/accounting/journal/journalEntry'
import { inOrderOfTime } from '@/core/accounting/journal/journalOf'
import type { Books } from '@/core/books'
import { type Shift, staysInShop } from '@/core/money/shift'
import { groupedBy, NO_ROWS, perList, type Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { type DrawerFigures, drawerCount } from '@/core/till/drawer'
import { compareText } from '@/core/values/arabicText'
import { DAY_MS, dayParts, type IsoDay, type IsoTime, isoDay, isoTime } from '@/core/values/days'
import type { VanLoad } from './vanLoads'

export type RepCashDue = DrawerFigures & {
  /** The start of what is shown as "since": his last handover, or his first day if there was none. */
  readonly from: IsoTime
  /** He has not handed over anything yet. */
  readonly isFirst: boolean
  /** Of the handover that settles this cash: two phones that take it in write one. */
  readonly handoverId: RecordId
  /** The entries behind the figures, for the handover to remember. */
  readonly entries: Journal
}

/** What tells since when somebody has been a rep. */
type RepWork = Pick<Books, 'routes' | 'vanLoads'>

/** The key of entries without an author, which count for every rep. */
const NOBODY = ''

const newestFirst = (a: Shift, b: Shift) => compareText(b.closedAt, a.closedAt) || compareText(a.id, b.id)

const handoversByRep = groupedBy(
  ({ repCash, closedAt, openedBy }: Shift) => (repCash && closedAt ? openedBy : undefined),
  newestFirst,
)

const tillShiftsByCashier = groupedBy(
  ({ repCash, closedAt, openedBy }: Shift) => (!repCash && closedAt ? openedBy : undefined),
  newestFirst,
)

/** Newest first. */
const handoversOf = (shifts: Rows<Shift>, repUid: string) => handoversByRep(shifts).get(repUid) ?? NO_ROWS

const cashEntriesByAuthor = groupedBy(
  (entry: JournalEntry) =>
    entry.id !== OPENING_ENTRY_ID && movesCash(entry) ? entry.by || NOBODY : undefined,
  inOrderOfTime,
)

/** His own, and those without an author. */
const cashEntriesOf = (journal: Journal, repUid: string) =>
  [repUid, NOBODY].flatMap((author) => cashEntriesByAuthor(journal).get(author) ?? NO_ROWS)

/** What was taken from him: his handovers, and the till drawers of his whose cash stayed in the shop. */
const countsByRep = groupedBy((shift: Shift) =>
  shift.closedAt && (shift.repCash || staysInShop(shift)) ? shift.openedBy : undefined,
)

const closeEntryId = ({ id }: Shift) => `shift:${id}`

/** With what each count itself posted: the cash that it found missing or over. */
const entriesSettledBy = perList(
  (counts: readonly Shift[]) =>
    new Set(counts.flatMap((shift) => [...(shift.countedEntries ?? NO_ROWS), closeEntryId(shift)])),
)

/**
 * What reached the books after his till drawer was counted for the shop, and was in it all the same, as it explains what was over
 * or missing there. Where it explains nothing he had it with him, and still owes it. A count that remembers no entries had all.
 */
function lateInDrawers(
  late: readonly JournalEntry[],
  tillShifts: readonly Shift[],
): ReadonlySet<JournalEntry> {
  const inDrawers = tillShifts.filter(staysInShop).flatMap((shift) => {
    const { openedAt, closedAt, variance = 0, countedEntries } = shift
    const entries = late.filter((entry) => isWithin(entry, openedAt, closedAt))
    const { takings, paidOut } = cashMoved(entries)
    const isExplained = Math.abs(variance - (takings - paidOut)) < Math.abs(variance)
    return isExplained || !countedEntries ? entries : []
  })
  return new Set(inDrawers)
}

export function handoversOn(shifts: Rows<Shift>, day: IsoDay, repUid: string): Shift[] {
  return handoversOf(shifts, repUid).filter(({ closedAt = '' }) => isoDay(Date.parse(closedAt)) === day)
}

/** Midnight by the clock on the wall. */
export function dayStartIso(day: IsoDay): IsoTime {
  const { year, month, day: ofMonth } = dayParts(day)
  return isoTime(new Date(year, month - 1, ofMonth))
}

/** Their ids end in the day, so the first comes first. */
const loadsByRep = groupedBy(({ repUid }: VanLoad) => repUid)

/** The day of his first route or van load, whichever came first. Empty where he has had neither. */
function repSince(repUid: string, { routes, vanLoads }: RepWork): IsoTime {
  const [firstLoad] = loadsByRep(vanLoads).get(repUid) ?? NO_ROWS
  const routeDays = (routes ?? NO_ROWS).flatMap((route) =>
    route.repUid === repUid && route.createdAt ? isoDay(Date.parse(route.createdAt)) : [],
  )
  const [firstDay] = [...routeDays, ...(firstLoad ? [firstLoad.date] : [])].sort()
  return firstDay ? dayStartIso(firstDay) : ''
}

/** Whoever has handed over cash, or has had a route or a van. */
export function isRep(uid: string, { shifts, ...work }: RepWork & Pick<Books, 'shifts'>): boolean {
  return handoversOf(shifts, uid).length > 0 || repSince(uid, work) !== ''
}

/** The moment of a handover still belongs to that handover. */
function justAfter({ closedAt = '' }: Shift): IsoTime {
  return isoTime(Date.parse(closedAt) + 1)
}

/** Whoever took his first money so shortly before his first route has been a rep from the start. */
const BEFORE_HIS_FIRST_ROUTE_MS = 7 * DAY_MS

/**
 * Since when a rep who never handed over has held his cash: since the day on which he first took any as a rep. What he
 * took before that, in the shop, is in its drawer. Where neither route nor load tells since when he is one, he owes no more than
 * the last till drawer that he had before today, if any, unless he began within a week of it.
 */
function firstDay(
  own: readonly JournalEntry[],
  tillShifts: readonly Shift[],
  asRepSince: IsoTime,
  today: IsoTime,
): IsoTime {
  const lastAtTill = tillShifts.find(({ closedAt = '' }) => closedAt < today)
  const since = asRepSince || lastAtTill?.openedAt || ''
  const firstAfter = (time: IsoTime) =>
    own.reduce(
      (earliest, entry) => (entry.at && entry.at < earliest && isWithin(entry, time) ? entry.at : earliest),
      today,
    )
  const first = firstAfter('')
  const wasRepBefore = Date.parse(first) > Date.parse(since) - BEFORE_HIS_FIRST_ROUTE_MS
  return dayStartIso(isoDay(Date.parse(wasRepBefore ? first : firstAfter(since))))
}

/**
 * Since when his entries are looked at: from where his first handover counted, as any of them may have come late. One
 * that remembers no entries settled all that had been written until then.
 */
function openSince(handovers: readonly Shift[]): IsoTime | undefined {
  const forgetful = handovers.find(({ countedEntries }) => !countedEntries)
  return forgetful ? justAfter(forgetful) : handovers.at(-1)?.openedAt
}

/** `dayStart` is the midnight that began today. */
export function repCashDue(
  journal: Journal,
  shifts: Rows<Shift>,
  repUid: string,
  dayStart: IsoTime,
  work: RepWork = {},
): RepCashDue {
  const handovers = handoversOf(shifts, repUid)
  const tillShifts = tillShiftsByCashier(shifts).get(repUid) ?? NO_ROWS
  const settled = entriesSettledBy(countsByRep(shifts).get(repUid) ?? NO_ROWS)
  const [last] = handovers
  const from = last
    ? justAfter(last)
    : firstDay(
        cashEntriesByAuthor(journal).get(repUid) ?? NO_ROWS,
        tillShifts,
        repSince(repUid, work),
        dayStart,
      )
  const since = openSince(handovers) ?? from
  const unsettled = cashEntriesOf(journal, repUid).filter(
    (entry) => !settled.has(entry.id) && isWithin(entry, since),
  )
  const inDrawers = lateInDrawers(unsettled, tillShifts)
  const open = unsettled.filter((entry) => !inDrawers.has(entry))
  return {
    ...drawerCount(open, 0, since),
    from,
    isFirst: !last,
    // With their number: one from a phone whose clock ran ahead stays the last for a while. And with what tells this cash from
    // that of somebody who knows more of his sales, or fewer.
    handoverId: [repUid, from, handovers.length, open.length, open.at(-1)?.id].join('_'),
    entries: open,
  }
}

/** The till drawers that he closed himself and whose cash is in what he owes. He may have left it in the shop. */
export function ownDrawersOwed(
  shifts: Rows<Shift>,
  repUid: string,
  { entries }: RepCashDue,
): readonly Shift[] {
  const drawers = tillShiftsByCashier(shifts).get(repUid) ?? NO_ROWS
  return drawers.filter(
    (shift) =>
      !staysInShop(shift) && entries.some((entry) => isWithin(entry, shift.openedAt, shift.closedAt)),
  )
}

/** The same drawer once somebody has said that its cash stayed in the shop. */
export function leftInShop(journal: Journal, shift: Shift): Shift {
  const countedEntries = idsOfDrawer(cashEntriesOf(journal, shift.openedBy), shift)
  return { ...shift, leftInShop: true, countedEntries }
}
