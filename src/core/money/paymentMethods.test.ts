/*
 * Checks how payments are put into words and which method or bank account a form falls back on.
 * Rows of cases feed one callback for each subject, and its result is compared with exact Arabic
 * text or ids. The wording tests share one settings object and two sample payments, while the
 * tests of form defaults build their own method lists.
 */
import { leftToRight } from '@/core/values/arabicText'
import {
  defaultMethod,
  defaultPayoutMethod,
  invoicePaidHow,
  paidByLabel,
  pickBankAccount,
  pickMethod,
} from './paymentMethods'

const bankAccounts = [
  { id: 'b1', name: 'الساحل', last4: '4410' },
  { id: 'b2', name: 'الواحة' },
]
/**
 * An empty method list makes the code fall back on the four default methods, so `cash` is worded
 * by its default label, while `custom-1` is found nowhere and shows as its bare id.
 */
const settings = { paymentMethods: [], bankAccounts }
const [cash, transfer] = [{ method: 'cash' }, { method: 'bank', bankAccountId: 'b1' }]

describe('paidByLabel', () => {
  it.each([
    { payment: 'through a bank', paid: transfer, words: 'تحويل مصرفي · الساحل' },
    { payment: 'through a deleted bank', paid: { ...transfer, bankAccountId: 'gone' }, words: 'تحويل مصرفي' },
    { payment: 'out of credit', paid: { ...transfer, fromBalance: true }, words: 'من الرصيد' },
    { payment: 'out of a deposit', paid: { method: 'lease-deposit' }, words: 'من التأمين' },
    {
      payment: 'in dollars',
      paid: { ...cash, currency: 'USD', rate: 6.5, amountForeign: 500_000 },
      words: `نقدًا · ${leftToRight('$ 500 × 6.5')}`,
    },
    { payment: 'without a method', paid: {}, words: 'نقدًا' },
    { payment: 'by a deleted method', paid: { method: 'custom-1' }, words: 'custom-1' },
  ])('words a payment $payment', ({ paid, words }) => {
    // The bank's name follows the method only while the account exists and the money is not from
    // credit: the `fromBalance` case still names `b1`, yet its words leave the bank out. In the
    // dollar case, 500_000 is worded as 500, so foreign amounts are held in thousandths.
    expect(paidByLabel(paid, settings)).toBe(words)
  })
})

describe('invoicePaidHow', () => {
  it.each([
    { sale: 'that was free', remaining: 0, paymentType: 'cash', payments: [], words: 'نقدًا' },
    { sale: 'free but on credit', remaining: 0, paymentType: 'credit', payments: [], words: 'آجل' },
    { sale: 'not paid at all', remaining: 10, paymentType: 'cash', payments: [], words: 'آجل' },
    { sale: 'paid twice alike', remaining: 0, paymentType: 'credit', payments: [cash, cash], words: 'نقدًا' },
    {
      sale: 'paid in part, in two ways',
      remaining: 10,
      paymentType: 'credit',
      payments: [cash, transfer],
      words: 'نقدًا وتحويل مصرفي · الساحل، والباقي آجل',
    },
    {
      sale: 'paid anew once its cheque had bounced',
      remaining: 0,
      paymentType: 'credit',
      payments: [{ method: 'cheque', bounced: true }, cash],
      words: 'نقدًا',
    },
  ])('words a sale $sale', ({ payments, words, ...invoice }) => {
    // Equal labels are merged before joining, so two cash payments read as one. The bounced cheque
    // is dropped first; were it kept, its label would stand beside the cash.
    expect(invoicePaidHow(invoice, payments, settings)).toBe(words)
  })
})

describe('the method that a form starts on', () => {
  it.each([
    { business: 'without a list', shown: [], hidden: [], payment: 'cash', payout: 'bank' },
    { business: 'that hid them all', shown: [], hidden: ['cash', 'wallet'], payment: 'cash', payout: 'bank' },
    { business: 'of cash and cards', shown: ['card', 'cash'], hidden: [], payment: 'cash', payout: 'bank' },
    {
      business: 'that hid cash and bank',
      shown: ['card', 'wallet'],
      hidden: ['cash', 'bank'],
      payment: 'card',
      payout: 'wallet',
    },
  ])('in a business $business', ({ shown, hidden, payment, payout }) => {
    // Hidden entries come first, so a default that ignored the flag would land on one of them. A
    // list of only hidden methods is still a stored list, so the defaults don't replace it:
    // nothing is visible, and the form starts on `cash` by name alone.
    const methods = [
      ...hidden.map((id) => ({ id, label: id, hidden: true })),
      ...shown.map((id) => ({ id, label: id })),
    ]
    // With cash and bank hidden, a payment takes the first visible method, `card`. Payouts never
    // travel by card, so theirs is `wallet`.
    expect([defaultMethod(methods), defaultPayoutMethod(methods)]).toEqual([payment, payout])
  })
})

it('shows the chosen bank account while it exists, and none for money that reaches no bank', () => {
  expect(pickBankAccount('bank', 'b2', bankAccounts, 'in')).toBe('b2')
  // A card payment going out reaches the bank at once, so the deleted account gives way to the
  // first one. Card money coming in does not, so even an existing account is ignored.
  expect(pickBankAccount('card', 'gone', bankAccounts, 'out')).toBe('b1')
  expect(pickBankAccount('card', 'b2', bankAccounts, 'in')).toBeUndefined()
})

it.each([
  { chosen: 'bank', usual: undefined, shown: 'bank' },
  { chosen: 'hidden', usual: undefined, shown: 'cash' },
  { chosen: 'hidden', usual: 'hidden', shown: 'hidden' },
  { chosen: undefined, usual: 'hidden', shown: 'hidden' },
  { chosen: 'cash', usual: 'hidden', shown: 'cash' },
])('moves money by $shown where $chosen was chosen on a form that began with $usual', (form) => {
  // `bank` stands first, so a result of `cash` shows that cash is preferred over mere position.
  // `hidden` is not offered and survives only as the method the form began with.
  const offered = ['bank', 'cash'].map((id) => ({ id, label: id }))
  expect(pickMethod(form.chosen, offered, form.usual)).toBe(form.shown)
})
