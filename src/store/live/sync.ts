/** Opening and closing the live books of one business. Which business that is, `store/shops` decides. */
import { COLLECTIONS, type CollectionName, collectionsKeptBy } from '@/core/books'
import { NO_ROWS } from '@/core/records/lists'
import type { Unsubscribe } from '@/platform/database/types'
import { registerDemoSink } from '@/store/demo/demoBooks'
import { demoAllowed } from '@/store/demo/demoMode'
import { publishShopState } from '@/store/state/shopState'
import { getData, publishData, replaceData, type StoreSnapshot, storedRow } from '@/store/state/snapshot'
import { contactScope } from '@/store/sync/progress'
import { resetPending } from '@/store/writes/journal'
import { currentUid, setActiveShop } from '@/store/writes/paths'
import { setRowLookup } from '@/store/writes/storedRows'
import { followCollection } from './bookListeners'
import { snapshotDemoSink } from './demoSink'
import { followAppConfig, followAssistantTools, followCounters, followSettings } from './documentListeners'
import { dropFirstLoad, forgetFirstLoad, isFirstLoadTracked, noteArrival, trackFirstLoad } from './firstLoad'
import { clearFreshness } from './freshness'
import { showLatestSales } from './latestSales'
import { orderById } from './ordersWindow'
import { isPersonalShop, rememberPersonal } from './personalSpace'
import { createShownTogether } from './shownTogether'
import { followParts, sitePartsOf } from './siteListeners'
import { isSameScope, isWider, rememberSiteScope, type SiteScope, siteScopeOf } from './siteScope'

type OpenSync = {
  readonly shop: string
  readonly me: string | undefined
  readonly isPersonal: boolean
  readonly scope: SiteScope | undefined
  readonly stops: Unsubscribe[]
}

let open: OpenSync | undefined

let seeded = false

registerDemoSink(snapshotDemoSink)
setRowLookup((place, id) => {
  if (place === 'meta') return getData().settings
  if (place === 'counters') return getData().counters ?? undefined
  return place === 'orders' ? orderById(id) : storedRow(place, id)
})

export function isSiteScoped(): boolean {
  return open?.scope !== undefined
}

export function isPersonalSynced(): boolean {
  return open?.isPersonal ?? false
}

/** The store holds the books of a demo, and listens to nothing. */
export function isSeeded(): boolean {
  return seeded
}

export function startSync(shop: string): void {
  if (seeded || open?.shop === shop) return
  stopSync()

  const me = currentUid()
  const isPersonal = isPersonalShop(shop)
  const sync: OpenSync = { shop, me, isPersonal, scope: scopeFor(shop, me, isPersonal), stops: [] }
  const names = collectionsKeptBy(isPersonal)
  const isStaff = me !== undefined && me !== shop
  open = sync

  setActiveShop(shop)
  contactScope(shop)
  trackFirstLoad(shop, me, [...names, 'settings', 'config', ...(isStaff ? ['counters'] : [])])
  publishData({ isComplete: !isFirstLoadTracked() })
  publishShopState({ activeShopUid: shop, firstSyncDone: !isFirstLoadTracked() })

  if (names.includes('invoices') && !sync.scope) void showLatestSales(shop)
  followBooks(sync, names)
  sync.stops.push(
    followSettings(shop, (isNowPersonal) => notePersonal(sync, isNowPersonal)),
    followAppConfig(),
    followAssistantTools(),
  )
  if (isStaff) sync.stops.push(followCounters(shop, me))
}

export function stopSync(): void {
  if (seeded) return
  resetPending()
  for (const stop of open?.stops ?? NO_ROWS) stop()
  open = undefined

  dropFirstLoad()
  contactScope(undefined)
  clearFreshness()
  setActiveShop(undefined)
  replaceData({})
  publishShopState({ activeShopUid: undefined, firstSyncDone: undefined })
}

/** Opens the books anew when the user has become an engineer, is one no more, or was given other projects. */
export function resyncIfScopeMoved(): void {
  if (!open) return
  const scope = scopeFor(open.shop, open.me, open.isPersonal)
  rememberSiteScope(open.shop, open.me, scope)
  if (isSameScope(scope, open.scope)) return
  if (open.me && isWider(scope, open.scope)) forgetFirstLoad(open.shop, open.me)
  restart(open)
}

/** Fills the store with the books of a demo, as they are given: a collection that they leave out stays absent. */
export function seedStore(books: StoreSnapshot): void {
  if (!demoAllowed()) return
  if (open) stopSync()
  seeded = true
  replaceData({ ...books })
}

/** Empties a seeded store, so that real books can be opened again. */
export function unseedStore(): void {
  if (!seeded) return
  seeded = false
  stopSync()
}

function scopeFor(shop: string, me: string | undefined, isPersonal: boolean): SiteScope | undefined {
  return isPersonal ? undefined : siteScopeOf(shop, me)
}

function followBooks({ shop, me, scope, stops }: OpenSync, names: readonly CollectionName[]): void {
  if (scope && me) {
    const parts = sitePartsOf(shop, me, scope)
    showOthersEmpty([...parts.keys()])
    for (const [name, ofCollection] of parts) stops.push(...followParts(name, ofCollection))
  } else {
    showOthersEmpty(names)
    const showList = createShownTogether()
    for (const name of names) stops.push(followCollection(shop, me, name, showList))
  }
}

/** What nobody listens to is not loading: it is empty, and nothing waits for it. */
function showOthersEmpty(followed: readonly CollectionName[]): void {
  const isFollowed = new Set(followed)
  const others = COLLECTIONS.filter((name) => !isFollowed.has(name))
  publishData(Object.fromEntries(others.map((name) => [name, NO_ROWS])))
  for (const name of others) noteArrival(name)
}

function notePersonal(sync: OpenSync, isPersonal: boolean): void {
  rememberPersonal(sync.shop, isPersonal)
  // Asks what the restart would ask: where the roster overrules the settings, it would otherwise never end.
  const isOutdated = () => open === sync && isPersonalShop(sync.shop) !== sync.isPersonal
  // Later, so that the listener that brought the news finishes on the books it belongs to.
  if (isOutdated()) setTimeout(() => isOutdated() && restart(sync), 0)
}

function restart({ shop }: OpenSync): void {
  stopSync()
  startSync(shop)
}
