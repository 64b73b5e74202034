/*
 * Checks which menu entries a cashier gets on a cheque outside the register.
 */
import { renderHook } from '@testing-library/react-native'

import { aCheque } from '@/core/money/testing/fixtures'
import { continueAs, openTestBusiness } from '@/store/testing/testBusiness'
import { useChequeRowActions } from './useChequeRowActions'

// The first case gets `clear`, and each other case changes one field that takes it away. The
// issued one shows that a cashier may take payments but not manage expenses.
it.each([
  { cheque: 'a received one', fields: {}, keys: ['clear', 'cheques'] },
  { cheque: 'an issued one', fields: { kind: 'issued' }, keys: ['cheques'] },
  { cheque: 'one without a party', fields: { partyId: undefined }, keys: ['cheques'] },
  { cheque: 'one that bounced', fields: { status: 'bounced' }, keys: ['cheques'] },
] as const)('offers a cashier $keys on $cheque', async ({ fields, keys }) => {
  await openTestBusiness()
  await continueAs('cashier')
  const { result, unmount } = renderHook(useChequeRowActions)
  const { menu } = result.current(aCheque({ partyId: 'party', ...fields }))
  unmount()
  expect(menu?.map(({ key }) => key)).toEqual(keys)
})
