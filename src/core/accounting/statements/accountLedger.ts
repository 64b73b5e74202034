/** The ledger of one account: each of its lines in the journal, with the other side and a running balance. */

import {
  hrefForSource,
  type Journal,
  type JournalEntry,
  type JournalLine,
  netDebit,
  OPENING_ENTRY_ID,
} from '@/core/accounting/journal/journalEntry'
import {
  type AccountKind,
  type AccountNames,
  accountById,
  type ChartAccount,
  normalSide,
} from '@/core/money/chart'
import type { Rows } from '@/core/records/lists'
import { compareText } from '@/core/values/arabicText'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { type DayWindow, isInWindow } from '@/core/values/periods'
import { onNormalSide } from './trialBalance'

export type LedgerRow = Pick<JournalEntry, 'date' | 'at' | 'source' | 'sourceId' | 'href'> & {
  readonly key: string
  readonly label: string
  /** Names the accounts on the other side. */
  readonly contra: string
  /**
   * Holds one id for each contra line, so it also covers the accounts that `contra` shortens to
   * "وغيره". An account with two lines on the other side appears twice.
   */
  readonly contraIds: readonly string[]
  readonly debit: MoneyAmount
  readonly credit: MoneyAmount
  /** After this row, on the account's normal side. */
  readonly balance: MoneyAmount
}

export type LedgerPage = {
  readonly accountId: string
  readonly accountName: string
  readonly kind: AccountKind
  readonly normal: 'debit' | 'credit'
  /** From everything before `openingDate`. */
  readonly opening: MoneyAmount
  /**
   * The `from` of the window. Without it nothing counts as earlier, so `opening` is zero.
   */
  readonly openingDate?: IsoDay
  readonly rows: readonly LedgerRow[]
  readonly totalDebit: MoneyAmount
  readonly totalCredit: MoneyAmount
  readonly closing: MoneyAmount
}

/** One line of the journal, from which a row is written. */
export type LedgerMovement = Pick<LedgerRow, 'balance'> & {
  readonly entry: JournalEntry
  readonly line: JournalLine
  readonly position: number
}

/**
 * The balance can be written here because it is known only once the rows are sorted; readers get
 * the readonly `LedgerMovement`.
 */
type Movement = Omit<LedgerMovement, 'balance'> & { balance: MoneyAmount }

type LedgerOptions = DayWindow & { readonly names?: AccountNames; readonly own?: Rows<ChartAccount> }

export function ledgerOf(journal: Journal, accountId: string, options?: LedgerOptions): LedgerPage {
  const { movements, ...page } = movementsOf(journal, accountId, options)
  return { ...page, rows: movements.map(ledgerRow) }
}

/** The ledger without its rows written out, for a reader who shows few of them. */
export function movementsOf(
  journal: Journal,
  accountId: string,
  options: LedgerOptions = {},
): Omit<LedgerPage, 'rows'> & { readonly movements: readonly LedgerMovement[] } {
  const { from, names, own } = options
  const movements = movementsOn(accountId, journal)
  const account = accountById(accountId, names, own)
  // The chart decides first, then the account's own first line in the journal. An id known to
  // neither counts as an asset, so that an empty ledger still has a normal side.
  const kind = account?.kind ?? movements[0]?.line.kind ?? 'asset'
  const changeBy = ({ line }: Movement) => onNormalSide(kind, netDebit(line))

  // Runs over the whole journal, not the window. Days are compared as text, which works because
  // ISO days sort in calendar order.
  const opening = sumOf(movements, (movement) =>
    from && movement.entry.date < from ? changeBy(movement) : 0,
  )
  // `filter` makes a new array, so sorting it leaves `movements` in journal order, but both arrays
  // share the same objects.
  const inWindow = movements.filter(({ entry }) => isInWindow(entry.date, options)).sort(inLedgerOrder)
  let closing = opening
  // Must follow the sort, since each balance rests on the row above it. An opening of 100 and a
  // credit of 600 to a revenue account give 700. With no rows in the window, `closing` stays at
  // `opening`.
  for (const movement of inWindow) {
    closing += changeBy(movement)
    movement.balance = closing
  }

  return {
    accountId,
    accountName: account?.name ?? movements[0]?.line.accountName ?? accountId,
    kind,
    normal: normalSide(kind),
    opening,
    openingDate: from,
    movements: inWindow,
    totalDebit: sumOf(inWindow, ({ line }) => line.debit),
    totalCredit: sumOf(inWindow, ({ line }) => line.credit),
    closing,
  }
}

function movementsOn(accountId: string, journal: Journal): Movement[] {
  const movements: Movement[] = []
  for (const entry of journal) {
    // The position becomes part of the row's key, which keeps two lines of one entry on the same
    // account apart.
    for (let position = 0; position < entry.lines.length; position += 1) {
      const line = entry.lines[position]
      if (line?.accountId === accountId) movements.push({ entry, line, position, balance: 0 })
    }
  }
  return movements
}

/** The lines of one entry are equal here, and so keep their order. */
function inLedgerOrder({ entry: a }: Movement, { entry: b }: Movement): number {
  // The opening entry comes first even when its day is later than that of other entries. After it
  // the order is by day, time and id, so the running balance does not depend on the order of the
  // journal.
  return (
    Number(b.id === OPENING_ENTRY_ID) - Number(a.id === OPENING_ENTRY_ID) ||
    compareText(a.date, b.date) ||
    compareText(a.at, b.at) ||
    compareText(a.id, b.id)
  )
}

export function ledgerRow({ entry, line, position, balance }: LedgerMovement): LedgerRow {
  // A debit is explained by the entry's credits, and a credit by its debits. In a sale that debits
  // receivables and the cost of goods, the revenue row names those two; the receivable row faces
  // three credits, so it names the first two and adds "وغيره".
  const otherSide = line.debit > 0 ? 'credit' : 'debit'
  const contra = entry.lines.filter((other) => other.accountId !== line.accountId && other[otherSide] > 0)
  const firstTwo = contra.slice(0, 2).map((other) => other.accountName)
  return {
    key: `${entry.id}#${position}`,
    date: entry.date,
    at: entry.at,
    source: entry.source,
    sourceId: entry.sourceId,
    label: entry.memo,
    contra: firstTwo.join('، ') + (contra.length > 2 ? ' وغيره' : ''),
    contraIds: contra.map((other) => other.accountId),
    debit: line.debit,
    credit: line.credit,
    href: entry.href ?? hrefForSource(entry.source, entry.sourceId),
    balance,
  }
}
