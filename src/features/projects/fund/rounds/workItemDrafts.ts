/** The work that a batch of a client's money is meant for, as it is typed. */

import { type FundWorkItem, type WorkItemInput, workItemsProblem } from '@/core/projects/fund/fundBatches'
import { newId, type RecordId, withoutAbsent } from '@/core/records/record'
import { parseMoney, toDecimalString } from '@/core/values/money'
import { parseQty } from '@/core/values/typedNumbers'

export type WorkItemDraft = {
  /** Made with the row, so that a second press stores no second item. */
  readonly id: RecordId
  readonly name: string
  readonly qty: string
  readonly unit: string
  readonly planned: string
}

export function emptyWorkItem(): WorkItemDraft {
  return { id: newId(), name: '', qty: '', unit: '', planned: '' }
}

export function workItemDrafts(items: readonly FundWorkItem[], decimals: number): WorkItemDraft[] {
  return items.map(({ id, name, qty, unit = '', planned }) => ({
    id,
    name,
    qty: qty === undefined ? '' : String(qty),
    unit,
    planned: planned === undefined ? '' : toDecimalString(planned, decimals),
  }))
}

/** Rows without a name are left out. */
export function workItemInputs(rows: readonly WorkItemDraft[], decimals: number): WorkItemInput[] {
  return rows
    .filter(({ name }) => name.trim())
    .map(({ id, name, qty, unit, planned }) =>
      withoutAbsent({
        id,
        name: name.trim(),
        qty: parseQty(qty) || undefined,
        unit: unit.trim() || undefined,
        planned: planned.trim() ? parseMoney(planned, decimals) : undefined,
      }),
    )
}

export function workItemsDraftProblem(rows: readonly WorkItemDraft[], decimals: number): string | null {
  return workItemsProblem(workItemInputs(rows, decimals))
}
