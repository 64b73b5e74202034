/** One pass of the runner that records the due runs of automatic schedules, each dated on its own day. */
import { runsAreOff } from '@/books/frame/runs'
import { autoPlan } from '@/core/expenses/autoPlan'
import type { ScheduleOccurrence } from '@/core/expenses/occurrences'
import type { RecordId } from '@/core/records/record'
import { type IsoDay, isoDay } from '@/core/values/days'
import { isServerFresh, type WatchedName } from '@/store/live/freshness'
import { getData } from '@/store/state/snapshot'
import { currentUid } from '@/store/writes/paths'
import { isReplacingBooks } from '@/store/writes/replacingBooks'
import { postOccurrence, runFailureReason } from './postRuns'
import { scheduleContext } from './storedSchedule'

/** Only the server can tell whether another phone has recorded, skipped or deleted a run, or closed its day. */
export const AUTO_EXPENSE_FRESH: readonly WatchedName[] = [
  'expenseSchedules',
  'expenses',
  'trail',
  'settings',
]

type NamedRun = Pick<ScheduleOccurrence, 'scheduleId' | 'name' | 'runOn'>

type PostedRun = NamedRun & { readonly expenseId: RecordId }

export type AutoExpensesResult = {
  readonly posted: readonly PostedRun[]
  readonly blocked: readonly (NamedRun & { readonly reason: string })[]
  /** Now is not the time to record anything; a later pass will. */
  readonly deferred?: true
}

/** Shared by passes that overlap. A run stays in it once recorded, for as long as the app lives. */
const inFlight = new Set<string>()

export async function runAutoExpenses(today: IsoDay = isoDay()): Promise<AutoExpensesResult> {
  if (!mayRun()) return { posted: [], blocked: [], deferred: true }

  const plan = autoPlan(getData().expenseSchedules, scheduleContext(today))
  const blocked = plan.blocked.map(({ occ, reason }) => ({ ...named(occ), reason }))
  const posted: PostedRun[] = []
  for (const run of plan.post) {
    if (isReplacingBooks()) return { posted, blocked, deferred: true }
    try {
      const expenseId = await postOnce(run)
      if (expenseId) posted.push({ ...named(run), expenseId })
    } catch (error) {
      blocked.push({ ...named(run), reason: runFailureReason(error) })
    }
  }
  return { posted, blocked }
}

function mayRun(): boolean {
  if (runsAreOff() || !currentUid()) return false
  const books = getData()
  return isServerFresh(AUTO_EXPENSE_FRESH) && AUTO_EXPENSE_FRESH.every((name) => books[name])
}

/** The new expense; nothing where another pass, or anybody else, was first. */
async function postOnce({ scheduleId, key, runOn }: ScheduleOccurrence): Promise<RecordId | undefined> {
  const flight = `${scheduleId}|${key}`
  if (inFlight.has(flight)) return undefined
  inFlight.add(flight)
  try {
    const payment = { date: runOn, autoPosted: true }
    const { expenseId, already } = await postOccurrence(scheduleId, runOn, payment, { runner: true })
    return already ? undefined : expenseId
  } catch (error) {
    inFlight.delete(flight)
    throw error
  }
}

function named({ scheduleId, name, runOn }: ScheduleOccurrence): NamedRun {
  return { scheduleId, name, runOn }
}
