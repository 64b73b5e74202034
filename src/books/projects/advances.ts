/** Taking in what a client pays ahead of the work. It stays on his account as credit until claims take it back. */
import { assertPeriodOpen } from '@/books/frame/periodLock'
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { putEntry } from '@/books/parties/entries'
import { bankFor } from '@/core/money/paymentMethods'
import { advanceFigures } from '@/core/projects/contract/advances'
import { trancheAmount } from '@/core/projects/contract/tranches'
import { ofProject, type Project } from '@/core/projects/project'
import { newId, type RecordId } from '@/core/records/record'
import { type IsoDay, isoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { refuseIf } from '@/core/values/refusal'
import { amountLimitProblem } from '@/core/values/typedLimits'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchMerge } from '@/store/writes/batch'
import { requireUid } from '@/store/writes/paths'
import { holdId, putHold, refuseWhileHoldsLoad } from './holds'

export type AdvanceInput = {
  readonly project: Project
  readonly amount: MoneyAmount
  readonly method: string
  readonly bankAccountId?: RecordId
  readonly drawerOf?: string
  readonly date?: IsoDay
  /** The payment of the plan that is received with it. */
  readonly trancheId?: RecordId
  /** Made by the form when it opens, so that a second press takes in nothing more. */
  readonly entryId?: RecordId
}

/** Gives the id of the credit on his account. */
export function recordAdvance(input: AdvanceInput): Promise<RecordId> {
  return inTurn(async () => {
    requireUid()
    const { project, amount, method, bankAccountId, drawerOf, trancheId } = input
    const { date = isoDay(), entryId = newId() } = input
    refuseIf(amount > 0 ? amountLimitProblem(amount) : 'اكتب مبلغ الدفعة المقدمة.')
    if (storedRow('entries', entryId)) return entryId
    await assertPeriodOpen(date)
    // How much of a payment of the plan is there already cannot be told before.
    if (trancheId) refuseWhileHoldsLoad()

    const { id: projectId, customerId: partyId } = project
    const received = { party: 'customer', partyId, date } as const
    const isWhole = trancheId && completes(trancheId, project, amount)
    await together((writes) => {
      putEntry(writes, {
        ...received,
        id: entryId,
        kind: 'credit',
        amount: -amount,
        method,
        bankAccountId: bankFor(method, bankAccountId),
        drawerOf,
        projectId,
        note: 'دفعة مقدمة',
      })
      putHold(writes, {
        ...received,
        id: holdId('advance', entryId),
        kind: 'advance',
        projectId,
        amount,
        entryId,
      })
      if (isWhole) batchMerge(writes, 'tranches', trancheId, { collectedOn: date })
    })
    return entryId
  })
}

/** With what he has paid ahead before. A part of it leaves the payment of the plan open, and late when its day has passed. */
function completes(trancheId: RecordId, project: Project, amount: MoneyAmount): boolean {
  const tranche = storedRow('tranches', trancheId)
  if (!tranche) return false
  const { projectHolds: holds, tranches, ...books } = getData()
  const { received } = advanceFigures(project, undefined, { ...books, holds })
  const planned = ofProject(tranches, project.id).filter(
    ({ id, advance, collectedOn }) => id === trancheId || (advance && collectedOn),
  )
  return received + amount >= sumOf(planned, (each) => trancheAmount(each, project.contractValue))
}
