/*
 * Follows a repair ticket from intake through its status, lines and deposits to delivery and
 * deletion. Every test opens a test business with chosen rows, calls the operations as a screen
 * would, and reads the result back from the snapshot. Several call the same operation twice, at
 * once or in turn, to show that a second press adds nothing. Others look at what must stay
 * untouched after a refusal.
 */
import { deleteInvoice } from '@/books/sales/deleteInvoice'
import { aCustomer, anInvoice, aPartyEntry } from '@/core/sales/testing/fixtures'
import { aSerialUnit } from '@/core/stock/testing/fixtures'
import { aWorkOrder } from '@/core/trade/testing/fixtures'
import { getData, storedRow } from '@/store/state/snapshot'
import { beginFirstLoad } from '@/store/sync/progress'
import { continueAs, openTestBusiness } from '@/store/testing/testBusiness'
import { deliverWorkOrder, takeWorkOrderDeposit } from './delivery'
import { deleteWorkOrder, saveWorkOrder, setWorkOrderLines, setWorkOrderStatus } from './workOrders'

const typed = { customerName: 'سالم', device: 'iPhone 12', fault: 'لا يشحن' }
const MISSING = 'تذكرة الصيانة هذه غير موجودة.'
const BILLED = 'سُلّم الجهاز وصدرت فاتورته. عدّل الفاتورة نفسها عند الحاجة.'

/**
 * A function, so that each expectation reads the snapshot as it is now and not as it was before
 * the last write.
 */
const ticket = () => getData().workOrders?.[0]

describe('saving an intake', () => {
  beforeEach(() => openTestBusiness({ customers: [aCustomer({ id: 'salem', name: 'سالم' })] }))

  // Both presses carry the same id and are made without waiting for each other, so they must end
  // as one ticket with the number 1. The next ticket takes 2, and the cashier's own series starts
  // again at ب-1. The known name finds its customer, so هدى is the one account added.
  it('numbers a ticket once, also on a second press, and each member in his own series', async () => {
    const press = () => saveWorkOrder({ ...typed, id: 'made-by-the-form' })
    expect(await Promise.all([press(), press()])).toEqual(['made-by-the-form', 'made-by-the-form'])
    await saveWorkOrder({ ...typed, customerName: 'هدى', customerPhone: ' 0912345678 ' })
    await continueAs('cashier', { series: 'ب' })
    await saveWorkOrder(typed)
    const { workOrders = [], customers } = getData()
    expect(workOrders.map(({ number }) => number).sort()).toEqual(['1', '2', 'ب-1'])
    expect(storedRow('workOrders', 'made-by-the-form')).toMatchObject({
      customerId: 'salem',
      status: 'received',
      log: [{ status: 'received' }],
    })
    expect(customers?.find(({ name }) => name === 'هدى')).toMatchObject({ phone: '0912345678' })
    expect(customers).toHaveLength(2)
  })

  // A new customer and a number would both be side effects of a save that failed. The valid save
  // at the end still gets the number 1, which shows that the refused ones used none up.
  it('takes no number and adds nobody where a line is wrong', async () => {
    const lines = [{ name: 'شاشة', qty: 0, unitPrice: 1 }]
    await expect(saveWorkOrder({ ...typed, customerName: 'هدى', lines })).rejects.toThrow('الكمية')
    await expect(saveWorkOrder({ ...typed, estimate: '150' as never })).rejects.toThrow('التقديرية')
    expect([getData().workOrders, getData().customers]).toMatchObject([[], [{ name: 'سالم' }]])
    await saveWorkOrder(typed)
    expect(ticket()?.number).toBe('1')
  })

  it('clears what is named without a value, and keeps what is not named', async () => {
    // Typed values are tidied on the way in: 90,000.4 is rounded to 90,000, the spaces around the
    // texts go, the blank accessory is dropped, and the serial loses its dash and space.
    const id = await saveWorkOrder({
      ...typed,
      estimate: 90_000.4,
      note: ' للورشة ',
      accessories: [' الشاحن ', ' '],
      serial: '35-6938 035643809',
    })
    await setWorkOrderStatus(id, 'checking')
    expect(ticket()).toMatchObject({ estimate: 90_000, note: 'للورشة', accessories: ['الشاحن'] })
    // The estimate and accessories are named but empty, so they go. The note and serial are not
    // named, so they stay, and an intake edit leaves the status alone.
    await saveWorkOrder({ ...typed, id, estimate: undefined, accessories: [], device: 'iPhone 13' })
    expect(ticket()).toMatchObject({
      device: 'iPhone 13',
      note: 'للورشة',
      serial: '356938035643809',
      status: 'checking',
    })
    // The keys themselves must be gone from the row.
    for (const field of ['estimate', 'accessories']) expect(ticket()).not.toHaveProperty(field)
  })
})

