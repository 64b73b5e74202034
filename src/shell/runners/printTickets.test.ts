/*
 * Drives the kitchen's printing with orders that are placed, exchanged and called off through the
 * operations of the books. The print function given to the runner notes each ticket as number,
 * round and station, where round 0 tells of something called off. Tests that need a slow printer
 * wrap it in a promise they resolve themselves. The last test leaves the runner out and closes
 * forgotten orders directly.
 */
import { cancelDelivery, placeDeliveryOrder } from '@/books/food/deliveries'
import { closeForgottenOrders } from '@/books/food/forgottenOrders'
import { voidSale } from '@/books/sales/voidSale'
import { exchangeAtTill } from '@/books/till/exchangeAtTill'
import { sellAtTill } from '@/books/till/sellAtTill'
import type { CounterOrder } from '@/core/food/order'
import { anOrder } from '@/core/food/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { EMPTY_CART } from '@/core/till/cart'
import { addDays, isoDay, isoTime } from '@/core/values/days'
import { thisDevice } from '@/store/base/thisDevice'
import { holdOrders, orderById, whenOrders } from '@/store/live/ordersWindow'
import { openTestBusiness, seed, writesAnswered } from '@/store/testing/testBusiness'
import { followTickets } from './printTickets'

const printed: string[] = []
let hasPaper = true

/**
 * Without paper it notes nothing and answers false, at which the runner stops and leaves the order
 * unmarked.
 */
async function print({ number }: CounterOrder, round: number, station: string): Promise<boolean> {
  if (hasPaper) printed.push(`${number} ${round} ${station}`)
  return hasPaper
}

const station = (id: string, name: string, device?: string) => ({
  id,
  name,
  categoryIds: [],
  printer: { device },
})

/**
 * Only the first belongs to this device, so nothing for the bar may come out here unless a test
 * changes the stations.
 */
const STATIONS = [station('main', 'الشواية', thisDevice()), station('bar', 'البار', 'another')]

const line = (key: string, at: string) => ({ key, name: key, qty: 1, unitPrice: 1_000, cost: 0, station: at })

const place = (id: string) =>
  placeDeliveryOrder({
    cart: { ...EMPTY_CART, id, lines: [line('كباب', 'main'), line('عصير', 'bar')] },
    name: 'سالم',
    address: { text: 'السراج' },
  })

/**
 * A ticket is printed, then marked on its order, and only then is the next one looked for. Several
 * turns let that chain run to its end.
 */
async function comeToRest(): Promise<void> {
  for (let turn = 0; turn < 10; turn++) await writesAnswered()
}

