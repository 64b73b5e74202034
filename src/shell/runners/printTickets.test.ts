import { cancelDelivery, placeDeliveryOrder } from '@/books/food/deliveries'
import { closeForgottenOrders } from '@/books/food/forgottenOrders'
import type { CounterOrder } from '@/core/food/order'
import { anOrder } from '@/core/food/testing/fixtures'
import { EMPTY_CART } from '@/core/till/cart'
import { addDays, isoDay, isoTime } from '@/core/values/days'
import { thisDevice } from '@/store/base/thisDevice'
import { holdOrders, orderById, whenOrders } from '@/store/live/ordersWindow'
import { openTestBusiness, seed, writesAnswered } from '@/store/testing/testBusiness'
import { followTickets } from './printTickets'

const printed: string[] = []
let hasPaper = true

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

const STATIONS = [station('main', 'الشواية', thisDevice()), station('bar', 'البار', 'another')]

const line = (key: string, at: string) => ({ key, name: key, qty: 1, unitPrice: 1_000, cost: 0, station: at })

const place = (id: string) =>
  placeDeliveryOrder({
    cart: { ...EMPTY_CART, id, lines: [line('كباب', 'main'), line('عصير', 'bar')] },
    name: 'سالم',
    address: { text: 'السراج' },
  })

async function comeToRest(): Promise<void> {
  for (let turn = 0; turn < 10; turn++) await writesAnswered()
}

describe('the kitchen tickets', () => {
  let stop = () => {}

  beforeEach(async () => {
    printed.length = 0
    hasPaper = true
    await openTestBusiness({ settings: { restaurant: { stations: STATIONS } } })
  })
  afterEach(() => stop())

  it('come out once, at the device that the station names, and tell it when an order is called off', async () => {
    stop = followTickets(print)
    await place('one')
    await place('two')
    await comeToRest()
    expect(printed).toEqual(['1 1 main', '2 1 main'])
    expect(orderById('one')?.printed).toEqual({ '1:main': { at: expect.any(String), device: thisDevice() } })

    stop()
    stop = followTickets(print)
    await cancelDelivery('two', 'ألغاه الزبون')
    await comeToRest()
    expect(printed).toEqual(['1 1 main', '2 1 main', '2 0 main'])
  })

  it('come out once when the stations change while one is in the printer', async () => {
    let finish = () => {}
    stop = followTickets(async (order, round, at) => {
      await new Promise<void>((resolve) => (finish = resolve))
      return print(order, round, at)
    })
    await place('one')
    await comeToRest()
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
    expect(orderById('one')).not.toHaveProperty('printed')

    hasPaper = true
    await place('two')
    await comeToRest()
    expect(printed).toEqual(['1 1 main', '2 1 main'])
  })
})

it('closes what nobody handed out, but no delivery', async () => {
  const openedAt = isoTime(Date.now() - 3 * 86_400_000)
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
  expect(['forgotten', 'owed', 'dated'].map((id) => orderById(id)?.status)).toEqual([
    undefined,
    'open',
    'open',
  ])
  letGo()
})
