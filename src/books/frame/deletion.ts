/** Deleting a document into the trash and putting it back, each as part of an operation's one batch. */
import { purchaseNamed } from '@/core/accounting/boughtByAmount'
import type { BusinessCollection, RecordOf } from '@/core/books'
import type { Cheque } from '@/core/money/cheques'
import { NO_ROWS } from '@/core/records/lists'
import { newId, type RecordId, type StoredRecord } from '@/core/records/record'
import { namedDrawerProblem } from '@/core/till/othersDrawers'
import { isSameCollection, type MoneyRow } from '@/core/trash/companions'
import { planDeletionWrites } from '@/core/trash/deletionPlan'
import type { DeleteKind } from '@/core/trash/targets'
import {
  recordsIn,
  type TrashGroup,
  type TrashItem,
  type TrashPayload,
  trashId,
} from '@/core/trash/trashItem'
import { isoTime } from '@/core/values/days'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'
import type { WriteBatch } from '@/platform/database/types'
import { readNearestDoc } from '@/store/live/reads'
import { getData, storedRow } from '@/store/state/snapshot'
import { getCapabilities } from '@/store/team/capabilities'
import { recordAudit } from '@/store/team/recordAudit'
import { batchDelete, batchMerge, batchPut, batchPutAt } from '@/store/writes/batch'
import { currentActor, currentUid, requireShopUid, requireUid } from '@/store/writes/paths'
import { followPurchase } from './boughtGoods'
import { afterwards } from './followUps'
import { trashDoc } from './writeTrash'

export type DeletionOptions = {
  readonly trash?: TrashGroup
  readonly auditReason?: string
  /** The caller deletes a whole voucher, and voids its number once. */
  readonly voidedByCaller?: boolean
  /** What the caller deletes in the same batch. */
  readonly alsoGone?: readonly RecordId[]
  /** Tells what he deletes after it. Money that paid for that too goes with this. */
  readonly goesLater?: (id: RecordId) => boolean
}

export type Restored = {
  /** Money that did not come back, each with its reason: its cheque or its debt was settled in another way meanwhile. */
  readonly leftOut: readonly string[]
}

const groups = new WeakMap<WriteBatch, TrashGroup>()

type PayloadOf<Kind extends DeleteKind> = Extract<TrashPayload, { readonly kind: Kind }>

/**
 * Gives what went into the trash, for an undo; nothing where the record is gone already. The caller takes back its goods, and all
 * that follows from them.
 */
export function addDeletion<Kind extends DeleteKind>(
  writes: WriteBatch,
  kind: Kind,
  id: RecordId,
  { trash: group, auditReason, voidedByCaller = false, alsoGone, goesLater }: DeletionOptions = {},
): PayloadOf<Kind> | undefined {
  const { uid: by = requireUid(), name: byName } = currentActor() ?? {}
  const circumstances = { by, byName, newId, nowIso: isoTime(), source: 'client' } as const
  const [plan] = planDeletionWrites(getData(), [{ kind, id }], {
    ...circumstances,
    // The events are recorded below, and get the role there.
    role: 'member',
    groupId: group?.groupId,
    groupLabel: group?.groupLabel,
    reason: group?.reason,
    isBulk: false,
    alsoGone,
    goesLater,
    leavesGoods: true,
  })
  if (!plan) return undefined
  refuseIfDrawerNamed(recordsIn(plan.trash.payload))

  for (const { coll, id: gone } of plan.deletes) batchDelete(writes, coll, gone)
  for (const { coll, row } of plan.creates) {
    const isVoucher = coll === 'voids' && (row.kind === 'receipt' || row.kind === 'payout')
    if (!(voidedByCaller && isVoucher)) batchPut(writes, coll, row)
  }
  batchPutAt(writes, trashDoc(requireShopUid(), plan.trash.id), plan.trash)
  for (const { coll, id: changed, patch, unset = NO_ROWS } of plan.merges) {
    const removed = unset.map((field) => [field, undefined])
    batchMerge(writes, coll, changed, { ...patch, ...Object.fromEntries(removed) })
  }
  for (const { id: gone } of plan.deletes) followPurchase(writes, { before: purchaseNamed(gone, getData()) })
  groups.set(writes, { ...plan.trash, quiet: group?.quiet ?? false })

  afterwards(writes, () => {
    for (const { action, coll, docId, label, amount, before } of plan.audits) {
      recordAudit({ action, coll, docId, label, amount, before, reason: auditReason })
    }
    if (group?.quiet || plan.audits.length > 0) return
    const { id: docId, label, amount, reason } = plan.trash
    recordAudit({ action: 'trash', coll: 'trash', docId, label, amount, reason })
  })
  return plan.trash.payload as PayloadOf<Kind>
}

