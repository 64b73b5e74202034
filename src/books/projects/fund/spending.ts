/** Spending a client's fund on his project, and giving back to him what is left of it. */

import { saveExpense } from '@/books/expenses/saveExpense'
import { assertPeriodOpen } from '@/books/frame/periodLock'
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { type CreditRefund, creditOf, putRefund, refundOf } from '@/books/parties/credit'
import { fundReturnProblem } from '@/core/projects/fund/fundFigures'
import { cleanText, newId, type RecordId } from '@/core/records/record'
import { isoDay } from '@/core/values/days'
import { isPositive } from '@/core/values/numbers'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'
import { getData } from '@/store/state/snapshot'
import { requireUid } from '@/store/writes/paths'
import type { FundMoney } from './batches'
import { currentFund, refuseWhileFundLoads } from './currentFund'

export type FundSpendInput = FundMoney & {
  /** Made by the form when it opens, so that a second press spends nothing more. */
  readonly id?: RecordId
  readonly method: string
  readonly categoryId?: RecordId
  readonly workItemId?: RecordId
}

/** An ordinary expense of the project. Gives its id. */
export async function spendFromFund(input: FundSpendInput): Promise<RecordId> {
  const { project, amount, date = isoDay(), categoryId, workItemId, ...paid } = input
  if (!isPositive(amount)) throw new LedgerRefusal('اكتب المبلغ المصروف.')
  return saveExpense({
    ...paid,
    amount,
    date,
    categoryId: categoryId || undefined,
    projectId: project.id,
    workItemId: workItemId || undefined,
  })
}

export type FundReturnInput = FundMoney & {
  /** Made by the form when it opens, so that a second press gives nothing more back. */
  readonly groupId?: RecordId
}

export function returnFundRemainder(input: FundReturnInput): Promise<CreditRefund> {
  return inTurn(async () => {
    requireUid()
    const { project, amount, date = isoDay(), groupId = newId() } = input
    const { method = 'cash', bankAccountId, drawerOf } = input
    const returned = refundOf(groupId)
    if (returned) return returned
    await assertPeriodOpen(date)
    refuseWhileFundLoads()

    const { id: projectId, customerId, name } = project
    refuseIf(
      fundReturnProblem(amount, currentFund(project), creditOf(customerId), getData().settings?.decimals),
    )
    const note = `إرجاع المتبقي من العهدة · ${cleanText(input.note) ?? name}`
    const way = { date, method, bankAccountId, drawerOf }
    return together((writes) => putRefund(writes, { customerId, amount, ...way, note, projectId, groupId }))
  })
}
