/*
 * Builds one set of accounts, records and a single dollar rate, and checks the whole net worth
 * answer for one day, including what must stay out of it.
 */
import { aPersonalAccount, aPersonalRate, aPersonalTxn, worthBooks } from '@/core/personal/testing/fixtures'
import { netWorth } from './netWorth'

it("adds up what is the owner's own on the day, and names what it cannot value", () => {
  const books = worthBooks({
    accounts: [
      aPersonalAccount({ id: 'dollars', currency: 'USD', opening: 100, archived: true }),
      aPersonalAccount({ id: 'euros', currency: 'EUR', opening: 40 }),
      aPersonalAccount({ id: 'empty', currency: 'GBP' }),
      aPersonalAccount({ id: 'cash', opening: 1_000 }),
      aPersonalAccount({ id: 'excluded', opening: 9_000, excluded: true }),
      aPersonalAccount({ id: 'held', opening: 9_000, custody: { person: 'خالد', side: 'held' } }),
    ],
    txns: [
      aPersonalTxn({ kind: 'lend', person: 'علي', amount: 300 }),
      aPersonalTxn({ kind: 'lend', accountId: undefined, amount: 9_000 }),
      aPersonalTxn({ amount: 100, price: 250 }),
      aPersonalTxn({ on: '2024-05-11', amount: 9_000 }),
    ],
    rates: [aPersonalRate({ rate: 7 })],
  })
  // Cash is 1_000 less 300 lent and 100 paid, and 100 dollars at 7 add 700 although that account
  // is archived. The rest is 250 less 100. Strict equality also proves that the euro line has no
  // `home` key, and the empty pound account gets no line.
  expect(netWorth(books, '2024-05-10')).toStrictEqual({
    accounts: 600 + 700,
    debts: 300,
    rests: 150,
    total: 1_450,
    byCurrency: [
      { currency: 'LYD', amount: 750, home: 750 },
      { currency: 'EUR', amount: 40 },
      { currency: 'USD', amount: 100, home: 700, rate: 7, rateOn: '2024-01-01' },
    ],
    missing: ['EUR'],
  })
})
