/** Which runs of the automatic expenses may be recorded unasked, and which are left to the user, and why. */
import { groupBy, type Rows } from '@/core/records/lists'
import { addDays, type IsoDay } from '@/core/values/days'
import { autoProblem, type ExpenseSchedule } from './expenseSchedule'
import { byRunOn, isDue, planAll, type ScheduleContext, type ScheduleOccurrence } from './occurrences'
import { canBePlanned } from './recordedRuns'

export type BlockedRun = { readonly occ: ScheduleOccurrence; readonly reason: string }

export type AutoPostPlan = {
  readonly post: readonly ScheduleOccurrence[]
  readonly blocked: readonly BlockedRun[]
}

const DAYS_BACK = 365

const TOO_OLD = 'مضى على هذا الموعد أكثر من سنة؛ سجّله بنفسك من المستحق.'

function automaticSince({ autoSince, createdAt, startsOn }: ExpenseSchedule): IsoDay {
  return autoSince ?? createdAt?.slice(0, 10) ?? startsOn
}

/** The due runs of each automatic schedule. One whose expense was deleted is never recorded again unasked. */
function automaticRuns(schedules: Rows<ExpenseSchedule>, context: ScheduleContext): ScheduleOccurrence[][] {
  const automatic = (schedules ?? []).filter(
    (schedule) => schedule.auto && !autoProblem(schedule) && canBePlanned(schedule),
  )
  const due = planAll(automatic, context, 0).filter((run) => isDue(run) && !run.tombstoned)
  const dueBySchedule = groupBy(due, (run) => run.scheduleId)
  return automatic.map((schedule) =>
    (dueBySchedule.get(schedule.id) ?? []).filter((run) => run.runOn >= automaticSince(schedule)),
  )
}

/** Runs of one schedule beyond `cap` are in neither list: they wait for the next pass. */
export function autoPlan(schedules: Rows<ExpenseSchedule>, context: ScheduleContext, cap = 24): AutoPostPlan {
  const aYearAgo = addDays(context.today, -DAYS_BACK)
  const post: ScheduleOccurrence[] = []
  const blocked: BlockedRun[] = []
  for (const runs of automaticRuns(schedules, context)) {
    const free: ScheduleOccurrence[] = []
    for (const occ of runs) {
      const reason = occ.locked ?? (occ.runOn < aYearAgo ? TOO_OLD : null)
      if (reason) blocked.push({ occ, reason })
      else free.push(occ)
    }
    post.push(...free.slice(0, cap))
  }
  return { post: post.sort(byRunOn), blocked }
}
