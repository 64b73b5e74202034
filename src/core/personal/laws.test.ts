/** What must hold for the money of the personal space, whatever was recorded. */
import fc from 'fast-check'

import { aPersonalAccount, aPersonalRate, aPersonalTxn, worthBooks } from '@/core/personal/testing/fixtures'
import { accountBalances, accountRegister } from './balances'
import { netWorth } from './netWorth'
import { INFLOW, type PersonalTxn, PF_KIND_LABEL, type PfTxnKind } from './transactions'
import { type PfTxnInput, pfTxnRow } from './txnInput'

const today = '2024-06-01'
/**
 * Dinars for one dollar, used both in the records and in the valuation, so that changing currency
 * can shift the worth by rounding alone.
 */
const DOLLAR = 7

/**
 * Money is in whole thousandths: 500_000 is 500 dinars. One account starts below zero and one
 * holds dollars.
 */
const accounts = [
  aPersonalAccount({ opening: 500_000 }),
  aPersonalAccount({ id: 'bank', opening: -20_000 }),
  aPersonalAccount({ id: 'dollars', currency: 'USD', opening: 30_000 }),
]
const anAccountId = fc.constantFrom(...accounts.map(({ id }) => id))
const anAmount = fc.integer({ min: 1, max: 900_000 })

const aRecord = fc
  .record({
    kind: fc.constantFrom(...(Object.keys(PF_KIND_LABEL) as PfTxnKind[])),
    on: fc.constantFrom('2024-05-01', '2024-05-02', today),
    accountId: anAccountId,
    toAccountId: anAccountId,
    amount: anAmount,
    rate: fc.constant(DOLLAR),
  })
  .filter(({ accountId, toAccountId }) => accountId !== toAccountId)

/**
 * The place in the list becomes the id, so ids are unique within one call but start again at 0 in
 * the next.
 */
const stored = (inputs: readonly PfTxnInput[]): PersonalTxn[] =>
  inputs.map((input, at) =>
    aPersonalTxn({ ...pfTxnRow({ person: 'علي', ...input }, accounts, 'LYD'), id: `${at}` }),
  )

const someRecords = fc.array(aRecord, { maxLength: 20 }).map(stored)

const worthOf = (txns: readonly PersonalTxn[]) =>
  netWorth(worthBooks({ accounts, txns, rates: [aPersonalRate({ rate: DOLLAR })] }), today).total

it('holds in each account its opening balance and what its records moved', () => {
  fc.assert(
    fc.property(someRecords, (txns) => {
      const balances = accountBalances(accounts, txns)
      for (const account of accounts) {
        const [latest] = accountRegister(account, txns)
        // An account that no record touched has no register entry, so its balance must equal its
        // opening.
        expect(balances.get(account.id)).toBe(latest?.after ?? account.opening)
      }
      // In dinars, a transfer between two accounts moves nothing.
      const moved = txns.flatMap(({ kind, currency, toCurrency, amount, toAmount = 0 }) => [
        currency === 'LYD' ? (INFLOW.has(kind) ? amount : -amount) : 0,
        toCurrency === 'LYD' ? toAmount : 0,
      ])
      const inDinars = (balances.get('cash') ?? 0) + (balances.get('bank') ?? 0)
      // The sum starts from the two dinar openings, 500_000 - 20_000. Sending 700 from cash to
      // dollars adds -700 and 0, which leaves 479_300.
      expect(inDinars).toBe(moved.reduce((sum, amount) => sum + amount, 480_000))
    }),
  )
})

it('is worth no more and no less after a transfer, and after a debt is made or settled', () => {
  // Income and expense change the worth by themselves, so they are left out.
  const unearned = aRecord.filter(({ kind }) => kind !== 'expense' && kind !== 'income')
  fc.assert(
    fc.property(someRecords, unearned, (txns, input) => {
      // `stored` would number this record 0 again, the id of the first one in `txns`, hence the
      // new id.
      const more = stored([input]).map((txn) => ({ ...txn, id: 'more' }))
      // What arrives is a whole thousandth of a dollar.
      expect(Math.abs(worthOf([...txns, ...more]) - worthOf(txns))).toBeLessThanOrEqual(DOLLAR)
    }),
  )
})
