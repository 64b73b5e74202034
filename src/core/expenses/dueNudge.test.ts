/*
 * Checks when the nudge shows again after it was put off, and how its text shortens a list of
 * names.
 */
import { anExpenseSchedule } from '@/core/expenses/testing/fixtures'
import { dueNudge, dueNudgeBody } from './dueNudge'
import { dueExpenses } from './occurrences'

// On 9 February only January's key is due, and it was seen. A day later February's key is new; due
// that same day, it is not overdue.
it('stays away once it was put off, until another run falls due', () => {
  const dueOn = (today: string) => dueExpenses([anExpenseSchedule({ amount: 500 })], { today })
  const { keys } = dueNudge(dueOn('2025-01-10'))
  expect(dueNudge(dueOn('2025-02-09'), keys).show).toBe(false)
  expect(dueNudge(dueOn('2025-02-10'), keys)).toEqual({
    show: true,
    keys: ['rent|202501', 'rent|202502'],
    names: ['إيجار'],
    count: 2,
    total: 1_000,
    overdue: 1,
  })
})

it('names three schedules at most', () => {
  expect(dueNudgeBody(['أ', 'ب', 'ج'])).toMatch(/^أ، ب، ج: /)
  expect(dueNudgeBody(['أ', 'ب', 'ج', 'د'])).toMatch(/^أ، ب، ج وغيرها: /)
})
