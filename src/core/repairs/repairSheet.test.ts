/*
 * These tests follow a ticket to the customer's sheet by both routes: repairSheetView, which first
 * works out the deposit from the books, and publicRepairView, which takes a copy with the deposit
 * already in it. They check the money, the labels, the defaults and what is held back.
 */
import { aPartyEntry } from '@/core/sales/testing/fixtures'
import { aWorkOrder } from '@/core/trade/testing/fixtures'
import { publicRepairView, repairSheetView } from './repairSheet'

const at = '2024-05-02T08:00:00.000Z'

it('shows the customer his money and nothing of the workshop', () => {
  // Each value that must stay inside carries the word "private", so one search of the serialised
  // view covers them all.
  const ticket = aWorkOrder({
    number: '12',
    estimate: 90_000,
    note: 'private note',
    customerId: 'private customer',
    depositIds: ['private entry'],
    log: [{ status: 'received', at, by: 'private member', byName: 'private name' }],
  })
  const view = repairSheetView(
    ticket,
    { entries: [aPartyEntry({ id: 'private entry', amount: -20_000 })] },
    3,
  )
  expect(view).toMatchObject({ title: 'تذكرة صيانة رقم 12', planned: 90_000, deposit: 20_000, due: 70_000 })
  expect(view.log).toEqual([{ status: 'received', label: 'تم الاستلام', at }])
  expect(JSON.stringify(view)).not.toContain('private')
})

// The note about no repair appears at ready but not at checking, where the outcome is still open.
it.each([
  { status: 'ready', statusLabel: 'جاهز للتسليم (لم يتم الإصلاح)' },
  { status: 'checking', statusLabel: 'قيد الفحص' },
])('labels an unrepaired device that is $status', ({ status, statusLabel }) => {
  expect(publicRepairView({ status, unrepaired: true }, 3).statusLabel).toBe(statusLabel)
})

it('makes a whole sheet of a copy that holds next to nothing', () => {
  // An unknown status turns into received for the ticket itself, but a log row with one is
  // dropped.
  expect(publicRepairView({ status: 'lost', log: [{ status: 'lost', at }] }, 3)).toMatchObject({
    title: 'تذكرة صيانة',
    status: 'received',
    log: [],
    lines: [],
    accessories: [],
    due: 0,
  })
})
