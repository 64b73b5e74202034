/*
 * Checks the grouping of debt records by person and their totals in the home currency. One list of
 * people is built when the module loads and is shared by both tests.
 */
import { aPersonalRate, aPersonalTxn, worthBooks } from '@/core/personal/testing/fixtures'
import { debtsByPerson, debtTotals } from './debts'

/**
 * The records are out of date order on purpose. The loan of 700 is counted as 100 USD, and the
 * record with a blank person belongs to nobody and is dropped.
 */
const people = debtsByPerson([
  aPersonalTxn({ kind: 'collect', person: ' عبدالله ', on: '2024-05-02', amount: 300 }),
  aPersonalTxn({ kind: 'lend', person: 'عبد الله', on: '2024-05-01', amount: 1_000 }),
  aPersonalTxn({
    kind: 'borrow',
    person: 'أحمد',
    on: '2024-04-01',
    amount: 700,
    loanCurrency: 'USD',
    loanAmount: 100,
  }),
  aPersonalTxn({ kind: 'borrow', person: 'احمد', on: '2024-04-01', amount: 9, currency: 'EUR' }),
  aPersonalTxn({ kind: 'borrow', person: 'سالم', on: '2024-06-01', amount: 50 }),
  aPersonalTxn({ kind: 'repay', person: 'سالم', on: '2024-06-02', amount: 50 }),
  aPersonalTxn({ kind: 'lend', person: ' ' }),
])

it('gathers the spellings of a name, and puts the settled last', () => {
  expect(people.map(({ name, owes, last }) => [name, Object.fromEntries(owes), last])).toEqual([
    ['عبدالله', { LYD: 700 }, '2024-05-02'],
    ['احمد', { USD: -100, EUR: -9 }, '2024-04-01'],
    ['سالم', {}, '2024-06-02'],
  ])
})

it('never nets what is owed to the user against what he owes', () => {
  const totals = debtTotals(people, worthBooks({ rates: [aPersonalRate({ rate: 8 })] }), '2024-07-01')
  // The 100 USD at rate 8 make 800; the 9 EUR have no rate, so they are only named.
  expect(totals).toEqual({ owedToYou: 700, youOwe: 800, missing: ['EUR'] })
})
