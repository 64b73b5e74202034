/** What several people do to the same deliveries, while some of them have no line. */
import fc from 'fast-check'

import { PATIENCE_MS, type Phone } from '@/books/testing/handset'
import { NETWORKS, type Network } from '@/books/testing/networks'
import { openSharedShop, type SharedShop, untilEqual } from '@/books/testing/sharedShop'
import { aHistoryOf, fields } from '@/books/testing/steps'
import { orderSaleId } from '@/core/food/delivery'
import { type CounterOrder, liveLine } from '@/core/food/order'
import { sumPayments } from '@/core/sales/payment'
import { compareText } from '@/core/values/arabicText'
import { addToRoster } from '@/platform/local/service/businesses'
import type { StoreSnapshot } from '@/store/state/snapshot'
import { aDeliveryStep, DELIVERIES, type DeliveryStep } from './testing/playDelivery'

jest.setTimeout(3 * PATIENCE_MS)

/**
 * Copies before sorting, as the phone's list is read-only. Ordered by id, it can be compared with
 * the server's.
 */
const sortedById = (orders: readonly CounterOrder[]) => [...orders].sort((a, b) => compareText(a.id, b.id))

/**
 * Of ten events about eight are steps on a delivery, one cuts a phone's line and one syncs. A sync
 * concerns the whole shop, so its `who` is not read and one name is enough.
 */
const anEvent = fc.oneof(
  {
    arbitrary: fields({ who: fc.constantFrom('owner', 'manager'), step: aDeliveryStep }),
    weight: 8,
  },
  fields({ who: fc.constantFrom('owner', 'manager'), step: fc.constant('loses the line') }),
  fields({ who: fc.constant('owner'), step: fc.constant('syncs') }),
)

/**
 * Call it in the body of a `describe`, since it registers the hooks that start and stop the
 * network. `network` and `shop` are filled only when `beforeAll` runs, so everything it returns is
 * a function that looks them up when called.
 */
function openTills(start: () => Promise<Network>) {
  let network: Network
  let shop: SharedShop

  beforeAll(async () => {
    network = await start()
    shop = await openSharedShop(network)
  })
  afterAll(() => network.stop())

  const ordersPath = 'users/owner/orders'

  const ordersOnServer = () =>
    network.documents.read((reader) => reader.list(ordersPath).map(({ data }) => data as CounterOrder))

  const everyPhone = () => Object.values(shop.phones)

  // The orders are deleted on the server itself, because every run places the same three ids
  // again. It then waits until each phone shows none, so that no run begins with orders of the
  // last one.
  async function startOver(): Promise<void> {
    await shop.startOver()
    await network.documents.transact((writer) => {
      for (const { path } of writer.list(ordersPath)) writer.delete(path)
    })
    for (const phone of everyPhone()) await untilEqual(phone.orders, [])
  }

  // Syncs the books first, then takes the server's orders as the measure and waits until each
  // phone shows the same. What it returns are the books to check.
  async function sync(): Promise<StoreSnapshot> {
    const books = await shop.sync()
    const orders = await ordersOnServer()
    for (const phone of everyPhone()) await untilEqual(async () => sortedById(await phone.orders()), orders)
    return books
  }

  // Checks every order on the server against the books: at most one sale, payments that add up to
  // that sale's total, and a status that agrees with whether it was sold.
  async function expectNoneLostOrPaidTwice({ invoices = [], payments = [] }: StoreSnapshot): Promise<void> {
    for (const order of await ordersOnServer()) {
      const sales = invoices.filter(({ orderId }) => orderId === order.id)
      // Looked up by the id that the order's sale would have, not through the sales found. Money
      // that stayed behind after its sale was deleted is therefore counted too, and must come to
      // 0.
      const paid = payments.filter(({ invoiceId }) => invoiceId === orderSaleId(order.id))
      expect(sales.length).toBeLessThanOrEqual(1)
      expect(sumPayments(paid)).toBe(sales[0]?.total ?? 0)
      // One that was called off may have been paid for all the same.
      if (Object.values(order.lines).some(liveLine)) {
        expect(order.status).toBe(sales.length > 0 ? 'closed' : 'open')
      }
    }
  }

  /** A phone on which a new cashier is signed in. */
  async function addCashier(uid: string): Promise<Phone> {
    // The roster names him before his phone opens the owner's business.
    await network.documents.transact((writer) =>
      addToRoster(writer, 'owner', { uid, name: uid, role: 'cashier' }),
    )
    const phone = network.addPhone(uid)
    await phone.open('owner')
    return phone
  }

  return {
    phone: (who: 'owner' | 'manager') => shop.phones[who],
    addCashier,
    ordersOnServer,
    startOver,
    sync,
    expectNoneLostOrPaidTwice,
  }
}

