/*
 * Checks which transfers are written, what an edit keeps, and what a deletion leaves behind. The
 * tests save or delete through the two functions and compare the rows of the snapshot, with the
 * voids and the trail where a number is at stake.
 */
import { aTransfer } from '@/core/money/testing/fixtures'
import { isoDay } from '@/core/values/days'
import { getData } from '@/store/state/snapshot'
import { continueAs, openTestBusiness, seed } from '@/store/testing/testBusiness'
import { deleteTransfer, saveTransfer } from './transfers'

beforeEach(() => openTestBusiness())

it.each([
  { transfer: 'of nothing', input: aTransfer({ amount: 0 }) },
  { transfer: 'to the account it comes from', input: aTransfer({ to: 'cash' }) },
])('writes no transfer $transfer', async ({ input }) => {
  // Such a transfer is no error: the caller gets undefined instead of an id, and no row appears.
  expect(await saveTransfer(input)).toBeUndefined()
  expect(getData().transfers).toEqual([])
})

it('dates a transfer today, and an edit replaces all of it but its creation', async () => {
  await continueAs('accountant')
  const id = await saveTransfer({ id: 'mine', from: 'cash', to: 'bank', amount: 5_000, note: 'إيداع' })
  const [first] = getData().transfers ?? []
  expect(first).toMatchObject({ id: 'mine', date: isoDay(), note: 'إيداع' })

  // The note is not passed again, so it must vanish; the creation time is the one thing taken from
  // the stored row.
  await saveTransfer({ id, from: 'cash', to: 'bank', amount: 7_000 })
  expect(getData().transfers).toMatchObject([{ amount: 7_000, createdAt: first?.createdAt }])
  expect(getData().transfers?.[0]).not.toHaveProperty('note')
})

it('keeps the voucher number of a deleted transfer taken', async () => {
  await seed({ transfers: [aTransfer({ payoutNumber: 4 })] })
  await deleteTransfer('transfer-1')
  // The row is gone, but its number 4 lives on as a void, stored as text, so that it is not given
  // out again.
  expect(getData()).toMatchObject({
    transfers: [],
    voids: [{ kind: 'payout', number: '4' }],
    trail: [{ coll: 'transfers', docId: 'transfer-1' }],
  })
})

it('lets no transfer into or out of the closed period', async () => {
  await seed({ transfers: [aTransfer()], settings: { booksClosedThrough: '2024-05-31' } })
  await expect(saveTransfer(aTransfer({ id: 'new' }))).rejects.toThrow('الدفاتر مقفلة')
  // This one moves a stored transfer to an open day, and is refused for the day it leaves.
  await expect(saveTransfer(aTransfer({ date: '2024-06-01' }))).rejects.toThrow('الدفاتر مقفلة')
  await expect(deleteTransfer('transfer-1')).rejects.toThrow('الدفاتر مقفلة')
  expect(getData().transfers).toEqual([aTransfer()])
})
