/**
 * A subcontractor's claims. Each is a supplier's bill for the work less what is held back. What it takes back of his
 * advance moves no money: that was paid on his account, and his balance carries it already.
 */

import { putBuiltInCategory } from '@/books/expenses/categories'
import { assertPeriodOpen } from '@/books/frame/periodLock'
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { deleteEntry } from '@/books/parties/deleteEntry'
import { putEntry } from '@/books/parties/entries'
import {
  liveBill,
  type SubClaim,
  type SubClaimFigures,
  subClaimNote,
} from '@/core/projects/subcontracts/subClaims'
import {
  type ClaimedWork,
  claimOn,
  SUBCONTRACT_CATEGORY,
  type Subcontract,
} from '@/core/projects/subcontracts/subcontracts'
import { NO_ROWS } from '@/core/records/lists'
import { cleanText, newId, type RecordId, withoutAbsent } from '@/core/records/record'
import { isoTime } from '@/core/values/days'
import { isPositive } from '@/core/values/numbers'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'
import { amountLimitProblem } from '@/core/values/typedLimits'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchDelete, batchPut } from '@/store/writes/batch'
import { requireUid } from '@/store/writes/paths'
import {
  figuresNow,
  projectNameOf,
  putSubHold,
  refuseUntilAccountArrives,
  standingSubcontract,
} from './subHolds'

export type SubClaimInput = ClaimedWork &
  Pick<SubClaim, 'date' | 'ref' | 'note'> & {
    /** Made by the form when it opens, so that a second press claims nothing more. */
    readonly id?: RecordId
  }

/** What the claim would come to. Writes nothing. */
export function subClaimPreview(subcontract: Subcontract, work: ClaimedWork): SubClaimFigures {
  const { advanceLeft } = figuresNow(subcontract)
  return claimOn(subcontract, work, advanceLeft, getData().settings?.decimals)
}

/** It may pass the contract's value: the subcontractor bills what he did. */
export function saveSubClaim(contract: Pick<Subcontract, 'id'>, input: SubClaimInput): Promise<RecordId> {
  return inTurn(async () => {
    requireUid()
    const { id = newId(), date, ref } = input
    if (storedRow('subClaims', id)) return id
    if (!isPositive(input.gross)) throw new LedgerRefusal('اكتب قيمة الأعمال في المستخلص.')
    refuseIf(amountLimitProblem(input.gross))
    refuseUntilAccountArrives()
    await assertPeriodOpen(date)

    const subcontract = standingSubcontract(contract)
    const { gross, retention, bill, recovery } = subClaimPreview(subcontract, input)
    if (bill <= 0) throw new LedgerRefusal('لا يمكن أن يكون المستخلص كله مبلغًا محجوزًا.')

    const { projectId, supplierId } = subcontract
    const entryId = `${id}-bill`
    const claim: SubClaim = {
      id,
      subcontractId: subcontract.id,
      projectId,
      supplierId,
      ref: cleanText(ref),
      date,
      gross,
      retention,
      recovery,
      entryId,
      note: cleanText(input.note),
      createdAt: isoTime(),
    }
    await together((writes) => {
      batchPut(writes, 'subClaims', withoutAbsent(claim))
      putEntry(writes, {
        id: entryId,
        party: 'supplier',
        partyId: supplierId,
        kind: 'bill',
        amount: bill,
        date,
        categoryId: putBuiltInCategory(writes, SUBCONTRACT_CATEGORY),
        note: subClaimNote(projectNameOf(subcontract), ref),
      })
      const hold = { date, entryId, subClaimId: id }
      if (retention > 0) {
        putSubHold(writes, subcontract, id, { ...hold, kind: 'retention', amount: retention })
      }
      if (recovery > 0) putSubHold(writes, subcontract, id, { ...hold, kind: 'recovery', amount: recovery })
    })
    return id
  })
}

/** Takes the bill away. The claim stays behind it, and counts again if the bill comes back from the trash. */
export async function deleteSubClaim(id: RecordId): Promise<void> {
  requireUid()
  const claim = storedRow('subClaims', id)
  if (claim) await deleteEntry(claim.entryId)
}

/**
 * For good, and only a claim whose bill is gone: without its claim a bill is no cost of the project. The rows of its
 * retention and its advance go with it, or they would hold money back from nobody if the bill were restored.
 */
export function removeSubClaimRow(id: RecordId): Promise<void> {
  return inTurn(async () => {
    requireUid()
    const claim = storedRow('subClaims', id)
    if (!claim) return
    refuseUntilAccountArrives()
    const { entries, projectHolds = NO_ROWS } = getData()
    if (liveBill(entries, claim.entryId)) return
    await assertPeriodOpen(claim.date)
    await together((writes) => {
      batchDelete(writes, 'subClaims', id)
      for (const hold of projectHolds) {
        if (hold.subClaimId === id) batchDelete(writes, 'projectHolds', hold.id)
      }
    })
  })
}
