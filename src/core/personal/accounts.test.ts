/*
 * Pins down which account a new record starts on and which message a faulty account input gets,
 * with fixture accounts that override just the fields a case is about.
 */
import { aPersonalAccount } from '@/core/personal/testing/fixtures'
import { accountProblem, defaultAccount } from './accounts'

it('starts a record on cash in its currency, else on the nearest live account', () => {
  const accounts = [
    aPersonalAccount({ id: 'savings', kind: 'savings', currency: 'USD' }),
    aPersonalAccount({ id: 'bank', kind: 'bank', currency: 'USD' }),
    aPersonalAccount({ id: 'old', currency: 'USD', archived: true }),
    aPersonalAccount({ id: 'cash' }),
  ]
  // USD has no live cash, so `bank` wins: its kind ranks before savings, and `old` drops out as
  // archived. EUR matches nothing and falls to the first live account.
  expect(['LYD', 'USD', 'EUR'].map((code) => defaultAccount(accounts, code)?.id)).toEqual([
    'cash',
    'bank',
    'cash',
  ])
  expect(defaultAccount([aPersonalAccount({ archived: true })], 'LYD')).toBeNull()
})

// `constructor` is a name that plain objects inherit, so a bare property lookup would take it for
// a currency.
it.each([
  { input: { opening: -5_000 }, problem: null },
  { input: { name: ' ' }, problem: 'اكتب اسم الحساب.' },
  { input: { kind: 'safe' }, problem: 'اختر نوع الحساب.' },
  { input: { currency: 'constructor' }, problem: 'اختر العملة.' },
  { input: { opening: Number.NaN }, problem: 'اكتب الرصيد الافتتاحي بالأرقام.' },
  { input: { custody: { person: '', side: 'held' } }, problem: 'اكتب اسم الشخص.' },
] as const)('answers $input with $problem', ({ input, problem }) => {
  expect(accountProblem({ ...aPersonalAccount(), ...input })).toBe(problem)
})
