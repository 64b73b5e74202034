/*
 * Checks which picture an account, category or goal ends up with, and that picture ids are unique
 * and recognized. Each row names the reason that should decide, from the record's own choice down
 * to the general fallback.
 */
import {
  aPersonalCategory as aCategory,
  aPersonalGoal as aGoal,
  aPersonalAccount as anAccount,
} from '@/core/personal/testing/fixtures'
import { accountIcon, categoryIcon, goalIcon, isPfIcon, PF_ICONS, pfIcon } from './icons'

// The row with a word that begins like an article passes because the table's words are folded just
// as the name is: both sides lose the same two letters.
it.each([
  { of: 'a word of its name', icon: categoryIcon(aCategory({ name: 'فاتورة الكهرباء' })), id: 'lightbulb' },
  { of: 'the earlier row', icon: categoryIcon(aCategory({ name: 'مطاعم وكافيه' })), id: 'scooter' },
  { of: 'a word that begins like an article', icon: goalIcon(aGoal({ name: 'إلكترونيات' })), id: 'devices' },
  {
    of: 'no word, for only a part of one fits',
    icon: categoryIcon(aCategory({ name: 'مطعمنا' })),
    id: 'box',
  },
  { of: 'its kind', icon: categoryIcon(aCategory({ name: 'أرباح', kind: 'income' })), id: 'hand-money' },
  {
    of: 'its built-in key',
    icon: categoryIcon(aCategory({ id: 'seed-food', name: 'سفر' })),
    id: 'cart-large',
  },
  {
    of: 'its name, where the key is unknown',
    icon: categoryIcon(aCategory({ id: 'seed-old', name: 'سفر' })),
    id: 'suitcase',
  },
  { of: 'its own choice', icon: accountIcon(anAccount({ kind: 'card', icon: 'sofa' })), id: 'sofa' },
  {
    of: 'its kind, as its choice is gone',
    icon: accountIcon(anAccount({ icon: 'gone' })),
    id: 'wallet-money',
  },
  { of: 'nothing', icon: goalIcon(aGoal({ name: 'حلم' })), id: 'target' },
  { of: 'an id that names none', icon: pfIcon('constructor'), id: 'box' },
])('draws $id because of $of', ({ icon, id }) => {
  expect(icon.id).toBe(id)
})

it('knows each picture by one id', () => {
  // Adding or removing a picture changes this number; a repeated id would not raise it.
  expect(new Set(PF_ICONS.map(({ id }) => id)).size).toBe(62)
  // "constructor" is a property that every plain object inherits, so it would wrongly be found if
  // the lookup were an object instead of a Map.
  expect([isPfIcon('box'), isPfIcon('constructor'), isPfIcon(undefined)]).toEqual([true, false, false])
})
