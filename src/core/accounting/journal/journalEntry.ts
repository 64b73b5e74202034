/** The double-entry journal as its readers see it. It is never stored: `journalOf` derives it from the records. */
import type { AccountKind } from '@/core/money/chart'
import { recordLinks } from '@/core/records/links'
import type { RecordId } from '@/core/records/record'
import type { IsoDay, IsoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'

/**
 * The kind of record that an entry comes from. A "count" is any stock move made by hand. A "customer" closes a day
 * that changed his credit.
 */
export type JournalSource =
  | 'opening'
  | 'invoice'
  | 'return'
  | 'payment'
  | 'entry'
  | 'customer'
  | 'expense'
  | 'purchase'
  | 'count'
  | 'siteIssue'
  | 'payroll'
  | 'settlement'
  | 'transfer'
  | 'shift'
  | 'manual'

/** One of `debit` and `credit` is 0. */
export type JournalLine = {
  readonly accountId: string
  readonly accountName: string
  readonly kind: AccountKind
  readonly debit: MoneyAmount
  readonly credit: MoneyAmount
}

export type JournalEntry = {
  /** "{source}:{sourceId}". Where a record makes a second entry, a word for it follows. */
  readonly id: string
  readonly date: IsoDay
  /** When the source was written; its day where that is not known. */
  readonly at: IsoTime | IsoDay
  /** The user whose drawer it counts in. */
  readonly by?: string
  /** Somebody else has said so. */
  readonly isNamed?: true
  readonly source: JournalSource
  readonly sourceId: RecordId
  /** On whose account it stands. */
  readonly customerId?: RecordId
  readonly memo: string
  /** Opens the source where `hrefForSource` knows no way to. */
  readonly href?: string
  readonly lines: readonly JournalLine[]
}

export type Journal = readonly JournalEntry[]

export const OPENING_ENTRY_ID = 'opening:shop'

export function netDebit(line: Pick<JournalLine, 'debit' | 'credit'>): MoneyAmount {
  return line.debit - line.credit
}

export function unbalanced(entries: Journal): JournalEntry[] {
  return entries.filter((entry) => sumOf(entry.lines, netDebit) !== 0)
}

/** The page of a source that has one of its own. */
export function hrefForSource(source: string, sourceId: RecordId): string | undefined {
  switch (source) {
    case 'invoice':
    case 'return':
      return recordLinks.invoice(sourceId)
    case 'expense':
      return recordLinks.expenseVoucher(sourceId)
    case 'purchase':
      return recordLinks.purchase(sourceId)
    default:
      return undefined
  }
}
