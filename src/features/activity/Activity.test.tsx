/*
 * Tests the activity page against a test business: how far back it reaches, how audit events show
 * their upload, who sees costs, and whose name an event bears. The audit tests share one price
 * change and first press the tab of audited events, since the page opens on all activity. Records
 * are written through the store's own functions, and the screen is then read by its Arabic texts.
 */
import { act, fireEvent, render, screen } from '@testing-library/react-native'
import { router } from 'expo-router'

import { aCustomer, anInvoice } from '@/core/sales/testing/fixtures'
import { DAY_MS, isoTime } from '@/core/values/days'
import { serverTimestamp } from '@/platform/database/database'
import { setDatabaseLine } from '@/platform/local/database/builtInDatabase'
import { recordAudit } from '@/store/team/recordAudit'
import { continueAs, openTestBusiness, writesAnswered } from '@/store/testing/testBusiness'
import { refAt } from '@/store/writes/paths'
import { putAt } from '@/store/writes/primitives'
import { Activity } from './Activity'

// A list that measures its rows draws none where nothing has a size.
jest.mock('@shopify/flash-list', () => ({
  FlashList: require('react-native').FlatList,
  useFlashListContext: jest.fn(),
}))

const daysAgo = (days: number) => isoTime(Date.now() - days * DAY_MS)

/**
 * Amounts are stored in thousandths: the new price of 4,500 is looked for on screen as 4.5, and
 * the cost of 3,250 as 3.25.
 */
const PRICE_CHANGE = {
  action: 'price',
  coll: 'catalog',
  docId: 'sugar',
  label: 'سكر',
  before: { salePrice: 4_000, costPrice: 3_000 },
  after: { salePrice: 4_500, costPrice: 3_250 },
} as const

it('shows ninety days at a time, keeps that across the audit log, and opens a document', async () => {
  // The invoice of yesterday falls within the first ninety days, while the customer of a hundred
  // days ago appears only once more is asked for.
  await openTestBusiness({
    invoices: [anInvoice({ createdAt: daysAgo(1), createdBy: 'ali', createdByName: 'علي' })],
    customers: [aCustomer({ name: 'زبون قديم', createdAt: daysAgo(100) })],
  })
  render(<Activity />)
  expect(screen.queryByText(/زبون قديم/)).toBeNull()

  fireEvent.press(screen.getByText('المزيد'))
  // Going to the audit log and back checks that the wider reach survives the change of tab.
  await act(async () => fireEvent.press(screen.getByText('الموثّق')))
  fireEvent.press(screen.getByText('الكل'))
  expect(screen.getByText(/زبون قديم/)).toBeTruthy()
  expect(screen.queryByText('المزيد')).toBeNull()

  // Replaced so that the press navigates nowhere and only the requested route is checked.
  const push = jest.spyOn(router, 'push').mockImplementation()
  fireEvent.press(screen.getByRole('button', { name: /#1، أضاف، علي/ }))
  expect(push).toHaveBeenCalledWith({ pathname: '/invoice/[id]', params: { id: 'invoice-1' } })
})

it('marks an event that has not reached the server, until it has', async () => {
  await openTestBusiness()
  render(<Activity />)
  fireEvent.press(screen.getByText('الموثّق'))
  await screen.findByText('لا تغييرات موثّقة بعد')

  // The line must be cut before the event is recorded, or the write could be answered before its
  // mark is seen.
  await act(() => setDatabaseLine({ state: 'unreachable' }))
  recordAudit(PRICE_CHANGE)
  await screen.findByText('قيد الرفع')

  // Waits for the pending writes to be answered inside act, so that the screen has caught up
  // before the mark is looked for again.
  await act(async () => {
    await setDatabaseLine({ state: 'reachable' })
    await writesAnswered()
  })
  expect(screen.queryByText('قيد الرفع')).toBeNull()
  expect(screen.getByText(/^اليوم/)).toBeTruthy()
})

it('unfolds what changed, without the cost for somebody who may not see it', async () => {
  await openTestBusiness()
  recordAudit(PRICE_CHANGE)
  await writesAnswered()
  // The change is recorded before the switch of user, so the accountant reads an event that
  // carries the cost.
  await continueAs('accountant', { grants: { seeCost: false } })
  render(<Activity />)
  fireEvent.press(screen.getByText('الموثّق'))
  fireEvent.press(await screen.findByText('قبل ← بعد'))

  // Finding the sale price first proves that the details are unfolded; without it, the missing
  // cost would prove nothing.
  expect(screen.getByText(/4\.5/)).toBeTruthy()
  expect(screen.queryByText(/3\.25/)).toBeNull()
})

it('names the author of an event as the team does, whatever his phone wrote', async () => {
  const { shop, owner } = await openTestBusiness()
  const { uid } = await continueAs('accountant', { name: 'سالم' })
  // Written straight to its path, past recordAudit, so that the event can carry the accountant's
  // uid beside the owner's name and role. The page has to go by the uid.
  await putAt(refAt('audit', shop, 'events', 'forged'), {
    ...PRICE_CHANGE,
    id: 'forged',
    at: serverTimestamp(),
    by: uid,
    byName: owner.displayName,
    role: 'owner',
  })
  render(<Activity />)
  fireEvent.press(screen.getByText('الموثّق'))
  expect(await screen.findByText('سالم')).toBeTruthy()
  expect(screen.getByText('محاسب')).toBeTruthy()
  // The role in the event is passed over too: the accountant's title appears and the owner's does
  // not.
  expect(screen.queryByText('صاحب النشاط')).toBeNull()
})
