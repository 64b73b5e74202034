/*
 * Checks how a patch is merged into a stored HR file, then the rules that read such files: who may
 * hold a device number, which identity number counts, which salary is in force and who may set the
 * rules. The merge cases compare strictly, so a cleared field must be absent.
 */
import { anHrFile } from '@/core/staff/testing/fixtures'
import { hrFileRecord, hrSensitive, pinProblem, salaryOn, writesHrRules } from './hrFile'

describe('hrFileRecord', () => {
  const kept = anHrFile({ createdAt: 'first', createdBy: 'owner', notes: 'ملاحظة' })
  // Adds a fixed contract to `kept`, so a case that expects `kept` expects both contract fields to
  // be gone.
  const stored = { ...kept, contractKind: 'fixed', contractEnd: '2025-01-01' } as const

  it.each([
    {
      change: 'an open contract, which has no end',
      patch: { contractKind: 'open' },
      file: { ...kept, contractKind: 'open' },
    },
    {
      change: 'values that are not allowed',
      patch: { contractKind: 'temporary', contractEnd: '2025-02-30' },
      file: kept,
    },
    {
      change: 'fields named without a value',
      patch: { contractKind: undefined, contractEnd: undefined },
      file: kept,
    },
    {
      change: 'a cleared number as empty text',
      patch: { nationalId: '  ' },
      file: { ...stored, nationalId: '' },
    },
    {
      change: 'each device number once',
      patch: { pins: ['١٢', ' 12', '', '7'] },
      file: { ...stored, pins: ['12', '7'] },
    },
    {
      change: 'only the sound steps of a salary',
      patch: { salaryHistory: { '2024-01-01': 999.5, '2024-02-30': 5, '2024-03-01': -1 } },
      file: { ...stored, salaryHistory: { '2024-01-01': 1_000 } },
    },
  ])('stores $change', ({ patch, file }) => {
    // The stored createdAt wins over 'now'. '١٢' and ' 12' both clean to '12' and count once.
    // 999.5 rounds to 1,000, while 30 February and the negative salary are dropped.
    expect(hrFileRecord('employee-1', patch, stored, 'now')).toStrictEqual(file)
  })
})

describe('pinProblem', () => {
  // The employee's own 5 does not count as taken; 12 does, since it belongs to another.
  const files = [anHrFile({ pins: ['5'] }), anHrFile({ employeeId: 'other', pins: ['12'] })]

  it.each([
    { pins: ['5', ' ', 'A_b-9'], problem: null },
    { pins: ['1 2', '12'], problem: 'رقم البصمة «1 2» فيه رموز لا يقبلها الجهاز. أرقام وحروف لاتينية فقط.' },
    { pins: ['١٢'], problem: 'رقم البصمة 12 مسجّل لموظف آخر. لكل موظف رقمه في الجهاز.' },
  ])('judges $pins', ({ pins, problem }) => {
    expect(pinProblem(pins, 'employee-1', files)).toBe(problem)
  })
})

it("hides the employee's number once the file has cleared it, and only then", () => {
  const employee = { nationalId: '119', bankDetails: 'الجمهورية' }
  // Empty text is not nullish, so the employee's number is not fallen back on. The file says
  // nothing of bank details, so his stand.
  expect(hrSensitive(employee, { nationalId: '' })).toStrictEqual({ bankDetails: 'الجمهورية' })
})

it.each([
  ['2023-12-31', 800],
  ['2024-06-30', 1_000],
  ['2024-07-01', 1_200],
])('pays on %s the salary of %d', (day, salary) => {
  // The later step is written first, so the answer cannot rest on the order of keys. A day before
  // both falls back to 800.
  const salaryHistory = { '2024-07-01': 1_200, '2024-01-01': 1_000 }
  expect(salaryOn({ salary: 800 }, { salaryHistory }, day)).toBe(salary)
})

it.each([
  ['manager', true, true],
  ['accountant', true, false],
  ['manager', false, false],
])('lets a %s who manages expenses (%p) set the rules: %p', (role, manageExpenses, may) => {
  expect(writesHrRules(role, { manageExpenses })).toBe(may)
})
