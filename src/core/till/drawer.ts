/** The cash drawer of a shift: what it should hold, and how a count compares with that. */

import { cashHandedOver, cashMoved, countedOnce, entriesOfDrawer } from '@/core/accounting/journal/cashMoved'
import type { Journal } from '@/core/accounting/journal/journalEntry'
import { foundMeanwhile, movedMeanwhile } from '@/core/accounting/journal/sharedDrawer'
import type { Shift } from '@/core/money/shift'
import type { IsoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'

export type DrawerFigures = {
  readonly float: MoneyAmount
  readonly takings: MoneyAmount
  readonly paidOut: MoneyAmount
  readonly expected: MoneyAmount
}

const READING_LABEL = { exact: 'مطابق', short: 'عجز', over: 'زيادة' } as const

type Reading = keyof typeof READING_LABEL

export type DrawerVariance = {
  readonly expected: MoneyAmount
  readonly counted: MoneyAmount
  /** Below zero, cash is missing. */
  readonly variance: MoneyAmount
  readonly reading: Reading
  readonly label: string
}

export const DRAWER_OPENS_LABEL = 'فتح الدرج يدويًا'

/** Said where the drawer should hold less than nothing. */
export const PAID_FROM_ELSEWHERE =
  'خرج من الدرج في الدفاتر أكثر مما كان فيه. إن دُفع مبلغ من مال خارج الدرج، فسجّله بطريقة دفع أخرى، وإلا حُسبت الزيادة ربحًا.'

export function drawerCount(
  journal: Journal,
  float: MoneyAmount,
  from: IsoTime,
  to?: IsoTime,
  byUid?: string,
): DrawerFigures {
  const { takings, paidOut } = cashMoved(entriesOfDrawer(journal, from, to, byUid))
  return { float, takings, paidOut, expected: float + takings - paidOut }
}

/**
 * What the drawer of a shift should hold, with what reps have handed over into it. What a count found is no money that moves.
 * And what a rep sold without a line, and handed over after somebody else had counted his drawer, was never in it.
 */
export function shiftCount(journal: Journal, shifts: readonly Shift[], shift: Shift): DrawerFigures {
  const { float, openedAt, closedAt, openedBy, countedEntries, sharedWith } = shift
  const since = countedOnce(shifts).filter((other) => !other.closedAt || other.closedAt >= openedAt)
  const known = countedEntries && new Set(countedEntries)
  const own = [
    ...entriesOfDrawer(journal, openedAt, closedAt, openedBy).filter(({ id }) => !known || known.has(id)),
    ...cashHandedOver(since, journal),
  ].filter(({ source }) => source !== 'shift')
  const { takings, paidOut, expected } = drawerCount(own, float, openedAt, closedAt, openedBy)
  if (!sharedWith) return { float, takings, paidOut, expected }
  const shared = movedMeanwhile(journal, shift, shifts, sharedWith)
  const others = cashMoved(shared)
  const all = [...entriesOfDrawer(own, openedAt, closedAt, openedBy), ...shared]
  const found = foundMeanwhile(shift, shifts, all)
  return {
    float,
    takings: takings + others.takings + Math.max(0, found),
    paidOut: paidOut + others.paidOut + Math.max(0, -found),
    expected: expected + others.takings - others.paidOut + found,
  }
}

function readingOf(variance: MoneyAmount): Reading {
  if (variance === 0) return 'exact'
  return variance < 0 ? 'short' : 'over'
}

export function shiftVariance(expected: MoneyAmount, counted: MoneyAmount): DrawerVariance {
  const variance = counted - expected
  const reading = readingOf(variance)
  return { expected, counted, variance, reading, label: READING_LABEL[reading] }
}

/** Nothing for a drawer that was never opened by hand. */
export function drawerOpensText(count?: number): string | undefined {
  const times = Math.floor(count || 0)
  if (times <= 0) return undefined
  if (times === 1) return 'مرة واحدة'
  if (times === 2) return 'مرتين'
  return times <= 10 ? `${times} مرات` : `${times} مرة`
}