// The ticket begins with a link to a unit that is not in the books. Typed as 22-22, the number
// matches the second serial of a registered unit. 3333 matches none, so the link is removed and
// not left pointing at the old device.
it('links the registered unit that carries the number, for as long as one does', async () => {
  await openTestBusiness({
    workOrders: [aWorkOrder({ unitId: 'sold-elsewhere', serial: '9999' })],
    serialUnits: [aSerialUnit({ id: 'ours', serial: '1111', serial2: '2222' })],
  })
  const { id } = aWorkOrder()
  await saveWorkOrder({ ...typed, id, serial: '22-22' })
  expect(ticket()?.unitId).toBe('ours')
  await saveWorkOrder({ ...typed, id, serial: '3333' })
  expect(ticket()).not.toHaveProperty('unitId')
})

it('keeps the device and the payer of a ticket while a new phone still loads what tells of them', async () => {
  const stored = aWorkOrder({ unitId: 'ours', serial: '1111', depositIds: ['deposit'] })
  const customers = [aCustomer({ id: 'customer-1' }), aCustomer({ id: 'another', name: 'سالم علي' })]
  await openTestBusiness({ customers, workOrders: [stored] })
  // From here both collections count as still loading, so finding no row in them proves nothing.
  beginFirstLoad(['entries', 'serialUnits'])
  await saveWorkOrder({ ...typed, id: stored.id, serial: '1111', customerName: 'سالم علي' })
  // The serial is unchanged, so its link is kept though no unit can be found. The name now fits
  // another customer, but the ticket has a deposit whose entry is not there to consult, so the
  // payer stays.
  expect(ticket()).toMatchObject({ unitId: 'ours', customerId: 'customer-1', customerName: 'سالم علي' })
  // A different serial means a different device, so the old link goes even during loading.
  await saveWorkOrder({ ...typed, id: stored.id, serial: '2222' })
  expect(ticket()).not.toHaveProperty('unitId')
})

// The corrected name is that of a second customer. Without a deposit the ticket moves to him. With
// one, the credit of 5,000 lies on the first customer's account, and moving the ticket would part
// it from that money.
describe('a mended name', () => {
  const paid = { depositIds: ['deposit'] }
  const entries = [aPartyEntry({ id: 'deposit', partyId: 'customer-1', amount: -5_000 })]

  it.each([
    { on: 'a ticket without a deposit', fields: {}, customerId: 'another' },
    { on: 'a ticket with one, whose credit is his', fields: paid, customerId: 'customer-1' },
  ])('on $on', async ({ fields, customerId }) => {
    const customers = [aCustomer({ id: 'customer-1' }), aCustomer({ id: 'another', name: 'سالم علي' })]
    await openTestBusiness({ customers, entries, workOrders: [aWorkOrder(fields)] })
    const input = { ...typed, id: 'work-order-1', customerName: 'سالم علي' }
    await saveWorkOrder(input)
    expect(ticket()).toMatchObject({ customerName: 'سالم علي', customerId })
    // Naming the other customer outright does not move a ticket with a deposit either.
    await saveWorkOrder({ ...input, customerId: 'another' })
    expect(ticket()).toMatchObject({ customerId })
  })
})

