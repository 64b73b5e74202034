/**
 * Lists that tell the truth only together are first shown together: sales whose payments are still being read
 * would all look unpaid.
 */
import type { CollectionName } from '@/core/books'

const NEEDED = new Map<CollectionName, readonly CollectionName[]>([
  ['invoices', ['payments', 'entries']],
  ['purchases', ['expenses', 'entries']],
  // A tenant's deposit is read from the transfers that moved it.
  ['leases', ['transfers']],
])

/** Shows what was heard of a list now, or as soon as the lists that it needs have been answered for too. */
export type ShowList = (name: CollectionName, show: () => void) => void

/** For one opening of the books. */
export function createShownTogether(): ShowList {
  const answered = new Set<CollectionName>()
  const held = new Map<CollectionName, (() => void)[]>()

  const isReady = (name: CollectionName) => (NEEDED.get(name) ?? []).every((other) => answered.has(other))

  return function showList(name, show) {
    if (!isReady(name)) {
      held.set(name, [...(held.get(name) ?? []), show])
      return
    }
    show()
    answered.add(name)
    for (const [waiting, shows] of held) {
      if (!isReady(waiting)) continue
      held.delete(waiting)
      for (const showHeld of shows) showHeld()
      answered.add(waiting)
    }
  }
}
