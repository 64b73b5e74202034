/**
 * Whoever counts too much or too little looks for what he forgot, and writes it once the drawer is closed. That money was in the
 * count already. It would come in twice, or be missed by his next drawer.
 */
import type { Shift } from '@/core/money/shift'
import { groupBy, NO_ROWS, perList, type Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { compareText } from '@/core/values/arabicText'
import { DAY_MS, isoDay, isoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { foundToday, netCash } from './cashMoved'
import type { DrawerCount } from './drawerCounts'
import type { Journal, JournalEntry } from './journalEntry'
import { isShared } from './sharedDrawer'

/** He remembers by the next morning, or after a weekend. */
export const LATE_DAYS = 3

/** An older difference is seldom looked into. */
export const EXPLAINS_FOR_MS = 7 * DAY_MS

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

/** What its cashier wrote after the close, until he opened the next. `entries` are those of the days since. */
export function lateCash(
  { id, closedAt = '', openedBy, countedEntries }: Shift,
  shifts: readonly Shift[],
  entries: Journal,
): Journal {
  // A rep may still have the cash of a late sale with him.
  if (countedEntries) return NO_ROWS
  const until = nextDrawers(shifts).get(id)?.openedAt
  return entries.filter((entry) => {
    const { at, by } = entry
    const isSince = at.includes('T') && at > closedAt && (!until || at < until)
    return by === openedBy && isSince && !isShared(entry, shifts)
  })
}

/** Counts are seldom exact: 299 are over where he forgot 300. */
const isAbout = (found: MoneyAmount, cash: MoneyAmount) => Math.abs(found - cash) <= Math.abs(cash) / 20

const isDatedBackTo = ({ closedAt = '' }: Shift, { date, at }: JournalEntry) =>
  date === isoDay(Date.parse(closedAt)) && date < isoDay(Date.parse(at))

/**
 * The counts, in the order of closing, with what was written late. What the next drawer began with tells whether its money had been
 * counted. Until then it is taken for that where it is about what was found, or dated back to that day.
 */
export function withLateCash(counts: readonly DrawerCount[], shifts: Rows<Shift>): DrawerCount[] {
  const told = [...counts]
  for (const [at, { shift, late }] of counts.entries()) {
    const { counted = 0 } = shift
    const float = nextDrawers(shifts).get(shift.id)?.float
    const isUntouched = float === counted
    // Otherwise he has begun it with this money beside all that was counted.
    if (late.length === 0 || (!isUntouched && float === counted + netCash(late))) continue
    for (const entries of isUntouched ? [late] : late.map((entry) => [entry])) {
      const inDoubt = inDoubtUntil(at, told, netCash(entries))
      for (const [count, cash] of partsIn(inDoubt, entries, isUntouched))
        told[told.indexOf(count)] = without(cash, count)
    }
  }
  return told
}

function without(cash: MoneyAmount, count: DrawerCount): DrawerCount {
  const { shift } = count
  const difference = count.difference - cash
  return { ...count, difference, found: foundToday(shift, (shift.counted ?? 0) - difference) }
}

/** The last drawers of its cashier that held too much, or too little, as this cash would explain: the newest first. */
function inDoubtUntil(last: number, counts: readonly DrawerCount[], cash: MoneyAmount): DrawerCount[] {
  const { openedBy, closedAt = '' } = { ...counts[last]?.shift }
  const since = isoTime(Date.parse(closedAt) - EXPLAINS_FOR_MS)
  const inDoubt: DrawerCount[] = []
  for (let at = last; at >= 0; at--) {
    const count = counts[at]
    if (!count?.shift.closedAt || count.shift.closedAt < since) break
    const isHis = count.shift.openedBy === openedBy && !count.shift.countedEntries
    if (isHis && count.found * cash > 0) inDoubt.push(count)
  }
  return inDoubt
}

/** How much of the cash was in which of these drawers. */
function partsIn(
  inDoubt: readonly DrawerCount[],
  entries: Journal,
  isSure: boolean,
): (readonly [DrawerCount, MoneyAmount])[] {
  const cash = netCash(entries)
  const isPart = ({ shift, found }: DrawerCount) =>
    Math.abs(cash) < Math.abs(found) && entries.every((entry) => isDatedBackTo(shift, entry))
  const one = inDoubt.find(({ found }) => isAbout(found, cash)) ?? inDoubt.find(isPart)
  if (one) return [[one, cash]]
  const total = sumOf(inDoubt, ({ found }) => found)
  if (!isAbout(total, cash) && !(isSure && Math.abs(total - cash) < Math.abs(total))) return []
  let left = cash
  return inDoubt.map((count) => {
    const isRest = count === inDoubt.at(-1) || Math.abs(left) < Math.abs(count.found)
    const part = isRest ? left : count.found
    left -= part
    return [count, part]
  })
}
