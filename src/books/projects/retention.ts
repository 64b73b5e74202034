/** Asking a client for the money that he held back: an ordinary credit sale, which brings no new work. */
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { plannedInvoice } from '@/books/sales/saveInvoice'
import { releaseLineName } from '@/core/projects/contract/claims'
import { heldFor } from '@/core/projects/contract/holds'
import type { Project } from '@/core/projects/project'
import { newId, type RecordId } from '@/core/records/record'
import { type IsoDay, isoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { refuseIf } from '@/core/values/refusal'
import { getData, storedRow } from '@/store/state/snapshot'
import { requireUid } from '@/store/writes/paths'
import { putHold, refuseWhileHoldsLoad, saleHold } from './holds'
import { projectSale } from './projectSale'

export type ReleaseInput = {
  readonly project: Project
  readonly amount: MoneyAmount
  readonly date?: IsoDay
  readonly dueDate?: IsoDay
  /** Made by the form when it opens, so that a second press bills nothing more. */
  readonly releaseId?: RecordId
}

/** Gives the id of the new sale. */
export function releaseRetention(input: ReleaseInput): Promise<RecordId> {
  return inTurn(async () => {
    requireUid()
    const { project, amount, date = isoDay(), dueDate, releaseId: id = newId() } = input
    if (storedRow('invoices', id)) return id
    refuseWhileHoldsLoad()
    refuseIf(releaseProblem(project.id, amount))

    const line = { name: releaseLineName(project.name), qty: 1, unitPrice: amount, costAtSale: 0 }
    const sale = projectSale(project, { ...line, hold: 'release' }, { date, dueDate })
    const { write } = await plannedInvoice({ ...sale, id, skipAutoCredit: true })
    await together((writes) => {
      write(writes)
      putHold(writes, saleHold('release', { id, date, project }, amount))
    })
    return id
  })
}

function releaseProblem(projectId: RecordId, amount: MoneyAmount): string | null {
  if (!(amount > 0)) return 'اكتب المبلغ المستلم.'
  const { invoices, projectHolds } = getData()
  const { held } = heldFor({ projectId }, invoices, projectHolds)
  return amount > held ? 'المبلغ أكبر من المبلغ المحجوز على هذا المشروع.' : null
}
