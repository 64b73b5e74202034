/*
 * Drives the ticket page through the real screen and store: telling the customer, handing the
 * device back, giving a repair up and deleting a ticket. Each test opens a business with one
 * customer, one deposit entry and one ticket, presses buttons by their visible names, and reads
 * the result from the screen, the store or the open alerts. The figures follow from a deposit of
 * 30_000, which is shown as 30.
 */
import { fireEventAsync, renderAsync, screen, waitFor } from '@testing-library/react-native'

import { upsertCustomer } from '@/books/parties/customers'
import type { WorkOrder } from '@/core/repairs/workOrders'
import { aCustomer, aPartyEntry } from '@/core/sales/testing/fixtures'
import { aWorkOrder } from '@/core/trade/testing/fixtures'
import { openAlerts } from '@/platform/device/alerts'
import { kv } from '@/platform/device/kv'
import { PRETENDED_WHATSAPP } from '@/platform/whatsapp'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { RepairScreen } from './RepairScreen'

const press = (name: string) => fireEventAsync.press(screen.getByRole('button', { name }))

/**
 * Reads the store anew on each call, so that waitFor can see a status that is written later.
 */
const ticket = () => getData().workOrders?.[0]

/**
 * The deposit entry is there in each test, but it counts for the ticket only where `depositIds`
 * names it. Its amount is below zero because it is money in the customer's favour.
 */
async function open(fields: Partial<WorkOrder>): Promise<void> {
  await openTestBusiness({
    settings: { businessType: 'electronics' },
    customers: [aCustomer()],
    entries: [aPartyEntry({ id: 'deposit', amount: -30_000 })],
    workOrders: [aWorkOrder(fields)],
  })
  await renderAsync(<RepairScreen id="work-order-1" isEditing={false} isNew={false} />)
}

const TELL = 'أبلغه على واتساب'

// The ticket becomes ready in all three cases; what differs is the offer. Leaving `notifyReady`
// out does not prevent it, while `false` or a missing phone does.
it.each([
  { who: 'a customer with a phone', fields: { customerPhone: '0912345678' }, isOffered: true },
  { who: 'one who is not to be told', fields: { customerPhone: '0912345678', notifyReady: false } },
  { who: 'one without a phone', fields: {} },
])('offers to tell $who that his device is ready, as it should', async ({ fields, isOffered = false }) => {
  await open({ status: 'waiting', ...fields })
  await press('الجهاز جاهز')
  await waitFor(() => expect(ticket()?.status).toBe('ready'))
  // Waits for the next step to show, so that the missing button below is looked for on a page that
  // has caught up.
  expect(await screen.findByRole('button', { name: 'تسليم الجهاز' })).toBeOnTheScreen()
  expect(screen.queryByRole('button', { name: TELL }) !== null).toBe(isOffered)
})

it('tells him by itself where messages can be sent, and says when he was not told', async () => {
  await open({ status: 'waiting', customerPhone: '0912345678' })
  kv.set(PRETENDED_WHATSAPP, 'on')
  await press('الجهاز جاهز')
  expect(await screen.findByText('أُبلغ الزبون على واتساب أن جهازه جاهز.')).toBeOnTheScreen()

  // The first page has to go before the second opens, or its texts and buttons would be found as
  // well.
  await screen.unmountAsync()
  await open({ status: 'waiting', customerPhone: '0912345678' })
  kv.set(PRETENDED_WHATSAPP, 'on')
  await upsertCustomer({ id: 'customer-1', name: 'سالم', whatsappOptOut: true })
  await press('الجهاز جاهز')
  expect(await screen.findByText(/^لم تُرسل رسالة «جاهز للتسليم»: .*الزبون أوقف الرسائل/)).toBeOnTheScreen()
  expect(screen.getByRole('button', { name: TELL })).toBeOnTheScreen()
  // A message that was not sent does not hold back the status.
  expect(ticket()?.status).toBe('ready')
})

it('asks for what is due before a device goes back, and for nothing where nothing was done', async () => {
  // Labour of 80_000 less the deposit of 30_000 leaves 50_000, hence the "50" in the field.
  const lines = [{ name: 'تركيب', qty: 1, unitPrice: 80_000, kind: 'labour' }] as const
  await open({ status: 'ready', lines, depositIds: ['deposit'] })
  await press('تسليم الجهاز')
  // The press opens the sheet and no more; the ticket is not delivered until that is saved.
  expect(ticket()?.status).toBe('ready')
  expect(screen.getByLabelText('المبلغ المدفوع الآن (د.ل)')).toHaveProp('value', '50')
  await fireEventAsync.changeText(screen.getByLabelText('المبلغ المدفوع الآن (د.ل)'), '20')
  // 80 less the 20 paid now less the 30 of the deposit leaves 30.
  expect(screen.getByText('يبقى على سالم 30 د.ل.')).toBeOnTheScreen()

  await screen.unmountAsync()
  // An estimate without lines bills nothing, so the whole deposit of 30 stays with the customer
  // and no invoice is made.
  await open({ status: 'ready', estimate: 80_000, depositIds: ['deposit'] })
  await press('تسليم الجهاز')
  expect(screen.getByText(/^يبقى لـسالم 30 د\.ل رصيدًا عندك/)).toBeOnTheScreen()
  await press('سلّم الجهاز')
  await waitFor(() => expect(ticket()?.status).toBe('delivered'))
  expect(getData().invoices).toEqual([])
})

it('says at once that a repair was given up, and asks for none of its estimate', async () => {
  await open({ status: 'checking', estimate: 80_000, depositIds: ['deposit'] })
  // The estimate of 80 less the deposit of 30. The same pattern must find nothing once the repair
  // is given up.
  expect(screen.getByText(/50/)).toBeOnTheScreen()
  await press('المزيد')
  await fireEventAsync.press(await screen.findByRole('button', { name: /^لم يتم الإصلاح/ }))
  expect(await screen.findByText('لم يتم الإصلاح')).toBeOnTheScreen()
  expect(screen.queryByText(/50/)).toBeNull()
})

it('says what becomes of the deposit before a ticket is deleted', async () => {
  await open({ depositIds: ['deposit'] })
  await press('المزيد')
  await press('حذف التذكرة')
  // This wording is for a deposit above zero on a ticket without an invoice, which is why the
  // ticket opens with `depositIds`.
  expect(openAlerts()[0]?.message).toMatch('يبقى العربون (30 د.ل) رصيدًا للزبون في حسابه.')
})
