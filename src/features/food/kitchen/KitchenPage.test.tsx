/*
 * Runs the whole kitchen page against a test business with one order of three dishes at two
 * stations. Presses go through the screen, and the results are read back from the stored order as
 * well as from what is shown. Timing matters throughout: a second tap that comes too soon is
 * passed over, so most presses wait before the next step.
 */
import { act, fireEvent, renderAsync, screen, within } from '@testing-library/react-native'

import { anOrder } from '@/core/food/testing/fixtures'
import { addDays, isoDay, isoTime } from '@/core/values/days'
import { setDatabaseLine } from '@/platform/local/database/builtInDatabase'
import { writeKey } from '@/store/base/deviceKeys'
import { orderById } from '@/store/live/ordersWindow'
import { openTestBusiness, writesAnswered } from '@/store/testing/testBusiness'
import { KitchenPage } from './KitchenPage'

/**
 * The quantity is 2 for each dish, which is why the checkbox names begin with that number.
 */
const line = (name: string, station: string, fields = {}) => ({
  name,
  qty: 2,
  unitPrice: 0,
  station,
  round: 1,
  addedAt: isoTime(),
  ...fields,
})

/**
 * Two dishes for the grill and one for the bar. The stored name of the first includes its
 * omission, while the kitchen shows the dish name and the omission apart.
 */
const LINES = {
  a: line('برجر، بدون بصل', 'grill', { options: [{ kind: 'omit', label: 'بدون بصل' }] }),
  b: line('كباب', 'grill'),
  c: line('عصير', 'bar'),
}

const STATIONS = ['grill', 'bar'].map((id) => ({ id, name: id, categoryIds: [] }))

/** Longer than a second tap is passed over. */
const settled = () =>
  act(async () => {
    // Real time has to pass here, so this helper cannot be used once fake timers are on.
    await new Promise((resolve) => setTimeout(resolve, 550))
    await writesAnswered()
  })

const press = async (role: 'button' | 'checkbox', name: string) => {
  fireEvent.press(screen.getByRole(role, { name }))
  await settled()
}

/**
 * Keys of the lines that carry a `readyAt`; an order that is not found gives an empty list.
 */
const readyKeys = () =>
  Object.entries(orderById('order-1')?.lines ?? {}).flatMap(([key, { readyAt }]) => (readyAt ? key : []))

async function openKitchen(fields = {}, station = 'all') {
  const { shop } = await openTestBusiness({
    settings: { businessType: 'restaurant', restaurant: { stations: STATIONS } },
    orders: [anOrder({ lines: LINES, day: isoDay(), openedAt: isoTime(), ...fields })],
  })
  // The station choice is stored under a key with the shop's id, so it is written after the
  // business opens and before the page is rendered.
  writeKey(`kitchen:screen-stations:${shop}`, station)
  await renderAsync(<KitchenPage />)
  await settled()
}

// Restores the clock even when the case with fake timers fails halfway.
afterEach(() => jest.useRealTimers())

// No business is opened here, so the page renders without settings.
it('is not called switched off before the settings are there', async () => {
  await renderAsync(<KitchenPage />)
  expect(screen.getByText('جارٍ التحميل…')).toBeTruthy()
  expect(screen.queryByText('المطبخ غير مفعّل')).toBeNull()
})

// Dish `a` is ticked by hand, then the button marks the rest of the grill, which is `b`. Undo
// takes back `b` alone and leaves `a` ready. The order gets no stage, because the bar's dish is
// still to come.
it('marks the dishes of its own station, and takes back what the press has marked and no more', async () => {
  await openKitchen({}, 'grill')
  expect(screen.queryByText('عصير')).toBeNull()
  expect(orderById('order-1')?.seen).toEqual({ 1: expect.any(String) })

  await press('checkbox', '2 برجر')
  expect(screen.getByText('بدون بصل')).toBeTruthy()
  await press('button', 'جاهز')
  expect(readyKeys()).toEqual(['a', 'b'])
  expect(orderById('order-1')).not.toHaveProperty('stage')
  await press('button', 'تراجع')
  expect(readyKeys()).toEqual(['a'])
  expect(screen.queryByText('تراجع')).toBeNull()
})

it('passes over the second tap of a wet thumb, on a dish and on the button that follows the first', async () => {
  await openKitchen()
  const dish = screen.getByRole('checkbox', { name: '2 عصير' })
  // Two presses with no wait between them: if the second counted, it would untick the dish again.
  fireEvent.press(dish)
  fireEvent.press(dish)
  expect(dish).toBeChecked()
  await settled()
  expect(readyKeys()).toEqual(['c'])

  fireEvent.press(screen.getByRole('button', { name: 'جاهز' }))
  // Waits for the writes only and not the 550 ms, so the next button is on screen while the press
  // on it still comes too soon.
  await act(writesAnswered)
  fireEvent.press(screen.getByRole('button', { name: 'استلم' }))
  await settled()
  // The early press changed nothing; the same press after the wait closes the order.
  expect(orderById('order-1')).toMatchObject({ status: 'open', stage: 'ready' })
  await press('button', 'استلم')
  expect(orderById('order-1')).toMatchObject({ status: 'closed', stage: 'served' })
  expect(screen.getByText('لا طلبات الآن')).toBeTruthy()
})

// With all dishes ready, a delivery offers undo but no button to hand it over.
it('hands no delivery over the counter', async () => {
  await openKitchen({ channel: 'delivery' })
  await press('button', 'جاهز')
  const card = within(screen.getByLabelText('طلب 1'))
  expect(card.getByText('تراجع')).toBeTruthy()
  expect(card.queryByText('استلم')).toBeNull()
})

it('warns of a lost line after four seconds, and keeps an order of last week that is still open', async () => {
  const day = addDays(isoDay(), -7)
  await openKitchen({ day, openedAt: `${day}T10:00:00.000Z` })
  const warning = 'المطبخ بلا إنترنت: الطلبات الجديدة لن تظهر'
  // Switched on only now, since opening the kitchen waits on a real timeout.
  jest.useFakeTimers()
  await act(() => setDatabaseLine({ state: 'unreachable' }))
  // 3,900 ms is just short of the limit, and 200 more make 4,100, just past it.
  act(() => jest.advanceTimersByTime(3_900))
  expect(screen.queryByText(warning)).toBeNull()
  act(() => jest.advanceTimersByTime(200))
  expect(screen.getByText(warning)).toBeTruthy()
  expect(screen.getByRole('checkbox', { name: '2 عصير' })).toBeTruthy()

  // The warning goes as soon as the line is back, with no delay.
  await act(() => setDatabaseLine({ state: 'reachable' }))
  expect(screen.queryByText(warning)).toBeNull()
})
