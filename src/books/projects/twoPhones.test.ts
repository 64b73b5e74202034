/** The owner works on one project with two phones, neither of which has a line. */
import { PATIENCE_MS, type Phone } from '@/books/testing/handset'
import { NETWORKS, type Network } from '@/books/testing/networks'
import { aProject, aTranche } from '@/core/projects/testing/fixtures'

// Two phones and a server take longer than Jest's usual limit allows.
jest.setTimeout(PATIENCE_MS)

const villa = aProject({ id: 'villa', contractValue: 100_000 })

describe.each(NETWORKS)('on $database', ({ start }) => {
  let network: Network
  let phones: readonly [Phone, Phone]

  // Reads what the server holds, not what either phone believes.
  const stored = (name: string) =>
    network.documents.read((reader) => reader.list(`users/owner/${name}`).map(({ data }) => data))

  async function sendAll(): Promise<void> {
    // One phone after the other, so the writes of the second arrive on top of those of the first.
    for (const phone of phones) await phone.sendAll()
  }

  beforeEach(async () => {
    network = await start()
    await network.documents.transact((writer) => {
      writer.set('users/owner/meta/settings', { key: 'app', onboarded: true })
      writer.set('users/owner/projects/villa', villa)
      writer.set('users/owner/tranches/first', aTranche({ id: 'first', projectId: villa.id }))
    })
    phones = [network.addPhone('owner'), network.addPhone('owner')]
    // Each phone opens while it still has a line, so both know the project and the tranche before
    // they part.
    for (const phone of phones) {
      await phone.open('owner')
      await phone.goOffline()
    }
  })
  afterEach(() => network.stop())

  it('keeps the raised value of the contract through an edit that knows nothing of it', async () => {
    const [office, home] = phones
    await office.saveProject({ ...villa, contractValue: 120_000 })
    // This phone hands over the old value of 100,000 along with the new site. Were the whole row
    // sent, it would undo the 120,000, as it arrives last.
    await home.saveProject({ ...villa, site: 'تاجوراء' })
    await sendAll()
    expect(await stored('projects')).toMatchObject([{ contractValue: 120_000, site: 'تاجوراء' }])
  })

  it('bills a payment of the plan once, though both bill it', async () => {
    // Neither phone can see the sale of the other, so both bill. They derive the same id from the
    // tranche, and the second write lands on the same document.
    for (const phone of phones) await phone.invoiceTranche({ id: 'first' }, villa)
    await sendAll()
    const [sale, ...others] = await stored('invoices')
    // The others are listed too, so that a second sale would fail the comparison.
    expect([sale, ...others]).toMatchObject([{ total: 10_000 }])
    expect(await stored('tranches')).toMatchObject([{ invoiceId: sale?.id }])
  })
})
