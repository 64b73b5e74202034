/*
 * Checks how findParty gets from what was typed to one customer, and what it answers when several
 * fit or none does.
 */
import { aCustomer } from '@/core/sales/testing/fixtures'
import { findParty } from './target'
import { aKit, SHOP } from './testing/shop'

it('knows a customer by id, by a part of his name and by what the user calls him', () => {
  const notebook = [{ targetKind: 'customer', alias: 'الجار', targetId: 'huda' }]
  const namesakes = ['أ', 'ب'].map((mark) => aCustomer({ id: mark, name: `سالم ${mark}` }))
  const asked = (target: string, customers = SHOP.customers) =>
    findParty(aKit({ target }, { notebook, ledger: { ...SHOP, customers } }), 'customer')

  expect(asked('huda')).toMatchObject({ name: 'هدى' })
  expect(asked('سال')).toMatchObject({ id: 'salem' })
  expect(asked('الجار')).toMatchObject({ id: 'huda' })
  // findParty itself stops only at an empty target, so this relies on the kit having emptied the
  // blank one.
  expect(asked(' ')).toBeUndefined()
  expect(asked('سالم', namesakes)).toEqual({ error: 'ambiguous', candidates: ['سالم أ', 'سالم ب'] })
  // Nobody has this full name, but هدى shares a word with it and is suggested.
  expect(asked('هدى العلي')).toEqual({ error: 'not_found', candidates: ['هدى'] })
})
