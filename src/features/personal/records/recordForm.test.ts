/*
 * Takes a form along the way it goes in use: `openingForm` fills it, typed fields are laid over
 * it, `moneyOf` works out the figures and `inputOf` makes what is saved. Other tests stop at the
 * form and choose accounts with `withAccount` and `withTarget`. Home is LYD and a dollar is worth
 * 7 of it. Stored amounts are in thousandths, so 700,000 is the text 700, or 100 in dollars.
 */
import { rateBookOf } from '@/core/personal/rates'
import { restOfTxn } from '@/core/personal/rests'
import {
  aPersonalAccount,
  aPersonalBill,
  aPersonalRate,
  aPersonalTxn,
} from '@/core/personal/testing/fixtures'
import type { PersonalTxn } from '@/core/personal/transactions'
import type { RecordStart } from '@/features/personal/rowActions/openRecord'
import {
  inputOf,
  moneyOf,
  openingForm,
  type RecordForm,
  type RecordSubject,
  restPayers,
  withAccount,
  withTarget,
} from './recordForm'

const due = '2024-06-10'

/**
 * The held account stands first, so a choice by position alone would take it. The tests name these
 * ids and count on `usd` being the one account in a foreign currency.
 */
const accounts = [
  aPersonalAccount({ id: 'amana', name: 'أمانة', custody: { person: 'علي', side: 'held' } }),
  aPersonalAccount({ id: 'cash' }),
  aPersonalAccount({ id: 'bank', kind: 'bank', name: 'مصرف' }),
  aPersonalAccount({ id: 'usd', currency: 'USD', name: 'دولار' }),
]

/**
 * The records go into the rate book because the form reads them from there, both to find the usual
 * account and to judge a loan.
 */
function books(txns: readonly PersonalTxn[] = []) {
  return { accounts, rates: rateBookOf({ pfTxns: txns, pfRates: [aPersonalRate({ rate: 7 })] }, 'LYD') }
}

/** What is saved when a form is opened so, and this is typed. */
function saved(
  { typed = {}, ...start }: RecordStart & { typed?: Partial<RecordForm> },
  subject: RecordSubject = {},
  txns: readonly PersonalTxn[] = [],
) {
  // Typed fields are laid over the finished form without passing through `withAccount`, so an
  // account typed here converts no amount and clears no rate.
  const form = { ...openingForm(start, subject, books(txns), '2024-06-01'), ...typed }
  return inputOf(form, moneyOf(form, subject, books(txns)), subject)
}

it('begins with the account that such a record moved last, and never with money that is held for somebody', () => {
  const paidByBank = aPersonalTxn({ accountId: 'bank' })
  // An expense too, but its account is in custody and so not among the usual ones: the search goes
  // on to the bank. No income was recorded at all, so that kind falls back to the default account.
  const forAli = aPersonalTxn({ id: 'later', on: '2024-05-11', accountId: 'amana' })
  expect(saved({ kind: 'expense' }, {}, [paidByBank, forAli]).accountId).toBe('bank')
  expect(saved({ kind: 'income' }, {}, [paidByBank, forAli]).accountId).toBe('cash')
})

// Dollars have two decimals: 12.345 is rounded to 12.35, which is stored as 12,350.
it.each([
  {
    kept: 'an amount in the decimals of its currency',
    typed: { accountId: 'usd', amount: '12.345' },
    amount: 12_350,
  },
  { kept: 'the last rate where none is typed', typed: { accountId: 'usd', amount: '10' }, rate: 7 },
  { kept: 'the typed rate before it', typed: { accountId: 'usd', amount: '10', rate: '7.4' }, rate: 7.4 },
  { kept: 'no rate at home', typed: { amount: '10', rate: '7.4' }, rate: 7.4 },
])('keeps $kept', ({ typed, amount, rate }) => {
  // A figure that a case leaves out is not checked. Passed on as undefined, it would demand that
  // the result has none.
  expect(saved({ kind: 'expense', typed })).toMatchObject({
    ...(amount !== undefined && { amount }),
    ...(rate !== undefined && { rate }),
  })
})

// A hundred dollars arrive as 700 at the rate of 7, and as 720 at 7.2. Once 690 is typed as the
// arrival, no rate is proposed.
it.each([
  { arrives: 'what the rate says', typed: {}, toAmount: 700_000, rate: 7 },
  { arrives: 'what the typed rate says', typed: { rate: '7.2' }, toAmount: 720_000, rate: 7.2 },
  { arrives: 'the typed amount, which is its own rate', typed: { toAmount: '690' }, toAmount: 690_000 },
])('lets a transfer between currencies arrive as $arrives', ({ typed, toAmount, rate }) => {
  const input = saved({ kind: 'transfer', account: 'usd', to: 'cash', typed: { amount: '100', ...typed } })
  expect(input).toMatchObject({ toAccountId: 'cash', toAmount })
  // Checked apart from the object above, so that the case without a rate demands that none is
  // saved.
  expect(input.rate).toBe(rate)
})

