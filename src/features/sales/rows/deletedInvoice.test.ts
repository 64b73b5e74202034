/*
 * Checks the one slot that holds a deletion: taking empties it, and so does opening another
 * business.
 */
import { anInvoice } from '@/core/sales/testing/fixtures'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { stashDeletedInvoice, takeDeletedInvoice } from './deletedInvoice'

const deletion = { invoice: anInvoice(), payments: [], moves: [], entries: [] }

it('offers a deletion for undo once', () => {
  stashDeletedInvoice(deletion)
  // The two calls run in the order written, so the undefined shows that the first one emptied the
  // slot.
  expect([takeDeletedInvoice(), takeDeletedInvoice()]).toEqual([deletion, undefined])
})

it('does not carry a deletion into another business', async () => {
  await openTestBusiness()
  stashDeletedInvoice(deletion)
  await openTestBusiness()
  expect(takeDeletedInvoice()).toBeUndefined()
})
