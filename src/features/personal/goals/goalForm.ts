/** A savings goal as its form holds it. */
import type { PfGoalInput } from '@/books/personal/goals'
import type { PersonalGoal } from '@/core/personal/goals'
import { parsePf, pfDecimals, pfField } from '@/core/personal/moneyText'
import { newId, type RecordId } from '@/core/records/record'
import type { IsoDay } from '@/core/values/days'
import { parseFilled } from '@/core/values/money'

export type GoalForm = {
  /** Made with the form, as is that of the account to open: a second press adds neither again. */
  readonly id: RecordId
  readonly newAccountId: RecordId
  readonly name: string
  /** The empty text for a new savings account. */
  readonly accountId: RecordId
  readonly currency: string
  readonly target: string
  readonly dueOn?: IsoDay
  /** Absent while the picture follows from the name. */
  readonly icon?: string
}

export function goalFormOf(saved: PersonalGoal | undefined, home: string): GoalForm {
  const { id = newId(), name = '', accountId = '', currency = home, target, dueOn, icon } = saved ?? {}
  return {
    id,
    newAccountId: newId(),
    name,
    accountId,
    currency,
    target: pfField(target, currency),
    dueOn,
    icon,
  }
}

export function isWhole({ name, target, currency }: GoalForm): boolean {
  return name.trim() !== '' && parsePf(target, currency) > 0
}

export function goalInputOf(form: GoalForm, saved?: PersonalGoal): PfGoalInput {
  const { accountId, newAccountId, currency, target, icon = null, ...typed } = form
  const stored = saved?.currency === currency ? saved.target : undefined
  return {
    ...typed,
    currency,
    target: parseFilled(target, pfDecimals(currency), stored),
    icon,
    ...(accountId ? { accountId } : { newAccountId }),
  }
}
