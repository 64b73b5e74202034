/**
 * On a new phone a document may be there while its moves still download. Whatever is worked out from half
 * of them takes goods out twice or leaves them behind, so such work waits.
 */
import type { Books, CollectionName } from '@/core/books'
import { LedgerRefusal } from '@/core/values/refusal'
import { isDemo } from '@/store/demo/demoMode'
import { isServerFresh } from '@/store/live/freshness'
import { getData, hasLoaded } from '@/store/state/snapshot'
import { getSyncProgress } from '@/store/sync/progress'

/** During a first load, a list that came only from the cache may be a part of the whole. */
export function haveArrived(...names: readonly CollectionName[]): boolean {
  const { first } = getSyncProgress()
  const isAwaited = (name: CollectionName) => first?.names.includes(name) && !first.arrived.includes(name)
  return names.every((name) => hasLoaded(name) && !isAwaited(name))
}

/** Without a line, a document may long have other lines than this device knows, and writing ours would undo them. */
export function knowsDocuments(): boolean {
  return isDemo() || isServerFresh(['invoices'])
}

/** The list once it is whole; until then nothing, from which no rule concludes that a record is gone. */
export function wholeList<Name extends CollectionName>(name: Name): Books[Name] | undefined {
  return haveArrived(name) ? getData()[name] : undefined
}

/** `refusal` tells the user what is awaited. */
export function refuseUntilArrived(names: readonly CollectionName[], refusal: string): void {
  if (!haveArrived(...names)) throw new LedgerRefusal(refusal)
}

/** For whatever takes stored moves back or adds them up. `others` are further lists that it reads with them. */
export function refuseUntilMovesArrive(...others: readonly CollectionName[]): void {
  refuseUntilArrived(['stockMoves', 'catalog', ...others], 'لم تكتمل قراءة حركات المخزون بعد. حاول بعد لحظة.')
}
