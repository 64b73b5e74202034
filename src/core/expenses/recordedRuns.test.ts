/*
 * Checks how an expense is tied to the run of a schedule that it records. Ids are built and read
 * back, an index is made from a mixed list of expenses, and new expenses are made from one bank
 * schedule with differing options. The expected ids and notes rest on the defaults of the schedule
 * fixture, which is "rent", paid monthly.
 */
import { anExpenseSchedule } from '@/core/expenses/testing/fixtures'
import { anExpense } from '@/core/money/testing/fixtures'
import { occurrenceExpense, occurrenceId, parseOccurrenceId, postedIndex } from './recordedRuns'

describe('the id of a run', () => {
  it('is read back at its last hyphen', () => {
    expect(parseOccurrenceId(occurrenceId('5f1e-2024', '202503'))).toEqual({
      scheduleId: '5f1e-2024',
      key: '202503',
    })
  })

  // In turn: an empty schedule id, no schedule id, a key of seven digits where 4, 6 or 8 are
  // allowed, and no "rx-" prefix.
  it.each(['rx--202503', 'rx-202503', 'rx-a-2025031', 'a-202503'])('is not %p', (id) => {
    expect(parseOccurrenceId(id)).toBeNull()
  })

  // The length limit of 80 covers the whole id: 3 for "rx-", 71, a hyphen and 6 for the key make
  // 81.
  it.each(['../other', 'a'.repeat(71)])('is never made from %p', (scheduleId) => {
    expect(() => occurrenceId(scheduleId, '202503')).toThrow('not a safe document id')
  })
})

it('finds recorded runs by id or by link, the first of two, and only of known schedules', () => {
  const expenses = [
    { id: 'rx-rent-202501' },
    { id: 'by-hand', scheduleId: 'rent', runOn: '2025-02-10' },
    { id: 'rx-rent-202502' },
    { id: 'rx-gone-202501' },
  ].map((fields) => anExpense(fields))
  // "by-hand" has no readable id, so its key 202502 comes from its link and `runOn`. It stands
  // before "rx-rent-202502" and so keeps that key.
  const byKey = new Map([
    ['202501', 'rx-rent-202501'],
    ['202502', 'by-hand'],
  ])
  expect(postedIndex([anExpenseSchedule()], expenses)).toEqual(new Map([['rent', byKey]]))
})

describe('occurrenceExpense', () => {
  const lines = [{ name: 'المحل', amount: 500 }]
  const schedule = anExpenseSchedule({ amount: 500, lines, bankAccountId: 'bank-1' })
  const run = { key: '202502', runOn: '2025-02-10' }

  it('takes all from the schedule, and is dated today', () => {
    // The strict comparison also fails on a key that is present but undefined, such as `drawerOf`.
    expect(occurrenceExpense(schedule, run, {}, '2025-02-12')).toStrictEqual({
      id: 'rx-rent-202502',
      date: '2025-02-12',
      amount: 500,
      lines,
      method: 'bank',
      bankAccountId: 'bank-1',
      note: 'إيجار · فبراير 2025',
      scheduleId: 'rent',
      runOn: '2025-02-10',
    })
  })

  it.each([
    { options: { amount: 450 }, dropped: 'lines' },
    { options: { lines: undefined }, dropped: 'lines' },
    { options: { method: 'cash' }, dropped: 'bankAccountId' },
    { options: { bankAccountId: undefined }, dropped: 'bankAccountId' },
  ])('drops $dropped for $options', ({ options, dropped }) => {
    // An amount of 450 no longer matches the lines' total of 500, so they are left out. An option
    // given as undefined still counts as given, and a changed method does not inherit the
    // schedule's account.
    expect(occurrenceExpense(schedule, run, options)).not.toHaveProperty(dropped)
  })
})
