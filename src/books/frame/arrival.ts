/**
 * On a new phone a document may be there while its moves still download. Whatever is worked out from half
 * of them takes goods out twice or leaves them behind, so such work waits.
 */
import type { Books, CollectionName } from '@/core/books'
import { LedgerRefusal } from '@/core/values/refusal'
import { getData, hasLoaded } from '@/store/state/snapshot'
import { getSyncProgress } from '@/store/sync/progress'

/** During a first load, a list that came only from the cache may be a part of the whole. */
export function haveArrived(...names: readonly CollectionName[]): boolean {
  const { first } = getSyncProgress()
  const isAwaited = (name: CollectionName) => first?.names.includes(name) && !first.arrived.includes(name)
  return names.every((name) => hasLoaded(name) && !isAwaited(name))
}

/** The list once it is whole; until then nothing, from which no rule concludes that a record is gone. */
export function wholeList<Name extends CollectionName>(name: Name): Books[Name] | undefined {
  return haveArrived(name) ? getData()[name] : undefined
}

/** For whatever takes stored moves back. `others` are the further lists in which it looks for what goes with them. */
export function refuseUntilMovesArrive(...others: readonly CollectionName[]): void {
  if (!haveArrived('stockMoves', 'catalog', ...others)) {
    throw new LedgerRefusal('لم تكتمل قراءة حركات المخزون بعد. حاول بعد لحظة.')
  }
}
