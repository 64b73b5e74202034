/*
 * Checks what a contract's terms come to once its value is known: the advance, the percent each
 * claim gives back, and whether claims differ from plain sales. The percent follows from the
 * advance unless one was set, so both are checked on the same cases. Typed percents are validated
 * apart from this, one message at a time.
 */
import { contractAdvance, contractHasTerms, contractProblem, contractRecoveryPct } from './contract'

describe('the terms of a contract', () => {
  // An amount wins over a percent: 1,500 of 10,000 is 15%, whatever the 50 says. Half of 1,001 is
  // 500.5, rounded to 501, and the recovery follows the rounded advance, 501 / 1,001 = 50.05%. An
  // advance above the contract is recovered at 100% at the most. A recovery of 0 is a choice, not
  // a gap, and must not fall back to 10%.
  it.each([
    { why: 'no terms', terms: undefined, value: 10_000, advance: 0, pct: 0, hasTerms: false },
    { why: 'retention alone', terms: { retentionPct: 5 }, value: 10_000, advance: 0, pct: 0, hasTerms: true },
    {
      why: 'an amount before a percent',
      terms: { advance: { amount: 1_500, pct: 50 } },
      value: 10_000,
      advance: 1_500,
      pct: 15,
      hasTerms: true,
    },
    {
      why: 'a percent ending on a half',
      terms: { advance: { pct: 50 } },
      value: 1_001,
      advance: 501,
      pct: 50.05,
      hasTerms: true,
    },
    {
      why: 'a percent of no value',
      terms: { advance: { pct: 10 } },
      value: undefined,
      advance: 0,
      pct: 0,
      hasTerms: false,
    },
    {
      why: 'more than the contract',
      terms: { advance: { amount: 15_000 } },
      value: 10_000,
      advance: 15_000,
      pct: 100,
      hasTerms: true,
    },
    {
      why: 'a recovery set to 0',
      terms: { advance: { pct: 10 }, recoveryPct: 0 },
      value: 10_000,
      advance: 1_000,
      pct: 0,
      hasTerms: true,
    },
  ])('with $why', ({ terms, value, advance, pct, hasTerms }) => {
    const project = { contractValue: value }
    expect(contractAdvance(terms, project)).toBe(advance)
    expect(contractRecoveryPct(terms, project)).toBe(pct)
    // A percent of an unknown value gives an advance of 0, so it doesn't count as a term.
    expect(contractHasTerms(terms, project)).toBe(hasTerms)
  })

  // Both 0 and 100 are allowed. Faults are looked for in the order retention, recovery, advance,
  // and the first one found is the only one reported.
  it.each([
    { why: 'both ends of the range', typed: { retentionPct: 0, advancePct: 100 }, problem: null },
    {
      why: 'the first of two faults',
      typed: { retentionPct: -1, recoveryPct: 120 },
      problem: 'اكتب النسبة المحجوزة بالأرقام.',
    },
    {
      why: 'more than the whole',
      typed: { recoveryPct: 100.5 },
      problem: 'نسبة الاسترداد لا تزيد على 100%.',
    },
    {
      why: 'what is no number',
      typed: { advancePct: Number.NaN },
      problem: 'اكتب نسبة الدفعة المقدمة بالأرقام.',
    },
  ])('checks $why', ({ typed, problem }) => {
    expect(contractProblem(typed)).toBe(problem)
  })
})
