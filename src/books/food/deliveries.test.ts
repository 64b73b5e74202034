/*
 * Drives the delivery operations against a test business that is opened anew before each test,
 * with one known customer and one zone. Most tests start from `place`, which uses the same cart id
 * unless told otherwise, then move that order on and read it back through the orders window. What
 * the operations write elsewhere is checked in the customers, the audit events and the messages.
 */
import { saveSettings } from '@/books/frame/settings'
import { saveCustomerWaAuto } from '@/books/messaging/waAuto'
import { aCustomer } from '@/core/sales/testing/fixtures'
import { EMPTY_CART } from '@/core/till/cart'
import { kv } from '@/platform/device/kv'
import { PRETENDED_WHATSAPP } from '@/platform/whatsapp'
import { holdOrders, orderById, whenOrders } from '@/store/live/ordersWindow'
import { getData } from '@/store/state/snapshot'
import { auditEvents, openTestBusiness } from '@/store/testing/testBusiness'
import { fetchWaMessages } from '@/store/webService/whatsapp'
import {
  cancelDelivery,
  type DeliveryInput,
  markDelivered,
  placeDeliveryOrder,
  sendOut,
  undoOut,
} from './deliveries'

const line = { key: 'a', name: 'شاورما', qty: 2, unitPrice: 8_000, cost: 0 }
const ZONE = { id: 'andalus', name: 'حي الأندلس', fee: 5_000 }
const DRIVER = { id: 'e:ali', name: 'علي' }
/**
 * His first address has two spaces between its words. `place` types the same street with one, so
 * the two must be recognised as one address.
 */
const SALEM = aCustomer({
  id: 'salem',
  name: 'سالم',
  phone: '0911111111',
  addresses: [{ text: 'شارع  النصر' }, { text: 'البيت' }],
})

/**
 * The cart id `order` becomes the order's id, which is how the tests find it again. An override
 * replaces a whole field: another `address` also loses the landmark.
 */
const place = (fields: Partial<DeliveryInput> = {}) =>
  placeDeliveryOrder({
    cart: { ...EMPTY_CART, id: 'order', lines: [line] },
    name: 'هدى',
    address: { text: ' شارع النصر ', landmark: 'قرب المسجد' },
    ...fields,
  })

let letGo: () => void

beforeEach(async () => {
  await openTestBusiness({ customers: [SALEM], settings: { restaurant: { zones: [ZONE] } } })
  // The orders are held and awaited before a test begins, so that `orderById` has loaded rows to
  // read; `letGo` releases them afterwards.
  letGo = holdOrders()
  await whenOrders()
})
afterEach(() => letGo())

it('sends the kitchen one order, for a customer who is known from then on', async () => {
  // Both calls carry the same cart id. The second takes its turn after the first, finds the stored
  // order and gives back its number and customer, though it has no phone itself.
  const [first, again] = await Promise.all([place({ phone: ' 0922222222 ' }), place()])
  expect(again).toEqual(first)
  const { customers, invoices } = getData()
  const huda = customers?.find(({ id }) => id === first.customerId)
  expect(huda).toMatchObject({ name: 'هدى', phone: '0922222222', addresses: [{ text: 'شارع النصر' }] })
  expect(orderById('order')).toMatchObject({
    number: '1',
    channel: 'delivery',
    status: 'open',
    customerName: 'هدى',
    address: 'شارع النصر',
    landmark: 'قرب المسجد',
    lines: { a: { name: 'شاورما', qty: 2, station: 'main' } },
  })
  // A cart without an id is a new order. Its number is 2 and not 3, which shows that the repeated
  // call above took none.
  expect([invoices, (await place({ cart: { ...EMPTY_CART, lines: [line] } })).number]).toEqual([[], '2'])
})

it('puts the address of a customer first, however it was written before', async () => {
  // The blank name passes because a customer is given; his stored name and phone then go on the
  // order.
  await place({ customerId: 'salem', name: '' })
  const salem = getData().customers?.find(({ id }) => id === 'salem')
  expect(salem?.addresses).toEqual([{ text: 'شارع النصر', landmark: 'قرب المسجد' }, { text: 'البيت' }])
  expect(orderById('order')).toMatchObject({ customerName: 'سالم', phone: '0911111111' })
})

