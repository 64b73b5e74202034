/** What went into the cash box and out of it, as the journal tells it. */
import { ACCOUNT } from '@/core/money/chart'
import type { Shift } from '@/core/money/shift'
import { byId } from '@/core/records/lists'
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

/** What counts in a drawer. Both ends are included. An entry without an author counts in everybody's drawer. */
export function entriesOfDrawer(
  journal: Journal,
  from: IsoTime,
  to?: IsoTime,
  byUid?: string,
): JournalEntry[] {
  return journal.filter((entry) => {
    const isAnothers = byUid && entry.by && entry.by !== byUid
    return !isAnothers && entry.id !== OPENING_ENTRY_ID && isWithin(entry, from, to)
  })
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

/**
 * What reps have handed over, out of one drawer and into another. It is the shop's cash before and after, so only drawers
 * are counted with these entries; the journal, which may come in several parts, has none of them.
 */
export function cashHandedOver(shifts: readonly Shift[], ...journal: readonly Journal[]): JournalEntry[] {
  return shifts.flatMap((handover) => {
    const { id, repCash, drawerOf, openedBy, closedAt } = handover
    // A handover that names no drawer was written when its cash counted in none.
    if (!repCash || !drawerOf || !closedAt) return []
    const amount = handedOver(handover, journal)
    const entry = {
      source: 'shift',
      sourceId: id,
      date: closedAt.slice(0, 10),
      at: closedAt,
      memo: '',
    } as const
    const cash = { accountId: ACCOUNT.cash, accountName: '', kind: 'asset' } as const
    const credit = amount - neverInDrawer(handover, shifts, journal)
    return [
      { ...entry, id: `out:${id}`, by: openedBy, lines: [{ ...cash, debit: 0, credit }] },
      { ...entry, id: `in:${id}`, by: drawerOf, lines: [{ ...cash, debit: amount, credit: 0 }] },
    ]
  })
}

/** What the rep took before he opened the till drawer that he has beside his van. */
function neverInDrawer(
  { openedBy, closedAt = '', ...handover }: Shift,
  shifts: readonly Shift[],
  journal: readonly Journal[],
) {
  const drawer = shifts.find(
    (shift) =>
      !shift.repCash &&
      shift.openedBy === openedBy &&
      shift.openedAt <= closedAt &&
      (!shift.closedAt || shift.closedAt >= closedAt),
  )
  if (!drawer) return 0
  const { takings, paidOut } = cashMoved(
    countedIn(handover, journal).filter(({ at }) => at < drawer.openedAt),
  )
  return takings - paidOut
}

function countedIn(
  { countedEntries = [] }: Pick<Shift, 'countedEntries'>,
  journal: readonly Journal[],
): JournalEntry[] {
  return countedEntries.flatMap((id) => journal.flatMap((part) => byId(part).get(id) ?? []))
}

/**
 * What was counted, by the books of today: a sale of the rep that is taken back later is given back out of that drawer. What
 * was missing then is booked already, and is the most that can be missing there again.
 */
function handedOver({ counted = 0, variance = 0, countedEntries }: Shift, journal: readonly Journal[]) {
  if (!countedEntries) return counted
  const { takings, paidOut } = cashMoved(countedIn({ countedEntries }, journal))
  return Math.max(takings - paidOut + variance, Math.min(0, variance))
}