describe('the way of a ticket', () => {
  const { id } = aWorkOrder()
  beforeEach(() => openTestBusiness({ workOrders: [aWorkOrder()], customers: [aCustomer()] }))

  it('logs each status that it enters, and none twice', async () => {
    await setWorkOrderStatus(id, 'ready')
    // The same status with a new mark: the mark is saved, but the log gets no second row.
    await setWorkOrderStatus(id, 'ready', { unrepaired: true })
    expect(ticket()).toMatchObject({ unrepaired: true, log: [{ status: 'received' }, { status: 'ready' }] })
    await setWorkOrderStatus(id, 'ready', { unrepaired: false })
    expect(ticket()).not.toHaveProperty('unrepaired')
    // Delivery has its own operation, which also makes the sale, so it cannot be set as a plain
    // status.
    await expect(setWorkOrderStatus(id, 'delivered')).rejects.toThrow('اختر حالة صحيحة.')
  })

  // The ticket has no lines, so no sale is made and no id comes back, whatever was handed over.
  // With no sale that could be deleted, it cannot be delivered again.
  it('goes back without a sale when nothing was done, and stands from then on', async () => {
    expect([await deliverWorkOrder(id, { paidNow: 5_000 }), getData().invoices]).toEqual([undefined, []])
    expect(ticket()).toMatchObject({ status: 'delivered', log: [{}, { status: 'delivered' }] })
    await expect(deliverWorkOrder(id)).rejects.toThrow('سُلّم هذا الجهاز من قبل.')
    await expect(setWorkOrderStatus(id, 'ready')).rejects.toThrow('سُلّم هذا الجهاز، فلا تتغير حالته.')
    await expect(takeWorkOrderDeposit(id, { amount: 1_000 })).rejects.toThrow('سجّل الدفعة على فاتورته.')
  })

  it('opens its lines again with the deletion of its sale, and is then billed anew', async () => {
    const line = { name: 'تركيب', unitPrice: 20_000.5, qty: 1, kind: 'service' }
    // The last argument is the list of lines the caller started from. It matches the first time.
    // The second call still says there are none, while one is stored, so it is refused and
    // overwrites nothing.
    await setWorkOrderLines(id, [line], [])
    await expect(setWorkOrderLines(id, [], [])).rejects.toThrow('تغيّر هذا المستند في مكان آخر')
    // The price of 20,000.5 is rounded up to 20,001, and the kind that was not recognised is
    // stored as a part.
    expect(ticket()?.lines).toEqual([{ ...line, unitPrice: 20_001, kind: 'part' }])
    const saleId = (await deliverWorkOrder(id)) ?? ''
    await expect(setWorkOrderLines(id, [])).rejects.toThrow(BILLED)

    await deleteInvoice(saleId)
    await setWorkOrderLines(id, [{ ...line, unitPrice: 30_000 }])
    await deliverWorkOrder(id)
    // The new sale gets the number 2: that of the deleted one is not given out again.
    expect(getData().invoices).toMatchObject([{ total: 30_000, workOrderId: id, number: '2' }])
    // One row for the intake and one for the first delivery. Billing anew adds none, as the ticket
    // was already delivered.
    expect(ticket()?.log).toHaveLength(2)
  })

  // The credit belongs to the customer, not to the ticket. The second deletion finds nothing and
  // leaves no second row in the trail.
  it('leaves the deposit with the customer when the ticket is deleted', async () => {
    await takeWorkOrderDeposit(id, { amount: 1_000 })
    await deleteWorkOrder(id)
    await deleteWorkOrder(id)
    const { workOrders, entries, trail } = getData()
    expect([workOrders, entries, trail]).toMatchObject([[], [{ amount: -1_000 }], [{ coll: 'workOrders' }]])
    await expect(deliverWorkOrder(id)).rejects.toThrow(MISSING)
  })
})

it('refuses a deposit that comes to nothing or to a closed day, and takes one once', async () => {
  const { id } = aWorkOrder()
  await openTestBusiness({
    workOrders: [aWorkOrder()],
    invoices: [anInvoice()],
    settings: { booksClosedThrough: '2024-05-31' },
  })
  // Every attempt shares one entry id. A refused attempt must leave no entry behind, or the valid
  // one would be taken for a repeat.
  const take = (amount: number, date?: string) =>
    takeWorkOrderDeposit(id, { amount, date, entryId: 'pressed', method: 'card' })
  await expect(take(0)).rejects.toThrow('المبلغ يجب أن يكون أكبر من صفر.')
  // 0.4 is above zero and passes the first check, but it rounds to 0 and is refused with a message
  // of its own.
  await expect(take(0.4)).rejects.toThrow('تعذّر تسجيل العربون.')
  await expect(take(5_000, '2024-05-31')).rejects.toThrow()
  // The second press finds the entry of the first and gives back its id, so the customer is
  // credited with 5,000 and not 10,000.
  await Promise.all([take(5_000), take(5_000)])
  expect(getData().entries).toMatchObject([
    { amount: -5_000, kind: 'credit', method: 'card', note: 'عربون تذكرة صيانة رقم 1' },
  ])
  expect(ticket()?.depositIds).toEqual(['pressed'])
})
