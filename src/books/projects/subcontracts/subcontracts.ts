/** Giving a part of a project to a subcontractor, who is an ordinary supplier, and taking his contract back. */

import { putEdited, putRebuilt } from '@/books/frame/putEdited'
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { plannedSupplier } from '@/books/parties/suppliers'
import type { SupplierInput } from '@/core/parties/parties'
import { keptPart } from '@/core/projects/percents'
import { type Subcontract, subcontractProblem } from '@/core/projects/subcontracts/subcontracts'
import { cleanName, cleanText, newId, type RecordId } from '@/core/records/record'
import { isoTime } from '@/core/values/days'
import { isPositive } from '@/core/values/numbers'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'
import { amountLimitProblem } from '@/core/values/typedLimits'
import { storedRow } from '@/store/state/snapshot'
import { batchDelete, batchMerge } from '@/store/writes/batch'
import { requireUid } from '@/store/writes/paths'
import { figuresNow, refuseUntilAccountArrives } from './subHolds'

export type SubcontractInput = Pick<Subcontract, 'projectId' | 'supplierId' | 'scope' | 'value'> &
  Partial<Pick<Subcontract, 'retentionPct' | 'advance' | 'startOn' | 'endOn' | 'status' | 'note'>> & {
    /** Made by the form when it opens, so that a second press signs nothing more. */
    readonly id?: RecordId
    /** For a supplier whom the business did not know: he is added together with his contract, under `supplierId`. */
    readonly newSupplier?: Pick<SupplierInput, 'name' | 'trade'>
  }

/** Days and a note that a save does not give are gone. */
export function saveSubcontract(input: SubcontractInput): Promise<RecordId> {
  return inTurn(async () => {
    requireUid()
    const { projectId, newSupplier, value, retentionPct, advance, status } = input
    if (newSupplier && !cleanText(newSupplier.name)) throw new LedgerRefusal('اكتب اسم المقاول.')
    refuseIf(
      subcontractProblem({ supplierId: input.supplierId, value, retentionPct, advancePct: advance?.pct }),
    )
    refuseIf(amountLimitProblem(value) ?? amountLimitProblem(advance?.amount ?? 0))
    const { supplier, stored: known } = supplierOf(input)
    const supplierId = supplier.id

    const id = input.id ?? newId()
    const stored = storedRow('subcontracts', id)
    const subcontract: Subcontract = {
      ...stored,
      id,
      projectId,
      supplierId,
      supplierName: supplier.name,
      scope: cleanName(input.scope),
      value,
      retentionPct: isPositive(retentionPct) ? retentionPct : undefined,
      advance: keptPart(advance),
      startOn: input.startOn || undefined,
      endOn: input.endOn || undefined,
      status: status ?? stored?.status ?? 'active',
      note: cleanText(input.note),
      createdAt: stored?.createdAt ?? isoTime(),
    }
    await together((writes) => {
      putEdited(writes, 'subcontracts', subcontract, stored)
      if (newSupplier) putRebuilt(writes, 'suppliers', supplier, known)
      else if (!supplier.subcontractor) batchMerge(writes, 'suppliers', supplierId, { subcontractor: true })
    })
    return id
  })
}

function supplierOf({ supplierId, newSupplier }: SubcontractInput) {
  if (newSupplier) return plannedSupplier(supplierId, { ...newSupplier, subcontractor: true })
  const stored = storedRow('suppliers', supplierId)
  if (!stored) throw new LedgerRefusal('هذا المورّد غير موجود.')
  return { supplier: stored, stored }
}

/** Only a contract on which nothing was claimed or paid. There is no trash item. */
export function deleteSubcontract(id: RecordId): Promise<void> {
  return inTurn(async () => {
    requireUid()
    const subcontract = storedRow('subcontracts', id)
    if (!subcontract) return
    refuseUntilAccountArrives()
    const { claims, advancePaid, released } = figuresNow(subcontract)
    if (claims.length > 0 || advancePaid > 0 || released > 0) {
      throw new LedgerRefusal('على هذا العقد مستخلصات أو دفعات. احذفها أولًا، أو غيّر حالة العقد إلى «مكتمل».')
    }
    await together((writes) => batchDelete(writes, 'subcontracts', id))
  })
}
