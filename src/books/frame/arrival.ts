/**
 * On a new phone a document may be there while its moves still download. Whatever is worked out from half
 * of them takes goods out twice or leaves them behind, so such work waits.
 */
import type { CollectionName } from '@/core/books'
import { LedgerRefusal } from '@/core/values/refusal'
import { hasLoaded } from '@/store/state/snapshot'
import { getSyncProgress } from '@/store/sync/progress'

/** During a first load, a list that came only from the cache may be a part of the whole. */
export function haveArrived(...names: readonly CollectionName[]): boolean {
  const { first } = getSyncProgress()
  const isAwaited = (name: CollectionName) => first?.names.includes(name) && !first.arrived.includes(name)
  return names.every((name) => hasLoaded(name) && !isAwaited(name))
}

/** For whatever takes stored moves back. `others` are the further lists in which it looks for what goes with them. */
export function refuseUntilMovesArrive(...others: readonly CollectionName[]): void {
  if (!haveArrived('stockMoves', 'catalog', ...others)) {
    throw new LedgerRefusal('لم تكتمل قراءة حركات المخزون بعد. حاول بعد لحظة.')
  }
}
