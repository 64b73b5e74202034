/**
 * Whoever counts too much or too little looks for what he forgot, and writes it once the drawer is closed. That money was in the
 * count already. It would come in twice, or be missed by his next drawer.
 */
import type { Shift } from '@/core/money/shift'
import type { Rows } from '@/core/records/lists'
import { isoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { foundToday, isWithin, netCash } from './cashMoved'
import type { DrawerCount } from './drawerCounts'
import type { Journal, JournalEntry } from './journalEntry'

/** He remembers by the next morning, or after a day off. */
export const LATE_DAYS = 2

/** Counts are seldom exact: 299 are missing where 300 were given back. */
export const isNearly = (found: MoneyAmount, sum: MoneyAmount) => Math.abs(found - sum) <= Math.abs(sum) / 4

/** Of these entries, his own that may have been in the drawer: nearly all that it lacked or held too much, or a part that he dates back. */
export function lateCash(
  { closedAt = '', openedBy, countedEntries }: Shift,
  found: MoneyAmount,
  entries: Journal,
): Journal {
  // A rep may still have the cash of a late sale with him.
  if (countedEntries) return []
  const lastDay = isoDay(Date.parse(closedAt))
  return entries.filter((entry) => {
    const isHis = !entry.by || entry.by === openedBy
    if (!isHis || !entry.at.includes('T') || entry.at <= closedAt) return false
    const cash = netCash([entry])
    const isDatedBack = entry.date <= lastDay && lastDay < isoDay(Date.parse(entry.at))
    const isPart = isDatedBack && Math.abs(cash) < Math.abs(found)
    return cash * found > 0 && (isPart || isNearly(found, cash))
  })
}

/** The counts with what was written late. Where his next drawer was open by then, that has to lack it. */
export function withLateCash(counts: readonly DrawerCount[], shifts: Rows<Shift>): DrawerCount[] {
  const told = new Map(counts.map((count) => [count.shift.id, count]))
  const moveCash = (count: DrawerCount, cash: MoneyAmount) => {
    const { shift } = count
    const difference = count.difference + cash
    const found = foundToday(shift, (shift.counted ?? 0) - difference)
    told.set(shift.id, { ...count, difference, found })
  }

  const moved = new Set<JournalEntry>()
  for (const { shift, late } of counts) {
    const isNext = ({ openedBy, openedAt, repCash }: Shift) =>
      openedBy === shift.openedBy && !repCash && openedAt > (shift.closedAt ?? '')
    for (const entry of late) {
      const count = told.get(shift.id)
      const cash = netCash([entry])
      if (!count || moved.has(entry) || cash * count.found <= 0) continue
      const isAll = isNearly(count.found, cash)
      const next = shifts?.find((each) => isNext(each) && isWithin(entry, each.openedAt, each.closedAt))
      const nextCount = next && told.get(next.id)
      const isLacking = nextCount && isNearly(nextCount.difference, -cash)
      if (next ? !isAll || !isLacking : !isAll && Math.abs(cash) > Math.abs(count.found)) continue
      moved.add(entry)
      moveCash(count, -cash)
      if (nextCount) moveCash(nextCount, cash)
    }
  }
  return counts.map((count) => told.get(count.shift.id) ?? count)
}
