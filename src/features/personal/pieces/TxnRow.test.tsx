/*
 * Renders `TxnRow` with small fixtures and checks the words, figures and colours a reader sees. It
 * covers the two sides of a transfer, the rest of a price paid in parts, and a debt that names no
 * account.
 */
import { render, screen } from '@testing-library/react-native'

import { aPersonalAccount, aPersonalTxn } from '@/core/personal/testing/fixtures'
import type { PersonalTxn } from '@/core/personal/transactions'
import { light } from '@/ui/theme/tokens'
import { TxnRow } from './TxnRow'

/**
 * The two accounts are the ends of the exchange below, found by their ids.
 */
const accounts = [
  aPersonalAccount({ id: 'cash', name: 'نقدًا' }),
  aPersonalAccount({ id: 'usd', name: 'دولار', currency: 'USD' }),
]

/**
 * The two sides differ in amount and currency, so the figure on screen proves which side was
 * drawn.
 */
const exchange = aPersonalTxn({
  kind: 'transfer',
  accountId: 'usd',
  currency: 'USD',
  amount: 100_000,
  toAccountId: 'cash',
  toAmount: 480_000,
  toCurrency: 'LYD',
})

/**
 * Unless told otherwise, the record is the only one in the books, so no later payment can count
 * towards its price.
 */
const show = (txn: PersonalTxn, from?: string, txns = [txn]) =>
  render(<TxnRow txn={txn} accounts={accounts} categories={[]} txns={txns} from={from} />)

// The same record is shown three ways: as an inflow, as an outflow, and as a move when `from` is
// absent. The colour tells the last two apart, as their title and figure are equal.
it.each([
  { seen: 'from where it went', from: 'cash', title: 'تحويل من دولار', figure: /480/, colour: light.paid },
  { seen: 'from where it came', from: 'usd', title: 'تحويل إلى نقدًا', figure: /100/, colour: light.ink },
  {
    seen: 'among all records',
    from: undefined,
    title: 'تحويل إلى نقدًا',
    figure: /100/,
    colour: light.inkSoft,
  },
])('shows an exchange $seen', ({ from, title, figure, colour }) => {
  show(exchange, from)
  expect(screen.getByText(title)).toBeOnTheScreen()
  expect(screen.getByText(figure)).toHaveStyle({ color: colour })
})

// Amounts read in thousandths: 650_000 shows as 650. The deposit of 100 leaves 550, and a second
// record of 550 with `restOf` set to the deposit's id brings the rest to nothing.
it('tells what is left of a price until later payments cover it', () => {
  const deposit = aPersonalTxn({ id: 'sofa', amount: 100_000, price: 650_000, restWhen: 'عند الاستلام' })
  show(deposit)
  expect(screen.getByText('عربون من 650، الباقي 550 عند الاستلام')).toBeOnTheScreen()

  const rest = aPersonalTxn({ id: 'rest', amount: 550_000, restOf: 'sofa' })
  show(deposit, undefined, [deposit, rest])
  expect(screen.getByText('دُفع الثمن كاملًا 650')).toBeOnTheScreen()
})

// The pattern is anchored at the start and ends in the separator, so the words must come first
// with another part, the day, after them.
it('says of a debt without an account that it stood before', () => {
  show(aPersonalTxn({ kind: 'lend', person: 'خالد', accountId: undefined }))
  expect(screen.getByText(/^دين قائم من قبل · /)).toBeOnTheScreen()
})
