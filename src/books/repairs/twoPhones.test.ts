/** The counter and the workshop each have a phone, and neither has a line. */
import { PATIENCE_MS, type Phone } from '@/books/testing/handset'
import { NETWORKS, type Network } from '@/books/testing/networks'
import { aCustomer } from '@/core/sales/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { aWorkOrder } from '@/core/trade/testing/fixtures'

// Lets two phones work on the same repair ticket without a connection and then checks the
// documents they share. Both open while the network is up, so they start from the same ticket, and
// go offline before the test acts. The counter sends first and the workshop after it, which fixes
// the order in which their writes meet.
jest.setTimeout(PATIENCE_MS)

const part = { productId: 'screen', name: 'شاشة', qty: 1, unitPrice: 60_000, kind: 'part' } as const
const ticket = aWorkOrder({ lines: [part], estimate: 90_000 })

describe.each(NETWORKS)('on $database', ({ start }) => {
  let network: Network
  let counter: Phone
  let workshop: Phone

  const stored = (name: string) =>
    network.documents.read((reader) => reader.list(`users/owner/${name}`).map(({ data }) => data))

  async function sendAll(): Promise<void> {
    for (const phone of [counter, workshop]) await phone.sendAll()
  }

  beforeEach(async () => {
    network = await start()
    await network.documents.transact((writer) => {
      writer.set('users/owner/meta/settings', { key: 'app', onboarded: true })
      writer.set(`users/owner/workOrders/${ticket.id}`, ticket)
      writer.set('users/owner/customers/customer-1', aCustomer({ id: ticket.customerId }))
      writer.set('users/owner/catalog/screen', aProduct({ id: 'screen', trackStock: true }))
    })
    counter = network.addPhone('owner')
    workshop = network.addPhone('owner')
    for (const phone of [counter, workshop]) {
      await phone.open('owner')
      await phone.goOffline()
    }
  })
  afterEach(() => network.stop())

  // The two phones touch different fields, and both add to the deposit list. Neither list may
  // replace the other, and the counter's new estimate must survive the workshop's later send.
  it('keeps what each has written on the ticket', async () => {
    const { id, customerName, device, fault } = ticket
    await counter.takeWorkOrderDeposit(id, { amount: 10_000, entryId: 'one' })
    await counter.saveWorkOrder({ id, customerName, device, fault, estimate: 70_000 })
    await workshop.takeWorkOrderDeposit(id, { amount: 20_000, entryId: 'two' })
    await workshop.setWorkOrderStatus(id, 'checking')
    await sendAll()
    expect(await stored('workOrders')).toMatchObject([
      { estimate: 70_000, status: 'checking', depositIds: ['one', 'two'], log: [{}, { status: 'checking' }] },
    ])
  })

  // Both phones give the sale the same id, made from the ticket's, so the second sending falls on
  // the first. The expected arrays must match in length too: a second invoice, payment or stock
  // move would fail the test.
  it('bills a device once, though both hand it over', async () => {
    for (const phone of [counter, workshop]) await phone.deliverWorkOrder(ticket.id, { paidNow: 60_000 })
    await sendAll()
    expect(await stored('invoices')).toMatchObject([{ total: 60_000, workOrderId: ticket.id }])
    expect(await stored('payments')).toMatchObject([{ amount: 60_000 }])
    expect(await stored('stockMoves')).toMatchObject([{ productId: 'screen', qty: -1 }])
  })
})
