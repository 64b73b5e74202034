/*
 * Checks closeDays against a fixed today, so the clock has no part in it: last month comes from
 * today alone, swapped custom days are put in order, and 2024-02-31 falls back to this month.
 */
import { closeDays } from './closeDays'

const TODAY = '2024-12-18'

it.each([
  {
    asked: 'the last month',
    kind: 'last_month',
    from: '',
    to: '',
    days: ['2024-11-01', '2024-11-30'],
    label: 'نوفمبر 2024',
  },
  {
    asked: 'days in the wrong order',
    kind: 'custom',
    from: '2024-03-31',
    to: '2024-01-01',
    days: ['2024-01-01', '2024-03-31'],
    label: 'من 1 يناير إلى 31 مارس 2024',
  },
  {
    asked: 'a link to no real day',
    kind: 'custom',
    from: '2024-02-31',
    to: TODAY,
    days: ['2024-12-01', TODAY],
    label: 'هذا الشهر',
  },
] as const)('closes $asked', ({ days: [from, to], label, ...period }) => {
  expect(closeDays(period, TODAY)).toEqual({ from, to, label })
})
