/** Day labour: workers who are paid by the day, the days they worked, and what they are still owed. */
import { byId, groupBy, NO_ROWS, type Rows } from '@/core/records/lists'
import type { RecordId, StoredRecord } from '@/core/records/record'
import { compareNames } from '@/core/values/arabicText'
import { addDays, type IsoDay, startOfWeek } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { isFiniteNumber, sumOf } from '@/core/values/numbers'
import type { DayWindow } from '@/core/values/periods'
import { amountLimitProblem } from '@/core/values/typedLimits'
import { daysWithin, workDaysNote } from './workDays'

/** The expense category of daily wages. */
export const WAGE_CATEGORY = { id: 'x-wage', name: 'أجور يومية' } as const

export type Worker = StoredRecord & {
  readonly name: string
  readonly phone?: string
  /** What a newly marked day starts from. Days already marked keep their own rate. */
  readonly dailyWage: MoneyAmount
  readonly active: boolean
  readonly note?: string
}

export type LabourDay = StoredRecord & {
  readonly workerId: RecordId
  /** As it stood when the day was marked. */
  readonly workerName: string
  readonly projectId: RecordId
  readonly date: IsoDay
  readonly rate: MoneyAmount
  readonly note?: string
  /** The wage expense that paid the day. It may have been deleted since: see `settledDays`. */
  readonly expenseId?: RecordId
  readonly paidOn?: IsoDay
}

export type WorkerTotals = {
  readonly workerId: RecordId
  readonly workerName: string
  readonly days: number
  readonly total: MoneyAmount
  readonly unpaid: MoneyAmount
  readonly unpaidDays: readonly LabourDay[]
}

/** One record for a worker and a day, so marking him twice never pays him twice. */
export function labourDayId(day: IsoDay, workerId: RecordId): RecordId {
  return `${day}_${workerId}`
}

/** Saturday to Friday. */
export function labourWeek(day: IsoDay): Required<DayWindow> {
  const from = startOfWeek(day)
  return { from, to: addDays(from, 6) }
}

/**
 * The days as they stand: one whose wage expense was deleted is unpaid again.
 * While the expenses are loading nothing can be told, and every mark stays.
 */
export function settledDays(
  days: Rows<LabourDay>,
  expenses: Rows<{ readonly id: RecordId }>,
): readonly LabourDay[] {
  if (!days || !expenses) return days ?? NO_ROWS
  const paying = byId(expenses)
  return days.map((day) => {
    if (!day.expenseId || paying.has(day.expenseId)) return day
    const { expenseId, paidOn, ...unpaid } = day
    return unpaid
  })
}

export function wagesOf(days: Rows<LabourDay>): MoneyAmount {
  return sumOf(days, ({ rate }) => rate)
}

/** Who is owed most comes first. Takes days that are settled already. */
export function workerTotals(days: Rows<LabourDay>, window: DayWindow, projectId?: RecordId): WorkerTotals[] {
  const daysByWorker = groupBy(daysWithin(days, window, projectId), (day) => day.workerId)
  const totals = Array.from(daysByWorker, ([workerId, worked]) => {
    const unpaidDays = worked.filter((day) => !day.expenseId)
    return {
      workerId,
      workerName: worked[0]?.workerName ?? '',
      days: worked.length,
      total: wagesOf(worked),
      unpaid: wagesOf(unpaidDays),
      unpaidDays,
    }
  })
  return totals.sort((a, b) => b.unpaid - a.unpaid || compareNames(a.workerName, b.workerName))
}

/**
 * Whom to list on a day, by name, with the mark that each has: those in service, and whoever was marked although he has
 * stopped since.
 */
export function workersOn(
  workers: readonly Worker[],
  marks: readonly LabourDay[],
): { readonly worker: Worker; readonly mark?: LabourDay }[] {
  const markOf = new Map(marks.map((mark) => [mark.workerId, mark]))
  return workers
    .map((worker) => ({ worker, mark: markOf.get(worker.id) }))
    .filter(({ worker, mark }) => worker.active || mark)
    .sort((a, b) => compareNames(a.worker.name, b.worker.name))
}

export function labourPayNote(
  workerName: string,
  days: readonly Pick<LabourDay, 'date'>[],
  projectName?: string,
): string {
  return workDaysNote(`يومية ${workerName}`, days, projectName)
}

/** Zero is a wage: an apprentice may work for nothing. */
export function wageProblem(wage: MoneyAmount | undefined): string | null {
  return isFiniteNumber(wage) && wage >= 0 ? amountLimitProblem(wage) : 'اكتب اليومية بالأرقام.'
}

export function workerProblem({
  name,
  dailyWage,
}: Partial<Pick<Worker, 'name' | 'dailyWage'>>): string | null {
  return name?.trim() ? wageProblem(dailyWage) : 'اكتب اسم العامل.'
}
