/** Deletes many documents in one run, each through its ordinary delete, into one group of the trash. */

import { deleteExpense } from '@/books/expenses/deleteExpense'
import type { DeletionOptions } from '@/books/frame/deletion'
import { startLongRun } from '@/books/frame/longRun'
import { getSettings } from '@/books/frame/settings'
import { deleteClosing } from '@/books/parties/closings'
import { deleteCustomer } from '@/books/parties/customers'
import { deleteEntry } from '@/books/parties/deleteEntry'
import { deleteInvoice } from '@/books/sales/deleteInvoice'
import { deletePayment } from '@/books/sales/deletePayment'
import type { RecordId } from '@/core/records/record'
import type { CapabilitySet } from '@/core/team/capabilities'
import { type DeletePreflight, deletionLabel, preflightDeletes } from '@/core/trash/preflight'
import { BULK_REASON, bulkSummary } from '@/core/trash/runSummaries'
import {
  type DeleteKind,
  type DeleteTarget,
  KIND_COLLECTION,
  recordOfKind,
  targetLabel,
} from '@/core/trash/targets'
import { newTrashGroup, type TrashGroup } from '@/core/trash/trashItem'
import { compareText } from '@/core/values/arabicText'
import { isoDay } from '@/core/values/days'
import { getData, storedRow, whenData } from '@/store/state/snapshot'
import { recordAudit } from '@/store/team/recordAudit'
import { currentUid } from '@/store/writes/paths'
import { reasonOf } from '@/store/writes/refusalCode'
import { refuseWhileViewing } from '@/store/writes/viewAs'
import { STORE_WAIT_MS } from './runs'

/** `label` names the document that is about to go; it is empty in the last report. */
export type BulkProgress = { readonly done: number; readonly total: number; readonly label: string }

type BulkDeleteOptions = {
  readonly can?: CapabilitySet
  readonly group?: TrashGroup
  /** Names the run's own group, where none is given. */
  readonly groupLabel?: string
  /** Asked before each document. */
  readonly shouldStop?: () => boolean
  readonly onProgress?: (progress: BulkProgress) => void
  /** What to wait for after each deletion; by default, that the store no longer holds the record. */
  readonly settle?: (target: DeleteTarget) => Promise<unknown>
}

type FailedTarget = { readonly target: DeleteTarget; readonly label: string; readonly message: string }

export type BulkDeleteResult = Pick<DeletePreflight, 'carried' | 'skipped'> & {
  readonly deleted: readonly DeleteTarget[]
  readonly failed: readonly FailedTarget[]
  /** What was left when the run was stopped. */
  readonly notReached: readonly DeleteTarget[]
}

type DeleteOptions = Pick<DeletionOptions, 'auditReason' | 'goesLater'> & { readonly trash: TrashGroup }

/** Purchases and products are missing: the preflight lets none through. */
const DELETE_BY_KIND: {
  readonly [Kind in DeleteKind]?: (id: RecordId, options: DeleteOptions) => Promise<unknown>
} = {
  closing: deleteClosing,
  invoice: deleteInvoice,
  payment: deletePayment,
  entry: deleteEntry,
  expense: deleteExpense,
  customer: deleteCustomer,
}

/** What a run would do now. */
export function previewBulkDelete(targets: readonly DeleteTarget[], can?: CapabilitySet): DeletePreflight {
  const books = getData()
  const closedThrough = books.settings?.booksClosedThrough
  return preflightDeletes(books, targets, { can, uid: currentUid(), closedThrough })
}

/** A document whose delete is refused is listed, and the run goes on with the next. */
export async function runBulkDelete(
  targets: readonly DeleteTarget[],
  options: BulkDeleteOptions = {},
): Promise<BulkDeleteResult> {
  refuseWhileViewing()
  const { can, shouldStop, onProgress, settle = whenGone } = options
  const { booksClosedThrough: closedThrough } = await getSettings()
  const before = getData()
  // The newest first: each then leaves the goods at the average cost that it had found.
  const writtenAt = ({ kind, id }: DeleteTarget) => recordOfKind(before, kind, id)?.createdAt
  const newestFirst = [...targets].sort((a, b) => compareText(writtenAt(b), writtenAt(a)))
  const { run, carried, skipped } = preflightDeletes(before, newestFirst, {
    can,
    uid: currentUid(),
    closedThrough,
  })
  const deleteOptions = deleteOptionsOf(run.length, options)

  const nextStep = startLongRun()
  const deleted: DeleteTarget[] = []
  const failed: FailedTarget[] = []
  const left = new Set(run.map(({ id }) => id))
  const goesLater = (id: RecordId) => left.has(id)
  for (const [done, target] of run.entries()) {
    await nextStep()
    if (shouldStop?.()) break
    const label = targetLabel(before, target)
    left.delete(target.id)
    onProgress?.({ done, total: run.length, label })
    try {
      await DELETE_BY_KIND[target.kind]?.(target.id, { ...deleteOptions, goesLater })
    } catch (error) {
      failed.push({ target, label, message: reasonOf(error, 'تعذّر حذفه، حاول مجددًا.') })
      continue
    }
    deleted.push(target)
    await settle(target)
  }

  const handled = deleted.length + failed.length
  onProgress?.({ done: handled, total: run.length, label: '' })
  if (deleted.length > 1)
    recordAudit({ ...bulkSummary(before, { run: deleted, skipped }), docId: `bulk-${isoDay()}` })
  return { deleted, carried, skipped, failed, notReached: run.slice(handled) }
}

/** A run of one document is an ordinary deletion, with its ordinary audit events. */
function deleteOptionsOf(count: number, { group, groupLabel }: BulkDeleteOptions): DeleteOptions {
  const isBulk = count > 1
  return {
    trash: group ?? newTrashGroup(groupLabel ?? deletionLabel(count), undefined, isBulk),
    auditReason: isBulk ? BULK_REASON : undefined,
  }
}

function whenGone({ kind, id }: DeleteTarget): Promise<boolean> {
  return whenData(() => !storedRow(KIND_COLLECTION[kind], id), STORE_WAIT_MS)
}
