/*
 * Checks how loans are derived from debt records and how they are worded. Most cases pass a few
 * records to `loansOf` and compare the resulting loans, in order of start day, with sums worked
 * out by hand. They cover which loan a repayment reaches, what happens to money beyond the debt,
 * and how ids are kept apart. The last test draws random records and compares the loans with the
 * totals of `debtsByPerson`.
 */
import fc from 'fast-check'

import { aPersonalTxn } from '@/core/personal/testing/fixtures'
import { debtsByPerson } from './debts'
import { loanDueWords, loanOwes, loansOf, loanTitle, personLoans } from './loans'
import type { PersonalTxn } from './transactions'

const today = '2024-06-01'

const aDebt = (id: string, fields: Partial<PersonalTxn>) =>
  aPersonalTxn({ id, kind: 'lend', person: 'علي', amount: 100, ...fields })

it('settles the oldest loans first with money that names none', () => {
  const loans = loansOf(
    [
      aDebt('late', { on: '2024-05-03', amount: 80 }),
      aDebt('early', { on: '2024-05-01' }),
      aDebt('back', { kind: 'collect', on: '2024-05-04', amount: 130 }),
    ],
    today,
  )
  // Of the 130 that came back, 100 closes the loan of 1 May and the other 30 goes to the later
  // one, leaving 80 - 30 = 50. The entry shows the 100 that this loan took, not the whole payment.
  expect(loans).toMatchObject([
    {
      id: 'early',
      status: 'settled',
      settledOn: '2024-05-04',
      implicit: true,
      entries: [{}, { amount: 100 }],
    },
    { id: 'late', status: 'partly', repaid: 30, left: 50 },
  ])
  // `toMatchObject` ignores extra keys, so the absence of a settling day needs its own check.
  expect(loans[1]).not.toHaveProperty('settledOn')
})

it('gives money that names a loan to that loan, whenever it came, and only the rest to older ones', () => {
  const loans = loansOf(
    [
      aDebt('older', { kind: 'borrow', on: '2024-05-01' }),
      aDebt('l-1', { kind: 'borrow', on: '2024-05-02', loanId: 'l', loanDue: '2024-05-31', amount: 30 }),
      aDebt('l-2', { kind: 'borrow', on: '2024-05-02', loanId: 'l', note: ' للسيارة ', amount: 20 }),
      aDebt('plain', { kind: 'repay', on: '2024-05-03', amount: 60 }),
      aDebt('linked', { kind: 'repay', on: '2024-05-05', loanId: 'l', amount: 40 }),
    ],
    today,
  )
  // Both legs make one loan of 30 + 20, and the linked 40 leaves 10 of it. The unnamed 60 goes to
  // the older loan. The due day comes from the first leg and the note from the second, and neither
  // is lost to the leg that lacks it.
  expect(loans).toMatchObject([
    { id: 'older', repaid: 60, left: 40, side: 'borrowed' },
    { id: 'l', principal: 50, left: 10, overdue: true, implicit: false, note: 'للسيارة' },
  ])
})

it('turns what came back too early or too much into a debt the other way', () => {
  const loans = loansOf(
    [aDebt('back', { kind: 'collect', on: '2024-05-01', amount: 70 }), aDebt('lent', { on: '2024-05-02' })],
    today,
  )
  // The 70 came a day before anything was lent, and a repayment without a name only settles loans
  // that had started by its day. All of it therefore becomes a borrowed debt, and the 100 stays
  // whole.
  expect(loans).toMatchObject([
    { id: 'back~over', side: 'borrowed', left: 70, implicit: true, overflow: true },
    { id: 'lent', side: 'lent', left: 100 },
  ])
  // The two sides still cancel in the total: 100 - 70.
  expect(Object.fromEntries(loanOwes(loans))).toEqual({ LYD: 30 })
})

