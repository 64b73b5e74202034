/** Paying day labourers: one expense for all the days of a worker that are owed on a project. */
import { ensureExpenseCategory, putBuiltInCategory } from '@/books/expenses/categories'
import { deleteExpense } from '@/books/expenses/deleteExpense'
import { plannedExpense, putExpense } from '@/books/expenses/saveExpense'
import { wholeList } from '@/books/frame/arrival'
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { plannedSpend } from '@/books/projects/custody/custodyMoney'
import { settlementId } from '@/books/projects/settlementId'
import type { Expense } from '@/core/expenses/expense'
import type { Project } from '@/core/projects/project'
import type { StaffCustody } from '@/core/projects/site/custody'
import {
  type LabourDay,
  labourPayNote,
  settledDays,
  WAGE_CATEGORY,
  wagesOf,
} from '@/core/projects/site/labour'
import { recordsWith } from '@/core/records/lists'
import { oldestFirst, type RecordId } from '@/core/records/record'
import { type IsoDay, isoDay } from '@/core/values/days'
import { LedgerRefusal } from '@/core/values/refusal'
import { getData } from '@/store/state/snapshot'
import { batchPut } from '@/store/writes/batch'
import { requireUid } from '@/store/writes/paths'

export type WagePayment = {
  readonly workerName: string
  /** Of one worker. Those that are paid by now, or stand on another project, are left out. */
  readonly days: readonly Pick<LabourDay, 'id'>[]
  /** A wage without one would be hidden from the site engineer, who would pay it again. */
  readonly project: Pick<Project, 'id' | 'name'>
  /** Of the office. A custody has its own. */
  readonly method?: string
  readonly bankAccountId?: RecordId
  readonly drawerOf?: string
  readonly date?: IsoDay
  readonly custody?: Pick<StaffCustody, 'id'>
}

export function payLabour(payment: WagePayment): Promise<RecordId> {
  return inTurn(async () => {
    requireUid()
    const days = owedDays(payment)
    if (days.length === 0) throw new LedgerRefusal('لا أيام غير مدفوعة لهذا العامل.')
    if (wagesOf(days) <= 0) throw new LedgerRefusal('اليومية صفر، فلا شيء يُدفع.')

    const expense = await plannedWage(payment, days)
    await together((writes) => {
      putExpense(writes, expense)
      // Whole, so that a day is paid at the rate that was paid, whatever another phone makes of it meanwhile.
      for (const day of days) {
        batchPut(writes, 'labourDays', { ...day, expenseId: expense.id, paidOn: expense.date })
      }
      if (payment.custody) putBuiltInCategory(writes, WAGE_CATEGORY)
    })
    return expense.id
  })
}

/** As the books hold them now: the caller may have read them before an earlier payment. */
function owedDays({ days, project }: WagePayment): readonly LabourDay[] {
  const ids = days.map(({ id }) => id)
  return settledDays(recordsWith(ids, getData().labourDays), wholeList('expenses'))
    .filter(({ expenseId, projectId }) => !expenseId && projectId === project.id)
    .sort(oldestFirst)
}

async function plannedWage(payment: WagePayment, days: readonly LabourDay[]): Promise<Expense> {
  const { workerName, project, date = isoDay(), custody } = payment
  const { method = 'cash', bankAccountId, drawerOf } = payment
  const wage = {
    id: settlementId('wage', days, custody?.id),
    date,
    amount: wagesOf(days),
    categoryId: WAGE_CATEGORY.id,
    note: labourPayNote(workerName, days, project.name),
    projectId: project.id,
  }
  if (custody) return plannedSpend(custody.id, wage)
  const expense = await plannedExpense({ ...wage, method, bankAccountId, drawerOf })
  // The office may keep wages under a category of its own with that name.
  return { ...expense, categoryId: await ensureExpenseCategory(WAGE_CATEGORY.id) }
}

/**
 * The days are owed again once their expense is gone. They keep its name, and so are paid again should it come back
 * from the trash.
 */
export async function unpayLabour(expenseId: RecordId): Promise<void> {
  await deleteExpense(expenseId)
}
