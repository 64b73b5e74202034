/** What went into the cash box and out of it, as the journal tells it. */
import { ACCOUNT } from '@/core/money/chart'
import type { Shift } from '@/core/money/shift'
import { byId, perList } from '@/core/records/lists'
import { compareText } from '@/core/values/arabicText'
import type { IsoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { type Journal, type JournalEntry, OPENING_ENTRY_ID } from './journalEntry'

type CashMoved = { readonly takings: MoneyAmount; readonly paidOut: MoneyAmount }

export const movesCash = ({ lines }: JournalEntry) =>
  lines.some(({ accountId }) => accountId === ACCOUNT.cash)

/** An entry that knows only its day counts in every shift of that day. */
export function isWithin({ at }: JournalEntry, from: IsoTime, to?: IsoTime): boolean {
  if (at.includes('T')) return at >= from && (!to || at <= to)
  return at >= from.slice(0, 10) && (!to || at <= to.slice(0, 10))
}

/** What counts in the drawer of these. Both ends are included. An entry without an author counts in everybody's drawer. */
export function entriesOfDrawer(
  journal: Journal,
  from: IsoTime,
  to?: IsoTime,
  byUid?: string | readonly string[],
): JournalEntry[] {
  const cashiers = byUid && [byUid].flat()
  return journal.filter((entry) => {
    const isAnothers = cashiers && entry.by && !cashiers.includes(entry.by)
    return !isAnothers && entry.id !== OPENING_ENTRY_ID && isWithin(entry, from, to)
  })
}

/** A stored record holds a megabyte at most. */
const REMEMBERED_MAX = 5_000

/** For the record of a count. Absent where they are too many for it. */
export function idsToRemember(entries: Journal): readonly string[] | undefined {
  return entries.length <= REMEMBERED_MAX ? entries.map(({ id }) => id) : undefined
}

/** The same for a drawer, of all that moved its cash. */
export function idsOfDrawer(journal: Journal, { openedAt, closedAt, openedBy }: Shift) {
  return idsToRemember(entriesOfDrawer(journal, openedAt, closedAt, openedBy).filter(movesCash))
}

export function cashMoved(entries: Journal): CashMoved {
  let takings = 0
  let paidOut = 0
  for (const { lines } of entries) {
    for (const { accountId, debit, credit } of lines) {
      if (accountId !== ACCOUNT.cash) continue
      takings += debit
      paidOut += credit
    }
  }
  return { takings, paidOut }
}

export function netCash(entries: Journal): MoneyAmount {
  const { takings, paidOut } = cashMoved(entries)
  return takings - paidOut
}

export const inOrderOfClose = (a: Shift, b: Shift) =>
  compareText(a.closedAt, b.closedAt) || compareText(a.id, b.id)

/**
 * The shifts as the books read them. Two people who took a rep's cash, one of them without a line, may both have counted a sale.
 * Its cash went to the first of them, and what the other missed for it tells nothing.
 */
export const countedOnce = perList((shifts: readonly Shift[]): readonly Shift[] => {
  const counted = new Set<string>()
  const corrected = new Map<Shift, Shift>()
  for (const handover of shifts.filter(({ repCash }) => repCash).sort(inOrderOfClose)) {
    const { countedEntries = [], followsBooks } = handover
    const own = countedEntries.filter((id) => !counted.has(id))
    if (followsBooks && own.length < countedEntries.length)
      corrected.set(handover, { ...handover, countedEntries: own, variance: undefined })
    for (const id of own) counted.add(id)
  }
  return corrected.size > 0 ? shifts.map((shift) => corrected.get(shift) ?? shift) : shifts
})

/**
 * What reps have handed over, out of one drawer and into another. It is the shop's cash before and after, so only drawers
 * are counted with these entries; the journal, which may come in several parts, has none of them.
 */
export function cashHandedOver(shifts: readonly Shift[], ...journal: readonly Journal[]): JournalEntry[] {
  return shifts.flatMap((handover) => {
    const { id, repCash, drawerOf, openedBy, closedAt } = handover
    // A handover that names no drawer was written when its cash counted in none.
    if (!repCash || !drawerOf || !closedAt) return []
    const { due, variance } = handoverToday(handover, journal)
    const entry = {
      source: 'transfer',
      sourceId: id,
      date: closedAt.slice(0, 10),
      at: closedAt,
      memo: '',
    } as const
    const cash = { accountId: ACCOUNT.cash, accountName: '', kind: 'asset' } as const
    const credit = due - neverInDrawer(handover, shifts, journal)
    return [
      { ...entry, id: `out:${id}`, by: openedBy, lines: [{ ...cash, debit: 0, credit }] },
      { ...entry, id: `in:${id}`, by: drawerOf, lines: [{ ...cash, debit: due + variance, credit: 0 }] },
    ]
  })
}

/**
 * What a rep owed when he handed over his cash, and what was missing or over, by the books of today. A sale that is corrected
 * later may explain the difference. Where it is taken back instead, its money comes out of the drawer that took the cash.
 */
export function handoverToday(handover: Shift, journal: readonly Journal[]) {
  const { counted = 0, variance = 0, countedEntries, followsBooks } = handover
  if (!countedEntries) return { due: counted - variance, variance }
  const due = netCash(countedIn(handover, journal))
  return { due, variance: followsBooks ? foundToday(handover, due) : variance }
}

/**
 * What is missing or over in a count by the books of today. A correction may explain what was found then. It finds nothing new:
 * what is deleted there may be written again today, or its money given back.
 */
export function foundToday(shift: Shift, expected: MoneyAmount): MoneyAmount {
  const { counted = 0, variance, booked, countedEntries, repCash, sharedWith } = shift
  // What an earlier drawer had explained at the close is no correction of this one.
  const today = booked === undefined ? counted - expected : (variance ?? 0) + booked - expected
  if (variance === undefined || Math.abs(today) < Math.abs(variance)) return today
  // What others had moved by then may arrive only now, above all where it was counted without a line. It hides no shortage.
  const isUncovered = today < 0 && (variance > 0 || booked === undefined)
  if (sharedWith && !countedEntries && isUncovered) return today
  // Of a rep's till drawer that somebody else has counted, he may still have the cash of a late sale with him.
  const isExplained = today * variance < 0 && (repCash || !countedEntries)
  return isExplained ? 0 : variance
}

/** What the rep took before he opened the till drawer that he has beside his van. */
function neverInDrawer(
  { openedBy, closedAt = '', ...handover }: Shift,
  shifts: readonly Shift[],
  journal: readonly Journal[],
): MoneyAmount {
  const drawer = shifts.find(
    (shift) =>
      !shift.repCash &&
      shift.openedBy === openedBy &&
      shift.openedAt <= closedAt &&
      (!shift.closedAt || shift.closedAt >= closedAt),
  )
  return drawer ? netCash(countedIn(handover, journal).filter(({ at }) => at < drawer.openedAt)) : 0
}

function countedIn(
  { countedEntries = [] }: Pick<Shift, 'countedEntries'>,
  journal: readonly Journal[],
): JournalEntry[] {
  return countedEntries.flatMap((id) => journal.flatMap((part) => byId(part).get(id) ?? []))
}
