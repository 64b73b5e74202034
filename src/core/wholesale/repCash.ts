/** The cash in a rep's hands: what he has taken since he last handed it over. */

import type { Journal } from '@/core/accounting/journal/journalEntry'
import type { Shift } from '@/core/money/shift'
import type { Rows } from '@/core/records/lists'
import { type DrawerFigures, drawerCount } from '@/core/till/drawer'
import { compareText } from '@/core/values/arabicText'
import { type IsoDay, type IsoTime, isoTime } from '@/core/values/days'

/** Newest first. */
function handoversOf(shifts: Rows<Shift>, repUid: string | undefined): Shift[] {
  return (shifts ?? [])
    .filter(({ repCash, closedAt, openedBy }) => repCash && closedAt && (!repUid || openedBy === repUid))
    .sort((a, b) => compareText(b.closedAt, a.closedAt))
}

export function handoversOn(shifts: Rows<Shift>, day: IsoDay, repUid?: string): Shift[] {
  return handoversOf(shifts, repUid).filter(({ closedAt }) => closedAt?.startsWith(day))
}

export function lastHandover(shifts: Rows<Shift>, repUid: string): Shift | null {
  return handoversOf(shifts, repUid)[0] ?? null
}

/** Where his open count starts. The moment of a handover still belongs to that handover. */
export function handoverFrom(shifts: Rows<Shift>, repUid: string, fallback: IsoTime): IsoTime {
  const closedAt = Date.parse(lastHandover(shifts, repUid)?.closedAt ?? '')
  return Number.isNaN(closedAt) ? fallback : isoTime(closedAt + 1)
}

/** A rep who never handed over is counted from the start of the day. */
export function repCashDue(
  journal: Journal,
  shifts: Rows<Shift>,
  repUid: string,
  dayStart: IsoTime,
  now: IsoTime,
): DrawerFigures & { readonly from: IsoTime } {
  const from = handoverFrom(shifts, repUid, dayStart)
  return { ...drawerCount(journal, 0, from, now, repUid), from }
}
