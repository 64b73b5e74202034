/*
 * Checks the way of a goal into its form and back out as input, including a move to a new account.
 */
import { aPersonalGoal } from '@/core/personal/testing/fixtures'
import { goalFormOf, goalInputOf } from './goalForm'

it('keeps the account of a goal until a new one is chosen, which then has the same id at each press', () => {
  const goal = aPersonalGoal({ icon: 'car' })
  const form = goalFormOf(goal, 'USD')
  expect(goalInputOf(form, goal)).toMatchObject({
    id: 'goal',
    accountId: 'cash',
    currency: 'LYD',
    icon: 'car',
  })

  const moved = { ...form, accountId: '', icon: undefined }
  const input = goalInputOf(moved, goal)
  expect(input).toMatchObject({ newAccountId: form.newAccountId, icon: null })
  expect(input.accountId).toBeUndefined()
  // Two presses on one form must give equal input, which holds because goalFormOf makes the ids
  // and goalInputOf only passes them on.
  expect(goalInputOf(moved, goal)).toEqual(input)
})
