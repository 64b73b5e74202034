/**
 * Kitchen orders pile up without end and matter only while they are fresh. So they are no part of the
 * snapshot: this window holds those of yesterday and today and all that are open, while somebody reads it.
 */
import { useEffect } from 'react'

import type { CounterOrder } from '@/core/food/order'
import { noteChanges } from '@/core/records/changes'
import { byId, NO_ROWS, type Rows, recordsWith } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { compareText } from '@/core/values/arabicText'
import { addDays, type IsoDay, isoDay } from '@/core/values/days'
import { onSnapshot, query, where } from '@/platform/database/database'
import type { QueryConstraint, Unsubscribe } from '@/platform/database/types'
import { createCell, useCell, whenCell } from '@/store/base/cell'
import { registerDemoSink } from '@/store/demo/demoBooks'
import { isDemo, subscribeDemo } from '@/store/demo/demoMode'
import { getShopState, subscribeShops } from '@/store/state/shopState'
import { currentDay } from '@/store/views/currentDay'
import { userCol } from '@/store/writes/paths'
import { withDemoChanges } from './demoSink'
import { mirrorRows } from './rowMirror'

/** How many days before today the window reaches. */
export const ORDER_WINDOW_DAYS = 1

/** Going from the till to the kitchen's screen and back should not load the orders anew. */
const LINGER_MS = 30_000

type Shown = { readonly orders?: Rows<CounterOrder>; readonly fromCache: boolean }

const NOTHING: Shown = { fromCache: false }

const shown = createCell(NOTHING)

let watch: { readonly shop: string; readonly day: IsoDay; readonly stop: Unsubscribe } | undefined
let readers = 0
let lingering: ReturnType<typeof setTimeout> | undefined
let unfollowDays: (() => void) | undefined
let demoOrders: readonly CounterOrder[] = NO_ROWS

subscribeShops(reconsider)
subscribeDemo(reconsider)

/** The oldest first; absent until the first answer. Draws again, too, when `ordersFromCache` changes. */
export function useOrders(isActive = true): Rows<CounterOrder> {
  useEffect(() => (isActive ? holdOrders() : undefined), [isActive])
  const { orders } = useCell(shown)
  return isActive ? orders : undefined
}

/** For somebody who holds the window. */
export const subscribeOrders = shown.subscribe

export function getOrders(): readonly CounterOrder[] {
  return shown.get().orders ?? NO_ROWS
}

export function orderById(id: RecordId): CounterOrder | undefined {
  return byId(getOrders()).get(id)
}

/** The server has not confirmed the list: orders from other devices may be missing. */
export function ordersFromCache(): boolean {
  return shown.get().fromCache
}

/** Keeps the window open without a screen. Gives the function that lets go. */
export function holdOrders(): () => void {
  let isHeld = true
  readers++
  clearTimeout(lingering)
  reconsider()
  unfollowDays ??= currentDay.subscribe(reconsider)

  return () => {
    if (!isHeld) return
    isHeld = false
    readers--
    if (readers > 0) return
    if (watch) lingering = setTimeout(rest, LINGER_MS)
    else rest()
  }
}

/** For somebody who holds the window: true when its first answer is there, false when the time passes first. */
export function whenOrders(limitMs?: number): Promise<boolean> {
  return whenCell(shown, ({ orders }) => orders !== undefined, limitMs)
}

export function seedOrders(orders: readonly CounterOrder[]): void {
  demoOrders = orders
  if (isDemo()) shown.set({ orders, fromCache: false })
}

function rest(): void {
  unfollowDays?.()
  unfollowDays = undefined
  if (!isDemo()) close()
}

function reconsider(): void {
  if (isDemo()) {
    if (watch) close()
    if (shown.get().orders !== demoOrders) seedOrders(demoOrders)
    return
  }

  const shop = getShopState().activeShopUid
  const day = isoDay()
  const isOpen = shop && readers > 0
  if (isOpen && watch?.shop === shop && watch.day === day) return
  // A kitchen's screen stays open overnight, and goes on showing its orders until those of the new day are there.
  if (isOpen && watch?.shop === shop) watch.stop()
  else if (readers > 0) close()
  else rest()
  if (isOpen) watch = { shop, day, stop: listen(shop, day) }
}

function close(): void {
  clearTimeout(lingering)
  watch?.stop()
  watch = undefined
  if (shown.get() !== NOTHING) shown.set(NOTHING)
}

function listen(shop: string, today: IsoDay): Unsubscribe {
  const constraints = [where('day', '>=', addDays(today, -ORDER_WINDOW_DAYS)), where('status', '==', 'open')]
  const parts: Rows<CounterOrder>[] = constraints.map(() => undefined)

  function show(at: number, rows: readonly CounterOrder[], fromCache: boolean) {
    parts[at] = rows
    const answered = parts.filter((part) => part !== undefined)
    if (answered.length === parts.length) shown.set({ orders: merged(answered, getOrders()), fromCache })
  }

  function listenTo(constraint: QueryConstraint, at: number): Unsubscribe {
    const mirror = mirrorRows<CounterOrder>()
    return onSnapshot(
      query(userCol('orders', shop), constraint),
      { includeMetadataChanges: true },
      (snapshot) => {
        const { rows, isNew } = mirror(snapshot)
        const { fromCache } = snapshot.metadata
        if (isNew) show(at, rows, fromCache)
        else if (fromCache !== ordersFromCache()) shown.set({ ...shown.get(), fromCache })
      },
      // The other part still arrives.
      () => show(at, parts[at] ?? NO_ROWS, ordersFromCache()),
    )
  }

  const stops = constraints.map(listenTo)
  return () => {
    for (const stop of stops) stop()
  }
}

function merged(
  parts: readonly (readonly CounterOrder[])[],
  before: readonly CounterOrder[],
): CounterOrder[] {
  const orders = recordsWith(
    parts.flat().map(({ id }) => id),
    parts.flat(),
  ).sort((a, b) => compareText(a.openedAt, b.openedAt))
  const [was, is] = [new Set(before), new Set(orders)]
  noteChanges(before, orders, {
    gone: before.filter((order) => !is.has(order)),
    come: orders.filter((order) => !was.has(order)),
  })
  return orders
}

const isOrdersPath = ([area, , name]: readonly string[]) => area === 'users' && name === 'orders'

registerDemoSink({
  owns: (parts) => parts.length === 4 && isOrdersPath(parts),
  read: (parts) => demoOrders.find(({ id }) => id === parts[3]),
  list: (parts) => (parts.length === 3 && isOrdersPath(parts) ? [...demoOrders] : undefined),
  commit: (changes) => seedOrders(withDemoChanges(demoOrders, changes)),
})