/**
 * Not with Firebase's client: where the line is lost between the answer to a write and its echo, it goes on showing a
 * document that others delete meanwhile.
 */
describe('on the built-in database', () => {
  const { phone, startOver, sync, expectNoneLostOrPaidTwice } = openTills(NETWORKS[0].start)

  it('bills no delivery twice and loses none, whatever two people do to it', () =>
    fc.assert(
      fc.asyncProperty(aHistoryOf(anEvent, 30), async (history) => {
        await startOver()
        // Placed here because a history never draws 'place'. The sync after it lets the manager's
        // phone know the orders before the first event.
        for (const orderId of DELIVERIES) await phone('owner').playDelivery({ does: 'place', orderId })
        await sync()
        for (const { who, step } of history) {
          // Both plain words are dealt with above, so only a delivery step is left for the cast.
          if (step === 'loses the line') await phone(who).goOffline()
          else if (step === 'syncs') await expectNoneLostOrPaidTwice(await sync())
          else await phone(who).playDelivery(step as DeliveryStep)
        }
        // A history may end while a phone still has steps that it could not send, so the last
        // check needs a sync of its own.
        await expectNoneLostOrPaidTwice(await sync())
      }),
      { numRuns: 40 },
    ))
})

describe.each(NETWORKS)('on $database', ({ start }) => {
  const { phone, addCashier, ordersOnServer, startOver, sync, expectNoneLostOrPaidTwice } = openTills(start)

  it('settles a driver once when two cashiers do it offline, and a second try adds nothing', async () => {
    await startOver()
    const phones = [await addCashier('cashier'), await addCashier('other')] as const
    for (const orderId of DELIVERIES) await phones[0].playDelivery({ does: 'place', orderId })
    await phones[0].sendAll()
    const placed = await ordersOnServer()
    // Both tills must show the placed orders before they lose the line, as each then settles from
    // what it holds.
    for (const phone of phones) await untilEqual(async () => sortedById(await phone.orders()), placed)

    for (const phone of phones) await phone.goOffline()
    // Each till books the same handover without knowing of the other: 36,000 due, 5,000 counted,
    // 31,000 short.
    for (const phone of phones) await phone.playDelivery({ does: 'settle', counted: 5_000 })
    // One after the other, so the first till's handover reaches the server first and the second
    // comes too late with its own.
    for (const phone of phones) await phone.sendAll()
    await phones[1].retryRefused()
    await phones[1].sendAll()

    const books = await sync()
    await expectNoneLostOrPaidTwice(books)
    // All three sales are the first till's. One from the second would show 'other' here.
    expect(books.invoices?.map(({ createdBy }) => createdBy)).toEqual(['cashier', 'cashier', 'cashier'])
    // A single row: the shortfall was not booked once for each till.
    expect(books.expenses).toMatchObject([{ amount: 31_000, createdBy: 'cashier' }])
    // One portion for each order was taken once. Had the second handover counted as well, 14 would
    // be left.
    expect(books.catalog?.find(({ id }) => id === 'rice')?.stock).toBe(17)
    for (const phone of phones) await phone.close()
  })

  it('lets a cashier settle anew what he was short of, once the sales were deleted', async () => {
    await startOver()
    const cashier = await addCashier('third')
    for (const orderId of DELIVERIES) await cashier.playDelivery({ does: 'place', orderId })
    await cashier.playDelivery({ does: 'settle', counted: 5_000 })
    await cashier.sendAll()
    expect((await sync()).expenses).toMatchObject([{ amount: 31_000 }])

    // The shortfall belongs to all three sales, so it goes only with the last of them.
    for (const orderId of DELIVERIES) await phone('owner').playDelivery({ does: 'deleteSale', orderId })
    await phone('owner').sendAll()
    await sync()
    // The cashier settles from the orders on his own phone, so it must first show them open again.
    await untilEqual(
      async () => (await cashier.orders()).map(({ status }) => status),
      ['open', 'open', 'open'],
    )
    // This time the count covers the 36,000, so no new shortfall arises.
    await cashier.playDelivery({ does: 'settle', counted: 60_000 })
    await cashier.sendAll()
    const { invoices, expenses } = await sync()
    // Three sales again and an empty list of expenses: the old 31,000 went with the deleted sales
    // and did not come back with the new ones.
    expect([invoices?.length, expenses]).toEqual([3, []])
    await cashier.close()
  })
})
