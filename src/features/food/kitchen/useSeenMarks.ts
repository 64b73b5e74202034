/*
 * Works out which rounds of which orders the kitchen cards show and sends a seen mark for those
 * that have none yet. The effect runs whenever the cards or orders change. A ref remembers the
 * marks already sent, so a pass that runs before the stored mark comes back does not write it
 * again.
 */
import { useEffect, useRef } from 'react'

import { markSeen } from '@/books/food/orderMarks'
import type { KitchenCard } from '@/core/food/kitchenCards'
import type { CounterOrder } from '@/core/food/order'
import { byId, type Rows } from '@/core/records/lists'
import { useDemo } from '@/store/demo/demoMode'
import { useViewAs } from '@/store/writes/viewAs'

/** Notes for the till which rounds the kitchen has before its eyes. */
export function useSeenMarks(cards: readonly KitchenCard[], orders: Rows<CounterOrder>): void {
  const isDemo = useDemo()
  const isViewing = useViewAs() !== null
  // Kept in a ref because a change to it must not cause a render.
  const begun = useRef<ReadonlySet<string>>(new Set())

  useEffect(() => {
    if (isDemo || isViewing) return
    // Several lines of one round make one mark: lines of rounds 1, 1 and 2 in order A give A:1 and
    // A:2.
    const shown = cards.flatMap(({ orderId, lines }) =>
      [...new Set(lines.map(({ line }) => line.round))].map((round) => ({
        orderId,
        round,
        mark: `${orderId}:${round}`,
      })),
    )
    const unseen = shown.filter(
      ({ orderId, round, mark }) => !byId(orders).get(orderId)?.seen?.[round] && !begun.current.has(mark),
    )
    // Only of what is still shown: the screen stays open for weeks.
    begun.current = new Set(
      shown
        .flatMap(({ mark }) => (begun.current.has(mark) ? mark : []))
        .concat(unseen.map(({ mark }) => mark)),
    )
    if (unseen.length === 0) return
    markSeen(unseen).catch(() => {
      // The next pass tries again.
      const refused = new Set(unseen.map(({ mark }) => mark))
      // Reads the ref afresh, since later passes may have replaced the set while the write was
      // under way.
      begun.current = new Set([...begun.current].filter((mark) => !refused.has(mark)))
    })
  }, [cards, orders, isDemo, isViewing])
}
