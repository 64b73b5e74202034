/** The rounds of a client fund. Each batch opens one, which carries on what the round before it left. */
import { groupBy } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { type FundBatch, type RoundWorkItem, roundOfDate, workItemIndex, workItemsOf } from './fundBatches'
import { type FundCostLine, sumOfLines } from './fundCostLines'
import type { FundFigures } from './fundFigures'
import { statementFeePart } from './fundStatement'
import { pctOn } from './fundTerms'

/**
 * `left` goes below zero once an item costs more than was planned: 150 planned and 200 spent give
 * -50.
 */
export type FundRoundItem = RoundWorkItem & {
  readonly lines: readonly FundCostLine[]
  readonly spent: MoneyAmount
  /** Of what was planned; 0 without a plan. */
  readonly left: MoneyAmount
}

type RoundSpending = {
  readonly spent: MoneyAmount
  readonly items: readonly FundRoundItem[]
  /** The round's lines that belong to none of its work items. */
  readonly untagged: readonly FundCostLine[]
  readonly untaggedSpent: MoneyAmount
}

export type FundRoundRow = RoundSpending & {
  readonly number: number
  readonly batchId: RecordId
  readonly date: IsoDay
  readonly carried: MoneyAmount
  readonly received: MoneyAmount
  readonly returned: MoneyAmount
  readonly earned: MoneyAmount
  readonly closing: MoneyAmount
}

/**
 * A line goes either under one of the batch's items or to `untagged`, so the two together make up
 * the round's `spent`. A round without lines still lists its items, with nothing spent on them.
 */
function spendingOf(batch: FundBatch, lines: readonly FundCostLine[] = []): RoundSpending {
  const linesByItem = groupBy(lines, ({ workItemId }) => workItemId)
  const items = workItemsOf(batch).map((item) => {
    const own = linesByItem.get(item.id) ?? []
    const spent = sumOfLines(own)
    // A plan of 0 is still a plan and goes negative with the first cost; only an absent one gives
    // 0.
    return { ...item, lines: own, spent, left: item.planned === undefined ? 0 : item.planned - spent }
  })
  const itemIds = new Set<RecordId | undefined>(items.map(({ id }) => id))
  // Tested against the batch's ids, not for a missing id, so a line naming a removed work item
  // still shows up here.
  const untagged = lines.filter(({ workItemId }) => !itemIds.has(workItemId))
  return { spent: sumOfLines(lines), items, untagged, untaggedSpent: sumOfLines(untagged) }
}

/**
 * Follows the order of the batches, since a row starts from the closing of the row before it.
 * Without batches there are no rows.
 */
export function fundRounds(figures: FundFigures, decimals = 3): FundRoundRow[] {
  const { batches, terms } = figures
  const items = workItemIndex(batches)
  // Must give a batch's `number`, the key by which the loop below fetches its groups.
  const roundOf = ({ date }: { readonly date: IsoDay }) => roundOfDate(batches, date)
  // A work item was paid for by its own batch, however late its costs come.
  const lines = groupBy(figures.lines, (line) => items.get(line.workItemId ?? '')?.round ?? roundOf(line))
  const returns = groupBy(figures.returns, roundOf)
  const statements = groupBy(figures.statements, roundOf)

  const rows: FundRoundRow[] = []
  for (const batch of batches) {
    const { id: batchId, number, date, amount: received } = batch
    const spending = spendingOf(batch, lines.get(number))
    const returned = sumOf(returns.get(number), ({ amount }) => amount)
    // A statement's `fee` also holds the percent fee, which is worked out below from the spending;
    // adding it here would count that twice.
    const billedFees = sumOf(
      statements.get(number),
      (issued) => statementFeePart(issued) + (issued.margin ?? 0),
    )
    // The percent is earned once money is spent, billed or not, and is rounded once on the round's
    // total.
    const earned = billedFees + pctOn(spending.spent, terms.feePct, decimals)
    const carried = rows.at(-1)?.closing ?? 0
    // Can fall below zero, and the next round then starts with that shortfall.
    const closing = carried + received - returned - spending.spent - earned
    rows.push({ number, batchId, date, carried, received, returned, earned, closing, ...spending })
  }
  return rows
}
