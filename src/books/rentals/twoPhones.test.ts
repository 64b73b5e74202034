/** The owner lets a flat with two phones in his hands. */
import { PATIENCE_MS, type Phone } from '@/books/testing/handset'
import { NETWORKS, type Network } from '@/books/testing/networks'
import type { RecurringInvoice } from '@/core/sales/recurring'
import { aLease, aProperty, aRentalUnit } from '@/core/trade/testing/fixtures'
import { addMonths } from '@/core/values/days'

// Runs the lease billing of two phones that share one owner's documents, once for each entry in
// NETWORKS. Each test starts a fresh network, seeds it and opens both phones, then lets them act
// together or apart. What they wrote reaches the shared documents through sendAll, and the
// expectations read those documents, not a phone's own state. Bills are compared as a flat list of
// covered months, so the split into invoices does not matter.
jest.setTimeout(PATIENCE_MS)

const lease = aLease({ startOn: '2025-01-01', endOn: '2025-12-31' })

const schedule: RecurringInvoice = {
  id: lease.id,
  customerName: lease.customerName,
  cadence: 'monthly',
  dayOfMonth: 1,
  lines: [],
  active: true,
  nextRunOn: lease.startOn,
}

describe.each(NETWORKS)('on $database', ({ start }) => {
  let network: Network
  let phones: readonly [Phone, Phone]

  const stored = (name: string) =>
    network.documents.read((reader) => reader.list(`users/owner/${name}`).map(({ data }) => data))

  // An invoice counts for as many months as the quantity of its first line: one dated 2025-01-01
  // with qty 3 gives January, February and March. A month billed twice appears twice in the list
  // and fails the comparison.
  const billedMonths = async () => {
    const bills = (await stored('invoices')) as { date: string; items: { qty: number }[] }[]
    return bills
      .flatMap(({ date, items: [line] }) =>
        Array.from({ length: line?.qty ?? 0 }, (_, at) => addMonths(date, at)),
      )
      .sort()
  }

  const months = (count: number) => Array.from({ length: count }, (_, at) => addMonths(lease.startOn, at))

  async function sendAll(): Promise<void> {
    for (const phone of phones) await phone.sendAll()
  }

  beforeEach(async () => {
    network = await start()
    // Seeded before the phones open, so both begin from the same lease and a schedule that has
    // billed nothing yet.
    await network.documents.transact((writer) => {
      writer.set('users/owner/meta/settings', { key: 'app', onboarded: true })
      writer.set('users/owner/properties/property-1', aProperty())
      writer.set('users/owner/units/unit-1', aRentalUnit())
      writer.set('users/owner/leases/lease-1', lease)
      writer.set('users/owner/recurring/lease-1', schedule)
    })
    phones = [network.addPhone('owner'), network.addPhone('owner')]
    for (const phone of phones) await phone.open('owner')
  })
  afterEach(() => network.stop())

  it('bills each month once, though both bill at the same moment', async () => {
    await Promise.all(phones.map((phone) => phone.runDueLeases('2025-03-15')))
    await sendAll()
    expect(await billedMonths()).toEqual(months(3))
  })

  it('bills each month once, though one phone changed the rhythm while the other billed', async () => {
    const [office, home] = phones
    await home.goOffline()
    await home.saveLease({ ...lease, every: 3 })
    await home.receiveDeposit(lease.id, { moveId: 'given', amount: 2_000_000 })
    await office.runDueLeases('2025-02-15')
    // Built from the original lease, not from the one that home changed. The three-month rhythm
    // must still be there after both have sent.
    await office.saveLease({ ...lease, note: 'الماء على المالك' })
    await sendAll()

    await office.runDueLeases('2025-04-01')
    await sendAll()
    // January and February were due by 15 February. With the rhythm of three, the run on 1 April
    // must bring the cover to the end of June, without a gap or a repeat.
    expect(await billedMonths()).toEqual(months(6))
    expect(await stored('leases')).toMatchObject([
      { every: 3, note: 'الماء على المالك', deposits: { given: { amount: 2_000_000 } } },
    ])
  })
})
