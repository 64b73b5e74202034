/** How the books say no. */
import { formatDay, type IsoDay } from './days'

/** The refusals that some screen answers in a way of its own. */
export type RefusalCode =
  | 'changed_elsewhere'
  | 'member_not_found'
  | 'merged_since'
  | 'return_link_lost'
  | 'return_mixed_tax'
  | 'return_over_cap'
  | 'void_needs_approval'
  | 'void_needs_reason'
  | 'void_not_a_sale'
  | 'void_nothing_left'

/** A rule forbids the action, and nothing was written. The message is the Arabic sentence to show. */
export class LedgerRefusal extends Error {
  override readonly name = 'LedgerRefusal'

  constructor(
    sentence: string,
    readonly code?: RefusalCode,
  ) {
    super(sentence)
  }
}

/** For a form that was opened before another device changed its document: saving it would undo that change. */
export function changedElsewhere(): LedgerRefusal {
  return new LedgerRefusal(
    'تغيّر هذا المستند في مكان آخر منذ أن فتحته. افتحه من جديد لترى ما تغيّر.',
    'changed_elsewhere',
  )
}

/** Throws the sentence of a rule that found a problem. */
export function refuseIf(problem: string | null | undefined, code?: RefusalCode): void {
  if (problem) throw new LedgerRefusal(problem, code)
}

export function refusalCode(error: unknown): RefusalCode | undefined {
  return error instanceof LedgerRefusal ? error.code : undefined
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
