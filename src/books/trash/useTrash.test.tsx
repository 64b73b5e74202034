/*
 * Shows the trash hook over a stored business and over a demo, and checks which documents it lists
 * as deletions, restores and purges go on. The stored list arrives through a listener, so those
 * tests wait for its answer; the demo's is computed while rendering and can be checked at once.
 * The last cases need no screen: they set a published config and read the trash days from it.
 */
import { act, renderHook, waitFor } from '@testing-library/react-native'

import { trashDays } from '@/books/frame/writeTrash'
import { COLLECTIONS } from '@/core/books'
import { aCustomer, anInvoice, aPayment } from '@/core/sales/testing/fixtures'
import { DEFAULT_SETTINGS } from '@/core/settings/settings'
import { capabilitiesOf } from '@/core/team/capabilities'
import { targetsFor } from '@/core/trash/testing/fixtures'
import { demoReseeded } from '@/store/demo/demoBooks'
import { markShotsBuild, setDemoFlag } from '@/store/demo/demoMode'
import { setCurrentConfig } from '@/store/live/currentConfig'
import { seedStore } from '@/store/live/sync'
import { continueAs, openTestBusiness } from '@/store/testing/testBusiness'
import { runBulkDelete } from './bulkDelete'
import { purgeTrash } from './purgeTrash'
import { restoreTrash } from './restoreTrash'
import { useTrash } from './useTrash'

const invoices = [1, 2, 3, 4].map((serial) => anInvoice({ id: `invoice-${serial}`, number: `${serial}` }))

/**
 * docIds keeps undefined apart from an empty list, so a test can tell a bin that still loads from
 * one with nothing in it.
 */
function renderTrash(enabled?: boolean) {
  const { result, unmount } = renderHook(() => useTrash(enabled))
  return {
    items: () => result.current ?? [],
    docIds: () => result.current?.map(({ docId }) => docId),
    unmount,
  }
}

it('follows deletions and restores, the latest first, and only where it is enabled', async () => {
  await openTestBusiness({ invoices, customers: [aCustomer()] })
  const [bin, idle] = [renderTrash(), renderTrash(false)]
  // The listener has not answered yet.
  expect(bin.docIds()).toBeUndefined()

  await act(() => runBulkDelete(targetsFor('invoice-1', 'invoice-2')))
  await waitFor(() => expect(bin.docIds()).toEqual(['invoice-2', 'invoice-1']))
  // The first item is invoice-2, the latest deletion, so invoice-1 has to stay.
  await act(() => restoreTrash(bin.items().slice(0, 1)))

  expect([bin.docIds(), idle.docIds()]).toEqual([['invoice-1'], undefined])
  bin.unmount()
  idle.unmount()
})

it('is empty, not loading for ever, for somebody who may not read it', async () => {
  await openTestBusiness({ invoices })
  await runBulkDelete(targetsFor('invoice-1'))
  await continueAs('engineer')
  const bin = renderTrash()

  // The refused listener shows an empty list from its error callback; without that the hook would
  // stay undefined.
  await waitFor(() => expect(bin.docIds()).toEqual([]))
  bin.unmount()
})

it("lays a demo's deletions over a sample, until the demo starts anew", async () => {
  const empty = Object.fromEntries(COLLECTIONS.map((name) => [name, []]))
  const payments = [aPayment(), aPayment({ id: 'payment-4', invoiceId: 'invoice-4' })]
  markShotsBuild()
  seedStore({ ...empty, settings: DEFAULT_SETTINGS, invoices, payments })
  setDemoFlag(true)
  const bin = renderTrash()
  expect(bin.docIds()).toEqual(['invoice-1', 'invoice-2', 'invoice-3', 'payment-4'])

  await act(() => purgeTrash(bin.items().slice(0, 1), capabilitiesOf('owner')))
  await act(() => runBulkDelete(targetsFor('invoice-3')))
  // The purged invoice-1 is gone, and invoice-3 moves from the sample's third place to the front
  // instead of showing twice.
  expect(bin.docIds()).toEqual(['invoice-3', 'invoice-2', 'payment-4'])
  bin.unmount()

  // Edits left over from the old demo would otherwise lie over the new sample.
  demoReseeded()
  seedStore({ ...empty, invoices: invoices.slice(3) })
  const fresh = renderTrash()
  expect(fresh.docIds()).toEqual(['invoice-4'])
  fresh.unmount()
})

// A positive number is rounded, so 7.6 gives 8; zero, a negative, a text and a missing value fall
// back to 15.
it.each([
  [7.6, 8],
  [0, 15],
  [-3, 15],
  ['30', 15],
  [undefined, 15],
])('reads published days of %p as %i', (published, days) => {
  setCurrentConfig({ trashDays: published as number })
  expect(trashDays()).toBe(days)
})