it('gives back all that a record holds when only its note is changed', () => {
  // The amount is finer than the two decimals of a dollar, so reading its text alone would give
  // 12,350. It comes back whole because `moneyOf` hands the stored amount to the parser.
  const txn = aPersonalTxn({
    accountId: 'usd',
    currency: 'USD',
    amount: 12_345,
    // A price in the home of that day, and not the last rate.
    rate: 5.4,
    rateBase: 'EUR',
    categoryId: 'food',
    payee: 'نجار',
    tags: ['سفر', 'عمل حر'],
    price: 50_000,
    restOn: '2024-07-01',
    billId: 'rent',
    billDue: '2024-05-10',
    ref: '778',
  })
  // These three are not given back: `inputOf` leaves the currency to the account, and returns
  // neither of the others.
  const { createdAt, currency, rateBase, ...fields } = txn
  const input = saved({ id: txn.id, typed: { note: 'مع الضمان' } }, { saved: txn }, [txn])
  expect(input).toMatchObject({ ...fields, tags: expect.anything(), note: 'مع الضمان' })
  // The tags are joined with a comma and a space but split at the comma, so the second one comes
  // back with a space before it.
  expect(input.tags?.map((tag) => tag.trim())).toEqual(txn.tags)
})

it('proposes what a bill costs in the currency of the account that pays it', () => {
  const bill = aPersonalBill({ amount: 700_000, accountId: 'usd' })
  const payment = { bill, due }
  expect(openingForm({}, { payment }, books(), '2024-06-01')).toMatchObject({
    accountId: 'usd',
    amount: '100',
  })
})

// The two ways by which `withAccount` converts an amount: a bill being paid, or a stored record
// that belongs to a loan.
it.each<{ of: string; subject: RecordSubject }>([
  {
    of: 'a bill',
    subject: { payment: { bill: aPersonalBill({ amount: 700_000, accountId: 'cash' }), due } },
  },
  {
    of: 'a repayment',
    subject: { saved: aPersonalTxn({ kind: 'collect', amount: 700_000, accountId: 'cash', loanId: 'l' }) },
  },
])(
  'gives the amount of $of its worth in each account that is chosen, and leaves a typed one',
  ({ subject }) => {
    const opening = openingForm({}, subject, books(), '2024-06-01')
    const choose = (form: RecordForm, id: string) => withAccount(form, id, opening, subject, books())
    const inDollars = choose(opening, 'usd')
    // Each proposal is worked out from the opening form and not from the last one shown, so going
    // to dollars and back gives 700 again without adding up roundings. An amount of 90 is not what
    // was proposed, so it counts as typed.
    expect([inDollars.amount, choose(inDollars, 'bank').amount]).toEqual(['100', '700'])
    expect(choose({ ...inDollars, amount: '90' }, 'bank').amount).toBe('90')
  },
)

it('keeps the typed rate, and what arrived, when an account is chosen that stands there already', () => {
  const start = { kind: 'transfer', account: 'usd', to: 'cash' } as const
  const opening = openingForm(start, {}, books(), '2024-06-01')
  const form = { ...opening, amount: '100', rate: '7.4', toAmount: '690' }
  const choose = (id: string) => withAccount(form, id, opening, {}, books())
  // Choosing the account that stands there returns the form untouched; another one clears the
  // rate, so that the last known one is proposed again.
  expect([choose('usd').rate, choose('bank').rate]).toEqual(['7.4', undefined])
  expect([withTarget(form, 'cash').toAmount, withTarget(form, 'bank').toAmount]).toEqual(['690', ''])
})

it('pays the rest of a price from an account in its currency, for the same thing', () => {
  // Of the price of 30,000 the purchase itself paid 10,000, which leaves the 20,000 expected
  // below.
  const purchase = aPersonalTxn({ id: 'sofa', accountId: 'cash', categoryId: 'home', price: 30_000 })
  const subject = { rest: restOfTxn(purchase, [purchase]) ?? undefined }
  expect(saved({ restOf: 'sofa' }, subject, [purchase])).toMatchObject({
    accountId: 'cash',
    amount: 20_000,
    categoryId: 'home',
    restOf: 'sofa',
  })
  const payment = aPersonalTxn({ accountId: 'cash', restOf: 'sofa' })
  for (const paying of [subject, { saved: payment }]) {
    // Currency decides here and custody does not, so the held account may pay while the dollars
    // may not. Sorted, because the account of a stored payment comes first in the set.
    expect([...(restPayers(paying, accounts) ?? [])].sort()).toEqual(['amana', 'bank', 'cash'])
  }
})
