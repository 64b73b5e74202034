/*
 * Checks what a repayment settles, from the form through repaymentOf to the input that is handed
 * in. `booksWith` derives the loans from their transactions with loansOf, and `paying` fills a
 * form, lays the fields of a case over it and counts it for the side 'lent'. Amounts are typed as
 * text and expected in thousandths.
 */
import { loansOf } from '@/core/personal/loans'
import { aPersonalAccount, aPersonalRate, aPersonalTxn } from '@/core/personal/testing/fixtures'
import type { PersonalTxn } from '@/core/personal/transactions'
import {
  type RepayBooks,
  type RepayForm,
  repayFormOf,
  repayInputOf,
  repaymentOf,
  wholeText,
} from './repayForm'

const TODAY = '2026-03-20'

const account = (id: string, currency: string) => aPersonalAccount({ id, name: id, currency })

const ACCOUNTS = [account('dinars', 'LYD'), account('dollars', 'USD'), account('euros', 'EUR')]

/**
 * A loan made of a single transaction. loansOf gives it the id `loanId`, which is what `ticked`
 * and `loanIds` refer to.
 */
const lent = (loanId: string, on: string, amount: number, currency = 'LYD') =>
  aPersonalTxn({ id: `${loanId}-1`, kind: 'lend', on, amount, currency, person: 'أحمد', loanId })

/**
 * Without `rate` the book holds no rate of its own, so a case that exchanges money has to type
 * one.
 */
function booksWith(
  txns: readonly PersonalTxn[],
  home = 'LYD',
  rate?: { currency: string; rate: number },
): RepayBooks {
  const rates = rate ? [aPersonalRate({ ...rate, base: home })] : []
  return { accounts: ACCOUNTS, rates: { home, rates, txns }, loans: loansOf(txns, TODAY) }
}

/**
 * 100 dinars and then 50: together 150, with the older loan paid first.
 */
const OLDER = lent('older', '2026-01-01', 100_000)
const NEWER = lent('newer', '2026-02-01', 50_000)

/**
 * The name is written here without the hamza that the loans carry. The cases find their loans only
 * because personKey brings both spellings together.
 */
function paying(books: RepayBooks, fields: Partial<RepayForm>) {
  const form = { ...repayFormOf({ person: 'احمد', loan: undefined }, books, TODAY), ...fields }
  return { form, repayment: repaymentOf(form, 'lent', books) }
}

// 120 clears the older loan and leaves 20 for the newer; 160 is 10 more than both, and the problem
// names that excess. No `ticked` means all open loans, while an empty list means none. An empty
// amount raises no problem, even with nothing ticked.
it.each([
  { amount: '120', settles: [100_000, 20_000], problem: null },
  { amount: '160', settles: [100_000, 50_000], problem: 'بـ10 د.ل' },
  { amount: '20', ticked: ['newer'], settles: [20_000], problem: null },
  { amount: '20', ticked: [], settles: [], problem: 'اختر السلفة' },
  { amount: '', ticked: [], settles: [], problem: null },
])('spreads $amount over the ticked loans: $settles', ({ amount, ticked, settles, problem }) => {
  const { repayment } = paying(booksWith([OLDER, NEWER]), { accountId: 'dinars', amount, ticked })
  expect(repayment.plan.parts.map(({ loanAmount }) => loanAmount)).toEqual(settles)
  if (problem) expect(repayment.problem).toContain(problem)
  else expect(repayment.problem).toBeNull()
})

it.each([
  { of: 'dinars paid in dollars', loan: lent('a', TODAY, 700_000), account: 'dollars', rate: '6.9' },
  { of: 'dollars paid in dinars', loan: lent('a', TODAY, 99_990, 'USD'), account: 'dinars', rate: '6.873' },
  { of: 'dollars paid in euros', loan: lent('a', TODAY, 100_000, 'USD'), account: 'euros', rate: '1.17' },
])(
  'settles a loan of $of to the last thousandth with all that is left',
  ({ loan, account: accountId, rate }) => {
    const books = booksWith([loan])
    // The currency paid comes first and that of the loan second, the order in which repaymentOf
    // looks a rate up.
    const pair = `${accountId === 'dollars' ? 'USD' : accountId === 'euros' ? 'EUR' : 'LYD'} ${loan.currency}`
    const asked = { accountId, rates: { [pair]: rate } }
    // The first pass types no amount and only asks what would settle the loan; the second types
    // that text. 700 dinars at 6.9 are 101.449… dollars, so the text has to be taken for the whole
    // sum, or a remainder would stay open.
    const text = wholeText(paying(books, asked).repayment)
    const { repayment } = paying(books, { ...asked, amount: text })
    expect(repayment.problem).toBeNull()
    expect(repayment.plan).toMatchObject({ excess: 0, parts: [{ clears: true, loanAmount: loan.amount }] })
    expect(wholeText(repayment)).toBeUndefined()
  },
)

it('does not read the price of a dollar as that of a euro once another account is chosen', () => {
  const books = booksWith([lent('a', TODAY, 700_000)])
  const rates = { 'USD LYD': '7' }
  expect(paying(books, { accountId: 'dollars', amount: '10', rates }).repayment.problem).toBeNull()
  // Euros look for the pair 'EUR LYD', and the typed figure stands under 'USD LYD'.
  expect(paying(books, { accountId: 'euros', amount: '10', rates }).repayment.problem).toBe('اكتب سعر الصرف.')
})

it('counts the last rate as it is known, and not as its field rounds it', () => {
  // A dinar is the seventh part of a dollar, for which the field has four decimals.
  const books = booksWith([lent('a', TODAY, 700_000)], 'USD', { currency: 'LYD', rate: 1 / 7 })
  // 700 dinars at one seventh are exactly 100 dollars. At the 0.1429 that the field shows they
  // would be 100.03, and a payment of 100 would leave the loan open.
  const { repayment } = paying(books, { accountId: 'dollars', amount: '100' })
  expect(repayment).toMatchObject({ whole: 100_000, problem: null, rates: [{ text: '0.1429' }] })
})

it('pays no debt out of money that is held for somebody else, unless asked to', () => {
  const held = aPersonalAccount({ id: 'held', name: 'أمانة', custody: { person: 'علي', side: 'held' } })
  const books = { ...booksWith([OLDER]), accounts: [held, ...ACCOUNTS] }
  expect(paying(books, {}).form.accountId).toBe('dinars')
})

it('hands in the chosen loans in the order in which they are paid', () => {
  // Ticked with the newer loan first, to show that the order of the taps does not count.
  const { form, repayment } = paying(booksWith([OLDER, NEWER]), { amount: '120', ticked: ['newer', 'older'] })
  expect(repayInputOf(form, 'lent', repayment)).toMatchObject({
    amount: 120_000,
    loanIds: ['older', 'newer'],
  })
})
