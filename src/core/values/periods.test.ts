/*
 * Fixes "today" to one day and checks which days each period covers and how it is labelled.
 */
import { type Period, periodLabel, windowOf } from './periods'

const FRIDAY = '2024-03-15'

// Both ends count, so 30 days back from 15 March begin on 15 February in a leap year. Weeks begin
// on Saturday. For "all", `from` stays undefined, which `toEqual` treats as absent.
it.each<{ period: Period; from?: string; to?: string }>([
  { period: { kind: 'week' }, from: '2024-03-09' },
  { period: { kind: 'month' }, from: '2024-03-01' },
  { period: { kind: 'lastMonth' }, from: '2024-02-01', to: '2024-02-29' },
  { period: { kind: 'days30' }, from: '2024-02-15' },
  { period: { kind: 'quarter' }, from: '2023-12-17' },
  { period: { kind: 'all' } },
  { period: { kind: 'custom', from: '2024-03-10' }, from: '2024-03-10' },
  { period: { kind: 'custom', from: '2024-03-10', to: '2024-03-01' }, from: '2024-03-01', to: '2024-03-10' },
])('the window of $period', ({ period, from, to = FRIDAY }) => {
  expect(windowOf(period, FRIDAY)).toEqual({ from, to })
})

// "constructor" is a property every plain object inherits, so a bare lookup among the labels would
// find a function instead of null.
it.each([
  { period: { kind: 'custom', from: '2024-01-01', to: '2024-01-31' }, label: '2024-01-01 إلى 2024-01-31' },
  { period: { kind: 'custom' }, label: FRIDAY },
  { period: { kind: 'constructor' }, label: null },
])('the label of $period', ({ period, label }) => {
  expect(periodLabel(period as Period, FRIDAY)).toBe(label)
})
