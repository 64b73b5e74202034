/** Reading rosters: all rows of one business, or one user's rows in all businesses. */
import type { ShopMembership } from '@/core/team/membership'
import {
  collection,
  collectionGroup,
  getDb,
  getDocs,
  onSnapshot,
  query,
  sharedData,
  where,
} from '@/platform/database/database'
import type { CollectionReference, QuerySnapshot, Unsubscribe } from '@/platform/database/types'
import { isDemo } from '@/store/demo/demoMode'
import { demoTeamOf } from '@/store/demo/demoTeam'
import { getData } from '@/store/state/snapshot'
import { currentUid } from '@/store/writes/paths'

export type RosterReading = {
  readonly rows: readonly ShopMembership[]
  /** A row that is missing from it may exist all the same. */
  readonly fromCache: boolean
}

export async function readRoster(shop: string): Promise<readonly ShopMembership[]> {
  return (await consultRoster(shop)).rows
}

export async function consultRoster(shop: string): Promise<RosterReading> {
  if (isDemo()) return { rows: demoTeamOf(getData()), fromCache: false }
  const snapshot = await getDocs(rosterOf(shop))
  return { rows: rowsOf(snapshot), fromCache: snapshot.metadata.fromCache }
}

/** After a failure the listener hears nothing more. */
export function watchRoster(
  shop: string,
  listener: (rows: readonly ShopMembership[]) => void,
  onFailure: () => void,
): Unsubscribe {
  return onSnapshot(rosterOf(shop), (snapshot) => listener(rowsOf(snapshot)), onFailure)
}

/** The listener hears null when the watch has failed. */
export function watchMyMemberships(listener: (rows: readonly ShopMembership[] | null) => void): Unsubscribe {
  const me = currentUid()
  if (!me) {
    listener([])
    return () => {}
  }

  let hasReported = false
  return onSnapshot(
    query(collectionGroup(getDb(), 'members'), where('uid', '==', me)),
    { includeMetadataChanges: true },
    (snapshot) => {
      // An empty cache means "not known yet". Reported, it would read as "removed from every business".
      const isNews = hasReported
        ? snapshot.docChanges().length > 0
        : !(snapshot.empty && snapshot.metadata.fromCache)
      if (!isNews) return
      hasReported = true
      listener(rowsOf(snapshot))
    },
    () => listener(null),
  )
}

function rosterOf(shop: string): CollectionReference {
  return collection(getDb(), 'memberships', shop, 'members')
}

function rowsOf(snapshot: QuerySnapshot): ShopMembership[] {
  return snapshot.docs.map((row) => sharedData(row) as ShopMembership)
}
