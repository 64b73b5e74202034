/** Savings goals. What is saved is simply the balance of the goal's own account. */
import { byId } from '@/core/records/lists'
import { cleanText, type RecordId, type StoredRecord, withoutAbsent } from '@/core/records/record'
import { dayParts, daysBetween, type IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { clamp, isPositive } from '@/core/values/numbers'
import { amountLimitProblem } from '@/core/values/typedLimits'
import { accountBalance } from './balances'
import { isPfCurrency } from './currencies'
import type { PfWorthBooks } from './netWorth'
import { convert } from './rates'

export type PersonalGoal = StoredRecord & {
  readonly name: string
  /** In `currency`. */
  readonly target: MoneyAmount
  readonly currency: string
  /** The savings account that the goal fills. */
  readonly accountId: RecordId
  readonly dueOn?: IsoDay
  readonly icon?: string
  readonly archived?: boolean
}

export const GOAL_STATE_LABEL = {
  reached: 'تحقق الهدف',
  open: 'بلا موعد',
  onTrack: 'على الخطة',
  behind: 'متأخر عن الخطة',
} as const

export type PfGoalView = {
  readonly goal: PersonalGoal
  readonly state: keyof typeof GOAL_STATE_LABEL
  /** In the goal's currency; absent when a rate is missing. */
  readonly saved?: MoneyAmount
  readonly ratio: number
  readonly left: MoneyAmount
  /** Only while a goal with a due day is not reached. */
  readonly monthsLeft?: number
  readonly perMonth?: MoneyAmount
}

/** Keeps a saver who is exactly on his pace from falling behind by a rounding of fractions. */
const PACE_TOLERANCE = 1e-9

export function goalProblem(
  input: Partial<Pick<PersonalGoal, 'name' | 'target' | 'currency' | 'accountId'>>,
): string | null {
  if (!cleanText(input.name)) return 'اكتب اسم الهدف.'
  if (!isPositive(input.target)) return 'اكتب المبلغ المستهدف.'
  if (!input.accountId) return 'اختر الحصّالة التي تدّخر فيها.'
  return isPfCurrency(input.currency) ? amountLimitProblem(input.target) : 'اختر العملة.'
}

function savedFor(goal: PersonalGoal, books: PfWorthBooks, today: IsoDay): MoneyAmount | undefined {
  const account = byId(books.accounts).get(goal.accountId)
  if (!account) return 0
  return (
    convert(accountBalance(account, books.txns), account.currency, goal.currency, books, today) ?? undefined
  )
}

/** Calendar months, whatever the days; at least the one that is running. */
function monthsUntil(dueOn: IsoDay, today: IsoDay): number {
  const [due, now] = [dayParts(dueOn), dayParts(today)]
  return Math.max(1, (due.year - now.year) * 12 + due.month - now.month)
}

/** The share of the goal's time that has passed. */
function elapsedShare(goal: PersonalGoal, dueOn: IsoDay, today: IsoDay): number {
  const startedOn = goal.createdAt?.slice(0, 10) ?? today
  return clamp(daysBetween(startedOn, today) / Math.max(1, daysBetween(startedOn, dueOn)), 0, 1)
}

export function goalView(goal: PersonalGoal, books: PfWorthBooks, today: IsoDay): PfGoalView {
  const saved = savedFor(goal, books, today)
  const counting = Math.max(0, saved ?? 0)
  const ratio = goal.target > 0 ? counting / goal.target : 0
  const left = Math.max(0, goal.target - counting)
  const progress = withoutAbsent({ goal, saved, ratio, left })
  if (ratio >= 1) return { ...progress, state: 'reached' }
  if (!goal.dueOn) return { ...progress, state: 'open' }

  const monthsLeft = monthsUntil(goal.dueOn, today)
  const isOnPace = ratio + PACE_TOLERANCE >= elapsedShare(goal, goal.dueOn, today)
  return {
    ...progress,
    monthsLeft,
    perMonth: Math.ceil(left / monthsLeft),
    state: isOnPace ? 'onTrack' : 'behind',
  }
}
