import { useEffect } from 'react'

import { closedTooEarly, reopenAccounts } from '@/books/parties/reopenAccounts'
import { hasUnseenMoney, settleUnseenMoney } from '@/books/sales/unseenMoney'
import { returnedYetPaid, takeBackReturned } from '@/books/trash/returnedCheques'
import { bringBackReturned, returnedYetDeleted } from '@/books/trash/returnedSales'
import { type StoreSnapshot, useData } from '@/store/state/snapshot'
import { followLateRecords } from './followLateRecords'
import { useOwnersPhone } from './useOwnersPhone'

const hasLateRecords = (books: StoreSnapshot) =>
  hasUnseenMoney(books) ||
  [returnedYetPaid, returnedYetDeleted, closedTooEarly].some((find) => find(books).length > 0)

async function settleAccounts(): Promise<void> {
  await takeBackReturned()
  // Money that is kept for a deleted sale would be missing on it.
  await bringBackReturned()
  // What it keeps as credit may be that of a deleted customer.
  await settleUnseenMoney()
  await reopenAccounts()
}

/**
 * Puts the money of customers and cheques right that phones wrote unseen by each other, and opens the account of a deleted party
 * again once another phone has sent something for it. Draws nothing.
 */
export function PartyRunner() {
  const isReady = [useOwnersPhone(), useData(hasLateRecords)].every(Boolean)
  // It ends once all is settled, so no change needs to start it again.
  useEffect(() => (isReady ? followLateRecords(settleAccounts) : undefined), [isReady])
  return null
}
