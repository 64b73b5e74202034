/*
 * Checks that custodyViews splits an account's movements into inflow, spent and returned, drops
 * archived and ordinary accounts, and puts an emptied one last although its name sorts first.
 */
import { aPersonalAccount, aPersonalTxn } from '@/core/personal/testing/fixtures'
import { CUSTODY_RETURN, custodyViews } from './custody'

it('tells what was spent of a custody from what went back, and lists open ones first', () => {
  const custody = { person: 'خالد', side: 'held' } as const
  const accounts = [
    aPersonalAccount({ id: 'emptied', name: 'أ', custody }),
    aPersonalAccount({ id: 'cash', name: 'ب', custody, opening: 1_000 }),
    aPersonalAccount({ id: 'archived', custody, archived: true }),
    aPersonalAccount({ id: 'own' }),
  ]
  const txns = [
    aPersonalTxn({ kind: 'transfer', accountId: 'own', toAccountId: 'cash', amount: 500 }),
    aPersonalTxn({ amount: 300 }),
    aPersonalTxn({ amount: 40, note: `${CUSTODY_RETURN} نقدًا` }),
    aPersonalTxn({ kind: 'transfer', toAccountId: 'own', amount: 20 }),
    aPersonalTxn({ kind: 'lend', amount: 1 }),
  ]
  // Inflow is 1,000 + 500 and returned is 40 + 20. The loan of 1 counts in neither spent nor
  // returned but still lowers the balance: 1,500 - 300 - 60 - 1 = 1,139.
  expect(custodyViews(accounts, txns)).toMatchObject([
    { account: { id: 'cash' }, ...custody, inflow: 1_500, spent: 300, returned: 60, balance: 1_139 },
    { account: { id: 'emptied' }, balance: 0 },
  ])
})
