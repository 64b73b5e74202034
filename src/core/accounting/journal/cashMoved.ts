/** What went into the cash box and out of it, as the journal tells it. */
import { ACCOUNT } from '@/core/money/chart'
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
