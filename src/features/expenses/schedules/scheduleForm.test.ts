/*
 * Checks the way from a stored schedule into its form and back. The first group opens and saves
 * schedules untouched and expects the same record; the others look at patternOf alone, for an end
 * taken back and for an interval never typed.
 */
import { scheduleRecord } from '@/core/expenses/expenseSchedule'
import { anExpenseSchedule } from '@/core/expenses/testing/fixtures'
import { DEFAULT_SETTINGS } from '@/core/settings/settings'
import { NO_REPEAT, patternOf, repeatOf } from './repeat'
import { scheduleFormOf, scheduleInputOf } from './scheduleForm'

const settings = { ...DEFAULT_SETTINGS, decimals: 2, bankAccounts: [{ id: 'main', name: 'الجمهورية' }] }

it.each([
  { schedule: 'every 3 months on the 5th, for a year', fields: { interval: 3, day: 5, count: 4 } },
  { schedule: 'every 2 months until a day', fields: { interval: 2, endsOn: '2026-01-01' } },
  { schedule: 'automatic', fields: { auto: true, bankAccountId: 'main' } },
  {
    schedule: 'with finer lines than are written',
    fields: { amount: 125, lines: [{ name: 'نت', amount: 125 }] },
  },
  {
    schedule: 'whose amount has changed since',
    fields: { amount: 125, changes: { '2025-02-10': { amount: 9, setAt: '' } } },
  },
])('is saved as it was opened: $schedule', ({ fields }) => {
  const stored = anExpenseSchedule({
    bankAccountId: 'main',
    createdAt: '2025-01-01T00:00:00.000Z',
    ...fields,
  })
  const form = scheduleFormOf(stored, settings)
  // The same form serves as the opening one, so its drafts are identical and costOf returns the
  // stored amount and lines.
  const input = scheduleInputOf(form, form, settings, stored)
  expect(scheduleRecord('rent', input, stored)).toEqual(stored)
})

it('names the interval and the end that an edit takes back, so that they are cleared', () => {
  const before = repeatOf(anExpenseSchedule({ interval: 3, count: 4 }))
  // 'm1' means an interval of 1, which is written as undefined. The count of '4' is still in the
  // repeat but no longer applies, as the end is now 'never'.
  expect(patternOf({ ...before, rhythm: 'm1', ends: 'never' })).toEqual({
    every: 'month',
    interval: undefined,
    endsOn: undefined,
    count: undefined,
  })
})

it('leaves a rhythm without its number to the check', () => {
  // patternOf does not refuse a missing interval: the blank text becomes 0 and is passed on.
  expect(patternOf({ ...NO_REPEAT, rhythm: 'custom' }).interval).toBe(0)
})
