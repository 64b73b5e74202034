/** How the books say no. */
import { formatDay, type IsoDay } from './days'

/** A rule forbids the action, and nothing was written. The message is the Arabic sentence to show. */
export class LedgerRefusal extends Error {
  override readonly name = 'LedgerRefusal'
}

/** Throws the sentence of a rule that found a problem. */
export function refuseIf(problem: string | null | undefined): void {
  if (problem) throw new LedgerRefusal(problem)
}

/** The sentence or the short code that a failure carries; `otherwise` when what was thrown has none. */
export function messageOf(error: unknown, otherwise = ''): string {
  return (error instanceof Error && error.message) || otherwise
}

/** Why a movement of this day may not change, or null. The day of the lock is itself closed. */
export function periodLockProblem(day: IsoDay, closedThrough: IsoDay | undefined): string | null {
  if (!closedThrough || day > closedThrough) return null
  return `الدفاتر مقفلة حتى ${formatDay(closedThrough)}، ولا يمكن تغيير حركة داخل فترة مقفلة.`
}

/** The same for a change that touches several days. An absent day is none. */
export function anyDayLockProblem(
  days: readonly (IsoDay | undefined)[],
  closedThrough: IsoDay | undefined,
): string | null {
  for (const day of days) {
    const problem = day && periodLockProblem(day, closedThrough)
    if (problem) return problem
  }
  return null
}
