/**
 * Starts and ends a demo: a business whose books live in memory alone. Only a build for screenshots has this module;
 * an ordinary one leaves it out, with all the kits (see `DemoDoor`).
 */
import { COLLECTIONS } from '@/core/books'
import { NO_ROWS } from '@/core/records/lists'
import type { StoredRecord } from '@/core/records/record'
import type { ShopRole } from '@/core/team/membership'
import { startAnew } from '@/platform/device/keeping'
import { readWindowKey, writeWindowKey } from '@/store/base/windowKeys'
import { demoReseeded } from '@/store/demo/demoBooks'
import { demoAllowed, isDemo, setDemoFlag } from '@/store/demo/demoMode'
import { seedOrders } from '@/store/live/ordersWindow'
import { seedStore, unseedStore } from '@/store/live/sync'
import { reopenAfterDemo } from '@/store/session/followUser'
import { DEMO_KITS, FOOD_KITS, loadYear } from './demoKits'
import { demoLedger } from './demoLedger'
import type { DemoSeed, FoodSeed, LoadYear } from './demoSeed'
import { type DemoType, isDemoType } from './demoTypes'
import { samplePapers } from './toolbox/samplePapers'
import { stamped } from './toolbox/stamps'

const ROLE_KEY = 'sabrel.demo'
const TYPE_KEY = 'sabrel.demo.type'
const FRESH_KEY = 'sabrel.demo.fresh'

/** `isFresh` leaves the books empty, but for the settings and the categories of expenses. Who cooks keeps his. */
export function startDemo(role: ShopRole = 'owner', type?: DemoType, isFresh = false): void {
  if (!demoAllowed()) return
  rememberDemo(role, type, isFresh)
  seedDemo(role, type, isFresh)
}

/** Brings back the demo that ran in this window before it was loaded anew. */
export function restoreDemo(): void {
  if (!demoAllowed() || isDemo()) return
  const role = readWindowKey(ROLE_KEY)
  if (!role) return
  const type = readWindowKey(TYPE_KEY)
  seedDemo(role as ShopRole, isDemoType(type) ? type : undefined, readWindowKey(FRESH_KEY) === '1')
}

/** Ends when the app starts anew, or has opened the books of whoever is signed in. */
export async function stopDemo(): Promise<void> {
  forgetDemo()
  // Until then it is still a demo: somebody may be saving on one of its pages.
  if (await startAnew().catch(() => false)) return
  // The demo's books go first: without the flag, a write that finds them would take them for real ones.
  unseedStore()
  setDemoFlag(false)
  await reopenAfterDemo()
}

/** Fills the store with a year of a busy café. What that leaves out stays absent, as if it were still loading. */
export async function startLoadDemo(): Promise<LoadYear['counts'] | undefined> {
  if (!demoAllowed()) return undefined
  const { ledger, orders, counts } = await loadYear()
  demoReseeded()
  seedStore(ledger)
  seedOrders(orders)
  setDemoFlag(true, 'owner')
  return counts
}

/** All that may fail comes before the first change of the store. */
function seedDemo(role: ShopRole, type: DemoType | undefined, isFresh: boolean): void {
  const { ledger, orders } = seedOf(type, isFresh)
  demoReseeded()
  const books: DemoSeed = { documents: samplePapers(ledger), ...ledger }
  const rows = COLLECTIONS.map((name) => [name, stamped<StoredRecord>(books[name] ?? NO_ROWS)])
  seedStore({ ...books, ...Object.fromEntries(rows) })
  seedOrders(stamped(orders))
  setDemoFlag(true, role)
}

function seedOf(type: DemoType | undefined, isFresh: boolean): FoodSeed {
  const base = demoLedger()
  const foodKit = type && FOOD_KITS[type]
  if (foodKit) return foodKit(base)

  const ledger = (type && DEMO_KITS[type]?.(base)) ?? base
  return { ledger: isFresh ? withoutBooks(ledger) : ledger, orders: NO_ROWS }
}

function withoutBooks({ settings, categories }: DemoSeed): DemoSeed {
  return { settings, categories: categories?.filter(({ kind }) => kind === 'expense') ?? NO_ROWS }
}

/** Where the window keeps nothing, the demo runs all the same, and ends with the page. */
function rememberDemo(role: ShopRole, type: DemoType | undefined, isFresh: boolean): void {
  writeWindowKey(FRESH_KEY, isFresh ? '1' : undefined)
  writeWindowKey(ROLE_KEY, role)
  writeWindowKey(TYPE_KEY, type)
}

function forgetDemo(): void {
  for (const key of [ROLE_KEY, TYPE_KEY, FRESH_KEY]) writeWindowKey(key, undefined)
}
