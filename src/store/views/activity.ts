/** The activity feed of the open business. */
import type { ActivityItem } from '@/core/activity/feed'
import type { CounterOrder } from '@/core/food/order'
import type { Rows } from '@/core/records/lists'
import { useOrders } from '@/store/live/ordersWindow'
import { keptActivity } from './kept/activity'
import { useHasModule } from './settings'
import { viewHook } from './view'

const useFeed = viewHook(
  (books, orders: Rows<CounterOrder>) => books.invoices && books.trail && keptActivity({ ...books, orders }),
  { shared: 1 },
)

/** The newest first; with the kitchen's recent orders where there is a kitchen. */
export function useActivity(): readonly ActivityItem[] | undefined {
  return useFeed(useOrders(useHasModule('kitchen')))
}
