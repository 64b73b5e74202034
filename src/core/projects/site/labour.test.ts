/*
 * Checks the reckoning of daily wages: the bounds of a week, which days still stand as paid, what
 * each worker is owed, and the wording and checks around a payment. The cases sit on the edges,
 * such as a deleted expense, a list still loading, equal debts and a wage of zero.
 */
import { aLabourDay } from '@/core/projects/testing/fixtures'
import { labourPayNote, labourWeek, settledDays, workerProblem, workerTotals } from './labour'

// Both ends of one week are tried, so a shift of a day in either direction would fail.
it.each(['2025-03-01', '2025-03-07'])('puts %s in the week from Saturday to Friday', (day) => {
  expect(labourWeek(day)).toEqual({ from: '2025-03-01', to: '2025-03-07' })
})

it('makes a day unpaid once its expense is gone, but not while expenses are loading', () => {
  const paid = aLabourDay({ expenseId: 'wage', paidOn: '2024-05-09' })
  // The strict comparison matters: `expenseId` and `paidOn` have to be gone, not merely set to
  // undefined.
  expect(settledDays([paid], [])).toStrictEqual([aLabourDay()])
  expect(settledDays([paid], [{ id: 'wage' }])).toEqual([paid])
  expect(settledDays([paid], undefined)).toEqual([paid])
})

it('totals the workers of a window and project, who is owed most first, then by name', () => {
  const owed = aLabourDay({ workerId: 'ali', date: '2024-05-08', rate: 40 })
  // Ali has four days here but two count: 9 May is past the window and 1 May belongs to another
  // project. That leaves 50 paid and 40 unpaid, 90 in total.
  const days = [
    aLabourDay({ workerId: 'ahmed', workerName: 'أحمد', rate: 900, expenseId: 'wage' }),
    aLabourDay({ workerId: 'ali', rate: 50, expenseId: 'wage' }),
    owed,
    aLabourDay({ workerId: 'bashir', workerName: 'بشير', rate: 40 }),
    aLabourDay({ workerId: 'ali', date: '2024-05-09' }),
    aLabourDay({ workerId: 'ali', date: '2024-05-01', projectId: 'project-2' }),
  ]
  // Bashir and Ali are both owed 40, so the name decides between them. Ahmed earned the most but
  // is owed nothing, and comes last.
  expect(workerTotals(days, { from: '', to: '2024-05-08' }, 'project-1')).toMatchObject([
    { workerId: 'bashir', unpaid: 40 },
    { workerId: 'ali', days: 2, total: 90, unpaid: 40, unpaidDays: [owed] },
    { workerId: 'ahmed', total: 900, unpaid: 0 },
  ])
})

// The three dates are given out of order, and the note still runs from the earliest to the latest.
it.each([
  { dates: [], project: undefined, note: 'يومية علي: 0 يومًا' },
  { dates: ['2025-03-01'], project: undefined, note: 'يومية علي: يوم واحد 01/03/2025' },
  {
    dates: ['2025-03-03', '2025-02-28', '2025-03-02'],
    project: 'فيلا',
    note: 'يومية علي: 3 أيام من 28/02/2025 إلى 03/03/2025 · فيلا',
  },
])('notes a payment as $note', ({ dates, project, note }) => {
  const days = dates.map((date) => ({ date }))
  expect(labourPayNote('علي', days, project)).toBe(note)
})

// The first case has two faults, and the name is the one reported. A missing wage is refused while
// zero is accepted.
it.each([
  { name: ' ', dailyWage: -1, problem: 'اكتب اسم العامل.' },
  { name: 'علي', dailyWage: undefined, problem: 'اكتب اليومية بالأرقام.' },
  { name: 'علي', dailyWage: 0, problem: null },
])('answers the worker "$name" at $dailyWage with $problem', ({ problem, ...typed }) => {
  expect(workerProblem(typed)).toBe(problem)
})
