/*
 * Checks that the kind of a cheque decides whether its party is looked up among customers or
 * suppliers, and that the written name stays where nobody is found.
 */
import { aCheque } from '@/core/money/testing/fixtures'
import { aCustomer } from '@/core/sales/testing/fixtures'
import { chequeUnderNameNow } from './nameNow'

/**
 * Both lists use one id, so a lookup in the wrong list gives a wrong name, not none.
 */
const parties = {
  customers: [aCustomer({ id: 'both', name: 'سالم المبروك' })],
  suppliers: [{ id: 'both', name: 'مصنع الأمل' }],
}

it.each([
  { cheque: { kind: 'received', partyId: 'both' }, name: 'سالم المبروك' },
  { cheque: { kind: 'issued', partyId: 'both' }, name: 'مصنع الأمل' },
  { cheque: { kind: 'received', partyId: 'gone' }, name: 'سالم' },
  { cheque: { kind: 'received', partyId: undefined }, name: 'سالم' },
] as const)('calls the party of the cheque $cheque $name', ({ cheque, name }) => {
  expect(chequeUnderNameNow(aCheque({ partyName: 'سالم', ...cheque }), parties).partyName).toBe(name)
})
