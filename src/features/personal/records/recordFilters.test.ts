/*
 * Runs a small shared list of records through the filters, the sums and the sorting, and compares
 * ids or totals. Each filter case is laid over `NO_FILTERS`, so that one condition is tried at a
 * time. The sums use a rate book without any rates, which leaves a foreign currency without a
 * value.
 */
import { rateBookOf } from '@/core/personal/rates'
import { aPersonalCategory, aPersonalTxn } from '@/core/personal/testing/fixtures'
import {
  filterRecords,
  filtersOf,
  NO_FILTERS,
  newestTxns,
  type RecordFilters,
  totalsOf,
} from './recordFilters'

/**
 * The cases and the sums share these records, so one more here can change both. Neither the
 * transfer nor the loan names a category, yet the search for unsorted records must pass them by.
 */
const TXNS = [
  aPersonalTxn({ id: 'coffee', payee: 'قهوة الصباح', categoryId: 'food', tags: ['عمل'] }),
  aPersonalTxn({ id: 'unsorted', on: '2024-04-30' }),
  aPersonalTxn({ id: 'salary', kind: 'income', categoryId: 'salary', amount: 900_000 }),
  aPersonalTxn({ id: 'moved', kind: 'transfer', accountId: 'bank', toAccountId: 'cash' }),
  aPersonalTxn({ id: 'lent', kind: 'lend', person: 'خالد' }),
]
/**
 * The record of the coffee does not contain this name. The search matches it here first, takes the
 * id `food`, and then finds the record by its `categoryId`.
 */
const named = [aPersonalCategory({ id: 'food', name: 'أكل وشرب' })]

it.each<{ asked: string; filters: Partial<RecordFilters>; found: string[] }>([
  { asked: 'what came in and went out of the cash', filters: { account: 'bank' }, found: ['moved'] },
  { asked: 'what nobody has sorted, which no transfer is', filters: { category: '' }, found: ['unsorted'] },
  { asked: 'a month', filters: { month: '2024-04' }, found: ['unsorted'] },
  { asked: 'all debts', filters: { kind: 'debt' }, found: ['lent'] },
  { asked: 'a tag in another spelling', filters: { tag: 'عَمَل' }, found: ['coffee'] },
  { asked: 'a payee', filters: { search: 'قهوه' }, found: ['coffee'] },
  { asked: 'the name of a category', filters: { search: 'اكل' }, found: ['coffee'] },
])('finds $asked', ({ filters, found }) => {
  expect(filterRecords(TXNS, { ...NO_FILTERS, ...filters }, named).map(({ id }) => id)).toEqual(found)
})

// `lend` is a kind of record but not one of the offered filters, so it falls back to `all`. The
// empty category must survive, since it differs from an absent one.
it('takes up what a link asks, and lists everything where that is no kind of record', () => {
  expect(filtersOf({ kind: 'lend', category: '', month: '2024-04' })).toEqual({
    ...NO_FILTERS,
    category: '',
    month: '2024-04',
  })
})

it('adds up the own money alone, and names the currencies that it cannot value', () => {
  const rates = rateBookOf({ pfTxns: [], pfRates: [] }, 'LYD')
  // The held record adds nothing to the expense, which stays at the 20,000 of the coffee and the
  // unsorted one. The one in euros has no rate, so its currency is named instead.
  const others = [aPersonalTxn({ held: true }), aPersonalTxn({ currency: 'EUR' })]
  expect(totalsOf([...TXNS, ...others], rates)).toEqual({
    income: 900_000,
    expense: 20_000,
    missing: ['EUR'],
  })
})

it('tells of debts alone what came and went with them', () => {
  const rates = rateBookOf({ pfTxns: [], pfRates: [] }, 'LYD')
  const debts = [
    aPersonalTxn({ kind: 'lend', amount: 5_000 }),
    aPersonalTxn({ kind: 'collect', amount: 2_000 }),
  ]
  // Without the third argument both records would be passed over and both sums would be 0.
  expect(totalsOf(debts, rates, 'debt')).toMatchObject({ income: 2_000, expense: 5_000 })
})

it('puts the newest record first', () => {
  expect(newestTxns(TXNS).at(-1)?.id).toBe('unsorted')
})
