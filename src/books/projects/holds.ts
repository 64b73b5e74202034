/** The rows that mark a client's money as held back, paid ahead, taken back or released: writing and removing them. */

import { refuseUntilArrived } from '@/books/frame/arrival'
import { assertPeriodOpen } from '@/books/frame/periodLock'
import { INVOICES_STILL_LOADING } from '@/books/frame/stillLoading'
import type { HoldKind, ProjectHold } from '@/core/projects/contract/holds'
import type { Project } from '@/core/projects/project'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import { type IsoDay, isoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import type { WriteBatch } from '@/platform/database/types'
import { storedRow } from '@/store/state/snapshot'
import { batchPut } from '@/store/writes/batch'
import { requireUid } from '@/store/writes/paths'
import { removeDoc } from '@/store/writes/primitives'

/** Made from the record that the hold belongs to, so that writing it twice leaves one. */
export function holdId(kind: HoldKind, referenceId: RecordId): RecordId {
  return `${kind}_${referenceId}`
}

type HeldSale = { readonly id: RecordId; readonly date: IsoDay; readonly project: Project }

/** The hold of a sale with which the project is billed. */
export function saleHold(
  kind: 'retention' | 'recovery' | 'release',
  { id: invoiceId, date, project }: HeldSale,
  amount: MoneyAmount,
): ProjectHold {
  const whose = { projectId: project.id, party: 'customer', partyId: project.customerId } as const
  return { id: holdId(kind, invoiceId), ...whose, kind, amount, date, invoiceId }
}

/** Laid over the stored hold of that id, which keeps the fields that this one does not give. */
export function putHold(writes: WriteBatch, hold: ProjectHold): void {
  const stored = storedRow('projectHolds', hold.id)
  batchPut(writes, 'projectHolds', {
    ...stored,
    ...withoutAbsent(hold),
    amount: Math.max(0, hold.amount),
    createdAt: stored?.createdAt ?? hold.createdAt ?? isoTime(),
  })
}

/** What a client holds, and what is left of his advance, come out wrong from a part of the books. */
export function refuseWhileHoldsLoad(): void {
  refuseUntilArrived(['projectHolds', 'contracts', 'invoices', 'payments', 'entries'], INVOICES_STILL_LOADING)
}

/** For a row whose document is gone. Nothing else deletes one: restored, its document finds it again. */
export async function removeHold(id: RecordId): Promise<void> {
  requireUid()
  const { date, invoiceId = '', entryId = '', expenseId = '' } = storedRow('projectHolds', id) ?? {}
  const isBack =
    storedRow('invoices', invoiceId) ?? storedRow('entries', entryId) ?? storedRow('expenses', expenseId)
  if (isBack) return
  refuseUntilArrived(['invoices', 'entries', 'expenses'], INVOICES_STILL_LOADING)
  await assertPeriodOpen(date)
  await removeDoc('projectHolds', id)
}
