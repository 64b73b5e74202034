/*
 * Checks the way from the text of a form to an amount in the books and back, and the guesses that
 * help to fill the form. Amounts are whole thousandths, so 12.5 is 12,500. An amount in another
 * currency is booked in dinars by its rate and keeps its foreign figures beside them.
 */
import { aPartyEntry } from '@/core/sales/testing/fixtures'
import { blankAmount, bookedAmount, isLikelyRate, settledAtFirst, typedAmountOf } from './typedAmount'

// 100 dollars are 100,000 thousandths, and at 4.85 they book 485,000. An empty amount returns
// before the rate is looked at, so a blank form shows no problem even without a rate.
it.each([
  { typed: '١٢٫٥', currency: 'LYD', rate: '', booked: { amount: 12_500 } },
  {
    typed: '100',
    currency: 'USD',
    rate: '4.85',
    booked: { amount: 485_000, foreign: { currency: 'USD', rate: 4.85, amountForeign: 100_000 } },
  },
  {
    typed: '100',
    currency: 'USD',
    rate: '',
    booked: { amount: 0, problem: 'اكتب سعر الصرف الذي اشتريت به.' },
  },
  {
    typed: '100',
    currency: 'USD',
    rate: '10001',
    booked: { amount: 0, problem: 'سعر الصرف يبدو غير معقول. تأكّد من الرقم.' },
  },
  { typed: ' ', currency: 'USD', rate: '', booked: { amount: 0 } },
])('books "$typed" $currency at "$rate"', ({ booked, ...typed }) => {
  expect(bookedAmount(typed, 3)).toEqual(booked)
})

// 12,345 has three decimals but is shown with two, so reading its text again would lose the last
// one. The stored amount travels along as "filled" and is used while the text is unchanged.
it.each([{ amount: 12_345 }, { amount: 48_523, currency: 'USD', rate: 4.8523, amountForeign: 10_000 }])(
  'books a stored amount again as it is until its text is changed (%#)',
  (stored) => {
    const { amount, foreign } = bookedAmount(typedAmountOf(aPartyEntry(stored), 2), 2)
    expect({ amount, ...foreign }).toEqual(stored)
    expect(bookedAmount({ ...blankAmount(), typed: '3' }, 2)).toEqual({ amount: 3_000 })
  },
)

// The debt stands at 3,968,000 / 640,000 = 6.2. Likely is from 0.9 to 1.6 times that, or 5.58 to
// 9.92: more room is left for a rise than for a fall.
it.each([
  { rate: 5, isLikely: false },
  { rate: 5.9, isLikely: true },
  { rate: 8.5, isLikely: true },
  { rate: 12, isLikely: false },
])('takes $rate for a likely rate of a debt at 6.2: $isLikely', ({ rate, isLikely }) => {
  expect(isLikelyRate(rate, { owed: 640_000, booked: 3_968_000 })).toBe(isLikely)
})

describe('a cheque of 7,000 dinars is first taken to pay', () => {
  const inDinars = (owed: number) => ({ currency: 'LYD', owed, booked: owed })
  const inDollars = (owed: number, rate: number) => ({ currency: 'USD', owed, booked: owed * rate })

  // A debt is taken as paid whole when the amount is within 5% of what it is booked at. 1,000
  // dollars at 6.8 are 6,800 dinars, 200 away where 340 are allowed. At 6.2 they are 6,200, and
  // 800 is more than the 310 allowed, so the field stays empty for the user.
  it.each([
    {
      what: 'all dollars that are owed, at a rate that has risen',
      debts: [inDollars(1_000_000, 6.8)],
      pays: '1000',
    },
    {
      what: 'dollars, though a few dinars are owed too',
      debts: [inDinars(5_000), inDollars(1_000_000, 6.8)],
      pays: '1000',
    },
    { what: 'some dollars of a debt that it is too small for', debts: [inDollars(1_400_000, 6.2)], pays: '' },
    { what: 'some dollars of a debt that it is too large for', debts: [inDollars(1_000_000, 6.2)], pays: '' },
    {
      what: 'some dollars, where it is more than the dinars that are owed too',
      debts: [inDinars(100_000), inDollars(9_000_000, 5)],
      pays: '',
    },
  ])('$what', ({ debts, pays }) => {
    expect(settledAtFirst(7_000_000, debts)).toMatchObject({ currency: 'USD', typed: pays })
  })

  // Dinars are looked at first, so they win even where the dollars would match exactly. In the
  // last case both debts come to 7,000.340, and a difference below one dinar counts as none.
  it.each([
    { what: 'are enough', debts: [inDinars(7_000_000), inDollars(1_000_000, 7)] },
    { what: 'are all that is owed', debts: [inDinars(100_000)] },
    {
      what: 'are owed beside dollars, and it pays both',
      debts: [inDinars(2_000_340), inDollars(1_000_000, 5)],
    },
  ])('dinars, where they $what', ({ debts }) => {
    expect(settledAtFirst(7_000_000, debts)).toMatchObject({ currency: 'LYD' })
  })
})
