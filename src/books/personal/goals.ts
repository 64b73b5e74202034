/** Savings goals, and the money that is put aside for them and taken out again. */
import { together } from '@/books/frame/together'
import type { PersonalAccount } from '@/core/personal/accounts'
import { goalProblem, type PersonalGoal } from '@/core/personal/goals'
import type { PfTxnFields } from '@/core/personal/transactions'
import { cleanName, cleanText, newId, type RecordId, withoutAbsent } from '@/core/records/record'
import { isoDay, isoTime } from '@/core/values/days'
import { roundHalfUp } from '@/core/values/numbers'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'
import { storedRow } from '@/store/state/snapshot'
import { batchDelete, batchPut } from '@/store/writes/batch'
import { changeRow, chosenIcon, inPersonalSpace } from './space'
import { writeTxn } from './txns'

export type PfGoalInput = Pick<PersonalGoal, 'name' | 'target' | 'currency'> &
  Partial<Pick<PersonalGoal, 'id' | 'accountId' | 'dueOn'>> & {
    /** Null clears it; left out, it stays. */
    readonly icon?: string | null
    /** While no account is named: opens a new one under this id, also for a goal that has one. */
    readonly newAccountId?: RecordId
  }

export type GoalMove = Pick<PfTxnFields, 'amount'> &
  Partial<Pick<PfTxnFields, 'rate' | 'toAmount' | 'on' | 'note'>> & {
    /** Made by the form when it opens, so that a second press moves nothing more. */
    readonly id?: RecordId
    readonly otherAccountId: RecordId
    readonly withdraw?: boolean
  }

/** A goal that names no account is given a savings account of its own. */
export function savePfGoal(input: PfGoalInput): Promise<RecordId> {
  return inPersonalSpace(async () => {
    const { id = newId(), currency, newAccountId } = input
    const stored = storedRow('pfGoals', id)
    const ownAccount = newAccountId ?? `${id}-savings`
    const accountId = input.accountId || newAccountId || stored?.accountId || ownAccount
    refuseIf(goalProblem({ ...input, accountId }))

    const goal = withoutAbsent({
      ...stored,
      id,
      name: cleanName(input.name),
      target: roundHalfUp(input.target),
      currency,
      accountId,
      dueOn: cleanText(input.dueOn),
      icon: chosenIcon(input.icon, stored?.icon),
      createdAt: stored?.createdAt ?? isoTime(),
    })
    await together((writes) => {
      batchPut(writes, 'pfGoals', goal)
      if (accountId === ownAccount && !storedRow('pfAccounts', ownAccount)) {
        batchPut(writes, 'pfAccounts', savingsFor(goal))
      }
    })
    return id
  })
}

function savingsFor({ name, currency, accountId: id, createdAt }: PersonalGoal): PersonalAccount {
  return withoutAbsent({ id, name: `حصّالة ${name}`, kind: 'savings', currency, opening: 0, createdAt })
}

export function archivePfGoal(id: RecordId, archived: boolean): Promise<void> {
  return changeRow('pfGoals', id, (goal) => withoutAbsent({ ...goal, archived: archived || undefined }))
}

/** Its savings account stays, with all that is in it. */
export function deletePfGoal(id: RecordId): Promise<void> {
  return inPersonalSpace(() => together((writes) => batchDelete(writes, 'pfGoals', id)))
}

export function moveForGoal(goalId: RecordId, move: GoalMove): Promise<RecordId> {
  return inPersonalSpace(async () => {
    const goal = storedRow('pfGoals', goalId)
    if (!goal) throw new LedgerRefusal('لم أجد الهدف.')
    const { id, amount, rate, toAmount, otherAccountId, withdraw, on = isoDay() } = move
    const [accountId, toAccountId] = withdraw
      ? [goal.accountId, otherAccountId]
      : [otherAccountId, goal.accountId]
    const note = cleanText(move.note) ?? goal.name
    return writeTxn({ id, kind: 'transfer', on, accountId, toAccountId, amount, rate, toAmount, note })
  })
}
