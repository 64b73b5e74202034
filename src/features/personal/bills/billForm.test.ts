/*
 * Checks the way from a bill to its form and back: a blank form with typed values, then a stored
 * bill that nobody touched.
 */
import { aPersonalBill } from '@/core/personal/testing/fixtures'
import { billFormOf, billInputOf, isWhole } from './billForm'

it('begins as a monthly bill of today, and is worth what its account counts in', () => {
  const blank = billFormOf(undefined, 'LYD', '2024-05-10')
  expect(blank).toMatchObject({ rhythm: 'monthly', startOn: '2024-05-10', remindDays: '3', currency: 'LYD' })
  const typed = { ...blank, name: 'استضافة', amount: '10.125', accountId: 'dollars' }
  expect([isWhole(blank, 'USD'), isWhole(typed, 'USD')]).toEqual([false, true])
  // Amounts are whole thousandths, and a typed dollar amount is rounded to cents: 10.125 becomes
  // 10.13, held as 10_130.
  expect(billInputOf(typed, 'USD')).toMatchObject({ amount: 10_130, currency: 'USD', accountId: 'dollars' })
})

it('gives back what nobody touched, also what its fields cannot show', () => {
  const bill = aPersonalBill({
    remindDays: 4,
    accountId: 'gone',
    currency: 'USD',
    amount: 10_125,
    note: 'شقة',
  })
  const { createdAt: _, ...fields } = bill
  // The stored 10_125 survives unrounded because the bill is handed in as well.
  expect(billInputOf(billFormOf(bill, 'LYD', '2030-01-01'), 'USD', bill)).toMatchObject(fields)
})
