/*
 * Runs the contact and first-load reports in sequence on a fake clock and compares the shared
 * progress cell, and the time kept under the device key, after each step. Both live at module
 * level and outlast a test, so the hooks must unbind the business, drop the load and remove the
 * key. Loads go through begin, arrivals and finish, and the finish counts only once the files
 * callback has run.
 */
import { whenFilesKept } from '@/platform/device/keeping'
import { kv } from '@/platform/device/kv'
import { loadGroups } from './loadGroups'
import {
  beginFirstLoad,
  cancelFirstLoad,
  contactScope,
  finishFirstLoad,
  firstLoadArrived,
  getSyncProgress,
  noteContact,
  touchContact,
} from './progress'

jest.mock('@/platform/device/keeping', () => ({ whenFilesKept: jest.fn((then) => then()) }))

const START = 1_000_000

const storedTime = () => Number(kv.get('sabrel-last-sync-market'))

beforeEach(() => jest.useFakeTimers({ now: START }))

afterEach(() => {
  // Unbinding matters: binding the same business twice returns early, and the next test would
  // inherit `storedAt` and the old contact.
  contactScope()
  cancelFirstLoad()
  kv.remove('sabrel-last-sync-market')
  jest.useRealTimers()
})

it('stores the last contact every half minute at most, and at once when it is lost', () => {
  contactScope('market')
  noteContact(true)
  // Exactly 30,000 ms is not yet more than the interval, so the stored time stays; one millisecond
  // later it is written.
  jest.advanceTimersByTime(30_000)
  touchContact()
  expect(storedTime()).toBe(START)

  jest.advanceTimersByTime(1)
  touchContact()
  expect(storedTime()).toBe(START + 30_001)

  // Only 9 ms after the last write, a loss is still stored, because that path skips the interval.
  jest.advanceTimersByTime(9)
  noteContact(false)
  const lostAt = START + 30_010
  expect([storedTime(), getSyncProgress()]).toEqual([
    lostAt,
    { reachable: false, lostAt, lastSyncAt: lostAt },
  ])
})

it('keeps the contact of the last run when a business opens without a line', () => {
  kv.set('sabrel-last-sync-market', '500')
  contactScope('market')
  noteContact(false)
  touchContact()
  expect([storedTime(), getSyncProgress()]).toEqual([500, { reachable: false, lastSyncAt: 500 }])
})

it('follows a first load name by name, and shows it in groups', () => {
  beginFirstLoad(['menu', 'invoices', 'payments', 'settings'])
  // The repeated and the unasked name are dropped. Invoices without payments leave their shared
  // group unfinished, and `menu` falls to the rest.
  for (const name of ['settings', 'invoices', 'settings', 'unasked']) firstLoadArrived(name)
  const { names = [], arrived = [] } = getSyncProgress().first ?? {}

  expect(arrived).toEqual(['settings', 'invoices'])
  expect(loadGroups(names, arrived)).toEqual([
    { label: 'الإعدادات', done: true },
    { label: 'الفواتير والمدفوعات', done: false },
    { label: 'بقية الدفتر', done: false },
  ])
  finishFirstLoad()
  expect(getSyncProgress()).toEqual({ loadedAt: START })
})

it('tells of a finished load once the app opens without a line too, unless another has begun or he has signed out', () => {
  const kept: (() => void)[] = []
  jest.mocked(whenFilesKept).mockImplementation((then) => void kept.push(then))
  beginFirstLoad(['invoices'])
  finishFirstLoad()
  expect(getSyncProgress()).toEqual({})

  beginFirstLoad(['invoices'])
  // The second load has cleared the flag, so the first load's late callback sets nothing.
  kept[0]?.()
  expect(getSyncProgress().loadedAt).toBeUndefined()

  finishFirstLoad()
  jest.advanceTimersByTime(30_000)
  kept[1]?.()
  expect(getSyncProgress()).toEqual({ loadedAt: START + 30_000 })

  beginFirstLoad(['invoices'])
  finishFirstLoad()
  cancelFirstLoad()
  kept[2]?.()
  expect(getSyncProgress()).toEqual({})
})