it.each([
  { time: 'in the same instant', on: '2024-05-02' },
  { time: 'for the day before', on: '2024-05-01' },
])('gives money back to the turned debt that it names, also where it was written $time', ({ on }) => {
  // `much~over` exists only once `much` has been worked through. If `back` were handled first, it
  // would find no such debt and take its 50 off `older` instead. It is therefore moved behind
  // `much`, whatever its place or day.
  const loans = loansOf(
    [
      aDebt('older', { kind: 'borrow', on: '2024-05-01' }),
      aDebt('back', { kind: 'repay', on, loanId: 'much~over', amount: 50 }),
      aDebt('much', { kind: 'collect', on: '2024-05-02', amount: 50 }),
    ],
    today,
  )
  expect(loans).toMatchObject([
    { id: 'older', left: 100 },
    { id: 'much~over', left: 0 },
  ])
})

it('never mixes two people or two currencies under one id', () => {
  const loans = loansOf(
    [
      aDebt('a', { loanId: 'l' }),
      aDebt('b', { loanId: 'l', currency: 'USD' }),
      aDebt('c', { loanId: 'l', person: 'سالم' }),
      aDebt('blank', { person: ' ' }),
    ],
    today,
  )
  // The first leg keeps the plain id. A leg that differs in currency or person gets its own record
  // id appended, and a record with a blank name yields no loan.
  expect(loans.map(({ id }) => id)).toEqual(['l', 'l~b', 'l~c'])
  expect(personLoans(loans, 'سالم')).toMatchObject({ open: [{ id: 'l~c' }], settled: [] })
})

it.each([
  { dueOn: '2024-05-31', words: 'متأخرة يوم واحد' },
  { dueOn: today, words: 'تستحق اليوم' },
  { dueOn: '2024-06-02', words: 'تستحق غدًا' },
  { dueOn: '2024-06-12', words: 'تستحق بعد 11 يومًا' },
  { dueOn: undefined, words: '' },
])('says "$words" of a loan due on $dueOn', ({ dueOn, words }) => {
  expect(loanDueWords({ dueOn, left: 5 }, today)).toBe(words)
  // Once nothing is left, the due day no longer matters, even if it has passed.
  expect(loanDueWords({ dueOn, left: 0 }, today)).toBe('')
})

it('names a loan by its note, else by its side', () => {
  const [loan] = loansOf([aDebt('a', { on: '2024-05-07' })], today)
  expect(loan && [loanTitle(loan), loanTitle({ ...loan, note: 'سيارة' })]).toEqual([
    'سلفة أعطيتها 07/05/2024',
    'سيارة (07/05/2024)',
  ])
})

it('leaves open, over all loans, exactly what was lent less what came back', () => {
  // Ids such as `0~over` are drawn on purpose: records are numbered by place, so these can name
  // the debt made from record 0 or 5, or clash with it.
  const aRecord = fc.record({
    kind: fc.constantFrom('lend', 'borrow', 'collect', 'repay'),
    person: fc.constantFrom('علي', 'سالم'),
    currency: fc.constantFrom('LYD', 'USD'),
    amount: fc.integer({ min: 1, max: 500 }),
    on: fc.constantFrom('2024-05-01', '2024-05-02', '2024-05-03'),
    loanId: fc.constantFrom(undefined, 'l1', 'l2', '0~over', '5~over'),
    loanCurrency: fc.constantFrom(undefined, 'LYD', 'EUR'),
    loanAmount: fc.integer({ min: 1, max: 500 }),
  } as const)

  fc.assert(
    fc.property(fc.array(aRecord, { maxLength: 25 }), (records) => {
      const txns = records.map((fields, at) => aPersonalTxn({ ...fields, id: `${at}` }))
      const loans = loansOf(txns, today)
      for (const { key, owes } of debtsByPerson(txns)) {
        const own = loanOwes(loans.filter((loan) => loan.key === key))
        // `loanOwes` drops a currency that comes to nothing, so both sides must leave it out.
        expect(new Map([...own].sort())).toEqual(new Map([...owes].sort()))
      }
      for (const { principal, repaid, left } of loans) expect(principal - repaid).toBe(left)
    }),
  )
})
