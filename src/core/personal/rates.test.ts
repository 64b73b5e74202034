/*
 * Covers the path of an exchange rate from its source to its use. Single records are first asked
 * what rate they imply; then a book of saved and implied rates answers for a day, suggests a rate
 * for a form and values records. The last group changes the home currency, after which rates
 * written against the old one must no longer count.
 */
import { aPersonalRate, aPersonalTxn, worthBooks } from '@/core/personal/testing/fixtures'
import { convert, homeAmount, lastRate, pfRateProblem, rateOn, recordRates } from './rates'

const inDollars = { currency: 'USD', amount: 100_000 }

it.each([
  { rate: undefined, problem: 'اكتب سعر الصرف.' },
  { rate: 0, problem: 'اكتب سعر الصرف.' },
  { rate: 100_000, problem: null },
  { rate: 100_001, problem: 'سعر الصرف يبدو غير معقول. تأكّد من الرقم.' },
])('answers the rate $rate with $problem', ({ rate, problem }) => {
  // The upper limit itself is still accepted; the first number above it is not.
  expect(pfRateProblem(rate)).toBe(problem)
})

it.each([
  {
    record: 'dollars sold',
    txn: { kind: 'transfer', ...inDollars, toCurrency: 'LYD', toAmount: 980_000 },
    rate: 9.8,
  },
  {
    record: 'dollars bought',
    txn: { kind: 'transfer', amount: 980_000, toCurrency: 'USD', toAmount: 100_000 },
    rate: 9.8,
  },
  {
    record: 'dollars changed into euros',
    txn: { kind: 'transfer', ...inDollars, rate: 0.9, toCurrency: 'EUR', toAmount: 90_000 },
    rate: null,
  },
  { record: 'an expense with its rate', txn: { ...inDollars, rate: 7 }, rate: 7 },
  {
    record: 'dinars lent as dollars',
    txn: { kind: 'lend', amount: 500_000, loanCurrency: 'USD', loanAmount: 70_000 },
    rate: 7.143,
  },
  {
    record: 'dollars lent as dinars',
    txn: { kind: 'lend', ...inDollars, loanCurrency: 'LYD', loanAmount: 650_000 },
    rate: 6.5,
  },
  {
    record: 'dinars lent as a currency that is worth less',
    txn: { kind: 'lend', amount: 1, loanCurrency: 'USD', loanAmount: 9_000 },
    rate: 1 / 9_000,
  },
] as const)('reads $rate from $record', ({ txn, rate }) => {
  // A rate is home units for one foreign unit, whichever side of the exchange home is on. Loan
  // rates are rounded to three decimals, so 500_000 / 70_000 gives 7.143. Below 1 the inverse is
  // rounded instead: 1 / 9_000 survives, where plain rounding would make it 0. A transfer between
  // two foreign currencies says nothing about home.
  expect(recordRates(aPersonalTxn(txn), 'LYD')).toEqual(rate ? [{ currency: 'USD', rate }] : [])
})

describe('a book with saved and implied rates', () => {
  // The lists are deliberately not in order of date, and the rate of 3 has another base, so it
  // must never turn up in an answer.
  const book = worthBooks({
    rates: [
      aPersonalRate({ on: '2024-04-01', rate: 8 }),
      aPersonalRate({ on: '2024-03-01', rate: 7 }),
      aPersonalRate({ on: '2024-03-05', rate: 3, base: 'TND' }),
      aPersonalRate({ currency: 'EUR', rate: 10 }),
    ],
    txns: [
      aPersonalTxn({ ...inDollars, on: '2024-05-01', rate: 9 }),
      aPersonalTxn({ ...inDollars, on: '2024-02-01', rate: 6 }),
    ],
  })

  // On 1 February only the record's 6 is in force. From March on a saved rate wins, even in June,
  // when the record's 9 from May is more recent than the saved 8 from April.
  it.each([
    { day: '2024-01-31', answer: null },
    { day: '2024-02-01', answer: { rate: 6, on: '2024-02-01', source: 'record' } },
    { day: '2024-03-31', answer: { rate: 7, on: '2024-03-01', source: 'config' } },
    { day: '2024-06-01', answer: { rate: 8, on: '2024-04-01', source: 'config' } },
  ])('has on $day the rate $answer', ({ day, answer }) => {
    expect(rateOn(book, 'USD', day)).toEqual(answer)
  })

  it('suggests the most recent of both', () => {
    // Unlike `rateOn`, the suggestion goes by date alone, so here the record's 9 beats the saved
    // 8.
    expect(lastRate(book, 'USD')).toEqual({ rate: 9, on: '2024-05-01', source: 'record' })
    expect(lastRate(book, 'EUR')?.source).toBe('config')
  })

  it('values a record by its own rate, but never a transfer', () => {
    expect(homeAmount(aPersonalTxn({ ...inDollars, rate: 5 }), book)).toBe(500_000)
    // A transfer's own rate need not be a price in the home currency, so it is passed over and the
    // saved 8 applies.
    expect(homeAmount(aPersonalTxn({ ...inDollars, rate: 5, kind: 'transfer' }), book)).toBe(800_000)
  })

  it('converts through the home currency', () => {
    // 100_000 dollars at 8 are 800_000 at home, and divided by the euro's 10 they are 80_000.
    // Pounds have no rate, hence null.
    expect(convert(100_000, 'USD', 'EUR', book, '2024-06-01')).toBe(80_000)
    expect(convert(100_000, 'USD', 'GBP', book, '2024-06-01')).toBeNull()
  })
})

describe('after the home currency changed from dinars to euros', () => {
  const pricedInDinars = aPersonalTxn({ ...inDollars, rate: 7, rateBase: 'LYD' })

  // The record is in the book as well as being valued, so the null shows that its dinar rate is
  // refused twice: as its own rate and as an implied one.
  it.each([
    { record: 'priced in dinars has no value', txn: pricedInDinars, rates: [], value: null },
    {
      record: 'priced in dinars takes a newly saved rate',
      txn: pricedInDinars,
      rates: [aPersonalRate({ base: 'EUR', rate: 0.8 })],
      value: 80_000,
    },
    {
      record: 'priced in euros keeps its rate',
      txn: { ...pricedInDinars, rate: 0.9, rateBase: 'EUR' },
      rates: [],
      value: 90_000,
    },
  ])('a record $record', ({ txn, rates, value }) => {
    expect(homeAmount(txn, worthBooks({ home: 'EUR', rates, txns: [txn] }))).toBe(value)
  })
})
