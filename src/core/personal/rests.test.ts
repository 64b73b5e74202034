/*
 * Checks how later payments lower what is left of a price, and in which order open rests are
 * listed.
 */
import { aPersonalTxn } from '@/core/personal/testing/fixtures'
import { openRests, restOfTxn } from './rests'

const sofa = aPersonalTxn({ id: 'sofa', amount: 200, price: 1_000 })

// The payments stand newest first here, so the expected list also proves the sorting; the one in
// USD counts nowhere.
it('lowers a rest by its payments in the same currency, up to the day', () => {
  const txns = [
    sofa,
    aPersonalTxn({ restOf: 'sofa', on: '2024-06-01', amount: 900 }),
    aPersonalTxn({ restOf: 'sofa', on: '2024-05-20', amount: 300 }),
    aPersonalTxn({ restOf: 'sofa', amount: 50, currency: 'USD' }),
  ]
  expect(restOfTxn(sofa, txns, '2024-05-31')).toMatchObject({ paid: 500, left: 500 })
  // 200 + 300 + 900 makes 1,400 against a price of 1,000: the surplus gives a rest of 0, not -400.
  expect(restOfTxn(sofa, txns)).toMatchObject({
    paid: 1_400,
    left: 0,
    payments: [{ amount: 300 }, { amount: 900 }],
  })
  expect(openRests(txns)).toEqual([])
  expect(restOfTxn({ ...sofa, price: 200 }, txns)).toBeNull()
})

it('lists dated rests, then those due in words, then the others', () => {
  const txns = [
    sofa,
    { ...sofa, id: 'words', restWhen: 'عند التسليم' },
    { ...sofa, id: 'dated', restOn: '2030-01-01' },
  ]
  expect(openRests(txns).map(({ txn }) => txn.id)).toEqual(['dated', 'words', 'sofa'])
})
