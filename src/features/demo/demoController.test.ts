/*
 * Drives the demo controller against the real store, with only the window's storage, the fresh
 * start of the app and the load year replaced. It follows a demo from its start, through being
 * brought back from what the window kept, to its end, when the real books must return. The tests
 * read the result through the store's own getters. The first one needs an ordinary build, so it
 * has to run before the build is marked for screenshots.
 */
import { activityOf } from '@/core/activity/feed'
import { aCustomer } from '@/core/sales/testing/fixtures'
import { isoTime } from '@/core/values/days'
import { startAnew } from '@/platform/device/keeping'
import { windowStore } from '@/platform/device/windowStore'
import { isDemo, markShotsBuild } from '@/store/demo/demoMode'
import { getOrders } from '@/store/live/ordersWindow'
import { getData, whenData } from '@/store/state/snapshot'
import { getActingRole } from '@/store/team/capabilities'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { restoreDemo, startDemo, startLoadDemo, stopDemo } from './demoController'
import { DEMO_TYPES } from './demoTypes'

/**
 * The prefix is needed: Jest lifts the mock factories above the imports and lets them refer only
 * to outer variables whose names begin with "mock".
 */
const mockKept = new Map<string, string>()

jest.mock('@/platform/device/windowStore', () => ({
  windowStore: jest.fn(() => ({
    getItem: (key: string) => mockKept.get(key) ?? null,
    setItem: (key: string, value: string) => void mockKept.set(key, value),
    removeItem: (key: string) => void mockKept.delete(key),
  })),
}))

// Answers false, so stopDemo has to go on by itself. The test that needs a fresh start overrides
// this once.
jest.mock('@/platform/device/keeping', () => ({
  ...jest.requireActual('@/platform/device/keeping'),
  startAnew: jest.fn(async () => false),
}))

jest.mock('./demoKits', () => ({
  ...jest.requireActual('./demoKits'),
  // Stands in for the big year. It has payments, though empty, and no invoices at all, a
  // difference that the load test checks.
  loadYear: async () => ({ ledger: { settings: {}, payments: [] }, orders: [], counts: { days: 365 } }),
}))

const CUSTOMER = aCustomer()

// Each test starts from a business with one customer and an empty window. That customer is how the
// last test recognises the real books.
beforeEach(async () => {
  await openTestBusiness({ customers: [CUSTOMER] })
  mockKept.clear()
})

/** How many records the store shows of each collection that holds any. */
function shown() {
  // Settings are taken out first, as they are one object and not a collection of rows.
  const { settings, ...books } = getData()
  const filled = Object.entries(books).filter(([, rows]) => Array.isArray(rows) && rows.length > 0)
  return { trade: settings?.businessType, filled: filled.map(([name]) => name) }
}

// Start, restore and the load test must each leave the store and the window untouched, so the
// customer is still there.
it('does nothing in an ordinary build', async () => {
  startDemo('owner', 'retail')
  restoreDemo()
  expect(await startLoadDemo()).toBeUndefined()
  expect([isDemo(), mockKept.size, getData().customers]).toMatchObject([false, 0, [CUSTOMER]])
})

describe('in a build for screenshots', () => {
  // In beforeAll, not straight in the describe body: the body runs while tests are being
  // collected, which would mark the build before the test above.
  beforeAll(markShotsBuild)

  it('starts anew, over another demo, with the settings and the expense categories alone', () => {
    startDemo('owner', 'clothing')
    expect(shown().filled).toEqual(expect.arrayContaining(['styles', 'documents']))
    startDemo('cashier', 'retail', true)
    expect(shown()).toEqual({ trade: 'retail', filled: ['categories'] })
    expect(getData()).toMatchObject({ invoices: [], projects: [] })
    expect(new Set(getData().categories?.map(({ kind }) => kind))).toEqual(new Set(['expense']))
    expect([getOrders(), getActingRole().role]).toEqual([[], 'cashier'])
  })

  // Opening the test business again ends the demo in the store but leaves what the window kept, so
  // restoreDemo has something to start from.
  it('brings back what ran in the window, and only while no other demo does', async () => {
    startDemo('accountant', 'gym', true)
    await openTestBusiness()
    restoreDemo()
    expect([getActingRole().role, shown()]).toEqual(['accountant', { trade: 'gym', filled: ['categories'] }])

    // With an unknown type kept, the first restore changes nothing because the gym is already
    // running. The second finds no demo running, and still starts none for that type.
    mockKept.set('sabrel.demo.type', 'a type of a later version')
    restoreDemo()
    expect(shown().trade).toBe('gym')
    await openTestBusiness()
    restoreDemo()
    expect(shown().trade).toBeUndefined()
  })

  it('holds nothing that was written later than now, and knows who wrote it', () => {
    // An early hour shows up rows dated today: one stamped at 9 would be later than 05:10 and
    // fail.
    jest.useFakeTimers({ now: new Date('2027-03-09T05:10:00') })
    for (const type of DEMO_TYPES) {
      startDemo('owner', type)
      const items = activityOf({ ...getData(), orders: getOrders() })
      expect(items.filter(({ at }) => at > isoTime())).toEqual([])
      const nameless = items.filter(({ byName }) => !byName).map(({ coll }) => coll)
      // The type stands on both sides so that a failure names the demo it came from, next to the
      // collections without a writer.
      expect([type, ...new Set(nameless)]).toEqual([type])
    }
    jest.useRealTimers()
  })

  it('runs where the window keeps nothing', () => {
    // A store that throws must not stop the demo from starting.
    jest.mocked(windowStore).mockImplementation(() => {
      throw new Error('blocked')
    })
    startDemo('owner', 'pharmacy')
    expect(shown().trade).toBe('pharmacy')
    jest.mocked(windowStore).mockReset()
  })

  it('shows of the load test only what that brings, and does not bring it back', async () => {
    expect(await startLoadDemo()).toEqual({ days: 365 })
    // Payments are an empty list, while invoices stay undefined, because the ledger did not bring
    // them. Nothing is kept in the window, so there is nothing to restore later.
    expect([getData().payments, getData().invoices, mockKept.size]).toEqual([[], undefined, 0])
  })

  it('lasts until the app has started anew', async () => {
    startDemo('owner', 'gym')
    // With a fresh start under way, stopDemo clears the window but leaves the demo on show until
    // the app is replaced.
    jest.mocked(startAnew).mockResolvedValueOnce(true)
    await stopDemo()
    expect([isDemo(), mockKept.size, shown().trade]).toEqual([true, 0, 'gym'])
  })

  it('gives the real books back when it ends', async () => {
    startDemo()
    await stopDemo()
    expect([isDemo(), mockKept.size, getData().invoices ?? []]).toEqual([false, 0, []])
    // The books come back asynchronously, so the test waits for the customer instead of reading
    // the store at once.
    expect(await whenData(({ customers }) => customers?.[0]?.id === CUSTOMER.id)).toBe(true)
  })
})
