/** Takes an import back: what it added goes, and the opening balances that it wrote over return. */

import { productDeletion } from '@/books/catalogue/deleteProducts'
import { plannedProduct } from '@/books/catalogue/saveProduct'
import { categoryDeletion } from '@/books/expenses/categories'
import { startLongRun } from '@/books/frame/longRun'
import { putEdited } from '@/books/frame/putEdited'
import { getSettings } from '@/books/frame/settings'
import { customerDeletion } from '@/books/parties/customers'
import { entryDeletion } from '@/books/parties/deleteEntry'
import { openingBalance } from '@/books/parties/entries'
import { supplierDeletion } from '@/books/parties/suppliers'
import type { ImportProgress } from '@/core/imports/plannedRows'
import {
  type FormerDetails,
  type ImportUndoPlan,
  type KeptRecord,
  planImportUndo,
  type UndoScope,
  undoSize,
} from '@/core/imports/undoPlan'
import type { PartyKind } from '@/core/parties/partyEntry'
import type { RecordId } from '@/core/records/record'
import { newTrashGroup, type TrashGroup } from '@/core/trash/trashItem'
import { messageOf } from '@/core/values/refusal'
import type { WriteBatch } from '@/platform/database/types'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchDelete } from '@/store/writes/batch'
import { requireUid } from '@/store/writes/paths'
import { reasonOf } from '@/store/writes/refusalCode'
import { refuseUntilLoaded } from './whenLoaded'
import { writeTogether } from './writeTogether'

/**
 * `done` and `failed` add up to the steps that were planned; what is in `kept` was left alone by
 * the plan and counts in neither.
 */
export type ImportUndoResult = {
  /** How many steps succeeded. */
  readonly done: number
  readonly kept: readonly KeptRecord[]
  readonly failed: readonly FailedStep[]
}

type FailedStep = { readonly name: string; readonly message: string }

/**
 * The second half of a step, run while the batch is being filled: it adds writes, and what it
 * returns is not awaited.
 */
type Write = (writes: WriteBatch) => unknown

/** Reads and checks. What it gives makes the writes of the step. */
type Step = { readonly name: string; readonly plan: () => Write | Promise<Write> }

type PlanOf = (id: RecordId) => ReturnType<Step['plan']>

/** A customer takes four writes: himself, his balance, the trail and the trash. */
const STEPS_PER_BATCH = 100

/** A record stays for what these lists say of it. */
// biome-ignore format: a list of short names
const READ_BY_PLAN = [
  'catalog', 'categories', 'customers', 'suppliers', 'entries', 'priorSales', 'invoices', 'purchases', 'stockMoves', 'menu',
  'expenses', 'expenseSchedules', 'closings', 'projects', 'recurring', 'subcontracts',
] as const

/** What `undoImport` would do now. */
export async function previewImportUndo(batch: RecordId, scope?: UndoScope): Promise<ImportUndoPlan> {
  refuseUntilLoaded(...READ_BY_PLAN)
  const { booksClosedThrough } = await getSettings()
  // The books are read after the settings have come, so the plan rests on one snapshot of them as
  // they are then.
  return planImportUndo(getData(), batch, booksClosedThrough, scope)
}

/** A step that is refused is told, and the run goes on. */
export async function undoImport(
  batch: RecordId,
  label = '',
  onProgress?: ImportProgress,
  scope?: UndoScope,
): Promise<ImportUndoResult> {
  requireUid()
  const nextStep = startLongRun()
  // Fixed here for the whole run. Each step plans its own writes later, just before its batch, and
  // so meets what has changed in the meantime.
  const plan = await previewImportUndo(batch, scope)
  const trash = newTrashGroup(`تراجع عن استيراد ${label.trim() || 'ملف'}`, undefined, true)
  const total = undoSize(plan)
  const failed: FailedStep[] = []
  let reached = 0
  for (const steps of stepsOf(plan, trash)) {
    // Batches never cross from one collection to the next: 250 products make batches of 100, 100
    // and 50, and the categories begin a new one.
    for (let start = 0; start < steps.length; start += STEPS_PER_BATCH) {
      await nextStep()
      const stepsNow = steps.slice(start, start + STEPS_PER_BATCH)
      failed.push(...(await runSteps(stepsNow)))
      for (const _ of stepsNow) {
        // Counts failed steps too, so the progress reaches the total even when some were refused.
        reached++
        onProgress?.(reached, total)
      }
    }
  }
  // With 256 steps and one refused, `done` is 255. If a whole batch fails, each of its steps is in
  // `failed`.
  return { done: total - failed.length, kept: [...plan.kept], failed }
}

/** Those of one collection together, in the order in which they let go of each other. */
function stepsOf({ batch, remove, restore, revert }: ImportUndoPlan, trash: TrashGroup): readonly Step[][] {
  // The name is read now, while the record still exists, so that a failure can be told by it; the
  // plan waits in a closure until its batch comes.
  const named = (
    name: 'catalog' | 'categories' | 'customers' | 'suppliers',
    ids: readonly RecordId[],
    plan: PlanOf,
  ) => ids.map((id) => ({ name: storedRow(name, id)?.name ?? '', plan: () => plan(id) }))
  const nameless = (ids: readonly RecordId[], plan: PlanOf) =>
    ids.map((id) => ({ name: '', plan: () => plan(id) }))
  // The order matters: products leave before their categories, and balances are put back or
  // removed before the customers and suppliers that are deleted.
  return [
    named('catalog', remove.products, (id) => productDeletion(id, batch)),
    named('categories', remove.categories, categoryDeletion),
    restore.map((opening) => ({
      name: partyNameOf(opening.party, opening.partyId),
      plan: () => openingBalance(opening),
    })),
    revert.map((former) => ({
      name: storedRow(former.name, former.id)?.name ?? '',
      plan: () => reverting(former),
    })),
    nameless(remove.entries, (id) => entryDeletion(id, { trash })),
    named('customers', remove.customers, (id) => customerDeletion(id, { trash })),
    named('suppliers', remove.suppliers, supplierDeletion),
    nameless(remove.priorSales, (id) => (writes) => batchDelete(writes, 'priorSales', id)),
  ]
}

/**
 * Lays the former values over the record as it is stored now, so a field that isn't among them
 * keeps what was typed since: with the wholesale price alone in `before`, a sale price of 24,000
 * stays.
 */
async function reverting(former: FormerDetails): Promise<Write> {
  if (former.name === 'catalog') {
    const stored = storedRow('catalog', former.id)
    // Deleted meanwhile, it would be made anew.
    if (!stored) return () => undefined
    // The stored name stands in where `before` has none, and the id comes last so that the same
    // product is written.
    const { write } = await plannedProduct({ name: stored.name, ...former.before, id: former.id })
    return write
  }
  const stored = storedRow(former.name, former.id)
  // A record that is gone by now gets no write, and its step still counts as done.
  return (writes) => stored && putEdited(writes, former.name, { ...stored, ...former.before }, stored)
}

function partyNameOf(party: PartyKind, id: RecordId): string {
  return storedRow(party === 'customer' ? 'customers' : 'suppliers', id)?.name ?? ''
}

/** Gives the steps that failed. */
async function runSteps(steps: readonly Step[]): Promise<readonly FailedStep[]> {
  const { failed } = await writeTogether(
    steps,
    ({ plan }) => plan(),
    (write, writes) => write(writes),
  )
  return failed.map(({ item, error }) => ({
    name: item.name,
    message: reasonOf(error, messageOf(error, String(error))),
  }))
}
