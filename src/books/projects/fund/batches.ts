/**
 * The money that a client hands over to be spent on his project. Each batch is credit on his account,
 * marked by a hold that also carries the work it is meant for.
 */

import { assertPeriodOpen } from '@/books/frame/periodLock'
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { spendCredit } from '@/books/parties/credit'
import { putEntry } from '@/books/parties/entries'
import { holdId, putHold } from '@/books/projects/holds'
import { bankFor } from '@/core/money/paymentMethods'
import type { PartyEntry } from '@/core/parties/partyEntry'
import { creditFor, invoiceRemainingFor } from '@/core/parties/remaining'
import {
  cleanWorkItems,
  type FundWorkItem,
  type WorkItemInput,
  workItemsProblem,
} from '@/core/projects/fund/fundBatches'
import { liveStatements } from '@/core/projects/fund/fundStatement'
import { ofProject, type Project } from '@/core/projects/project'
import { NO_ROWS } from '@/core/records/lists'
import { cleanText, newId, type RecordId, withoutAbsent } from '@/core/records/record'
import { type IsoDay, isoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { isPositive } from '@/core/values/numbers'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'
import { amountLimitProblem } from '@/core/values/typedLimits'
import { getData, storedRow } from '@/store/state/snapshot'
import { requireUid } from '@/store/writes/paths'
import { putDoc } from '@/store/writes/primitives'
import { refuseWhileFundLoads } from './currentFund'

/** Money that goes in or out of a fund. */
export type FundMoney = {
  readonly project: Project
  readonly amount: MoneyAmount
  readonly method?: string
  readonly bankAccountId?: RecordId
  readonly drawerOf?: string
  readonly date?: IsoDay
  readonly note?: string
}

export type FundBatchInput = FundMoney & {
  /** Made by the form when it opens, so that a second press records nothing more. */
  readonly entryId?: RecordId
  readonly workItems?: readonly WorkItemInput[]
}

/** First pays what earlier statements still ask for. Gives the id of the credit entry. */
export function recordFundBatch(input: FundBatchInput): Promise<RecordId> {
  return inTurn(async () => {
    requireUid()
    const { project, amount, method = 'cash', bankAccountId, workItems = NO_ROWS, note } = input
    const { date = isoDay(), entryId = newId(), drawerOf } = input
    if (storedRow('projectHolds', holdId('fund', entryId))) return entryId
    if (!isPositive(amount)) throw new LedgerRefusal('اكتب مبلغ العهدة.')
    refuseIf(amountLimitProblem(amount) ?? typedItemsProblem(workItems))
    await assertPeriodOpen(date)
    refuseWhileFundLoads()

    const { id: projectId, customerId: partyId, name } = project
    const received = { party: 'customer', partyId, date } as const
    const entry = {
      ...received,
      id: entryId,
      kind: 'credit',
      amount: -amount,
      method,
      bankAccountId: bankFor(method, bankAccountId),
      drawerOf,
      projectId,
      note: `عهدة من العميل · ${name}`,
    } as const
    const batch = { id: holdId('fund', entryId), kind: 'fund', projectId, amount, entryId } as const
    const settled = openStatementsPaidBy(entry, projectId)
    await together((writes) => {
      putEntry(writes, entry)
      putHold(writes, { ...received, ...batch, workItems: storedItems(workItems), note: cleanText(note) })
      for (const { invoiceId, amount: paid } of settled) {
        const batchId = `${entryId}-${invoiceId}`
        spendCredit(writes, { customerId: partyId, invoiceId, amount: paid, date, batchId })
      }
    })
    return entryId
  })
}

/** What each statement's sale takes of the new money, by the statements' numbers. */
function openStatementsPaidBy(entry: PartyEntry, projectId: RecordId) {
  const { entries = NO_ROWS, fundStatements, invoices, ...books } = getData()
  const credit = creditFor({ ...books, invoices, entries: [...entries, entry] }, entry.partyId)
  let left = Math.min(-entry.amount, credit)
  return liveStatements(projectId, fundStatements, invoices).flatMap(({ invoiceId }) => {
    const amount = invoiceId ? Math.min(left, invoiceRemainingFor(getData(), invoiceId)) : 0
    if (!invoiceId || amount <= 0) return []
    left -= amount
    return { invoiceId, amount }
  })
}

/** Nothing without any, so that the field stays out. */
function storedItems(typed: readonly WorkItemInput[]): readonly FundWorkItem[] | undefined {
  const items = cleanWorkItems(typed)
  return items.length > 0 ? items : undefined
}

/** A row without a name is one that was left empty. */
function typedItemsProblem(typed: readonly WorkItemInput[]): string | null {
  return workItemsProblem(typed.filter(({ name }) => cleanText(name)))
}

/** `batchId` is the id of the batch's hold. */
export function saveFundWorkItems(batchId: RecordId, typed: readonly WorkItemInput[]): Promise<void> {
  return inTurn(async () => {
    requireUid()
    refuseIf(typedItemsProblem(typed))
    const hold = storedRow('projectHolds', batchId)
    if (hold?.kind !== 'fund') throw new LedgerRefusal('لم تعد هذه العهدة موجودة.')
    await assertPeriodOpen(hold.date)
    refuseWhileFundLoads()

    const workItems = storedItems(typed)
    const kept = new Set(workItems?.map(({ id }) => id))
    const spentOn = new Set(ofProject(getData().expenses, hold.projectId).map(({ workItemId }) => workItemId))
    const lost = hold.workItems?.find(({ id }) => !kept.has(id) && spentOn.has(id))
    if (lost) {
      throw new LedgerRefusal(`على البند «${lost.name}» مصروفات. انقلها إلى بند آخر قبل حذفه.`)
    }
    await putDoc('projectHolds', withoutAbsent({ ...hold, workItems }))
  })
}
