/** Day labour as its screens show it. A day costs what was worked on it, however many days the books hold. */
import { ofProject } from '@/core/projects/project'
import { wagesByExpense } from '@/core/projects/settledDays'
import { type LabourDay, labourWeek, settledDays, workerTotals } from '@/core/projects/site/labour'
import { groupedBy, NO_ROWS, recordsWith } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { compareText } from '@/core/values/arabicText'
import { addDays, type IsoDay } from '@/core/values/days'
import { keptRows } from './kept/keptRows'
import { type ViewBooks, viewHook } from './view'

type LabourBooks = Pick<ViewBooks, 'labourDays' | 'expenses'>

const byDate = groupedBy(({ date }: LabourDay) => date)

const DAYS_OF_WEEK = [0, 1, 2, 3, 4, 5, 6]

/** Few of them are, among many that were paid long ago. */
const owedDays = keptRows<LabourBooks, RecordId, LabourDay>({
  rule: ({ labourDays, expenses }) => settledDays(labourDays, expenses).filter(({ expenseId }) => !expenseId),
  touched: {
    labourDays: ({ id }) => [id],
    expenses: ({ id }, { labourDays }) =>
      (wagesByExpense(labourDays).get(id) ?? NO_ROWS).map((day) => day.id),
  },
  only: ({ labourDays, expenses }, ids) => ({ labourDays: recordsWith(ids, labourDays), expenses }),
  keyOf: ({ id }) => id,
  order: (a, b) => compareText(a.id, b.id),
})

/** Everybody who worked on a day, on whichever project. */
export const useLabourOn = viewHook(
  ({ labourDays, expenses }, day: IsoDay) =>
    labourDays && settledDays(byDate(labourDays).get(day) ?? NO_ROWS, expenses),
)

/** The workers of a project in the week of that day, who is owed most first. */
export const useLabourWeek = viewHook(({ labourDays, expenses }, projectId: RecordId, day: IsoDay) => {
  if (!labourDays) return undefined
  const { from } = labourWeek(day)
  const ofWeek = DAYS_OF_WEEK.flatMap((later) => byDate(labourDays).get(addDays(from, later)) ?? NO_ROWS)
  return workerTotals(settledDays(ofWeek, expenses), {}, projectId)
})

/** Who is owed wages on a project, for days up to the given one or for all. */
export const useOwedWages = viewHook(({ labourDays, expenses }, projectId: RecordId, to?: IsoDay) => {
  const owed = labourDays && ofProject(owedDays({ labourDays, expenses }), projectId)
  return owed && workerTotals(owed, { to }).filter(({ unpaid }) => unpaid > 0)
})
