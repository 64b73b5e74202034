/** The trial balance, on which the other statements stand. Amounts are only added here, never rounded. */

import { type Journal, type JournalLine, netDebit } from '@/core/accounting/journal/journalEntry'
import { type AccountKind, normalSide } from '@/core/money/chart'
import { kept } from '@/core/records/lists'
import { compareText } from '@/core/values/arabicText'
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

/**
 * The running sums of one account in one window. The first line counted supplies the name and the
 * kind.
 */
type Tally = {
  readonly first: JournalLine
  /**
   * Tells an account whose amounts cancel out, which keeps its row, from one that has no lines
   * left.
   */
  lines: number
  before: MoneyAmount
  debit: MoneyAmount
  credit: MoneyAmount
}

type Tallies = Map<string, Tally>

const KIND_ORDER: readonly AccountKind[] = ['asset', 'liability', 'equity', 'revenue', 'expense']

/** Debits less credits, seen from the side on which an account of this kind grows. */
export function onNormalSide(kind: AccountKind, debitLessCredit: MoneyAmount): MoneyAmount {
  // Negating a zero gives -0, which `unsignedZero` turns back into 0.
  return unsignedZero(normalSide(kind) === 'debit' ? debitLessCredit : -debitLessCredit)
}

/**
 * The totals cover the window alone, so an uneven entry before `from` does not upset `balanced`.
 * The comparison is exact, with no tolerance.
 */
export function trialBalance(journal: Journal, from?: IsoDay, to?: IsoDay): TrialBalance {
  const rows = [...talliesOf(journal, from, to)].map(rowOf).sort(byKindThenSize)
  const totalDebit = sumOf(rows, (row) => row.debit)
  const totalCredit = sumOf(rows, (row) => row.credit)
  return { rows, totalDebit, totalCredit, balanced: totalDebit === totalCredit }
}

/** A page asks for the same few windows after every change. */
const WINDOWS_KEPT = 8

/**
 * Shared by all callers and ordered by last use, the oldest first.
 */
const talliesByWindow = new Map<string, (journal: Journal) => Tallies>()

function talliesOf(journal: Journal, from?: IsoDay, to?: IsoDay): Iterable<Tally> {
  const window = `${from}…${to}`
  const tallies = talliesByWindow.get(window) ?? keptTallies(from, to)
  // A Map iterates in order of insertion, so deleting and setting again moves this window to the
  // end. The first key is then the one unused for longest, and a ninth window pushes it out. That
  // costs only a new count if it is asked for again.
  talliesByWindow.delete(window)
  talliesByWindow.set(window, tallies)
  const [oldest] = talliesByWindow.keys()
  if (oldest !== undefined && talliesByWindow.size > WINDOWS_KEPT) talliesByWindow.delete(oldest)
  return tallies(journal).values()
}

function keptTallies(from: IsoDay | undefined, to: IsoDay | undefined): (journal: Journal) => Tallies {
  function count(tallies: Tallies, entries: Journal, sign: 1 | -1): Tallies {
    for (const { date, lines } of entries) {
      // Both end days belong to the window: an entry on `to` is counted, and one on `from` is a
      // movement, not part of the opening.
      if (to && date > to) continue
      const isBefore = !!from && date < from
      for (const line of lines) tally(tallies, line, isBefore, sign)
    }
    return tallies
  }
  // The first function counts a whole journal; the second takes the lines of the entries that went
  // out of the tallies and adds those that came, changing the same map. This holds only while the
  // window is fixed, so that a line leaves the sum it once entered.
  return kept(
    (journal) => count(new Map(), journal, 1),
    (tallies, { gone, come }) => count(count(tallies, gone, -1), come, 1),
  )
}

/**
 * With the sign -1 it undoes an earlier call: a debit of 80 taken back lowers `debit` by 80 and
 * `lines` by one.
 */
function tally(tallies: Tallies, line: JournalLine, isBefore: boolean, sign: 1 | -1): void {
  let account = tallies.get(line.accountId)
  if (!account) {
    account = { first: line, lines: 0, before: 0, debit: 0, credit: 0 }
    tallies.set(line.accountId, account)
  }
  account.lines += sign
  if (isBefore) {
    account.before += sign * netDebit(line)
  } else {
    account.debit += sign * line.debit
    account.credit += sign * line.credit
  }
  if (account.lines === 0) tallies.delete(line.accountId)
}

/**
 * For cash with 1,100 before the window, debits of 30 and credits of 410, the balance is -380 and
 * the closing figure 720.
 */
function rowOf({ first: { accountId, accountName, kind }, before, debit, credit }: Tally): TrialRow {
  const opening = onNormalSide(kind, before)
  const balance = onNormalSide(kind, debit - credit)
  return { accountId, accountName, kind, debit, credit, opening, balance, closing: opening + balance }
}

/**
 * Ranks by the movement in either direction, and settles ties by id so that the order is stable
 * between runs.
 */
function byKindThenSize(a: TrialRow, b: TrialRow): number {
  return (
    KIND_ORDER.indexOf(a.kind) - KIND_ORDER.indexOf(b.kind) ||
    Math.abs(b.balance) - Math.abs(a.balance) ||
    compareText(a.accountId, b.accountId)
  )
}