describe('the kitchen tickets', () => {
  let stop = () => {}

  beforeEach(async () => {
    printed.length = 0
    hasPaper = true
    await openTestBusiness({
      settings: { restaurant: { stations: STATIONS } },
      catalog: ['كباب', 'كفتة'].map((id) => aProduct({ id, name: id })),
    })
  })
  afterEach(() => stop())

  it('come out once, at the device that the station names, and tell it when an order is called off', async () => {
    stop = followTickets(print)
    await place('one')
    await place('two')
    await comeToRest()
    // Each order also has a line for the bar, which another device prints, so one ticket per order
    // is right.
    expect(printed).toEqual(['1 1 main', '2 1 main'])
    expect(orderById('one')?.printed).toEqual({ '1:main': { at: expect.any(String), device: thisDevice() } })

    // A new runner remembers no tickets. Only the marks stored on the orders keep the first two
    // from coming out again.
    stop()
    stop = followTickets(print)
    await cancelDelivery('two', 'ألغاه الزبون')
    await comeToRest()
    expect(printed).toEqual(['1 1 main', '2 1 main', '2 0 main'])
  })

  it('tell a station of each dish that is called off', async () => {
    stop = followTickets(print)
    const item = (key: string) => ({ ...line(key, 'main'), productId: key })
    const { id } = await sellAtTill({
      cart: { ...EMPTY_CART, id: 'sale', lines: [item('كباب'), item('كفتة')] },
      tenders: [{ method: 'cash', amount: 2_000 }],
      taxRate: 0,
      order: { channel: 'dinein' },
    })
    await comeToRest()
    await exchangeAtTill({
      saleId: id,
      back: [{ lineIndex: 0, qty: 1 }],
      out: [{ productId: 'كفتة', qty: 1, unitPrice: 1_000 }],
      made: false,
    })
    await comeToRest()
    await voidSale(id, 'غيّر رأيه', { made: false })
    await comeToRest()
    // One ticket for the sale, one for the dish given back, and one for the rest when the sale is
    // voided. The dish handed out in exchange brings none.
    expect(printed).toEqual(['1 1 main', '1 0 main', '1 0 main'])
  })

  it('name a dish once that was called off by a phone whose clock is ahead', async () => {
    const now = { day: isoDay(), openedAt: isoTime() }
    const dish = { name: 'كباب', qty: 1, unitPrice: 1_000, station: 'main', round: 1, addedAt: now.openedAt }
    // A minute ahead of this device. A mark with the present time would be older than the calling
    // off, and the second start would print the notice again. The runner therefore marks it one
    // millisecond past the latest time at which a line was called off.
    const ahead = { at: isoTime(Date.now() + 60_000), reason: 'غيّر رأيه', made: false }
    // Round 1 counts as printed, which leaves only the dish called off to be told.
    const told = { '1:main': { at: now.openedAt, device: thisDevice() } }
    await seed({
      orders: [anOrder({ ...now, lines: { a: { ...dish, void: ahead }, b: dish }, printed: told })],
    })
    for (const _start of ['at first', 'after a reload']) {
      stop = followTickets(print)
      await comeToRest()
      stop()
    }
    expect(printed).toEqual(['1 0 main'])
  })

  it('tell a station of what is called off while its ticket is in the printer', async () => {
    let finish = () => {}
    stop = followTickets(async (...ticket) => {
      // Keeps each ticket in the printer until the test calls finish, which every new ticket
      // replaces with its own.
      await new Promise<void>((resolve) => (finish = resolve))
      return print(...ticket)
    })
    await place('one')
    await comeToRest()
    // The runner takes the time for its mark before it prints. This cancellation comes later than
    // that, so it falls due as a ticket of its own.
    await cancelDelivery('one', 'ألغاه الزبون')
    for (const _ticket of ['of the dishes', 'of their end']) {
      finish()
      await comeToRest()
    }
    expect(printed).toEqual(['1 1 main', '1 0 main'])
  })

  it('come out once when the stations change while one is in the printer', async () => {
    let finish = () => {}
    stop = followTickets(async (order, round, at) => {
      await new Promise<void>((resolve) => (finish = resolve))
      return print(order, round, at)
    })
    await place('one')
    await comeToRest()
    // Now the bar is printed here too. The runner goes on with the ticket it has and asks for the
    // stations again afterwards, so main is not repeated and the bar follows.
    const stations = STATIONS.map((each) => ({ ...each, printer: { device: thisDevice() } }))
    await seed({ settings: { restaurant: { stations } } })
    finish()
    await comeToRest()
    finish()
    await comeToRest()
    expect(printed).toEqual(['1 1 main', '1 1 bar'])
  })

  it('wait for a printer that is out of paper, and leave out what was sent hours ago', async () => {
    const sent = { at: isoTime(Date.now() - 3 * 3_600_000) }
    await seed({ orders: [anOrder({ id: 'old', number: '9', day: isoDay(), rounds: { 1: sent } })] })
    hasPaper = false
    stop = followTickets(print)
    await place('one')
    await comeToRest()
    // A ticket that was refused leaves no mark, and so remains due.
    expect(orderById('one')).not.toHaveProperty('printed')

    hasPaper = true
    // A new order makes the runner look again at once, without the minute's wait of its timer. The
    // first order is still due and comes out ahead of it.
    await place('two')
    await comeToRest()
    expect(printed).toEqual(['1 1 main', '2 1 main'])
  })
})

it('closes what nobody handed out, but no delivery', async () => {
  const openedAt = isoTime(Date.now() - 3 * 86_400_000)
  // The third order below keeps this old day but was opened just now, and has to stay open: an old
  // day alone closes nothing.
  const old = { openedAt, day: addDays(isoDay(), -3) }
  await openTestBusiness({
    orders: [
      anOrder({ ...old, id: 'forgotten' }),
      anOrder({ ...old, id: 'owed', channel: 'delivery', stage: 'out' }),
      anOrder({ ...old, id: 'dated', openedAt: isoTime() }),
    ],
  })
  const letGo = holdOrders()
  await whenOrders()
  await closeForgottenOrders()
  // The closed order is no longer found by its id, hence undefined and not another status.
  expect(['forgotten', 'owed', 'dated'].map((id) => orderById(id)?.status)).toEqual([
    undefined,
    'open',
    'open',
  ])
  letGo()
})
