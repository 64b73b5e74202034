/** The listeners of whole collections, and what becomes of one that the database refuses. */
import { type CollectionName, PRIVATE_COLLECTIONS } from '@/core/books'
import type { StoredRecord } from '@/core/records/record'
import { capabilitiesFor } from '@/core/team/capabilities'
import { memberRole } from '@/core/team/membership'
import { onSnapshot } from '@/platform/database/database'
import type { QuerySnapshot, Unsubscribe } from '@/platform/database/types'
import { readFlagKey, writeFlagKey } from '@/store/base/deviceKeys'
import { membershipIn, subscribeShops } from '@/store/state/shopState'
import { publishRows, WITHHELD_ROWS } from '@/store/state/snapshot'
import { userCol } from '@/store/writes/paths'
import { isFirstLoadTracked, noteArrival } from './firstLoad'
import { isWatched, noteFreshness } from './freshness'
import { asShown, mirrorRows } from './rowMirror'
import type { ShowList } from './shownTogether'

/** Follows one collection. After a refusal it asks again as soon as the member's rights are others. */
export function followCollection(
  shop: string,
  me: string | undefined,
  name: CollectionName,
  showList: ShowList,
): Unsubscribe {
  let stop: Unsubscribe

  function listen() {
    const rights = rightsIn(shop)
    stop = listenToCollection(shop, me, name, showList, () => {
      if (rightsIn(shop) !== rights) return listen()
      stop = subscribeShops(() => {
        if (rightsIn(shop) === rights) return
        stop()
        listen()
      })
    })
  }

  listen()
  return () => stop()
}

/** As text, to be compared. */
function rightsIn(shop: string): string | undefined {
  const row = membershipIn(shop)
  return row && JSON.stringify(capabilitiesFor(memberRole(row), row.grants))
}

function listenToCollection(
  shop: string,
  me: string | undefined,
  name: CollectionName,
  showList: ShowList,
  onRefused: () => void,
): Unsubscribe {
  const isPrivate = PRIVATE_COLLECTIONS.includes(name)
  const refusedKey = `sabrel-withheld-${shop}-${me}-${name}`
  const mirror = mirrorRows<StoredRecord>((row) => asShown(name, row))
  // What the cache holds of a list that was refused last time is not that list: only the server can give it back.
  let isWithheld = isPrivate && readFlagKey(refusedKey)

  function take(snapshot: QuerySnapshot) {
    const news = mirror(snapshot)
    showList(name, () => show(news, snapshot.metadata.fromCache))
  }

  function show({ rows, isNew, changes }: ReturnType<typeof mirror>, fromCache: boolean) {
    if (!isWithheld) {
      if (isNew) publishRows(name, rows, changes)
    } else if (fromCache) {
      publishRows(name, WITHHELD_ROWS)
    } else {
      isWithheld = false
      writeFlagKey(refusedKey, false)
      publishRows(name, rows)
    }
    // After the rows, so that whoever hears "fresh" or "loaded" finds them in the store.
    noteFreshness(name, !fromCache)
    if (!fromCache) noteArrival(name)
  }

  function fail() {
    showList(name, () => {
      if (isPrivate) {
        writeFlagKey(refusedKey)
        publishRows(name, WITHHELD_ROWS)
      }
      noteFreshness(name, false)
      noteArrival(name)
    })
    onRefused()
  }

  const includeMetadataChanges = isWithheld || isWatched(name) || isFirstLoadTracked()
  return onSnapshot(userCol(name, shop), { includeMetadataChanges }, take, fail)
}
