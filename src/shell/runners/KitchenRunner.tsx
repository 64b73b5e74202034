import { useEffect } from 'react'

import { closeForgottenOrders } from '@/books/food/forgottenOrders'
import type { CounterOrder } from '@/core/food/order'
import { thisDevice } from '@/store/base/thisDevice'
import { useDemo } from '@/store/demo/demoMode'
import { useSession } from '@/store/session/session'
import { useCurrentDay } from '@/store/views/currentDay'
import { useHasModule, useStations } from '@/store/views/settings'
import { useViewAs } from '@/store/writes/viewAs'
import { followTickets } from './printTickets'
import { useOwnersPhone } from './useOwnersPhone'

/** What prints is loaded with the first ticket. Whoever closes the printer's dialog wants no paper. */
async function printTicket(order: CounterOrder, round: number, station: string): Promise<boolean> {
  const [{ kitchenJob }, { printJobNative }] = await Promise.all([
    import('@/features/print/tradeJobs'),
    import('@/features/print/printing'),
  ])
  const job = kitchenJob(order, round, station)
  return !job || (await printJobNative(job)).kind !== 'failed'
}

/** Prints the tickets of the stations that this device prints for, and closes what nobody handed out. Draws nothing. */
export function KitchenRunner() {
  const isSignedIn = useSession().status === 'authed'
  const isDemo = useDemo()
  const isViewing = useViewAs() !== null
  const cooks = useHasModule('kitchen')
  const stations = useStations()
  const printsHere = stations.some(({ printer }) => printer?.device === thisDevice())
  const mayPrint = isSignedIn && !isDemo && !isViewing && cooks && printsHere
  useEffect(() => (mayPrint ? followTickets(printTicket) : undefined), [mayPrint])

  const mayClose = [useOwnersPhone(), cooks, !isViewing].every(Boolean)
  const today = useCurrentDay()
  // biome-ignore lint/correctness/useExhaustiveDependencies: once a day
  useEffect(() => {
    if (mayClose) closeForgottenOrders().catch((error) => console.warn('forgotten orders', error))
  }, [mayClose, today])
  return null
}
