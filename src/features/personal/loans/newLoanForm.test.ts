/*
 * Checks how the form of a new loan is filled, counted and handed in. `lending` builds a form with
 * loanFormOf, lays the fields of a case over it and counts the result with loanMoneyOf, so a case
 * names only what it changes. Amounts go in as typed text and are expected in thousandths: '500'
 * becomes 500_000.
 */
import { aPersonalAccount } from '@/core/personal/testing/fixtures'
import { type LoanBooks, type LoanForm, loanFormOf, loanInputOf, loanMoneyOf } from './newLoanForm'

/**
 * The held account stands first on purpose of the last test: a default that merely took the first
 * account would pick it. No rates are known here, so a rate can only come from the form.
 */
const BOOKS: LoanBooks = {
  accounts: [
    aPersonalAccount({ id: 'held', name: 'أمانة', custody: { person: 'علي', side: 'held' } }),
    aPersonalAccount(),
    aPersonalAccount({ id: 'dollars', name: 'دولار', currency: 'USD' }),
  ],
  rates: { home: 'LYD', rates: [], txns: [] },
}

const leg = (accountId: string, amount: string) => ({ id: accountId, accountId, amount })

function lending(fields: Partial<LoanForm>) {
  const form = { ...loanFormOf({ person: 'أحمد' }, BOOKS, '2026-03-20'), ...fields }
  return { form, money: loanMoneyOf(form, BOOKS) }
}

// With 7 dinars to the dollar, 500 dollars chosen to count in dinars make 3_500_000, and 150
// dinars with 20 dollars make 150 + 140 = 290_000. The first two cases exchange nothing, so their
// typed rate changes nothing.
it.each([
  { why: 'its account is in dollars', legs: [leg('dollars', '500')], currency: 'USD', total: 500_000 },
  { why: 'it moved no money', legs: [leg('', '500')], currency: 'LYD', total: 500_000 },
  {
    why: 'dinars were chosen for it',
    legs: [leg('dollars', '500')],
    chosen: 'LYD',
    currency: 'LYD',
    total: 3_500_000,
  },
  {
    why: 'dinars came first',
    legs: [leg('cash', '150'), leg('dollars', '20')],
    currency: 'LYD',
    total: 290_000,
  },
])('counts a loan in $currency when $why', ({ legs, chosen, currency, total }) => {
  const { money } = lending({ legs, currency: chosen, rates: { 'USD LYD': '7' } })
  expect(money).toMatchObject({ currency, total })
})

it('goes on with what was typed in the form of a record', () => {
  const start = { person: 'أحمد', account: 'dollars', amount: '20', on: '2026-03-18', note: 'للسيارة' }
  const form = loanFormOf(start, BOOKS, '2026-03-20')
  expect(form).toMatchObject({
    person: 'أحمد',
    legs: [{ accountId: 'dollars', amount: '20' }],
    on: '2026-03-18',
    note: 'للسيارة',
  })
})

it('starts with the money of the user himself, and hands in each sum with its rate', () => {
  expect(lending({}).form.legs).toMatchObject([{ accountId: 'cash' }])
  const { form, money } = lending({
    legs: [leg('cash', '150'), leg('dollars', '20')],
    rates: { 'USD LYD': '7' },
  })
  // Each sum stays in the currency of its own account: the 20 dollars are 20_000 and not 140_000.
  // Cash is already in the loan's currency and carries no rate.
  expect(loanInputOf(form, 'lent', money).legs).toEqual([
    { accountId: 'cash', amount: 150_000, rate: undefined },
    { accountId: 'dollars', amount: 20_000, rate: 7 },
  ])
})
