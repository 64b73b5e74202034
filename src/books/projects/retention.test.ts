/*
 * Bills a client for money held back on a project and checks the stored sale, the payments and
 * what stays held. Each test starts from a fresh business with one claim of 100,000, of which
 * 10,000 is held back, and an entry of -50,000 that stands as the client's credit.
 */
import { deleteInvoice } from '@/books/sales/deleteInvoice'
import { heldFor } from '@/core/projects/contract/holds'
import { aClaim, aProject } from '@/core/projects/testing/fixtures'
import { aPartyEntry } from '@/core/sales/testing/fixtures'
import { addDays, isoDay } from '@/core/values/days'
import { getData, storedRow } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { useHoldFaults } from '@/store/views/holds'
import { releaseRetention } from './retention'

const project = aProject()

const held = () => heldFor({ projectId: project.id }, getData().invoices, getData().projectHolds).held

beforeEach(() =>
  openTestBusiness({
    projects: [project],
    invoices: [aClaim(100_000, 10_000, { id: 'claim' })],
    entries: [aPartyEntry({ amount: -50_000 })],
  }),
)

it('bills what was held back once, without touching the credit of the client', async () => {
  const today = isoDay()
  const input = { project, amount: 4_000, dueDate: addDays(today, -3), releaseId: 'from-the-form' }
  // Both calls carry one release id and run in turn, so the second finds the stored sale and bills
  // nothing: 10,000 - 4,000 leaves 6,000 held.
  await Promise.all([releaseRetention(input), releaseRetention(input)])
  expect(storedRow('invoices', 'from-the-form')).toMatchObject({
    total: 4_000,
    paymentType: 'credit',
    dueDate: today,
    items: [{ name: 'استلام المبلغ المحجوز · فيلا السراج', hold: 'release' }],
  })
  // The sale is planned with `skipAutoCredit`, so the 50,000 of credit pays none of it.
  expect(getData().payments).toEqual([])
  expect(held()).toBe(6_000)

  const dueDate = addDays(today, 30)
  const id = await releaseRetention({ project, amount: 6_000, dueDate })
  expect(storedRow('invoices', id)?.dueDate).toBe(dueDate)
  expect(held()).toBe(0)
})

it('tells what the client is asked for once the claim that held it back is deleted', async () => {
  await releaseRetention({ project, amount: 4_000 })
  const overReleased = () => useHoldFaults.read(project.id)?.overReleased
  expect(overReleased()).toBe(0)
  await deleteInvoice('claim')
  // The release outlives the claim, so its 4,000 no longer has held money behind it.
  expect(overReleased()).toBe(4_000)
})

it.each([
  [0, 'اكتب المبلغ المستلم.'],
  [10_001, 'المبلغ أكبر من المبلغ المحجوز على هذا المشروع.'],
])('refuses to bill %d', async (amount, sentence) => {
  // Zero is not a positive amount, and 10,001 is one more than is held. Both are refused before
  // anything is written.
  await expect(releaseRetention({ project, amount })).rejects.toThrow(sentence)
  expect(getData()).toMatchObject({ invoices: [{ id: 'claim' }], projectHolds: [] })
})
