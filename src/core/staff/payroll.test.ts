/*
 * Follows advances and salaries from the figures of one row, through the checks before saving and
 * deleting, to the totals for the staff. Most cases build on one advance of 500 and one salary
 * that keeps back 300 of it, which leaves 200 owed.
 */
import { aPayrollEntry } from '@/core/staff/testing/fixtures'
import {
  advanceOutstanding,
  lastSalaryDate,
  payrollDeleteProblem,
  payrollFigures,
  payrollMemo,
  payrollProblem,
  staffSummary,
} from './payroll'

const advance = aPayrollEntry({ id: 'a1', kind: 'advance', amount: 500, date: '2024-07-01' })
const salary = aPayrollEntry({ id: 's1', amount: 1_000, deducted: 300, date: '2024-06-30' })

describe('payrollFigures', () => {
  it.each([
    { row: 'a salary', kind: 'salary', sent: 300, deducted: 300, net: 700 },
    { row: 'a negative deduction', kind: 'salary', sent: -50, deducted: 0, net: 1_000 },
    { row: 'an advance, whatever the form sent', kind: 'advance', sent: 300, deducted: 0, net: 1_000 },
  ] as const)('works out $row', ({ kind, sent, deducted, net }) => {
    // Only a positive deduction on a salary counts: 1,000 less 300 pays 700, and otherwise the
    // full amount is paid.
    expect(payrollFigures({ kind, amount: 1_000, deducted: sent })).toEqual({ amount: 1_000, deducted, net })
  })
})

describe('payrollProblem', () => {
  it.each([
    { row: 'an empty advance', fields: { kind: 'advance', amount: 0 }, owed: 0, says: 'اكتب قيمة السلفة.' },
    { row: 'an empty salary', fields: { amount: 0 }, owed: 0, says: 'راتب بصفر' },
    {
      row: 'more kept back than paid',
      fields: { deducted: 1_200 },
      owed: 5_000,
      says: 'أكبر من الراتب نفسه',
    },
    {
      row: 'more kept back than owed',
      fields: { deducted: 300 },
      owed: 200,
      says: 'أكبر من السلفة المتبقية',
    },
    { row: 'a deduction without an advance', fields: { deducted: 300 }, owed: 0, says: 'لا سلفة متبقية' },
    {
      row: 'a salary on the day of the lock',
      fields: { deducted: 200 },
      owed: 200,
      says: 'مقفلة حتى 30/06/2024. اختر',
    },
  ] as const)('refuses $row', ({ fields, owed, says }) => {
    // Each case overlays the salary above. 1,200 kept back meets 5,000 owed, so only the salary
    // itself can be the limit. In the last case 200 equals what is owed and passes, which leaves
    // the lock, and that includes its own day.
    expect(payrollProblem({ ...salary, ...fields }, owed, '2024-06-30')).toContain(says)
  })

  it('lets a plain salary be paid after earlier ones kept back too much', () => {
    // The day after the lock is open, and the negative balance matters only to a salary that
    // deducts something.
    expect(payrollProblem({ ...salary, deducted: 0 }, -100, '2024-06-29')).toBeNull()
  })
})

it('keeps an advance on which a deduction rests, unless another covers it', () => {
  const another = aPayrollEntry({ id: 'a2', kind: 'advance', amount: 400 })
  // Without the advance the balance is -300, so it must stay. With another of 400 it is 100, and
  // the advance may go.
  expect(payrollDeleteProblem([advance, salary], advance)).toContain('خُصمت هذه السلفة')
  expect(payrollDeleteProblem([advance, salary, another], advance)).toBeNull()
  expect(payrollDeleteProblem([salary], salary)).toBeNull()
})

it('keeps the advances and salaries of employees apart', () => {
  // His balance of -900 counts as 0 in the total; added as it is, it would turn 200 into -700.
  const overpaid = aPayrollEntry({ employeeId: 'other', deducted: 900, date: '2024-08-31' })
  // The May salary comes after the June one, so the last date must be found by comparing, not by
  // position.
  const rows = [salary, advance, aPayrollEntry({ date: '2024-05-31' }), overpaid]
  const employees = [
    { salary: 1_000, active: true },
    { salary: 700, active: false },
  ]
  expect(advanceOutstanding(rows, 'employee-1')).toBe(200)
  expect(lastSalaryDate(rows, 'employee-1')).toBe('2024-06-30')
  expect(lastSalaryDate([advance], 'employee-1')).toBeNull()
  expect(staffSummary(employees, rows)).toEqual({
    monthlyPayroll: 1_000,
    outstandingAdvances: 200,
    headcount: 1,
  })
})

it('adds a memo to the heading only when there is one', () => {
  expect(payrollMemo({ kind: 'advance', employeeName: 'علي', memo: ' للعيد ' })).toBe('سلفة · علي · للعيد')
  expect(payrollMemo({ kind: 'salary', employeeName: 'علي', memo: ' ' })).toBe('راتب · علي')
})
