/** The cash drawer of a shift: what it should hold, and how a count compares with that. */

import { type Journal, type JournalEntry, OPENING_ENTRY_ID } from '@/core/accounting/journal/journalEntry'
import { ACCOUNT } from '@/core/money/chart'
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

/** An entry that knows only its day counts in every shift of that day. */
export function isWithin({ at }: JournalEntry, from: IsoTime, to?: IsoTime): boolean {
  if (at.includes('T')) return at >= from && (!to || at <= to)
  return at >= from.slice(0, 10) && (!to || at <= to.slice(0, 10))
}

/** Both ends are included. An entry without an author counts in everybody's drawer. */
export function drawerCount(
  journal: Journal,
  float: MoneyAmount,
  from: IsoTime,
  to?: IsoTime,
  byUid?: string,
): DrawerFigures {
  let takings = 0
  let paidOut = 0
  for (const entry of journal) {
    const isAnothers = byUid && entry.by && entry.by !== byUid
    if (isAnothers || entry.id === OPENING_ENTRY_ID || !isWithin(entry, from, to)) continue
    for (const { accountId, debit, credit } of entry.lines) {
      if (accountId !== ACCOUNT.cash) continue
      takings += debit
      paidOut += credit
    }
  }
  return { float, takings, paidOut, expected: float + takings - paidOut }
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
