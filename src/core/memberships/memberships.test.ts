/*
 * Pins the rules for selling a plan: the last day of a term, the wording of lengths and invoice
 * lines, the fields that are refused, and the order on offer. The Arabic sentences are spelled out
 * here, so rewording one in the code fails a case.
 */
import { aMemberPlan } from '@/core/trade/testing/fixtures'
import { planLength, planProblem, plansOnSale, termEnd, termLine } from './memberships'

// A term ends the day before its start comes round again: 31 January plus a month is clamped to 29
// February, which leaves the 28th. Half a month truncates to 0 and is raised to 1.
it.each([
  ['2024-01-15', 1, '2024-02-14'],
  ['2024-01-31', 1, '2024-02-28'],
  ['2024-03-01', 12, '2025-02-28'],
  ['2024-03-01', 0.5, '2024-03-31'],
])('ends a term from %s of %d months on %s', (start, months, end) => {
  expect(termEnd(start, months)).toBe(end)
})

it.each([
  { plan: { kind: 'period', months: 12 }, words: 'سنة' },
  { plan: { kind: 'period', months: 11 }, words: '11 شهرًا' },
  { plan: { kind: 'visits', months: 1, visits: 1 }, words: 'زيارة واحدة خلال شهر' },
  { plan: { kind: 'visits', months: 6, visits: 103 }, words: '103 زيارات خلال 6 أشهر' },
] as const)('says $words', ({ plan, words }) => {
  expect(planLength(plan)).toBe(words)
})

it('calls a term a subscription once', () => {
  expect(termLine(' شهري ', '2024-05-01', '2024-05-31')).toBe('اشتراك شهري (01/05/2024 إلى 31/05/2024)')
  expect(termLine('إشتراك ذهبي', '2024-05-01', '2024-05-31')).toMatch(/^إشتراك ذهبي \(/)
})

it.each([
  { fields: { price: 0 }, problem: null },
  { fields: { name: ' ' }, problem: 'اكتب اسم الخطة.' },
  { fields: { months: 1.5 }, problem: 'المدة من شهر واحد إلى 12 شهرًا.' },
  { fields: { kind: 'visits', visits: 366 }, problem: 'عدد الزيارات من 1 إلى 365.' },
  { fields: { price: -1 }, problem: 'اكتب سعر الخطة.' },
] as const)('judges a plan with $fields', ({ fields, problem }) => {
  expect(planProblem(aMemberPlan(fields))).toBe(problem)
})

it('offers periods before visits, the shorter and cheaper first', () => {
  // Months are compared before price, so the year comes after both shorter periods although it
  // costs 1.
  const plans = [
    aMemberPlan({ id: 'visits', kind: 'visits' }),
    aMemberPlan({ id: 'year', months: 12, price: 1 }),
    aMemberPlan({ id: 'month' }),
    aMemberPlan({ id: 'stopped', active: false }),
    aMemberPlan({ id: 'cheap', price: 5 }),
  ]
  expect(plansOnSale(plans).map((plan) => plan.id)).toEqual(['cheap', 'month', 'year', 'visits'])
})
