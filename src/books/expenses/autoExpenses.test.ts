/*
 * Runs passes of the automatic expense runner over a test business that is opened before each
 * test. Most tests seed a weekly schedule whose runs end today, call `runAutoExpenses`, and
 * compare what it reports as posted, blocked or deferred. Where a later pass must build on an
 * earlier write, `writesAnswered` is awaited in between.
 */
import type { ExpenseSchedule } from '@/core/expenses/expenseSchedule'
import { anExpenseSchedule } from '@/core/expenses/testing/fixtures'
import { newId } from '@/core/records/record'
import { aMembership } from '@/core/team/testing/fixtures'
import { addDays, isoDay } from '@/core/values/days'
import { setDatabaseLine } from '@/platform/local/database/builtInDatabase'
import { getData } from '@/store/state/snapshot'
import { continueAs, openTestBusiness, seed, writesAnswered } from '@/store/testing/testBusiness'
import { whileReplacingBooks } from '@/store/writes/replacingBooks'
import { startViewAs } from '@/store/writes/viewAs'
import { runAutoExpenses } from './autoExpenses'
import { deleteExpense } from './deleteExpense'
import { postOccurrence } from './postRuns'

const weeksAgo = (weeks: number) => addDays(isoDay(), -7 * weeks)

/** Its last due run is today's. The id is new, since the runner remembers runs for as long as the app lives. */
async function seedWeekly(dueRuns: number, fields: Partial<ExpenseSchedule> = {}) {
  // The first run counts as one of the due runs, hence the minus one: 3 due runs start 14 days ago
  // and fall 14, 7 and 0 days ago.
  const startsOn = weeksAgo(dueRuns - 1)
  const schedule = anExpenseSchedule({ id: newId(), every: 'week', startsOn, auto: true, ...fields })
  await seed({ expenseSchedules: [schedule] })
  return schedule
}

beforeEach(() => openTestBusiness())

it('records 24 runs in a pass, each on its own day, and the rest in the next', async () => {
  await continueAs('accountant')
  await seedWeekly(30)
  expect((await runAutoExpenses()).posted).toHaveLength(24)
  await writesAnswered()
  // 30 due less the 24 of the first pass leaves 6.
  expect((await runAutoExpenses()).posted).toHaveLength(6)
  expect(getData().expenses?.filter((row) => row.autoPosted && row.date === row.runOn)).toHaveLength(30)
})

it('records each run once among passes that overlap', async () => {
  await seedWeekly(3)
  // Each run is claimed in the shared set before its posting is awaited, so the other pass gets no
  // expense for it. Which pass claims which run does not matter, so the two lists are joined: 3 in
  // all, not 6.
  const passes = await Promise.all([runAutoExpenses(), runAutoExpenses()])
  expect(passes.flatMap(({ posted }) => posted)).toHaveLength(3)
})

it('never records a deleted run again', async () => {
  const { id } = await seedWeekly(1)
  // Posted directly and not by the runner, so the runner's own memory does not hold this run. Only
  // what the books keep can stop it.
  await deleteExpense((await postOccurrence(id, isoDay())).expenseId)
  await writesAnswered()
  expect(await runAutoExpenses()).toEqual({ posted: [], blocked: [] })
})

it('says why a run is left, and tries a failed one again', async () => {
  await seedWeekly(2, { bankAccountId: 'main' })
  // Closes the books through the day of the first run, while today's run stays in an open period
  // and names a bank account that is not there yet.
  await seed({ settings: { booksClosedThrough: weeksAgo(1) } })
  expect((await runAutoExpenses()).blocked).toMatchObject([
    { runOn: weeksAgo(1), reason: expect.stringContaining('الدفاتر مقفلة') },
    { runOn: isoDay(), reason: expect.stringContaining('الحساب المصرفي') },
  ])
  await seed({ settings: { bankAccounts: [{ id: 'main', name: 'الرئيسي' }] } })
  // The list must match in length too, so the run on the closed day is still left.
  expect((await runAutoExpenses()).posted).toMatchObject([{ runOn: isoDay() }])
})

it.each([
  {
    when: 'without a line',
    pass: () => setDatabaseLine({ state: 'unreachable' }).then(() => runAutoExpenses()),
  },
  { when: 'while a backup is restored', pass: () => whileReplacingBooks(runAutoExpenses) },
  {
    when: 'while a member is viewed',
    pass: () => {
      startViewAs(aMembership())
      return runAutoExpenses()
    },
  },
])('waits $when', async ({ pass }) => {
  await seedWeekly(1)
  expect(await pass()).toEqual({ posted: [], blocked: [], deferred: true })
  // One run was due, so an empty list shows that it was held back.
  expect(getData().expenses).toEqual([])
})