it.each([
  { fee: 'of the zone', typed: { zoneId: ZONE.id }, kept: 5_000 },
  { fee: 'that was typed', typed: { zoneId: ZONE.id, fee: 3_000 }, kept: 3_000 },
  { fee: 'of nothing', typed: { zoneId: ZONE.id, fee: 0 }, kept: undefined },
  { fee: 'of a zone that is gone', typed: { zoneId: 'gone' }, kept: undefined },
])('charges the fee $fee', async ({ typed, kept }) => {
  // A typed fee goes before the zone's, and 0 counts as typed: 3,000 beats 5,000, and so does 0,
  // which is then left off the order altogether.
  await place(typed)
  expect(orderById('order')?.deliveryFee).toBe(kept)
})

it.each([
  { lacks: 'anything to eat', input: { cart: EMPTY_CART }, problem: 'الطلب فارغ.' },
  { lacks: 'a name', input: { name: ' ' }, problem: 'اكتب اسم الزبون.' },
  { lacks: 'an address', input: { address: { text: ' ' } }, problem: 'اكتب العنوان.' },
])('refuses an order without $lacks, and takes no number for it', async ({ input, problem }) => {
  await expect(place(input)).rejects.toThrow(problem)
  // Only the customer of the setup is there: the refusal comes before anything is written, and the
  // next good order still gets number 1.
  expect(getData().customers).toHaveLength(1)
  expect((await place()).number).toBe('1')
})

it('goes out, comes back and goes out again, until it is called off', async () => {
  await place()
  await sendOut('order', DRIVER)
  await markDelivered('order')
  expect(orderById('order')).toMatchObject({ stage: 'delivered', driverId: 'e:ali', driverName: 'علي' })
  await undoOut('order')
  expect(orderById('order')).toMatchObject({ stage: 'ready' })
  // Bringing it back must remove these fields, not just blank them, or the order would still name
  // a driver and his times.
  for (const field of ['driverId', 'driverName', 'outAt', 'deliveredAt']) {
    expect(orderById('order')).not.toHaveProperty(field)
  }

  await expect(cancelDelivery('order', ' ')).rejects.toThrow('اكتب سبب الإلغاء.')
  await cancelDelivery('order', 'لم نصل إلى العنوان')
  // The second call finds the order cancelled and returns early, so the audit below holds one
  // event and not two.
  await cancelDelivery('order', 'لم نصل إلى العنوان')
  expect(orderById('order')).toMatchObject({ status: 'cancelled', lines: { a: { void: { made: true } } } })
  await expect(sendOut('order', DRIVER)).rejects.toThrow('هذا الطلب لم يعد مفتوحًا.')
  expect(await auditEvents()).toMatchObject([
    { action: 'void', coll: 'orders', label: 'طلب توصيل رقم 1', reason: 'لم نصل إلى العنوان' },
  ])
})

it('tells the customer that his order has left where messages go out by themselves, that one among them', async () => {
  kv.set(PRETENDED_WHATSAPP, 'on')
  const { orderId, customerId } = await place({ phone: '0922222222' })
  expect(await sendOut(orderId, DRIVER)).toEqual({ whatsapp: false })
  await saveSettings({ notify: { waAutoOn: true } })
  // Messages are switched on by now, but the caller can still decline one for this trip.
  expect(await sendOut(orderId, DRIVER, { whatsapp: false })).toEqual({ whatsapp: false })
  // An order that is out still has the status `open`, so it may be sent out repeatedly here while
  // only the settings change.
  expect(await sendOut(orderId, DRIVER)).toEqual({ whatsapp: true })
  expect(await fetchWaMessages({ customerId })).toMatchObject([{ docKind: 'order', docId: orderId }])
  await saveCustomerWaAuto({ id: customerId ?? '' }, { off: true })
  expect(await sendOut(orderId, DRIVER)).toEqual({ whatsapp: false })
  // The customer's own mark is taken off first, so that the last `false` can come only from
  // `waOrderOut`.
  await saveCustomerWaAuto({ id: customerId ?? '' })
  await saveSettings({ notify: { waOrderOut: false } })
  expect(await sendOut(orderId, DRIVER)).toEqual({ whatsapp: false })
})
