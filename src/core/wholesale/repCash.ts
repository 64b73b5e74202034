/**
 * The cash in a rep's hands: what he has taken and paid out, less what he has handed over. A handover remembers the
 * journal entries that it counted, so an entry which reaches the books after it counts in the next one, whenever it
 * was written.
 */

import { type Journal, type JournalEntry, OPENING_ENTRY_ID } from '@/core/accounting/journal/journalEntry'
import { inOrderOfTime } from '@/core/accounting/journal/journalOf'
import { ACCOUNT } from '@/core/money/chart'
import type { Shift } from '@/core/money/shift'
import { groupedBy, NO_ROWS, perList, type Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { type DrawerFigures, drawerCount, isWithin } from '@/core/till/drawer'
import { compareText } from '@/core/values/arabicText'
import { type IsoDay, type IsoTime, isoDay, isoTime } from '@/core/values/days'

export type RepCashDue = DrawerFigures & {
  /** The start of what is shown as "since": his last handover, or the day if there was none. */
  readonly from: IsoTime
  /** Of the handover that settles this cash: two phones that take it in write one. */
  readonly handoverId: RecordId
  /** The entries behind the figures, for the handover to remember. */
  readonly entryIds: readonly string[]
}

/** The key of entries without an author, which count for every rep. */
const NOBODY = ''

const handoversByRep = groupedBy(
  ({ repCash, closedAt, openedBy }: Shift) => (repCash && closedAt ? openedBy : undefined),
  (a, b) => compareText(b.closedAt, a.closedAt) || compareText(a.id, b.id),
)

/** Newest first. */
const handoversOf = (shifts: Rows<Shift>, repUid: string) => handoversByRep(shifts).get(repUid) ?? NO_ROWS

const cashEntriesByAuthor = groupedBy(
  ({ id, by, lines }: JournalEntry) =>
    id !== OPENING_ENTRY_ID && lines.some(({ accountId }) => accountId === ACCOUNT.cash)
      ? by || NOBODY
      : undefined,
  inOrderOfTime,
)

/** With what each handover itself posted: the cash that it found missing or over. */
const entriesSettledBy = perList(
  (handovers: readonly Shift[]) =>
    new Set(handovers.flatMap(({ id, countedEntries = NO_ROWS }) => [...countedEntries, `shift:${id}`])),
)

export function handoversOn(shifts: Rows<Shift>, day: IsoDay, repUid: string): Shift[] {
  return handoversOf(shifts, repUid).filter(({ closedAt = '' }) => isoDay(Date.parse(closedAt)) === day)
}

/** The moment of a handover still belongs to that handover. */
function justAfter({ closedAt = '' }: Shift): IsoTime {
  return isoTime(Date.parse(closedAt) + 1)
}

/**
 * Since when his entries are looked at: from where his first handover counted, as any of them may have come late. One
 * that remembers no entries settled all that had been written until then.
 */
function openSince(handovers: readonly Shift[], dayStart: IsoTime): IsoTime {
  const forgetful = handovers.findIndex(({ countedEntries }) => !countedEntries)
  const first = forgetful < 0 ? handovers.at(-1) : handovers[forgetful]
  if (!first) return dayStart
  return forgetful < 0 ? first.openedAt : justAfter(first)
}

/** A rep who never handed over is counted from the start of the day. */
export function repCashDue(
  journal: Journal,
  shifts: Rows<Shift>,
  repUid: string,
  dayStart: IsoTime,
): RepCashDue {
  const handovers = handoversOf(shifts, repUid)
  const settled = entriesSettledBy(handovers)
  const since = openSince(handovers, dayStart)
  const open = [repUid, NOBODY].flatMap((author) =>
    (cashEntriesByAuthor(journal).get(author) ?? NO_ROWS).filter(
      (entry) => !settled.has(entry.id) && isWithin(entry, since),
    ),
  )
  const [last] = handovers
  const from = last ? justAfter(last) : dayStart
  return {
    ...drawerCount(open, 0, since),
    from,
    // With their number: one from a phone whose clock ran ahead stays the last for a while.
    handoverId: `${repUid}_${from}_${handovers.length}`,
    entryIds: open.map(({ id }) => id),
  }
}
