/** The owner and his accountant each add to the chart, and neither phone has a line. */
import { PATIENCE_MS } from '@/books/testing/handset'
import { NETWORKS } from '@/books/testing/networks'

jest.setTimeout(PATIENCE_MS)

it.each(NETWORKS)('keeps the accounts of both on $database', async ({ start }) => {
  const network = await start()
  const settingsPath = 'users/owner/meta/settings'
  await network.documents.transact((writer) => writer.set(settingsPath, { key: 'app', onboarded: true }))
  // Both phones belong to the same user, and so share one settings document.
  const phones = [network.addPhone('owner'), network.addPhone('owner')]
  for (const phone of phones) {
    await phone.open('owner')
    await phone.goOffline()
  }
  // The codes come from the phone's place: 5900 for the first, 5901 for the second.
  for (const [place, phone] of phones.entries()) {
    await phone.saveCustomAccount({ code: `590${place}`, name: 'شريك', kind: 'equity' })
  }
  for (const phone of phones) await phone.sendAll()

  const settings = await network.documents.read((reader) => reader.get(settingsPath))
  // The list must match in length and order: if the second phone sent its own list over the first
  // one's, 5900 would be missing.
  expect(settings).toMatchObject({ customAccounts: [{ code: '5900' }, { code: '5901' }] })
  await network.stop()
})
