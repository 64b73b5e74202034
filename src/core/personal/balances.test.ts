/*
 * Checks balances that are worked out from an opening and the records, never stored. Two accounts
 * and one list of records serve the day balances and the registers; reconciling is tested on bare
 * figures.
 */
import { aPersonalAccount, aPersonalTxn } from '@/core/personal/testing/fixtures'
import { accountBalances, accountRegister, reconcileInput } from './balances'

const cash = aPersonalAccount({ opening: 1_000 })
const dollars = aPersonalAccount({ id: 'dollars', currency: 'USD', opening: 5, openingOn: '2024-05-02' })
/**
 * The last two records must change neither account: one names no account, the other an account
 * that is not listed.
 */
const txns = [
  aPersonalTxn({
    id: 'changed',
    kind: 'transfer',
    on: '2024-05-03',
    amount: 700,
    toAccountId: 'dollars',
    toAmount: 100,
  }),
  aPersonalTxn({ id: 'borrowed', kind: 'borrow', on: '2024-05-01', amount: 200 }),
  aPersonalTxn({ id: 'old-debt', kind: 'lend', accountId: undefined }),
  aPersonalTxn({ id: 'elsewhere', accountId: 'deleted' }),
]

// Cash has no opening day, so its 1,000 counts throughout: with 200 borrowed it is 1,200, and less
// 700 it is 500. The 5 dollars count from 2 May, hence 0 the day before.
it.each([
  { day: undefined, balances: { cash: 500, dollars: 105 } },
  { day: '2024-05-02', balances: { cash: 1_200, dollars: 5 } },
  { day: '2024-05-01', balances: { cash: 1_200, dollars: 0 } },
])('has on $day the balances $balances', ({ day, balances }) => {
  expect(Object.fromEntries(accountBalances([cash, dollars], txns, day))).toEqual(balances)
})

it('runs a register from the opening, and shows it newest first', () => {
  expect(accountRegister(cash, txns)).toMatchObject([
    { txn: { id: 'changed' }, delta: -700, after: 500 },
    { txn: { id: 'borrowed' }, delta: 200, after: 1_200 },
  ])
  expect(accountRegister(dollars, txns)).toMatchObject([{ delta: 100, after: 105 }])
})

it('reconciles by the difference', () => {
  // The books hold 187,500 more than the account, so the gap is an expense; the amount itself
  // stays positive.
  expect(reconcileInput(cash, 1_200_000, 1_012_500, '2024-05-10')).toMatchObject({
    kind: 'expense',
    amount: 187_500,
    note: 'تسوية: الرصيد الفعلي 1012.5 مقابل 1200 في التطبيق',
  })
  expect(reconcileInput(cash, 100, 150, '2024-05-10')).toMatchObject({ kind: 'income', amount: 50 })
  expect(reconcileInput(cash, 100, 100, '2024-05-10')).toBeNull()
})
