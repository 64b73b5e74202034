/**
 * Whoever counts too much or too little looks for what he forgot, and writes it once the drawer is closed. That money was in the
 * count already. It would come in twice, or be missed by his next drawer.
 */
import type { Shift } from '@/core/money/shift'
import { groupBy, perList, type Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { compareText } from '@/core/values/arabicText'
import { isoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { foundToday, isWithin, netCash } from './cashMoved'
import type { DrawerCount } from './drawerCounts'
import type { Journal, JournalEntry } from './journalEntry'

/** He remembers by the next morning, or after a day off. */
export const LATE_DAYS = 2

/** Counts are seldom exact: 299 are missing where 300 were given back. */
export const isNearly = (found: MoneyAmount, sum: MoneyAmount) => Math.abs(found - sum) <= Math.abs(sum) / 4

/** By drawer: the one that its cashier opened after it. */
const nextDrawers = perList((shifts: readonly Shift[]): ReadonlyMap<RecordId, Shift> => {
  const next = new Map<RecordId, Shift>()
  const drawers = shifts.filter(({ repCash }) => !repCash)
  for (const his of groupBy(drawers, ({ openedBy }) => openedBy).values()) {
    // The last comes first, and then each that was closed before the one that follows it was opened.
    let later: Shift | undefined
    for (const shift of his.sort((a, b) => compareText(b.openedAt, a.openedAt))) {
      if (later && shift.closedAt && shift.closedAt < later.openedAt) next.set(shift.id, later)
      later = shift
    }
  }
  return next
})

/** `entries` are those of the next days. */
export function lateCash({ closedAt = '', openedBy, countedEntries }: Shift, entries: Journal): Journal {
  // A rep may still have the cash of a late sale with him.
  if (countedEntries) return []
  return entries.filter(({ at, by }) => by === openedBy && at.includes('T') && at > closedAt)
}

const isDatedBackTo = ({ closedAt = '' }: Shift, { date, at }: JournalEntry) => {
  const day = isoDay(Date.parse(closedAt))
  return date <= day && day < isoDay(Date.parse(at))
}

/** The counts with what was written late. */
export function withLateCash(counts: readonly DrawerCount[], shifts: Rows<Shift>): DrawerCount[] {
  const told = new Map(counts.map((count) => [count.shift.id, count]))
  const moveCash = (count: DrawerCount, cash: MoneyAmount) => {
    const { shift } = count
    const difference = count.difference + cash
    const found = foundToday(shift, (shift.counted ?? 0) - difference)
    told.set(shift.id, { ...count, difference, found })
  }

  for (const { shift, late } of counts) {
    if (late.length === 0) continue
    const next = nextDrawers(shifts).get(shift.id)
    const between = late.filter(({ at }) => !next || at < next.openedAt)
    // He began the next with what he had counted, so nothing had moved since.
    const isUntouched = next?.float === shift.counted
    for (const entries of isUntouched ? [between] : between.map((entry) => [entry])) {
      const count = told.get(shift.id)
      const cash = netCash(entries)
      if (!count || cash * count.found <= 0) continue
      const isPart = isUntouched || entries.every((entry) => isDatedBackTo(shift, entry))
      const isLess = Math.abs(count.found - cash) < Math.abs(count.found)
      if (isNearly(count.found, cash) || (isPart && isLess)) moveCash(count, -cash)
    }
    // What he wrote with that one open seems to be in it, and has to be missing there.
    for (const entry of late) {
      if (!next || !isWithin(entry, next.openedAt, next.closedAt)) continue
      const [count, nextCount] = [told.get(shift.id), told.get(next.id)]
      const cash = netCash([entry])
      if (!count || !nextCount || !isNearly(count.found, cash) || !isNearly(nextCount.difference, -cash))
        continue
      moveCash(count, -cash)
      moveCash(nextCount, cash)
    }
  }
  return counts.map((count) => told.get(count.shift.id) ?? count)
}
