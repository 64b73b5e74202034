/*
 * Tables of cases for reading stored terms, rounding the percent fee, and refusing typed terms or
 * a change of cost bearer.
 */
import { costBearerProblem, fundTerms, fundTermsProblem, pctOn } from './fundTerms'

// Figures the way of earning does not use come out as 0, even when stored. A percent of 150 is cut
// to 100; a `lowPct` of -5 falls back to 20, while 0 is kept.
it.each([
  {
    stored: undefined,
    terms: { earn: 'none', feePct: 0, fee: 0, feeWhen: 'each', lowPct: 20, price: 0, labourOn: 'client' },
  },
  { stored: { earn: 'fee', feePct: 15, fee: 600, lowPct: 0 }, terms: { feePct: 0, fee: 600, lowPct: 0 } },
  { stored: { earn: 'pct', feePct: 150, fee: 600, lowPct: -5 }, terms: { feePct: 100, fee: 0, lowPct: 20 } },
  { stored: { earn: 'price', feePct: 10 }, terms: { feePct: 0, price: 9_000 } },
] as const)('reads $stored', ({ stored, terms }) => {
  expect(fundTerms(stored, { contractValue: 9_000 })).toMatchObject(terms)
})

// A tenth of 335 is 33.5, rounded to 34, and -335 mirrors it because the sign is put back after
// rounding. With -1 the result must be plain 0, as `toBe` tells it from -0.
it.each([
  { amount: 333, decimals: 3, fee: 33 },
  { amount: 333, decimals: 2, fee: 30 },
  { amount: 335, decimals: 3, fee: 34 },
  { amount: -335, decimals: 3, fee: -34 },
  { amount: -1, decimals: 3, fee: 0 },
])('takes $fee as a tenth of $amount at $decimals decimals', ({ amount, decimals, fee }) => {
  expect(pctOn(amount, 10, decimals)).toBe(fee)
})

// The first problem found is the one returned, so 'both' without a percent asks for that first. An
// unused percent of 101 passes under 'none'.
it.each([
  { typed: {}, problem: null },
  { typed: { earn: 'both', fee: 5 }, problem: 'اكتب النسبة على المصروفات، مثل 10.' },
  { typed: { earn: 'pct', feePct: 101 }, problem: 'النسبة لا تزيد على 100%.' },
  { typed: { earn: 'none', feePct: 101 }, problem: null },
  { typed: { earn: 'both', feePct: 5 }, problem: 'اكتب مبلغ الأتعاب الثابتة.' },
  { typed: { earn: 'price' }, problem: 'اكتب السعر المتفق عليه في ملف المشروع أولًا.' },
  { typed: { lowPct: 101 }, problem: 'نسبة التنبيه لا تزيد على 100%.' },
] as const)('answers $typed with $problem', ({ typed, problem }) => {
  expect(fundTermsProblem(typed, {})).toBe(problem)
})

// An absent bearer reads as the client: naming the client for materials changes nothing, but an
// undefined `labourOn` does move labour off the contractor.
it.each([
  { change: { materialsOn: 'client' }, billed: true, problem: null },
  { change: { labourOn: 'client' }, billed: false, problem: null },
  { change: { labourOn: undefined }, billed: true, problem: 'لا تتغير «أجور العمالة على» بعد أول كشف عهدة.' },
  {
    change: { materialsOn: 'contractor' },
    billed: true,
    problem: 'لا تتغير «مصروفات المواد على» بعد أول كشف عهدة.',
  },
] as const)('answers the change $change, billed $billed, with $problem', ({ change, billed, problem }) => {
  expect(costBearerProblem({ labourOn: 'contractor' }, change, billed)).toBe(problem)
})
