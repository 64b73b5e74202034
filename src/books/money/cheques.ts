/** The register of cheques. A cheque moves no money, so none of this asks whether a period is closed. */

import { putBack } from '@/books/frame/deletion'
import { putRebuilt } from '@/books/frame/putEdited'
import { together } from '@/books/frame/together'
import { deleteWithTrail, untrail } from '@/books/frame/trail'
import { inTurn } from '@/books/frame/turns'
import {
  type Cheque,
  type ChequeStatus,
  chequeCanMoveTo,
  chequeProblem,
  isOpenCheque,
} from '@/core/money/cheques'
import { cleanName, cleanText, newId, type RecordId, type StoredRecord } from '@/core/records/record'
import { type IsoDay, isoDay, isoTime } from '@/core/values/days'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'
import type { WriteBatch } from '@/platform/database/types'
import { storedRow } from '@/store/state/snapshot'
import { batchMerge } from '@/store/writes/batch'
import { requireUid } from '@/store/writes/paths'

export type ChequeInput = Omit<Cheque, keyof StoredRecord | 'date' | 'status' | 'clearedAt' | 'paymentId'> & {
  readonly id?: RecordId
  readonly date?: IsoDay
}

export async function saveCheque(input: ChequeInput): Promise<RecordId> {
  requireUid()
  const { id = newId(), date = isoDay() } = input
  refuseIf(chequeProblem({ ...input, date }))
  const stored = storedRow('cheques', id)
  if (stored && !isOpenCheque(stored))
    throw new LedgerRefusal('هذا الصك أُقفل، فلا يُعدَّل. سجّل صكًا جديدًا إن لزم.')

  const cheque: Cheque = {
    id,
    kind: input.kind,
    number: input.number.trim(),
    bank: cleanName(input.bank),
    amount: input.amount,
    date,
    dueDate: input.dueDate,
    partyType: input.partyType,
    partyId: input.partyId || undefined,
    partyName: cleanName(input.partyName),
    status: 'pending',
    memo: cleanText(input.memo),
    projectId: 'projectId' in input ? input.projectId || undefined : stored?.projectId,
    createdAt: stored?.createdAt ?? isoTime(),
  }
  // Another phone may be clearing it meanwhile.
  await together((writes) => putRebuilt(writes, 'cheques', cheque, stored))
  return id
}

/** Whoever clears a cheque asks this before he writes its money, so that a refusal leaves nothing behind. */
export function assertChequeMayMove(id: RecordId, status: ChequeStatus): void {
  const cheque = storedRow('cheques', id)
  if (!cheque) throw new LedgerRefusal('هذا الصك غير موجود.')
  if (!chequeCanMoveTo(cheque, status)) throw new LedgerRefusal('هذا الصك أُقفل من قبل.')
}

/** To clear one, write its money first: `paymentId` is that payment, credit entry or expense. */
export function setChequeStatus(id: RecordId, status: ChequeStatus, paymentId?: RecordId): Promise<void> {
  return inTurn(async () => {
    requireUid()
    assertChequeMayMove(id, status)
    if (status === 'cleared' && !paymentId) {
      throw new LedgerRefusal('صرف الصك يُسجَّل من خلال دفعة؛ سجّل الدفعة أولًا.')
    }
    await together((writes) => moveCheque(writes, id, status, paymentId))
  })
}

/** For an operation that has asked `assertChequeMayMove`, and writes the cheque's money as well. */
export function moveCheque(
  writes: WriteBatch,
  id: RecordId,
  status: ChequeStatus,
  paymentId?: RecordId,
): void {
  // An open one names no money here. Where another phone has cleared it, `takeBackReturned` needs the name.
  const clearing = status === 'cleared' ? { clearedAt: isoTime(), paymentId } : undefined
  batchMerge(writes, 'cheques', id, { status, ...clearing })
}

/** Gives what `restoreCheque` needs for an undo. */
export function deleteCheque(id: RecordId): Promise<Cheque | undefined> {
  return inTurn(async () => {
    requireUid()
    const cheque = storedRow('cheques', id)
    if (!cheque) return undefined
    if (cheque.status === 'cleared') {
      throw new LedgerRefusal('صُرف هذا الصك وله دفعة مسجّلة. احذف الدفعة أولًا إن كانت خطأ.')
    }
    await together((writes) => deleteWithTrail(writes, 'cheques', cheque))
    return cheque
  })
}

export function restoreCheque(cheque: Cheque): Promise<void> {
  return inTurn(async () => {
    requireUid()
    await together((writes) => {
      putBack(writes, 'cheques', [cheque])
      untrail(writes, 'cheques', cheque.id)
    })
  })
}