/** For what an operation has to delete besides, to go into the trash as one with it. */
export function groupOfDeletion(writes: WriteBatch): TrashGroup | undefined {
  return groups.get(writes)
}

/** Whoever may delete a record may put it back. What the server would not take from him again, he can't delete. */
export function refuseIfDrawerNamed(records: Parameters<typeof namedDrawerProblem>[0]): void {
  refuseIf(namedDrawerProblem(records, currentUid(), getCapabilities()))
}

/** Writes the records that the books lack. One that is back already may have been changed since. */
export function putBack<Name extends BusinessCollection>(
  writes: WriteBatch,
  name: Name,
  records: readonly RecordOf<Name>[],
): void {
  for (const record of records) {
    if (name === 'orders' || !storedRow(name as Exclude<Name, 'orders'>, record.id))
      batchPut(writes, name, record)
  }
}

/** A record that was made under that id since is another one, and stays as it is. */
export function refuseIfMadeAnew(
  name: 'invoices' | 'expenses' | 'purchases',
  { id, createdAt }: StoredRecord,
): void {
  const now = storedRow(name, id)
  if (now && createdAt && now.createdAt !== createdAt) {
    throw new LedgerRefusal('سُجّل هذا من جديد بعد حذفه، فلا تُستعاد نسخته القديمة.')
  }
}

/** The cheques that a deletion made promises again. Its trash item remembers them for whoever holds only the record. */
export async function chequesGoneWith(
  kind: DeleteKind,
  id: RecordId,
): Promise<readonly Cheque[] | undefined> {
  const stored = await readNearestDoc(trashDoc(requireShopUid(), trashId(kind, id)))
  const item = stored?.data() as Partial<TrashItem> | undefined
  return item?.payload?.cheques
}

/** The cheque whose money comes back with a restored record, unless it was closed in another way meanwhile. */
export function chequeClosedSince(
  cheques: readonly Cheque[] = NO_ROWS,
  record: MoneyRow,
): Cheque | undefined {
  return cheques.find(({ id, paymentId }) => {
    const now = storedRow('cheques', id)
    if (paymentId !== record.id || !now || now.status === 'pending' || now.paymentId === paymentId)
      return false
    const { paymentId: namedId = '' } = now
    return !isSameCollection(record, storedRow('payments', namedId) ?? storedRow('entries', namedId))
  })
}

export function chequeLeftOut({ number }: Cheque): string {
  return `لم تعد دفعة الصك ${number}، فقد أُقفل من جديد بعد الحذف.`
}

export function closedSinceProblem(cheques: readonly Cheque[] | undefined, record: MoneyRow): string | null {
  const cheque = chequeClosedSince(cheques, record)
  return cheque ? `الصك ${cheque.number} أُقفل من جديد بعد الحذف، فلا تُستعاد دفعته.` : null
}

/** A restored payment clears its cheque again. */
export function clearChequesAgain(writes: WriteBatch, cheques: readonly Cheque[] = NO_ROWS): void {
  for (const { id, status, clearedAt, paymentId } of cheques) {
    if (storedRow('cheques', id)?.status === 'pending') {
      batchMerge(writes, 'cheques', id, { status, clearedAt, paymentId })
    }
  }
}
