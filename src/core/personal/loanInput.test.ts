/*
 * Checks how a debt record keeps its place in a loan when it is edited, and which message a new
 * loan's form gets. The first group passes one stored repayment through `carryLoan` with different
 * edits, then reads its rate with `legRate`. The second overrides single fields of a valid loan
 * and expects the first problem that `loanProblem` meets.
 */
import { aPersonalTxn } from '@/core/personal/testing/fixtures'
import { carryLoan, legRate, loanProblem } from './loanInput'
import type { PersonalTxn } from './transactions'

describe('a record of 60 dinars that settles 20 dollars', () => {
  const stored: PersonalTxn = aPersonalTxn({
    ...{ kind: 'collect', amount: 60_000, person: 'علي' },
    ...{ loanId: 'l', loanCurrency: 'USD', loanAmount: 20_000 },
  })

  // Halved, 20_000 * 30_000 / 60_000 gives 10_000. Euros are not the stored currency, so no
  // proportion applies and 20_000 stays. In dollars the amount itself counts, so only the link
  // remains.
  it.each([
    { edit: 'halved', next: { amount: 30_000 }, loan: { loanCurrency: 'USD', loanAmount: 10_000 } },
    { edit: 'paid in euros', next: { currency: 'EUR' }, loan: { loanCurrency: 'USD', loanAmount: 20_000 } },
    { edit: 'paid in dollars', next: { currency: 'USD' }, loan: {} },
  ])('stays in its loan when it is $edit', ({ next, loan }) => {
    // The strict comparison also refuses keys that are present but undefined, such as a `loanDue`
    // on a repayment.
    expect(carryLoan(stored, { ...stored, ...next })).toStrictEqual({ loanId: 'l', ...loan })
  })

  it('leaves it as an expense', () => {
    expect(carryLoan(stored, { ...stored, kind: 'expense' })).toEqual({})
  })

  it('implies the price of a dollar', () => {
    // 60_000 / 20_000 is 3 dinars a dollar. With both sides in dinars there is no rate.
    expect([legRate(stored, 'LYD'), legRate({ ...stored, loanCurrency: 'LYD' }, 'LYD')]).toEqual([3, null])
  })
})

describe('a new loan', () => {
  const leg = { accountId: 'cash', amount: 5, currency: 'LYD' }
  const loan = { person: 'علي', side: 'lent', currency: 'LYD', on: '2024-05-10', legs: [leg] } as const
  const accountIds = new Set(['cash', 'dollars'])

  // A leg without account and amount is dropped as an empty line, while one with an account but no
  // amount is kept and refused. A due day equal to the loan's own day is accepted.
  it.each([
    [{}, null],
    [{ person: ' ' }, 'اكتب اسم الشخص.'],
    [{ on: '' }, 'اختر التاريخ.'],
    [{ currency: '' }, 'اختر عملة السلفة.'],
    [{ legs: [{ amount: 0, currency: 'LYD' }] }, 'اكتب المبلغ.'],
    [{ legs: [{ ...leg, amount: 0 }] }, 'اكتب مبلغ كل حساب، أو احذف السطر الفارغ.'],
    [{ legs: [{ ...leg, accountId: 'gone' }] }, 'اختر الحساب.'],
    [{ legs: [leg, leg] }, 'كل حساب مرة واحدة: اجمع مبلغه في سطر واحد.'],
    [{ legs: [{ ...leg, currency: 'USD' }] }, 'اكتب سعر الصرف.'],
    [{ dueOn: 'غدًا' }, 'اختر موعد السداد.'],
    [{ dueOn: '2024-05-09' }, 'موعد السداد قبل تاريخ السلفة.'],
    [{ dueOn: '2024-05-10' }, null],
  ])('with %j is answered with %s', (fields, problem) => {
    expect(loanProblem({ ...loan, ...fields }, accountIds)).toBe(problem)
  })
})
