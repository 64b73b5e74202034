/** The trial balance, on which the other statements stand. Amounts are only added here, never rounded. */

import { type Journal, type JournalLine, netDebit } from '@/core/accounting/journal/journalEntry'
import { type AccountKind, normalSide } from '@/core/money/chart'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf, unsignedZero } from '@/core/values/numbers'

/** `opening`, `balance` and `closing` are above zero on the side on which the account grows. */
export type TrialRow = {
  readonly accountId: string
  readonly accountName: string
  readonly kind: AccountKind
  readonly debit: MoneyAmount
  readonly credit: MoneyAmount
  /** From everything before the window. */
  readonly opening: MoneyAmount
  /** The movement inside the window. */
  readonly balance: MoneyAmount
  readonly closing: MoneyAmount
}

export type TrialBalance = {
  readonly rows: readonly TrialRow[]
  readonly totalDebit: MoneyAmount
  readonly totalCredit: MoneyAmount
  readonly balanced: boolean
}

type Tally = { readonly first: JournalLine; before: MoneyAmount; debit: MoneyAmount; credit: MoneyAmount }

const KIND_ORDER: readonly AccountKind[] = ['asset', 'liability', 'equity', 'revenue', 'expense']

/** Debits less credits, seen from the side on which an account of this kind grows. */
export function onNormalSide(kind: AccountKind, debitLessCredit: MoneyAmount): MoneyAmount {
  return unsignedZero(normalSide(kind) === 'debit' ? debitLessCredit : -debitLessCredit)
}

export function trialBalance(journal: Journal, from?: IsoDay, to?: IsoDay): TrialBalance {
  const rows = [...talliesOf(journal, from, to)].map(rowOf).sort(byKindThenSize)
  const totalDebit = sumOf(rows, (row) => row.debit)
  const totalCredit = sumOf(rows, (row) => row.credit)
  return { rows, totalDebit, totalCredit, balanced: totalDebit === totalCredit }
}

function talliesOf(journal: Journal, from?: IsoDay, to?: IsoDay): Iterable<Tally> {
  const tallies = new Map<string, Tally>()
  for (const { date, lines } of journal) {
    if (to && date > to) continue
    const isBefore = !!from && date < from
    for (const line of lines) {
      let tally = tallies.get(line.accountId)
      if (!tally) {
        tally = { first: line, before: 0, debit: 0, credit: 0 }
        tallies.set(line.accountId, tally)
      }
      if (isBefore) {
        tally.before += netDebit(line)
      } else {
        tally.debit += line.debit
        tally.credit += line.credit
      }
    }
  }
  return tallies.values()
}

function rowOf({ first: { accountId, accountName, kind }, before, debit, credit }: Tally): TrialRow {
  const opening = onNormalSide(kind, before)
  const balance = onNormalSide(kind, debit - credit)
  return { accountId, accountName, kind, debit, credit, opening, balance, closing: opening + balance }
}

function byKindThenSize(a: TrialRow, b: TrialRow): number {
  return KIND_ORDER.indexOf(a.kind) - KIND_ORDER.indexOf(b.kind) || Math.abs(b.balance) - Math.abs(a.balance)
}
