/*
 * Checks the way from a saved account to its form and back to what is stored, without drawing any
 * screen.
 */
import { aPersonalAccount } from '@/core/personal/testing/fixtures'
import { accountFormOf, accountInputOf, isWhole } from './accountForm'

it('saves what was typed in the decimals of its currency, and an untouched balance below zero as it is', () => {
  // Dollars keep two decimals and amounts are stored in thousandths, so 12.345 becomes 12.35, or
  // 12_350.
  const opened = { ...accountFormOf(undefined, 'USD'), opening: '12.345' }
  expect(accountInputOf(opened)).toMatchObject({
    currency: 'USD',
    opening: 12_350,
    icon: null,
    custody: null,
  })

  const overdrawn = aPersonalAccount({ opening: -75_500, icon: 'sofa' })
  const form = accountFormOf(overdrawn, 'LYD')
  expect(accountInputOf(form, overdrawn)).toMatchObject({ opening: -75_500, icon: 'sofa' })
  // Emptying the field means zero, and must not bring back the saved -75_500.
  expect(accountInputOf({ ...form, opening: '', icon: undefined }, overdrawn)).toMatchObject({
    opening: 0,
    icon: null,
  })
})

it('begins as custody where a page asks for that, and then wants to know whose', () => {
  const held = accountFormOf(undefined, 'LYD', { custody: '1' })
  expect(held).toMatchObject({ isCustody: true, side: 'held' })
  // A name alone is not enough for custody.
  const named = { ...held, name: 'أمانة' }
  expect([isWhole(named), isWhole({ ...named, person: 'علي' })]).toEqual([false, true])
})
