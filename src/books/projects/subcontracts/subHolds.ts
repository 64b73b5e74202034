/** What the operations on a subcontractor's account share: where he stands, and the rows that mark his money. */

import { refuseUntilArrived } from '@/books/frame/arrival'
import { holdId } from '@/books/projects/holds'
import type { ProjectHold } from '@/core/projects/contract/holds'
import {
  type Subcontract,
  type SubcontractFigures,
  subcontractFigures,
} from '@/core/projects/subcontracts/subcontracts'
import type { RecordId } from '@/core/records/record'
import { isoTime } from '@/core/values/days'
import { LedgerRefusal } from '@/core/values/refusal'
import type { WriteBatch } from '@/platform/database/types'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchPut } from '@/store/writes/batch'

/** On half of his account a claim would lose its advance, and a whole row would look like an orphan. */
export function refuseUntilAccountArrives(): void {
  refuseUntilArrived(
    ['entries', 'expenses', 'subClaims', 'projectHolds'],
    'لم تكتمل قراءة حساب المقاول بعد. حاول بعد لحظة.',
  )
}

/** As it stands now: money written under a contract that is gone would show nowhere. */
export function standingSubcontract({ id }: Pick<Subcontract, 'id'>): Subcontract {
  const subcontract = storedRow('subcontracts', id)
  if (!subcontract) throw new LedgerRefusal('هذا العقد غير موجود.')
  return subcontract
}

export function figuresNow(subcontract: Subcontract): SubcontractFigures {
  const { entries, expenses, subClaims, projectHolds: holds } = getData()
  return subcontractFigures(subcontract, { entries, expenses, subClaims, holds })
}

export function projectNameOf({ projectId }: Subcontract): string {
  return storedRow('projects', projectId)?.name ?? ''
}

type SubHold = Pick<ProjectHold, 'kind' | 'amount' | 'date' | 'entryId' | 'expenseId' | 'subClaimId'>

/** `referenceId` names the record that the row belongs to. */
export function putSubHold(
  writes: WriteBatch,
  { id: subcontractId, projectId, supplierId: partyId }: Subcontract,
  referenceId: RecordId,
  hold: SubHold,
): void {
  const id = holdId(hold.kind, referenceId)
  const owner = { subcontractId, projectId, party: 'supplier', partyId } as const
  batchPut(writes, 'projectHolds', { id, ...owner, ...hold, createdAt: isoTime() })
}
