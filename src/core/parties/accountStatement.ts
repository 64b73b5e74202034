/** The running statement of one party's account: every movement in order, with the balance after it. */
import { recordLinks } from '@/core/records/links'
import { groupBy, NO_ROWS, type Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { numberInSeries } from '@/core/sales/documentNumbers'
import { compareText } from '@/core/values/arabicText'
import type { IsoDay } from '@/core/values/days'
import { formatMoney, type MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { type DayWindow, isInWindow } from '@/core/values/periods'
import {
  type AccountEntry,
  accountMovements,
  type Movement,
  type MovementDetails,
  type MovementOptions,
  type StatementDocument,
} from './accountMovements'
import { type AccountClosing, closingTitle } from './closing'

/** One of `debit` and `credit` is zero. */
export type StatementLine = MovementDetails & {
  readonly debit: MoneyAmount
  readonly credit: MoneyAmount
}

export type PartyStatementRow = StatementLine & {
  readonly balance: MoneyAmount
  /** On a closing's row: the rows that it folds, and how many it gathers. What was paid on a document is folded with that. */
  readonly children?: readonly StatementLine[]
  readonly count?: number
}

/** That of a closing folds others. */
type FoldedMovement = Movement & Pick<PartyStatementRow, 'children' | 'count'>

type StatementOptions = MovementOptions & {
  /** The balance brought forward from before the window. */
  readonly opening?: { readonly amount: MoneyAmount; readonly date: IsoDay; readonly label?: string }
  readonly window?: DayWindow
}

/** Quotes and their payments never show. What a closing covers is folded into that closing's row. */
export function accountLines(
  documents: Rows<StatementDocument>,
  entries: Rows<AccountEntry>,
  { payments, opening, window, closings, paidBy }: StatementOptions = {},
): PartyStatementRow[] {
  const movements = accountMovements(documents, entries, { payments, closings, paidBy })
  const covering = closingsBySource(closings)
  const told = [...movements, ...outsideOf(movements, covering)].filter(({ date }) =>
    isInWindow(date, window),
  )

  let balance = opening?.amount ?? 0
  const rows = foldClosings(told, covering)
    .sort(inStatementOrder)
    .map((movement, place): PartyStatementRow => {
      balance += movement.amount
      return { ...lineOf(movement), key: `${movement.date}-${place}`, balance }
    })
  if (!opening?.amount) return rows

  const label = opening.label ?? 'رصيد ما قبل الفترة'
  return [
    { key: 'opening', date: opening.date, label, debit: 0, credit: 0, balance: opening.amount },
    ...rows,
  ]
}

/** The balance with which a statement ends. */
export function accountOwed(rows: Rows<Pick<PartyStatementRow, 'balance'>>): MoneyAmount {
  return rows?.at(-1)?.balance ?? 0
}

/** "من 1,000 تحويل مصرفي": empty where no money was paid, or the label tells all. */
export function paidWords(
  { paidHow, partOf }: Pick<StatementLine, 'paidHow' | 'partOf'>,
  decimals: number,
): string {
  return [partOf && `من ${formatMoney(partOf, decimals)}`, paidHow].filter(Boolean).join(' ')
}

type Covering = ReadonlyMap<RecordId, AccountClosing>

function closingsBySource(closings: Rows<AccountClosing>): Covering {
  return new Map(
    closings?.flatMap((closing) =>
      [closing.id, ...closing.invoiceIds, ...(closing.entryIds ?? NO_ROWS)].map(
        (id) => [id, closing] as const,
      ),
    ),
  )
}

/**
 * A closing goes on saying what its paper says. What its documents come to beyond that has changed since, or was taken up by others
 * of his, and stands beside it.
 */
function outsideOf(movements: readonly Movement[], covering: Covering): Movement[] {
  const covered = groupBy(movements, ({ sourceId }) => covering.get(sourceId))
  return [...covered].flatMap(([closing, folded]): readonly Movement[] => {
    const amount = sumOf(folded, (movement) => movement.amount) - closing.balance
    // Those of earlier versions don't tell which payments they count.
    if (!closing.paymentIds || amount === 0) return NO_ROWS
    const { ref, href, date, time } = closingMovement(closing, folded)
    const key = `${closing.id}-outside`
    const outside = { key, label: 'خارج الفاتورة النهائية', ref, href, date, time: `${time}~` }
    return [
      { ...outside, sourceId: closing.id, amount: -amount },
      { ...outside, sourceId: key, amount },
    ]
  })
}

/** The movements that no closing covers, then one for each closing that covers any. */
function foldClosings(movements: readonly Movement[], covering: Covering): FoldedMovement[] {
  const covered = groupBy(movements, ({ sourceId }) => covering.get(sourceId))
  return [
    ...movements.filter(({ sourceId }) => !covering.has(sourceId)),
    ...Array.from(covered, ([closing, folded]) => closingMovement(closing, folded)),
  ]
}

function closingMovement(closing: AccountClosing, folded: readonly Movement[]): FoldedMovement {
  return {
    key: closing.id,
    date: closing.date,
    label: closingTitle(closing),
    ref: closing.serial ? numberInSeries(closing.serial, closing.series) : undefined,
    href: recordLinks.closing(closing.id),
    amount: sumOf(folded, (movement) => movement.amount),
    sourceId: closing.id,
    time: `${closing.date}T~${closing.createdAt ?? '~'}`,
    children: [...folded].sort(inStatementOrder).map(lineOf),
    // What it counts of spent credit is no document.
    count: new Set(folded.flatMap(({ sourceId }) => (sourceId === closing.id ? NO_ROWS : sourceId))).size,
  }
}

/** An opening balance leads, whatever its day. */
function inStatementOrder(a: Movement, b: Movement): number {
  if (!a.isOpening !== !b.isOpening) return a.isOpening ? -1 : 1
  return compareText(a.date, b.date) || compareText(a.time, b.time)
}

function lineOf(movement: FoldedMovement): Omit<PartyStatementRow, 'balance'> {
  const { amount, sourceId: _source, time: _time, isOpening: _opening, ...line } = movement
  return { ...line, debit: Math.max(0, amount), credit: Math.max(0, -amount) }
}
