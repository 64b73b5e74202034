/** What a fund statement prints, and the running statement: the whole fund to date, which bills nothing. */

import type { Project } from '@/core/projects/project'
import { groupBy } from '@/core/records/lists'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { type RoundWorkItem, workItemIndex } from './fundBatches'
import { type FundCostLine, type FundKindGroup, groupsByKind, sumOfLines } from './fundCostLines'
import type { FundFigures } from './fundFigures'
import type { FundStatement, StatementWorkItem } from './fundStatement'
import { feeLineName } from './fundTerms'

/** Followed by a project's id, it names that project's running statement. */
export const RUNNING_PREFIX = 'running:'

export const NO_WORK_ITEM = 'بدون بند'

/** The group of the lines without a work item has only a name, lines and a total. */
export type FundSheetItem = Partial<RoundWorkItem> & {
  readonly name: string
  /** On this statement and all before it. */
  readonly spentToDate?: MoneyAmount
  readonly lines: readonly FundCostLine[]
  readonly total: MoneyAmount
}

export type FundSheetView = {
  readonly groups: readonly FundKindGroup[]
  /** The same lines by work item; absent where the fund has none. */
  readonly items?: readonly FundSheetItem[]
  readonly spend: MoneyAmount
  readonly fee: MoneyAmount
  readonly margin: MoneyAmount
  readonly total: MoneyAmount
  /** Billed by the earlier statements, and with this one. */
  readonly before: MoneyAmount
  readonly toDate: MoneyAmount
  readonly received: MoneyAmount
  readonly returned: MoneyAmount
  readonly left: MoneyAmount
}

/** The work items as a statement stores them; nothing without any, so that the field stays out. */
export function fundItemsSnapshot({
  batches,
  lines,
}: Pick<FundFigures, 'batches' | 'lines'>): StatementWorkItem[] | undefined {
  const linesByItem = groupBy(lines, ({ workItemId }) => workItemId)
  const items = Array.from(workItemIndex(batches).values(), ({ id, name, round, qty, unit, planned }) =>
    withoutAbsent({
      id,
      name,
      round,
      qty,
      unit: unit || undefined,
      planned,
      spent: sumOfLines(linesByItem.get(id)),
    }),
  )
  return items.length > 0 ? items : undefined
}

export function runningStatement(
  project: Pick<Project, 'id' | 'name' | 'customerId' | 'customerName'>,
  figures: FundFigures,
  today: IsoDay,
  customerName?: string,
): FundStatement {
  const { terms, earnings } = figures
  const feeLabel = terms.earn === 'pct' ? feeLineName(terms) : 'الأتعاب'
  return withoutAbsent<FundStatement>({
    id: RUNNING_PREFIX + project.id,
    projectId: project.id,
    projectName: project.name,
    customerId: project.customerId,
    customerName: customerName ?? project.customerName ?? '',
    number: 0,
    date: today,
    createdAt: `${today}T00:00:00.000Z`,
    lines: figures.lines,
    fee: earnings,
    feeLabel: earnings === 0 ? undefined : feeLabel,
    batches: figures.batches.map(({ number, date, amount }) => ({ number, date, amount })),
    received: figures.received,
    returned: figures.returned || undefined,
    spentBefore: 0,
    earnedBefore: 0,
    left: figures.left,
    workItems: fundItemsSnapshot(figures),
  })
}

export function fundSheetItems({
  workItems,
  lines,
}: Pick<FundStatement, 'workItems' | 'lines'>): FundSheetItem[] | null {
  if (!workItems?.length) return null
  const known = new Set<RecordId | undefined>(workItems.map(({ id }) => id))
  const linesByItem = groupBy(lines, ({ workItemId }) => workItemId)
  const withTotal = (own: readonly FundCostLine[] = []) => ({ lines: own, total: sumOfLines(own) })

  const items = workItems.map(({ spent, ...item }) => ({
    ...item,
    spentToDate: spent,
    ...withTotal(linesByItem.get(item.id)),
  }))
  const loose = lines.filter(({ workItemId }) => !known.has(workItemId))
  return loose.length > 0 ? [...items, { name: NO_WORK_ITEM, ...withTotal(loose) }] : items
}

export function fundSheetView(statement: FundStatement): FundSheetView {
  const {
    fee = 0,
    margin = 0,
    spentBefore = 0,
    earnedBefore = 0,
    received = 0,
    returned = 0,
    left = 0,
  } = statement
  const groups = groupsByKind(statement.lines)
  const spend = sumOf(groups, (group) => group.total)
  const total = spend + fee + margin
  const before = spentBefore + earnedBefore
  return withoutAbsent({
    groups,
    items: fundSheetItems(statement) ?? undefined,
    spend,
    fee,
    margin,
    total,
    before,
    toDate: before + total,
    received,
    returned: Math.max(0, returned),
    left,
  })
}
