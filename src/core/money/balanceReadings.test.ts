/*
 * Checks that signed balances and ledger lines turn into the right word, amount and colour. The
 * sign alone does not settle the colour: 1,500 owed by a customer is shown as debt, while 700 owed
 * to the owner himself is shown as paid.
 */
import {
  accountBalanceReading,
  accountMovement,
  balanceReading,
  personDebtReading,
  supplierBalanceReading,
} from './balanceReadings'

it.each([
  ['a customer who owes', balanceReading(1_500), '', 1_500, 'text-debt'],
  ['a customer in credit', balanceReading(-1_500), 'رصيد له', 1_500, 'text-paid'],
  ['a supplier who is paid up', supplierBalanceReading(0), 'مسدَّد', 0, 'text-paid'],
  ['a supplier who was overpaid', supplierBalanceReading(-250), 'لنا', 250, 'text-paid'],
  ['a debit account on its other side', accountBalanceReading(-100, 'debit'), 'دائن', 100, 'text-debt'],
  ['an empty account', accountBalanceReading(0, 'credit'), 'لا رصيد', 0, 'text-ink'],
  ['a person who owes the owner', personDebtReading(700), 'عليه', 700, 'text-paid'],
])('reads %s', (_whose, reading, word, amount, tone) => {
  expect(reading).toEqual({ word, amount, tone, settled: amount === 0 })
})

// The direction depends on the debit alone, but `rising` follows the account's normal side. An
// empty line falls to "credits" and does not rise.
it.each([
  { debit: 0, credit: 300, normal: 'credit', direction: 'credits', rising: true },
  { debit: 300, credit: 0, normal: 'credit', direction: 'owes', rising: false },
  { debit: 0, credit: 0, normal: 'debit', direction: 'credits', rising: false },
] as const)('a line of $debit and $credit on a $normal account', ({ debit, credit, normal, ...expected }) => {
  // One side is zero in each row, so the sum is the amount of the other.
  expect(accountMovement(debit, credit, normal)).toMatchObject({ ...expected, amount: debit + credit })
})
