/** The rounds of a client's money, each from one batch to the next, and what was earned in any stretch of days. */
import type { CostKind } from '@/core/projects/costKinds'
import { COST_KINDS } from '@/core/projects/costKinds'
import { type FundCostLine, sumOfLines } from '@/core/projects/fund/fundCostLines'
import type { FundFigures } from '@/core/projects/fund/fundFigures'
import { pctOn } from '@/core/projects/fund/fundTerms'
import { addDays, type IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { type DayWindow, isInWindow } from '@/core/values/periods'

export type CostSplit = Readonly<Record<CostKind, MoneyAmount>>

export type CustodyRound = {
  /** That of its batch; 0 when the client never handed over any money. */
  readonly number: number
  readonly from: IsoDay
  /** Absent on the last one. */
  readonly to?: IsoDay
  /** Above zero, the client's money is still in hand. */
  readonly opening: MoneyAmount
  readonly closing: MoneyAmount
  readonly received: MoneyAmount
  readonly returned: MoneyAmount
  readonly spent: MoneyAmount
  readonly byKind: CostSplit
  readonly fee: MoneyAmount
  readonly lines: readonly FundCostLine[]
}

export function splitByKind(lines: readonly FundCostLine[]): CostSplit {
  const split = COST_KINDS.map(({ value }) => [value, sumOfLines(lines.filter(({ kind }) => kind === value))])
  return Object.fromEntries(split)
}

/** What the statements of those days billed, and the percentage on what no statement has billed yet. */
export function fundEarnings(
  { statements, pending, terms }: Pick<FundFigures, 'statements' | 'pending' | 'terms'>,
  window: DayWindow,
  decimals: number,
): MoneyAmount {
  const billed = sumOf(statements, ({ date, fee = 0, margin = 0 }) =>
    isInWindow(date, window) ? fee + margin : 0,
  )
  const unbilled = sumOfLines(pending.filter(({ date }) => isInWindow(date, window)))
  return billed + pctOn(unbilled, terms.feePct, decimals)
}

type Span = {
  readonly number: number
  readonly from: IsoDay
  readonly to?: IsoDay
  readonly received: MoneyAmount
}

export function custodyRounds(figures: FundFigures, decimals = 3): CustodyRound[] {
  const rounds: CustodyRound[] = []
  for (const { number, from, to, received } of spansOf(figures)) {
    // The first also takes whatever came before it.
    const window = { from: rounds.length === 0 ? undefined : from, to }
    const lines = figures.lines.filter(({ date }) => isInWindow(date, window))
    const spent = sumOfLines(lines)
    const returned = sumOf(figures.returns, ({ date, amount }) => (isInWindow(date, window) ? amount : 0))
    const fee = fundEarnings(figures, window, decimals)
    const opening = rounds.at(-1)?.closing ?? 0
    rounds.push({
      number,
      from,
      ...(to && { to }),
      opening,
      closing: opening + received - returned - spent - fee,
      received,
      returned,
      spent,
      byKind: splitByKind(lines),
      fee,
      lines,
    })
  }
  return rounds
}

function spansOf({ batches, lines, statements, returns }: FundFigures): Span[] {
  const [first] = [...lines, ...statements, ...returns]
  if (batches.length === 0) return first ? [{ number: 0, from: first.date, received: 0 }] : []
  const earliest = lines[0]?.date
  return batches.map(({ number, date, amount }, at) => {
    const next = batches[at + 1]
    const isEarly = at === 0 && earliest !== undefined && earliest < date
    return {
      number,
      from: isEarly ? earliest : date,
      ...(next && { to: addDays(next.date, -1) }),
      received: amount,
    }
  })
}
