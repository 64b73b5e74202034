/**
 * What the counts of closed drawers tell by the books of today: first each for itself, then one after the other. Only
 * drawers that follow the books; a rep's handover is none.
 */
import type { Shift } from '@/core/money/shift'
import { groupedBy, NO_ROWS, type Rows } from '@/core/records/lists'
import { compareText } from '@/core/values/arabicText'
import { addDays, daysThrough, type IsoDay, type IsoTime, isoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { cashHandedOver, entriesOfDrawer, foundToday, inOrderOfClose, movesCash, netCash } from './cashMoved'
import type { Journal, JournalEntry } from './journalEntry'
import { EXPLAINS_FOR_MS, LATE_DAYS, lateCash } from './lateCash'
import { foundMeanwhile, movedMeanwhile } from './sharedDrawer'

export type DrawerCount = {
  readonly shift: Shift
  /** Counted less expected. */
  readonly difference: MoneyAmount
  /** What of it is missing or over. */
  readonly found: MoneyAmount
  /** What was written after the close, and may have been in the drawer. */
  readonly late: Journal
}

/**
 * Each drawer for itself, in the order of closing. A sale that is corrected after the close, or comes in late, may explain
 * what seemed to be missing. `posted` holds all entries, in one list or in several.
 */
export function drawerCounts(shifts: Rows<Shift> = NO_ROWS, ...posted: readonly Journal[]): DrawerCount[] {
  // Two phones without a line may each have opened a drawer for one cashier. His money is in one of them only.
  const counted = new Set<JournalEntry>()
  const parts = [...posted, cashHandedOver(shifts, ...posted)]
  const drawers = shifts.filter(({ followsBooks, repCash, closedAt }) => followsBooks && !repCash && closedAt)
  const cashOn = (days: readonly IsoDay[]) =>
    days.flatMap((day) => parts.flatMap((part) => cashByDay(part).get(day) ?? NO_ROWS))
  return drawers.sort(inOrderOfClose).map((shift) => {
    const { openedAt, closedAt, openedBy, float, sharedWith } = shift
    const moved = cashOn(drawerDays(shift))
    const own = entriesOfDrawer(moved, openedAt, closedAt, openedBy).filter((entry) => !counted.has(entry))
    for (const entry of own) counted.add(entry)
    const differenceIf = (isSame: boolean) => {
      const shared = sharedWith ? movedMeanwhile(moved, shift, shifts, sharedWith, isSame) : NO_ROWS
      const all = [...own, ...shared]
      return (shift.counted ?? 0) - float - netCash(all) - foundMeanwhile(shift, shifts, all)
    }
    const apart = differenceIf(false)
    // Another count may name the same people only now. Where this one comes closer with their cash, it was the same drawer.
    const isInDoubt = sharedWith && Math.abs(apart) > Math.abs(shift.variance ?? 0)
    const together = isInDoubt ? differenceIf(true) : apart
    const difference = Math.abs(together) < Math.abs(apart) ? together : apart
    const late = lateCash(shift, shifts, cashOn(lateDays(shift)))
    return { shift, difference, found: foundToday(shift, (shift.counted ?? 0) - difference), late }
  })
}

/** What a drawer held beyond the books of today. */
type Held = { readonly sum: MoneyAmount; readonly at: IsoTime }

/**
 * Whether such a sum may be why a drawer is short, or below zero why it holds too much. Counts are seldom exact: 299 are missing
 * where 300 were given back. Where it lacks far less, the money came out of another pocket.
 */
export const explains = (sum: MoneyAmount, found: MoneyAmount) =>
  sum * found < 0 && Math.abs(found) >= Math.abs(sum) * 0.75

/**
 * The same drawers, one after the other. A sale is lowered after its drawer was counted, and its money given back out of a later
 * one: nothing is missing there. So what a drawer held beyond the books of today is taken off what a later one lacks, and
 * the other way round. Where that lacks far less, the money came out of another pocket, and what it lacks is lost.
 */
export function foundInTurn(counts: readonly DrawerCount[]): DrawerCount[] {
  /** By drawer, and all over or all short. With all that is found, it comes to the sum of the differences. */
  const held: Held[] = []
  const told: DrawerCount[] = []
  /**
   * What one of his drawers had over and the next ones lack is the same money, written a day late. And what one lacks while another was
   * open that had it over has gone into the wrong one.
   */
  const isSettled = (sum: MoneyAmount, { openedAt, openedBy, closedAt }: Shift): boolean => {
    const since = Date.parse(closedAt ?? isoTime()) - EXPLAINS_FOR_MS
    for (let at = told.length - 1; at >= 0; at--) {
      const count = told[at]
      if (!count || Date.parse(count.shift.closedAt ?? '') < since) return false
      const mayBeSame = count.shift.openedBy === openedBy || (count.shift.closedAt ?? '') > openedAt
      if (count.found + sum !== 0 || !mayBeSame) continue
      told[at] = { ...count, found: 0 }
      return true
    }
    return false
  }
  for (const count of counts) told.push(inTurn(count))
  return told

  function inTurn(count: DrawerCount): DrawerCount {
    const { shift, difference } = count
    // Of a rep's drawer that somebody else has counted, he may have the rest with him.
    if (shift.countedEntries) return count
    // While none holds money beyond the books, a correction may have made it just what an earlier one lacked.
    if (held.length === 0 && difference !== 0 && isSettled(difference, shift)) return { ...count, found: 0 }
    const at = shift.closedAt ?? isoTime()
    let { found } = count
    // What its own close has explained already, as it was read there, is held no longer.
    let beyond = difference - found
    while (beyond * (held.at(-1)?.sum ?? 0) < 0) beyond += held.pop()?.sum ?? 0
    if (beyond !== 0 && !isSettled(beyond, shift)) held.push({ sum: beyond, at })

    const recent = held.filter((each) => Date.parse(at) - Date.parse(each.at) <= EXPLAINS_FOR_MS)
    for (const each of recent.sort((a, b) => Math.abs(b.sum) - Math.abs(a.sum))) {
      if (!explains(each.sum, found)) continue
      held.splice(held.indexOf(each), 1)
      found += each.sum
    }
    return { ...count, found: found !== 0 && isSettled(found, shift) ? 0 : found }
  }
}

/**
 * The days on which a closed drawer that follows the books was open, as the times of entries begin. Of a rep's handover, the
 * one on which its cash went into such a drawer.
 */
export function drawerDays({ followsBooks, repCash, openedAt, closedAt }: Shift): IsoDay[] {
  if (!closedAt || !(followsBooks || repCash)) return []
  return daysThrough((repCash ? closedAt : openedAt).slice(0, 10), closedAt.slice(0, 10))
}

/** Those whose entries may have been forgotten until its drawer was counted. */
export function lateDays({ closedAt }: Shift): IsoDay[] {
  if (!closedAt) return []
  return Array.from({ length: 1 + LATE_DAYS }, (_, at) => addDays(closedAt.slice(0, 10), at))
}

/** What a count found is no money that moves. */
const cashByDay = groupedBy(
  (entry: JournalEntry) => (movesCash(entry) && entry.source !== 'shift' ? entry.at.slice(0, 10) : undefined),
  (a, b) => compareText(a.id, b.id),
)
