/*
 * Covers how runs get their state from overrides, pauses, recorded expenses and today's date, and
 * what is built on that plan: due and coming lists, the month's expected total, the run offered to
 * a typed expense, and the skips written on resuming. Recorded expenses are tied to runs by ids
 * such as rx-rent-20250101, made of the schedule's id and the run's key. Most cases use one weekly
 * schedule starting on 2025-01-01.
 */
import { anExpenseSchedule } from '@/core/expenses/testing/fixtures'
import { anExpense } from '@/core/money/testing/fixtures'
import { runDays } from '@/core/sales/runDays'
import { addDays } from '@/core/values/days'
import {
  dueExpenses,
  expectedThisMonth,
  linkCandidate,
  planSchedule,
  resumeOverrides,
  upcomingExpenses,
} from './occurrences'
import { occurrenceExpense } from './recordedRuns'

const weekly = anExpenseSchedule({ every: 'week', startsOn: '2025-01-01' })
const daysOf = (runs: readonly { runOn: string }[]) => runs.map((run) => run.runOn)

describe('planSchedule', () => {
  it('gives each run its state and its marks', () => {
    // The run of 1 January is both skipped and recorded; the recorded expense wins, so it is
    // 'posted'.
    const schedule = { ...weekly, overrides: { 20250101: { skip: true }, 20250108: { skip: true } } }
    const context = {
      today: '2025-01-22',
      expenses: [anExpense({ id: 'rx-rent-20250101' })],
      trail: [{ coll: 'expenses', docId: 'rx-rent-20250115' }] as const,
      closedThrough: '2025-01-15',
    }
    const plan = planSchedule(schedule, context, 7)
    expect(plan.map((run) => run.state)).toEqual(['posted', 'skipped', 'overdue', 'due', 'upcoming'])
    expect(plan[0]?.expenseId).toBe('rx-rent-20250101')
    // The closed period includes its last day, so the run of 15 January is locked and that of the
    // 22nd is not.
    expect(plan[2]).toMatchObject({
      lateDays: 7,
      tombstoned: true,
      locked: expect.stringContaining('15/01/2025'),
    })
    expect(plan[3]).not.toHaveProperty('locked')
  })

  it('leaves out what was handled, and calls no paused run overdue', () => {
    // Planning starts on the 9th, the day after handledThrough. By the 25th the run of the 22nd is
    // past, but the pause is tested before lateness.
    const schedule = { ...weekly, handledThrough: '2025-01-08', pausedFrom: '2025-01-22' }
    expect(planSchedule(schedule, { today: '2025-01-25' }, 0).map((run) => run.state)).toEqual([
      'overdue',
      'paused',
    ])
  })
})

describe('the cap', () => {
  // 150 weeks after the start makes 151 runs, today's included, which is more than the cap of 120.
  const today = addDays(weekly.startsOn, 7 * 150)

  it('shows only the oldest 120 of the runs that nobody recorded', () => {
    expect(daysOf(dueExpenses([weekly], { today }))).toEqual(
      daysOf(runDays(weekly, weekly.startsOn, today, 120)),
    )
  })

  it('never silences a schedule that is kept in order', () => {
    // Recording the first 150 leaves only today's run unsettled. Posted runs do not count towards
    // the cap, so planning gets past them to reach it.
    const expenses = runDays(weekly, weekly.startsOn, today, 150).map((run) => occurrenceExpense(weekly, run))
    expect(daysOf(dueExpenses([weekly], { today, expenses }))).toEqual([today])
  })
})

it('lists the coming runs of all schedules by day', () => {
  const schedules = [anExpenseSchedule({ id: 'monthly' }), weekly]
  // The window runs 14 days, to 15 January inclusive. The weekly run of 1 January is due today,
  // not upcoming, so it is absent.
  expect(daysOf(upcomingExpenses(schedules, { today: '2025-01-01' }))).toEqual([
    '2025-01-08',
    '2025-01-10',
    '2025-01-15',
  ])
})

it("expects the arrears and the month's own runs, a varying one at its last payment", () => {
  const schedules = [
    anExpenseSchedule({ amount: 500, startsOn: '2025-02-28', day: 31 }),
    anExpenseSchedule({ id: 'power', amount: 100, varies: true }),
  ]
  // The last payment is chosen by runOn, not by date: January's 90 was paid later, yet February's
  // 130 is the guess. The fixed schedule adds 500 overdue from 28 February and 500 for 31 March.
  const expenses = [
    anExpense({ id: 'rx-power-202502', runOn: '2025-02-10', date: '2025-02-10', amount: 130 }),
    anExpense({ id: 'rx-power-202501', runOn: '2025-01-10', date: '2025-03-01', amount: 90 }),
  ]
  expect(expectedThisMonth(schedules, { today: '2025-03-02', expenses })).toBe(500 + 500 + 130)
})

describe('linkCandidate', () => {
  // A count of 2 leaves only the runs of 1 and 8 January. An expense on the 15th is 7 days from
  // the last and still matches; on the 16th it is 8 days away and does not.
  const schedules = [{ ...weekly, count: 2, categoryId: 'x-rent' }]

  it.each([
    { expense: 'nearer to the later run', fields: { date: '2025-01-06' }, runOn: '2025-01-08' },
    { expense: 'a week after the last', fields: { date: '2025-01-15' }, runOn: '2025-01-08' },
    { expense: 'a day more', fields: { date: '2025-01-16' }, runOn: undefined },
    {
      expense: 'that names it in its note',
      fields: { categoryId: undefined, note: 'ايجار المحل' },
      runOn: '2025-01-01',
    },
    { expense: 'of another kind', fields: { categoryId: 'x-powr' }, runOn: undefined },
    { expense: 'of another amount', fields: { amount: 1 }, runOn: undefined },
    { expense: 'that is linked already', fields: { scheduleId: 'other' }, runOn: undefined },
  ])('matches an expense $expense', ({ fields, runOn }) => {
    const expense = anExpense({ date: '2025-01-02', amount: weekly.amount, categoryId: 'x-rent', ...fields })
    expect(linkCandidate(expense, schedules, { today: '2025-01-02' })?.runOn).toBe(runOn)
  })
})

it('skips the runs from the first day of a pause to the eve of its end', () => {
  const skip = { skip: true, reason: 'paused', setAt: 'now' }
  // The day of resuming is not skipped, so the run of 22 January stays payable. Runs before
  // pausedFrom get no skip either, and without a pause there is nothing to write.
  expect(
    resumeOverrides({ ...weekly, pausedFrom: '2025-01-08' }, '2025-01-22', undefined, 'now'),
  ).toStrictEqual({
    20250108: skip,
    20250115: skip,
  })
  expect(resumeOverrides(weekly, '2025-01-22')).toEqual({})
})
