import { useEffect } from 'react'

import { closedTooEarly, reopenAccounts } from '@/books/parties/reopenAccounts'
import { isServerFresh } from '@/store/live/freshness'
import { type StoreSnapshot, useData } from '@/store/state/snapshot'
import { followMoves } from './followMoves'
import { useOwnersPhone } from './useOwnersPhone'

const hasLateRecords = (books: StoreSnapshot) => closedTooEarly(books).length > 0

/** What the cache still shows on his account may have been deleted with him, and another phone may have opened it again. */
const reopenLate = async () =>
  isServerFresh(['customers', 'suppliers', 'trail', 'invoices', 'purchases', 'expenses', 'entries']) &&
  reopenAccounts()

/** Opens the account of a deleted party again once another phone has sent something for it. Draws nothing. */
export function PartyRunner() {
  const isReady = [useOwnersPhone(), useData(hasLateRecords)].every(Boolean)
  // It ends once all are open, so no change of the goods needs to start it again.
  useEffect(() => (isReady ? followMoves(reopenLate, () => false) : undefined), [isReady])
  return null
}
