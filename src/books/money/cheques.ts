/** The register of cheques. A cheque moves no money, so none of this asks whether a period is closed. */
import { trailDelete, untrail } from '@/books/frame/trail'
import {
  type Cheque,
  type ChequeStatus,
  chequeCanMoveTo,
  chequeProblem,
  isOpenCheque,
} from '@/core/money/cheques'
import { cleanText, newId, type RecordId, type StoredRecord, withoutAbsent } from '@/core/records/record'
import { type IsoDay, isoDay, isoTime } from '@/core/values/days'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'
import { storedRow } from '@/store/state/snapshot'
import { requireUid, userDoc } from '@/store/writes/paths'
import { mergeDoc, putDoc, removeDoc } from '@/store/writes/primitives'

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
    bank: input.bank.trim(),
    amount: input.amount,
    date,
    dueDate: input.dueDate,
    partyType: input.partyType,
    partyId: input.partyId || undefined,
    partyName: input.partyName.trim(),
    status: 'pending',
    memo: cleanText(input.memo),
    projectId: 'projectId' in input ? input.projectId || undefined : stored?.projectId,
    createdAt: stored?.createdAt ?? isoTime(),
  }
  await putDoc('cheques', withoutAbsent(cheque))
  return id
}

/** Whoever clears a cheque asks this before he writes its money, so that a refusal leaves nothing behind. */
export function assertChequeMayMove(id: RecordId, status: ChequeStatus): void {
  const cheque = storedRow('cheques', id)
  if (!cheque) throw new LedgerRefusal('هذا الصك غير موجود.')
  if (!chequeCanMoveTo(cheque, status)) throw new LedgerRefusal('هذا الصك أُقفل من قبل.')
}

/** To clear one, write its money first: `paymentId` is that payment, credit entry or expense. */
export async function setChequeStatus(
  id: RecordId,
  status: ChequeStatus,
  paymentId?: RecordId,
): Promise<void> {
  requireUid()
  assertChequeMayMove(id, status)
  const isCleared = status === 'cleared'
  if (isCleared && !paymentId) throw new LedgerRefusal('صرف الصك يُسجَّل من خلال دفعة؛ سجّل الدفعة أولًا.')

  await mergeDoc(userDoc('cheques', id), {
    status,
    clearedAt: isCleared ? isoTime() : undefined,
    paymentId: isCleared ? paymentId : undefined,
  })
}

/** Gives what `restoreCheque` needs for an undo. */
export async function deleteCheque(id: RecordId): Promise<Cheque | undefined> {
  requireUid()
  const cheque = storedRow('cheques', id)
  if (!cheque) return undefined
  if (cheque.status === 'cleared') {
    throw new LedgerRefusal('صُرف هذا الصك وله دفعة مسجّلة. احذف الدفعة أولًا إن كانت خطأ.')
  }

  await removeDoc('cheques', id)
  await trailDelete('cheques', cheque)
  return cheque
}

export async function restoreCheque(cheque: Cheque): Promise<void> {
  requireUid()
  await putDoc('cheques', cheque)
  await untrail('cheques', cheque.id)
}
