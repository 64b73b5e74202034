/** The money of a client fund: the batches that he handed over, the work planned in each, and what went back. */

import { isGivenBack, type PartyEntry } from '@/core/parties/partyEntry'
import type { ProjectHold, WorkItem } from '@/core/projects/contract/holds'
import { ofProject } from '@/core/projects/project'
import { byId, type Rows } from '@/core/records/lists'
import { cleanText, newId, type RecordId, withoutAbsent } from '@/core/records/record'
import { compareText } from '@/core/values/arabicText'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { clamp, isPositive } from '@/core/values/numbers'

export type FundWorkItem = WorkItem

/** `round` is the number of the item's batch. */
export type RoundWorkItem = FundWorkItem & { readonly round: number }

export type FundBatch = {
  /** That of its hold. */
  readonly id: RecordId
  /** Counted from 1 among the batches that stand today. */
  readonly number: number
  readonly date: IsoDay
  readonly amount: MoneyAmount
  /** The credit on the client's account. */
  readonly entryId: RecordId
  readonly workItems: readonly FundWorkItem[]
}

export type FundReturn = {
  /** That of its entry. */
  readonly id: RecordId
  readonly date: IsoDay
  readonly amount: MoneyAmount
  readonly note?: string
}

export type WorkItemChoice = { readonly value: RecordId; readonly label: string; readonly round: number }

const isNamedItem = ({ id, name }: FundWorkItem) => typeof id === 'string' && Boolean(cleanText(name))

/** The credit entry is the money. A batch counts for no more than it, and for nothing once it is gone. */
export function fundBatches(
  projectId: RecordId,
  holds: Rows<ProjectHold>,
  entries: Rows<PartyEntry>,
): FundBatch[] {
  return ofProject(holds, projectId)
    .filter(({ kind, party }) => kind === 'fund' && party === 'customer')
    .sort((a, b) => compareText(a.date, b.date) || compareText(a.createdAt, b.createdAt))
    .flatMap((hold) => {
      const entry = byId(entries).get(hold.entryId ?? '')
      return entry ? { hold, entry } : []
    })
    .map(({ hold, entry }, at) => ({
      id: hold.id,
      number: at + 1,
      date: hold.date,
      amount: clamp(hold.amount, 0, Math.abs(entry.amount)),
      entryId: entry.id,
      workItems: hold.workItems?.filter(isNamedItem) ?? [],
    }))
}

export function fundReturns(projectId: RecordId, entries: Rows<PartyEntry>): FundReturn[] {
  return ofProject(entries, projectId)
    .filter(isGivenBack)
    .sort((a, b) => compareText(a.date, b.date) || compareText(a.id, b.id))
    .map(({ id, date, amount, note }) => withoutAbsent({ id, date, amount, note: note || undefined }))
}

export function workItemsOf(batch: FundBatch): RoundWorkItem[] {
  return batch.workItems.map((item) => ({ ...item, round: batch.number }))
}

export function workItemIndex(batches: readonly FundBatch[]): Map<RecordId, RoundWorkItem> {
  return new Map(batches.flatMap(workItemsOf).map((item) => [item.id, item]))
}

export function workItemName(id: RecordId | undefined, batches: readonly FundBatch[]): string | null {
  return workItemIndex(batches).get(id ?? '')?.name ?? null
}

/** The newest batch first: that is the one being spent. */
export function workItemChoices(batches: readonly FundBatch[]): WorkItemChoice[] {
  return [...batches]
    .reverse()
    .flatMap(workItemsOf)
    .map(({ id, name, round }) => ({ value: id, label: `${name} · عهدة رقم ${round}`, round }))
}

/** The batch that was open on a day. What came before the first belongs to the first; 0 without any. */
export function roundOfDate(batches: readonly FundBatch[], day: IsoDay): number {
  return (batches.findLast(({ date }) => date <= day) ?? batches[0])?.number ?? 0
}

/** A work item as it is typed. A new one has no id yet. */
export type WorkItemInput = Partial<FundWorkItem> & Pick<FundWorkItem, 'name'>

/** The typed items as they are stored. One without a name is dropped. */
export function cleanWorkItems(typed: readonly WorkItemInput[], newItemId = newId): FundWorkItem[] {
  return typed.flatMap(({ id = newItemId(), name, qty, unit, planned }) => {
    const named = cleanText(name)
    if (!named) return []
    return withoutAbsent({
      id,
      name: named,
      qty: isPositive(qty) ? qty : undefined,
      unit: cleanText(unit),
      planned: isPositive(planned) ? planned : undefined,
    })
  })
}

export function workItemsProblem(items: readonly Partial<FundWorkItem>[]): string | null {
  for (const { name, planned = 0, qty = 1 } of items) {
    if (!cleanText(name)) return 'اكتب اسم كل بند.'
    if (!(planned >= 0)) return 'المبلغ المخطط لا يكون أقل من صفر.'
    if (!(qty > 0)) return 'الكمية تكون أكبر من صفر.'
  }
  const names = new Set(items.map(({ name }) => cleanText(name)))
  return names.size < items.length ? 'اسم البند مكرر في هذه العهدة.' : null
}
