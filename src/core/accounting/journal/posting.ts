/**
 * The words in which the rules of the journal are written: a rule reads one kind of record and
 * posts debits and credits. Naming the accounts and ordering the entries is not its concern.
 */
import type { RecordId } from '@/core/records/record'
import type { IsoDay, IsoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import type { JournalSource } from './journalEntry'

export type Posting = {
  readonly accountId: string
  /** Above zero a debit, below zero a credit. */
  readonly amount: MoneyAmount
  /** Goes before the name in the chart. */
  readonly name?: string
}

/** An entry before its accounts are looked up. */
export type Voucher = {
  readonly source: JournalSource
  readonly record: {
    readonly id: RecordId
    readonly date: IsoDay
    readonly createdAt?: IsoTime
    readonly createdBy?: string
    readonly drawerOf?: string
  }
  /** Tells a record's second entry from its first, and a customer's one day from another. */
  readonly part?: string
  /** On whose account it is posted. */
  readonly customerId?: RecordId
  readonly memo: string
  readonly href?: string
  readonly postings: readonly Posting[]
}

export type Post = (voucher: Voucher) => void

/** A negative amount is a credit, so one rule serves a movement and its reverse. */
export function debit(accountId: string, amount: MoneyAmount, name?: string): Posting {
  return { accountId, amount, name }
}

export function credit(accountId: string, amount: MoneyAmount): Posting {
  return debit(accountId, -amount)
}

/** What happened, followed by those of its details that are known. */
export function memoOf(what: string, ...details: (string | undefined)[]): string {
  let memo = what
  for (const detail of details) {
    if (detail && detail !== what) memo += ` · ${detail}`
  }
  return memo
}
