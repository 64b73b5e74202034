/*
 * Holds the base ledger to what it promises for certain days and hours: which punches exist by a
 * given time, which days of attendance are irregular, and which scheduled expense is still due.
 * Fake timers hold the clock still, so the ledger and the expected days are counted from the same
 * moment, even in the case that sets no time.
 */
import { dueExpenses } from '@/core/expenses/occurrences'
import { addDays, isoDay } from '@/core/values/days'
import { demoLedger } from './demoLedger'

beforeEach(() => jest.useFakeTimers())

afterEach(() => jest.useRealTimers())

it.each([
  ['09:59', []],
  ['10:00', ['08:58:20', '09:03:51']],
])('has at %s the arrivals of the morning: %j', (clock, arrivals) => {
  jest.setSystemTime(new Date(`2027-05-09T${clock}:00`))
  const today = demoLedger().punches?.filter(({ at }) => at.startsWith('2027-05-09'))
  expect(today?.map(({ at }) => at.slice(11))).toEqual(arrivals)
})

it('shows a late, a missing and an unfinished day', () => {
  const clocks = new Map<string, number>()
  for (const { pin, at } of demoLedger().punches ?? []) {
    const day = `${pin} ${at.slice(0, 10)}`
    clocks.set(day, (clocks.get(day) ?? 0) + 1)
  }
  const ago = (days: number) => addDays(isoDay(), -days)
  // A day without a punch never enters the map, so `undefined` means that nobody clocked in, and 1
  // means an arrival without a departure.
  expect([`1 ${ago(11)}`, `1 ${ago(9)}`, `2 ${ago(6)}`, `2 ${ago(4)}`].map((day) => clocks.get(day))).toEqual(
    [undefined, 4, undefined, 1],
  )
})

it.each(['2027-03-01', '2027-03-31', '2028-02-29'])('leaves only the rent of %s to be paid', (today) => {
  jest.setSystemTime(new Date(`${today}T12:00:00`))
  const { expenseSchedules, expenses } = demoLedger()
  const due = dueExpenses(expenseSchedules, { expenses, today })
  // `toMatchObject` on a list also checks its length, so a second expense that is due would fail
  // here.
  expect(due).toMatchObject([{ scheduleId: expenseSchedules?.[0]?.id, runOn: today }])
})
