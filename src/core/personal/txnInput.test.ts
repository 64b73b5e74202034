/*
 * Checks the two steps from form to record: `txnProblem` names the first thing that is wrong, and
 * `pfTxnRow` builds what is stored. The last tests edit a stored record after the home currency
 * has changed, and look at which home its rate belongs to.
 */
import { aPersonalAccount } from '@/core/personal/testing/fixtures'
import { type PfTxnInput, pfTxnRow, txnProblem } from './txnInput'

/**
 * One account in the home currency, one foreign, and one whose money belongs to somebody else.
 */
const accounts = [
  aPersonalAccount(),
  aPersonalAccount({ id: 'dollars', currency: 'USD' }),
  aPersonalAccount({ id: 'held', custody: { person: 'خالد', side: 'held' } }),
]
const expense = { kind: 'expense', on: '2024-05-10', accountId: 'cash', amount: 70_000 } as const
const lent = { kind: 'lend', person: 'علي' } as const

// Each case changes the valid expense in a few fields. 0.4 is refused because it rounds to 0, and
// a price of 70,000 because it equals the amount and leaves no rest. A debt may lack an account,
// but not name one that does not exist.
it.each<[Partial<PfTxnInput>, string | null]>([
  [{ on: '10/05/2024' }, 'اختر التاريخ.'],
  [{ amount: 0 }, 'اكتب المبلغ.'],
  [{ amount: 0.4 }, 'اكتب المبلغ.'],
  [{ accountId: undefined }, 'اختر الحساب.'],
  [{ ...lent, accountId: undefined }, null],
  [{ ...lent, accountId: 'deleted' }, 'اختر الحساب.'],
  [{ ...lent, person: ' ' }, 'اكتب اسم الشخص.'],
  [{ ...lent, accountId: 'dollars' }, 'اكتب سعر الصرف.'],
  [{ ...lent, accountId: 'dollars', loanId: 'loan' }, null],
  [{ ...lent, loanId: 'loan', loanCurrency: 'USD' }, 'اكتب سعر الصرف.'],
  [
    { ...lent, loanId: 'loan', loanCurrency: 'USD', loanAmount: 1e15 },
    'المبلغ أكبر من أن يُكتب. الحد الأقصى 999,999,999.',
  ],
  [{ ...lent, loanId: 'loan', loanDue: 'غدًا' }, 'اختر موعد السداد.'],
  [{ kind: 'income', price: 90_000 }, 'الباقي للدفع يخص المصروف فقط.'],
  [{ price: 70_000 }, 'الثمن الكامل أكبر مما دفعته الآن.'],
  [{ price: 90_000, restOn: 'غدًا' }, 'اختر موعد دفع الباقي.'],
  [{ kind: 'transfer' }, 'اختر الحساب الذي تحوّل إليه.'],
  [{ kind: 'transfer', toAccountId: 'cash' }, 'اختر حسابين مختلفين.'],
  [{ kind: 'transfer', toAccountId: 'dollars' }, 'اكتب سعر الصرف أو المبلغ الواصل.'],
  [{ kind: 'transfer', toAccountId: 'held' }, null],
])('answers %j with %s', (fields, problem) => {
  expect(txnProblem({ ...expense, ...fields }, accounts, 'LYD')).toBe(problem)
})

// The third entry holds only what differs from the plain expense. In the transfer, 70,000 at 7
// dinars a dollar arrives as 10,000; in the repayment, 9,999.5 rounds up to 10,000 and the due day
// goes, as only lending and borrowing keep one.
it.each<[string, Partial<PfTxnInput>, object]>([
  [
    'an expense without what is blank or foreign to it',
    {
      rate: 7,
      currency: 'USD',
      payee: ' ',
      note: ' خبز ',
      person: 'علي',
      billDue: '2024-05-01',
      toAccountId: 'dollars',
    },
    { note: 'خبز' },
  ],
  ['a price that leaves no rest', { price: 70_000, restOn: '2024-06-01' }, { restOn: '2024-06-01' }],
  ['money held for another', { accountId: 'held' }, { accountId: 'held', held: true }],
  [
    'a transfer with what arrives',
    { kind: 'transfer', toAccountId: 'dollars', rate: 7, categoryId: 'food' },
    {
      kind: 'transfer',
      ...{ rate: 7, rateBase: 'LYD' },
      ...{ toAccountId: 'dollars', toAmount: 10_000, toCurrency: 'USD' },
    },
  ],
  [
    'a repayment of a loan in dollars',
    {
      kind: 'repay',
      person: 'علي',
      loanId: 'loan',
      loanCurrency: 'USD',
      loanAmount: 9_999.5,
      loanDue: '2024-06-01',
    },
    { kind: 'repay', person: 'علي', loanId: 'loan', loanCurrency: 'USD', loanAmount: 10_000 },
  ],
])('stores %s', (_, fields, stored) => {
  // The strict comparison also fails on a key that is present but undefined, so absent fields must
  // really be left out.
  expect(pfTxnRow({ ...expense, ...fields }, accounts, 'LYD')).toStrictEqual({
    ...expense,
    currency: 'LYD',
    ...stored,
  })
})

it.each([
  { edit: 'that leaves the rate', fields: { note: 'صيدلية' }, rateBase: 'LYD' },
  { edit: 'of the rate', fields: { rate: 0.9 }, rateBase: 'EUR' },
])(
  'notes after a change of home, on an edit $edit, that it is a price in $rateBase',
  ({ fields, rateBase }) => {
    const inDollars = { ...expense, accountId: 'dollars', rate: 7 }
    const stored = pfTxnRow(inDollars, accounts, 'LYD')
    // 7 equals the stored rate and stays a price in dinars; 0.9 differs, so it was typed under the
    // new home, EUR.
    expect(pfTxnRow({ ...inDollars, ...fields }, accounts, 'EUR', stored)).toMatchObject({ rateBase })
  },
)

it('keeps the price of a dollar in dinars through an edit while the dollar is the home currency', () => {
  const inDollars = { ...expense, accountId: 'dollars' }
  const stored = pfTxnRow({ ...inDollars, rate: 7 }, accounts, 'LYD')
  // The edit sends no rate, so the 7 can only come from the stored record.
  expect(pfTxnRow({ ...inDollars, note: 'صيدلية' }, accounts, 'USD', stored)).toMatchObject({
    rate: 7,
    rateBase: 'LYD',
  })
})
