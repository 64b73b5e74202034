import { useEffect } from 'react'

import { closedTooEarly, reopenAccounts } from '@/books/parties/reopenAccounts'
import { type StoreSnapshot, useData } from '@/store/state/snapshot'
import { followLateRecords } from './followLateRecords'
import { useOwnersPhone } from './useOwnersPhone'

const hasLateRecords = (books: StoreSnapshot) => closedTooEarly(books).length > 0

/** Opens the account of a deleted party again once another phone has sent something for it. Draws nothing. */
export function PartyRunner() {
  const isReady = [useOwnersPhone(), useData(hasLateRecords)].every(Boolean)
  // It ends once all are open, so no change needs to start it again.
  useEffect(() => (isReady ? followLateRecords(reopenAccounts) : undefined), [isReady])
  return null
}
