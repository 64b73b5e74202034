/*
 * Checks that a savings goal and its account are written together, and that money set aside moves
 * as transfers between that account and the cash account. Before each test a personal space is
 * opened and given 90_000 in cash. Calls doubled with Promise.all act out a second press, which
 * must add no record.
 */
import { getData } from '@/store/state/snapshot'
import { useAccountBalances, useGoalViews } from '@/store/views/personal'
import { savePfAccount } from './accounts'
import { moveForGoal, savePfGoal } from './goals'
import { openPersonalSpace } from './testing/openSpace'

const car = { id: 'car', name: 'سيارة', target: 100_000, currency: 'LYD' }

beforeEach(async () => {
  await openPersonalSpace()
  await savePfAccount({ id: 'cash', name: 'نقدًا', kind: 'cash', currency: 'LYD', opening: 90_000 })
})

it('gives a goal one savings account of its own, and none to a goal that is refused', async () => {
  await expect(savePfGoal({ ...car, target: 0 })).rejects.toThrow('اكتب المبلغ المستهدف.')
  expect(getData().pfAccounts).toHaveLength(1)
  // Both calls derive the id 'car-savings' from the goal, so the second finds the account stored
  // and opens no other.
  await Promise.all([savePfGoal(car), savePfGoal(car)])
  expect(getData().pfAccounts).toMatchObject([{ name: 'حصّالة سيارة', kind: 'savings' }, {}])
})

it('moves a goal to a new savings account, and leaves the money in the old one', async () => {
  await savePfGoal(car)
  await moveForGoal('car', { amount: 40_000, otherAccountId: 'cash' })
  const moved = { ...car, newAccountId: 'second' }
  await Promise.all([savePfGoal(moved), savePfGoal(moved)])
  expect(getData().pfAccounts?.map(({ id }) => id)).toEqual(['car-savings', 'cash', 'second'])
  // The view follows the goal's present account, 'second', which is still empty.
  expect(useGoalViews.read()).toMatchObject([{ saved: 0 }])
  expect(useAccountBalances.read()?.get('car-savings')).toBe(40_000)
})

it('puts money aside and takes it out again', async () => {
  await savePfGoal(car)
  const move = { id: 'move', amount: 40_000, otherAccountId: 'cash' }
  await Promise.all([moveForGoal('car', move), moveForGoal('car', move)])
  await moveForGoal('car', { amount: 15_000, otherAccountId: 'cash', withdraw: true })
  // 'move' counts once: 40_000 - 15_000 = 25_000, and 100_000 - 25_000 = 75_000.
  expect(useGoalViews.read()).toMatchObject([{ saved: 25_000, left: 75_000 }])
  expect(getData().pfTxns).toMatchObject([{ note: 'سيارة' }, { note: 'سيارة' }])
})
