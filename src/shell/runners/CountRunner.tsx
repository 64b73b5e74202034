/*
 * Starts and stops three background jobs as the session, the member's rights and the loaded books
 * allow. Each effect hangs on a single boolean, so a job isn't restarted by each change in the
 * books, only when its condition flips. What a job returns is handed to React as the effect's
 * cleanup.
 */
import { useEffect } from 'react'

import { firstBills } from '@/books/stock/firstBills'
import { countedShelves } from '@/core/stock/lateMoves'
import { holdsRecounts } from '@/core/stock/recounts'
import { askAboutShelves } from '@/features/stock/shelfQuestions'
import { useDemo } from '@/store/demo/demoMode'
import { useSession } from '@/store/session/session'
import { type StoreSnapshot, useData } from '@/store/state/snapshot'
import { useCapabilities } from '@/store/team/capabilities'
import { followCounts } from './followCounts'
import { followRuns } from './followRuns'

/**
 * Only an explicit false holds the work back; books that don't say whether they are complete pass.
 */
const holdsCounts = ({ stockMoves, isComplete }: StoreSnapshot) =>
  isComplete !== false &&
  (countedShelves(stockMoves).size > 0 || holdsRecounts(stockMoves) || firstBills(stockMoves).size > 0)

const holdsStock = ({ catalog, stockMoves }: StoreSnapshot) => Boolean(catalog && stockMoves)

/**
 * Keeps counts and production runs right when older sales arrive after them, wherever a count may be approved, and asks of older papers
 * that are put right. Draws nothing.
 */
export function CountRunner() {
  const isSignedIn = useSession().status === 'authed'
  const isDemo = useDemo()
  const { manageCatalogue } = useCapabilities()
  // The array calls `useData` on each render. Joined with `&&`, the hook would be skipped whenever
  // an earlier condition failed, which breaks React's rule of a constant hook order.
  const isReady = [isSignedIn, !isDemo, manageCatalogue, useData(holdsCounts)].every(Boolean)
  useEffect(() => (isReady ? followCounts() : undefined), [isReady])
  // Unlike `isReady`, this doesn't look at the demo, so the questions about shelves and the
  // production runs work there too.
  const knowsShelves = [isSignedIn, manageCatalogue, useData(holdsStock)].every(Boolean)
  useEffect(() => (knowsShelves ? askAboutShelves() : undefined), [knowsShelves])
  useEffect(() => (knowsShelves ? followRuns() : undefined), [knowsShelves])
  return null
}
