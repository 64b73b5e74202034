import { aPartyEntry } from '@/core/sales/testing/fixtures'
import { blankAmount, bookedAmount, typedAmountOf } from './typedAmount'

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

it.each([{ amount: 12_345 }, { amount: 48_523, currency: 'USD', rate: 4.8523, amountForeign: 10_000 }])(
  'books a stored amount again as it is until its text is changed (%#)',
  (stored) => {
    const { amount, foreign } = bookedAmount(typedAmountOf(aPartyEntry(stored), 2), 2)
    expect({ amount, ...foreign }).toEqual(stored)
    expect(bookedAmount({ ...blankAmount(), typed: '3' }, 2)).toEqual({ amount: 3_000 })
  },
)
