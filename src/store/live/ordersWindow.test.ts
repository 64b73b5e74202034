/*
 * Runs the window of orders against the built-in database, with four dated orders laid down in a
 * test business before each test. The window's readers, timers and shown list live in its module,
 * so they outlast a single test: each one takes hold in the setup and lets go at the end. Tests of
 * the clock switch to fake timers and step through the seconds themselves.
 */
import { anOrder } from '@/core/food/testing/fixtures'
import { addDays, isoDay } from '@/core/values/days'
import { setDatabaseLine } from '@/platform/local/database/builtInDatabase'
import { callService } from '@/platform/local/testing/testBackend'
import { setDemoFlag } from '@/store/demo/demoMode'
import { openNewBusiness } from '@/store/session/ownBusinesses'
import { openTestBusiness, writesAnswered } from '@/store/testing/testBusiness'
import { userDoc } from '@/store/writes/paths'
import { mergeDoc, putDoc } from '@/store/writes/primitives'
import { getOrders, holdOrders, orderById, ordersFromCache, seedOrders, whenOrders } from './ordersWindow'

const shownIds = () => getOrders().map(({ id }) => id)

function orderOf(id: string, daysAgo: number, status: 'open' | 'closed') {
  const day = addDays(isoDay(), -daysAgo)
  return anOrder({ id, day, status, openedAt: `${day}T10:00:00.000Z` })
}

let release: () => void

beforeEach(async () => {
  await openTestBusiness({
    orders: [
      orderOf('open today', 0, 'open'),
      orderOf('closed yesterday', 1, 'closed'),
      orderOf('closed before', 2, 'closed'),
      orderOf('still open', 7, 'open'),
    ],
  })
  // Holding comes first, as nothing is listened to without a reader; the wait then lasts until
  // both queries have answered.
  release = holdOrders()
  await whenOrders()
  await writesAnswered()
})

afterEach(() => {
  // Harmless after a test that let go itself: a second call of the same release does nothing.
  release()
  jest.useRealTimers()
})

describe('the window of orders', () => {
  it('holds two days and all that is open, each once, the oldest first', async () => {
    // The order of seven days ago comes in by its status alone, the one of two days ago by neither
    // query, and today's open one matches both yet shows once. Closing the oldest leaves it no
    // query to match.
    expect(shownIds()).toEqual(['still open', 'closed yesterday', 'open today'])
    await mergeDoc(userDoc('orders', 'still open'), { status: 'closed' })
    expect(shownIds()).toEqual(['closed yesterday', 'open today'])
  })

  it('says when only the cache vouches for it, and stays the same list', async () => {
    const before = getOrders()
    await setDatabaseLine({ state: 'unreachable' })
    expect(ordersFromCache()).toBe(true)
    // Compares the array itself: news of the metadata alone must not build a new list, or readers
    // would draw again for nothing.
    expect(getOrders()).toBe(before)
  })

  it('closes thirty seconds after its last reader has left', () => {
    jest.useFakeTimers()
    release()
    jest.advanceTimersByTime(20_000)
    // Taking hold and letting go at once cancels the timer that had 10 seconds left and starts a
    // full 30, so the window outlives the first deadline.
    holdOrders()()
    jest.advanceTimersByTime(29_999)
    expect(shownIds()).toHaveLength(3)
    jest.advanceTimersByTime(1)
    expect(shownIds()).toEqual([])
  })

  it('moves on at midnight under a screen that stays open, and never shows an empty kitchen', async () => {
    jest.useFakeTimers()
    release()
    // Lets the window opened on the real clock close, so that the next hold starts its listeners
    // and its following of the day on the fake one.
    jest.advanceTimersByTime(30_000)
    release = holdOrders()
    await jest.advanceTimersByTimeAsync(0)
    expect(shownIds()).toContain('closed yesterday')

    jest.setSystemTime(Date.parse(`${addDays(isoDay(), 1)}T12:00:00`))
    // Goes second by second, since a gap between the old day's list and the new one's would be
    // missed by a look at the end alone.
    for (let second = 0; second < 60; second++) {
      await jest.advanceTimersByTimeAsync(1_000)
      expect(shownIds()).toContain('open today')
    }
    expect(shownIds()).toEqual(['still open', 'open today'])
  })

  it('follows a switch of business', async () => {
    openNewBusiness((await callService('POST /api/business', { name: 'الفرع' })).shop ?? '', 'الفرع')
    // Empty at once, before any answer: another shop's orders must not stay on screen while the
    // new ones load.
    expect(shownIds()).toEqual([])
    await putDoc('orders', orderOf('there', 0, 'open'))
    expect(shownIds()).toEqual(['there'])
  })

  it("keeps a demo's orders in memory, and gives the real ones back after it", async () => {
    // Seeding outside a demo only stores the orders; setting the flag is what shows them.
    seedOrders([anOrder({ id: 'shown' })])
    setDemoFlag(true)
    await mergeDoc(userDoc('orders', 'shown'), { stage: 'ready' })
    expect([shownIds(), orderById('shown')?.stage]).toEqual([['shown'], 'ready'])

    setDemoFlag(false)
    await writesAnswered()
    expect(shownIds()).toHaveLength(3)
  })
})
