/** Prints the kitchen's tickets as they fall due, one after another, on the device that the settings name. */
import { markPrinted } from '@/books/food/orderMarks'
import { type DueTicket, ticketsDue } from '@/core/food/dueTickets'
import type { CounterOrder } from '@/core/food/order'
import { type IsoTime, isoTime } from '@/core/values/days'
import { inOneTab } from '@/platform/device/tabs'
import { thisDevice } from '@/store/base/thisDevice'
import { getOrders, holdOrders, orderById, subscribeOrders } from '@/store/live/ordersWindow'
import { useStations } from '@/store/views/settings'

/** For a printer that was off or out of paper. */
const TRY_AGAIN_MS = 60_000

const nameOf = ({ orderId, key, calledOff = 0 }: DueTicket) => `${orderId} ${key} ${calledOff}`

/** False where the printer did not take it. */
type Print = (order: CounterOrder, round: number, station: string) => Promise<boolean>

/**
 * Gives the function that ends it. The stations are asked anew for each ticket: beginning again when they change would
 * print the one that is in the printer once more.
 */
export function followTickets(print: Print): () => void {
  return inOneTab('kitchen tickets', () => {
    const printed = new Set<string>()
    let isPrinting = false
    let isOver = false

    const nextTicket = () =>
      ticketsDue(getOrders(), useStations.read(), thisDevice()).find(
        (ticket) => isAwaited(ticket) && !printed.has(nameOf(ticket)),
      )

    /** Asks anew after each: while one is printing, others come in and are called off. */
    async function printAll(): Promise<void> {
      if (isPrinting) return
      isPrinting = true
      try {
        for (let next = nextTicket(); next && !isOver; next = nextTicket()) {
          const order = orderById(next.orderId)
          const at = readAt(order)
          if (order && !(await print(order, next.round, next.station))) break
          printed.add(nameOf(next))
          await markPrinted(next.orderId, next.key, thisDevice(), at)
        }
      } catch (error) {
        console.warn('kitchen tickets', error)
      } finally {
        isPrinting = false
      }
    }

    const look = () => void printAll()
    const stops = [holdOrders(), subscribeOrders(look)]
    const again = setInterval(look, TRY_AGAIN_MS)
    look()
    return () => {
      isOver = true
      clearInterval(again)
      for (const stop of stops) stop()
    }
  })
}

/** Later than all that was called off by then, also where the clock of that device is ahead of this one. */
function readAt(order: CounterOrder | undefined): IsoTime {
  const calledOff = Object.values(order?.lines ?? {}).flatMap(({ void: voided }) =>
    voided ? Date.parse(voided.at) + 1 : [],
  )
  return isoTime(Math.max(Date.now(), ...calledOff))
}

/** Nobody waits for the dishes of hours ago, nor for those of an order that was handed out. */
function isAwaited({ orderId, stale, cancel }: DueTicket): boolean {
  return !stale && (cancel === true || orderById(orderId)?.status === 'open')
}
