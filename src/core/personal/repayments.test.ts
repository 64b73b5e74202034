/*
 * Checks how one payment is spread over several loans, possibly in other currencies. A plan takes
 * the loans in the order given and reports the part for each, the money left over and the
 * currencies that lack a rate; `repayProblem` turns such a plan into a message or null. The other
 * cases cover the reverse sum, from a loan to the payment it needs, and the order in which loans
 * are offered.
 */
import { aPersonalTxn } from '@/core/personal/testing/fixtures'
import { loansOf } from './loans'
import { paymentFor, planRepayment, repayOrder, repayProblem } from './repayments'

const inDinars = { id: 'dinars', currency: 'LYD', left: 100_000 }
const inDollars = { id: 'dollars', currency: 'USD', left: 50_000 }

/**
 * The payment and the home currency are both dinars here, and without `rates` the dollar loan
 * cannot be converted.
 */
const planned = (amount: number, loans = [inDinars, inDollars], rates = {}) =>
  planRepayment(amount, 'LYD', loans, rates, 'LYD')

it('pays the loans in their order, across currencies, and says what none of them takes', () => {
  expect(planned(450_000, undefined, { USD: 7 })).toEqual({
    parts: [
      { loanId: 'dinars', amount: 100_000, loanAmount: 100_000, loanCurrency: 'LYD', clears: true },
      { loanId: 'dollars', amount: 350_000, loanAmount: 50_000, loanCurrency: 'USD', clears: true },
    ],
    excess: 0,
    needRate: [],
  })
  // After the dinar loan 70_000 remain, which at 7 pay 10_000 of the 50_000 dollars, so that loan
  // stays open.
  expect(planned(170_000, undefined, { USD: 7 }).parts[1]).toMatchObject({
    loanAmount: 10_000,
    clears: false,
  })
  expect(planned(101_000, [inDinars])).toMatchObject({ parts: [{ clears: true }], excess: 1_000 })
})

it.each([
  { why: 'no amount', amount: 0, loans: [inDinars], problem: 'اكتب المبلغ.' },
  { why: 'no loan', amount: 5, loans: [], problem: 'اختر السلفة التي تُردّ.' },
  {
    why: 'no rate, though others take it',
    amount: 200_000,
    loans: [inDinars, inDollars],
    problem: 'اكتب سعر الصرف.',
  },
  {
    why: 'money left over',
    amount: 100_005,
    loans: [inDinars],
    problem: 'المبلغ أكبر مما بقي على السلف المختارة بـ5 LYD. اختر سلفة أخرى أو صحّح المبلغ.',
  },
  { why: 'all well', amount: 100_000, loans: [inDinars], problem: null },
])('answers $why with $problem', ({ amount, loans, problem }) => {
  const text = (excess: number, code: string) => `${excess} ${code}`
  // With 200_000 the dinar loan takes half and the remainder waits for a dollar rate, so the
  // message asks for the rate.
  expect(repayProblem(amount, planned(amount, loans), loans, 'LYD', text)).toBe(problem)
})

it('reads the rate as its label words it', () => {
  // The first currency is the one paid with, the second the loan's. A loan of 700_000 dinars takes
  // 100_000 dollars at 7, and the reverse multiplies. With neither at home, 0.9 means euros for
  // one dollar, so 90_000 / 0.9 gives 100_000.
  expect(paymentFor(700_000, 'USD', 'LYD', 'LYD', 7)).toBe(100_000)
  expect(paymentFor(100_000, 'LYD', 'USD', 'LYD', 7)).toBe(700_000)
  expect(paymentFor(90_000, 'USD', 'EUR', 'LYD', 0.9)).toBe(100_000)
  expect(paymentFor(1, 'USD', 'LYD', 'LYD')).toBeNull()
})

it('settles a rest that is worth less than the smallest amount', () => {
  // Two thousandths of a dinar are about 0.29 thousandths of a dollar, which would round to 0. The
  // loan still costs 1, so 4 of the 5 are left over.
  const plan = planRepayment(5, 'USD', [{ ...inDinars, left: 2 }], { LYD: 7 }, 'LYD')
  expect(plan).toMatchObject({ parts: [{ amount: 1, loanAmount: 2, clears: true }], excess: 4 })
})

it('exchanges the money as one sum, however many loans it settles', () => {
  const loans = [700_000, 292_000].map((left) => ({ ...inDinars, id: `${left}`, left }))
  // 110 dollars are 781 dinars, and no thousandth less for being spread over two loans.
  const { parts } = planRepayment(110_000, 'USD', loans, { LYD: 7.1 }, 'LYD')
  // Converting loan by loan would charge 98_592 for the first, leaving 11_408, which is only
  // 80_997 dinars and not 81_000.
  expect(parts.map(({ loanAmount }) => loanAmount)).toEqual([700_000, 81_000])
})

it('puts the loans in the paying currency first, and of each group the oldest', () => {
  const lent = (id: string, on: string, currency = 'LYD') =>
    aPersonalTxn({ id, on, currency, kind: 'lend', person: 'علي' })
  const loans = loansOf(
    [lent('c', '2024-05-03'), lent('a', '2024-05-01', 'USD'), lent('b', '2024-05-02')],
    '2024-06-01',
  )
  // The oldest loan, `a`, comes last because it is in dollars; age decides only within a group.
  expect(repayOrder(loans, 'علي', 'lent', 'LYD').map(({ id }) => id)).toEqual(['b', 'c', 'a'])
})
