/*
 * Runs savePfBatch, savePfRows and undoPfBatch on a personal space that is opened before each
 * test, and compares the snapshot with what ought to be stored. One statement of three accounts, a
 * category and 950 lines serves the tests, whole or cut down to a line or two. Where rows are
 * stored first under the same ids, the test tells what a batch made from what it only met.
 */
import { aPersonalAccount } from '@/core/personal/testing/fixtures'
import { getData } from '@/store/state/snapshot'
import { writesAnswered } from '@/store/testing/testBusiness'
import { savePfAccount } from './accounts'
import { savePfBatch, savePfRows, undoPfBatch } from './batches'
import { savePfCategory } from './categories'
import { openPersonalSpace } from './testing/openSpace'
import { savePfTxn } from './txns'

const on = '2024-05-10'
/**
 * The blanks around each name are there to be cleaned: ' bank ' has to be stored as 'bank'.
 */
const accounts = ['bank', 'card', 'wallet'].map((id) => aPersonalAccount({ id, name: ` ${id} ` }))
const categories = [{ id: 'coffee', name: 'قهوة', kind: 'expense' }] as const

/** More than the database takes in two batches. */
const txns = Array.from({ length: 950 }, (_, line) => ({
  ...{ id: `june-${line}`, kind: 'expense', on, amount: 1_000, categoryId: 'coffee' },
  accountId: accounts[line % 3]?.id,
})) as Parameters<typeof savePfBatch>[0]['txns']

const statement = { mark: 'june', accounts, categories, txns }

beforeEach(() => openPersonalSpace())

it('writes a long statement whole, twice or once, and takes it back without what is used by now', async () => {
  const count = { txns: 950, accounts: 3, categories: 1 }
  expect(await savePfBatch(statement)).toEqual(count)
  // The second write finds the accounts and the category stored and puts none of them again. They
  // still count, because the stored rows carry the mark 'june'.
  expect(await savePfBatch(statement)).toEqual(count)
  await writesAnswered()
  expect(getData().pfTxns).toHaveLength(950)
  expect(getData().pfAccounts?.map(({ name }) => name)).toEqual(['bank', 'card', 'wallet'])

  await savePfTxn({ kind: 'income', on, accountId: 'card', amount: 5 })
  // The income just saved is outside the batch and uses 'card'. Of the four accounts and
  // categories made, three go and one is kept.
  expect(await undoPfBatch('june')).toEqual({ txns: 950, accounts: 2, categories: 1, kept: 1 })
  expect(getData()).toMatchObject({ pfAccounts: [{ id: 'card' }], pfCategories: [], pfTxns: [{ amount: 5 }] })
})

it('leaves an account and a category that are already stored as they are, also when it is taken back', async () => {
  const own = { id: 'bank', name: 'مصرفي', kind: 'bank', currency: 'LYD', opening: 700_000 } as const
  await savePfAccount(own)
  const named = { id: 'coffee', name: 'قهوتي', kind: 'expense' } as const
  await savePfCategory(named)
  // Same id as the stored account, but in dollars: the stored one wins, and the line written to it
  // takes its dinars.
  const other = aPersonalAccount({ id: 'bank', currency: 'USD', opening: 5 })
  const count = { txns: 1, accounts: 0, categories: 0 }
  expect(await savePfBatch({ ...statement, accounts: [other], txns: txns.slice(0, 1) })).toEqual(count)
  expect(getData()).toMatchObject({ pfAccounts: [own], pfTxns: [{ accountId: 'bank', currency: 'LYD' }] })
  expect(await undoPfBatch('june')).toEqual({ ...count, kept: 0 })
  expect(getData()).toMatchObject({ pfAccounts: [own], pfCategories: [named], pfTxns: [] })
})

it('writes nothing of a statement with one bad line', async () => {
  const [first] = txns
  if (!first) throw new Error('No lines')
  // The rows are all built before the first put, so the line on 'gone' also holds back the
  // accounts and the good line.
  const bad = { ...statement, txns: [first, { ...first, id: 'bad', accountId: 'gone' }] }
  await expect(savePfBatch(bad)).rejects.toThrow('اختر الحساب.')
  expect(getData()).toMatchObject({ pfAccounts: [], pfCategories: [], pfTxns: [] })
})

it('applies a reorganisation and its undo', async () => {
  await savePfBatch({ ...statement, txns: txns.slice(0, 2) })
  const { pfAccounts = [], pfTxns = [] } = getData()
  const [bank, card] = pfAccounts
  const moved = pfTxns.map((txn) => ({ ...txn, accountId: 'bank' }))
  await savePfRows({ puts: { accounts: [], txns: moved }, deletes: { txns: [], accounts: ['card'] } })
  expect(getData().pfTxns?.map(({ accountId }) => accountId)).toEqual(['bank', 'bank'])
  expect(getData().pfAccounts).toHaveLength(2)

  if (!bank || !card) throw new Error('No accounts')
  // Both card and pfTxns were read before the move, so putting them back restores the deleted
  // account and the second line's place on it.
  await savePfRows({ puts: { accounts: [card], txns: pfTxns }, deletes: { txns: [], accounts: [] } })
  expect(getData().pfTxns?.map(({ accountId }) => accountId)).toEqual(['bank', 'card'])
})
