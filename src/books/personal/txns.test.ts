/*
 * Runs the saving, deleting and restoring of personal records against a fresh personal space, and
 * reads the stored rows back. The cases turn on what an edit keeps by itself and what it drops,
 * and on refusals that come before any write.
 */
import { getData, storedRow } from '@/store/state/snapshot'
import { savePfAccount } from './accounts'
import { savePfBudget } from './budgets'
import { removePfCategory, savePfCategory } from './categories'
import { openPfLoan } from './loans'
import { openPersonalSpace } from './testing/openSpace'
import { deletePfTxn, restorePfTxn, savePfTxn } from './txns'

const spent = { kind: 'expense', on: '2024-05-10', accountId: 'cash', amount: 60_000 } as const

// The records below name the account 'cash', so it has to exist before them.
beforeEach(async () => {
  await openPersonalSpace()
  await savePfAccount({ id: 'cash', name: 'نقدًا', kind: 'cash', currency: 'LYD' })
})

it('writes a record whole, keeps the mark of its batch, and gives it back as it was', async () => {
  const id = await savePfTxn({ ...spent, id: 'a', tags: ['سفر'], ref: '77', batch: 'june' })
  const before = storedRow('pfTxns', id)
  // Tags are not passed again and so are gone, while the batch and the time of creation are taken
  // from the stored row.
  await savePfTxn({ ...spent, id, ref: '77' })
  expect(storedRow('pfTxns', id)).toMatchObject({ ref: '77', batch: 'june', createdAt: before?.createdAt })
  expect(storedRow('pfTxns', id)).not.toHaveProperty('tags')

  await deletePfTxn(id)
  expect(getData().pfTxns).toEqual([])
  // The row from before the edit goes back as it stands, so its tags return too.
  if (before) await restorePfTxn(before)
  expect(storedRow('pfTxns', id)).toEqual(before)
})

it('leaves a record in its loan, until an edit takes it out', async () => {
  const [id = ''] = (
    await openPfLoan({
      ...{ id: 'l', side: 'lent', person: 'علي', currency: 'USD', on: spent.on },
      legs: [{ accountId: 'cash', amount: 700_000, rate: 7 }],
    })
  ).txnIds
  const edit = { ...spent, id, kind: 'lend', person: 'علي', amount: 350_000 } as const
  // The edit says nothing of the loan, so it is carried over at its own price: 350,000 at 7 makes
  // 50,000 dollars.
  await savePfTxn(edit)
  expect(storedRow('pfTxns', id)).toMatchObject({ loanId: 'l', loanCurrency: 'USD', loanAmount: 50_000 })
  // An empty id is not undefined, so the stored loan is not carried over.
  await savePfTxn({ ...edit, loanId: '' })
  expect(storedRow('pfTxns', id)).not.toHaveProperty('loanId')
})

it('refuses an amount that is a barcode, and writes nothing', async () => {
  // Still an exact integer in JavaScript, so it is the limit on amounts that stops it.
  await expect(savePfTxn({ ...spent, amount: 6_291_041_500_213_000 })).rejects.toThrow('أكبر من أن يُكتب')
  expect(getData().pfTxns).toEqual([])
})

it('archives a category that something names, and deletes one that nothing does', async () => {
  const [used, unused] = [
    await savePfCategory({ name: ' قهوة ', kind: 'expense' }),
    await savePfCategory({ name: 'شاي', kind: 'expense' }),
  ]
  await savePfBudget({ categoryId: used, amount: 5 })
  // The budget names the first category. An id that was never stored counts as deleted.
  expect([
    await removePfCategory(used),
    await removePfCategory(unused),
    await removePfCategory('gone'),
  ]).toEqual(['archived', 'deleted', 'deleted'])
  expect(getData().pfCategories).toMatchObject([{ id: used, name: 'قهوة', archived: true }])
})
