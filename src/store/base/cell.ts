/** A value that is only ever replaced whole, and that tells its subscribers. All shared state of the store is one. */
import { useMemo, useSyncExternalStore } from 'react'

import { rememberLast } from '@/core/records/lists'

export type Source<Value> = {
  readonly get: () => Value
  /** Gives the function that ends the subscription. */
  readonly subscribe: (listener: () => void) => () => void
}

export type Cell<Value> = Source<Value> & {
  /** Calls every subscriber, in the order in which they came, before it returns. */
  readonly set: (value: Value) => void
  /** For a value that is about to change again: the subscribers hear of it once, when the running steps have ended. */
  readonly setSoon: (value: Value) => void
}

export function createCell<Value>(initial: Value): Cell<Value> {
  const listeners = new Set<() => void>()
  let current = initial
  let isUntold = false

  function tell() {
    isUntold = false
    for (const listener of [...listeners]) listener()
  }

  return {
    get: () => current,
    set(value) {
      current = value
      tell()
    },
    setSoon(value) {
      current = value
      if (!isUntold) void Promise.resolve().then(() => isUntold && tell())
      isUntold = true
    },
    subscribe(listener) {
      listeners.add(listener)
      return () => void listeners.delete(listener)
    },
  }
}

type Signal = Pick<Source<unknown>, 'subscribe'> & { readonly tell: () => void }

/** For values that no cell holds, such as the device's keys: whoever shows them reads them again when it tells. */
export function createSignal(): Signal {
  const changes = createCell(0)
  return { subscribe: changes.subscribe, tell: () => changes.set(changes.get() + 1) }
}

export function useCell<Value>({ get, subscribe }: Source<Value>): Value {
  return useSyncExternalStore(subscribe, get, get)
}

/** Draws again only when what `select` gives is another value than before, compared by identity. */
export function useSelected<Value, Selected>(
  { get, subscribe }: Source<Value>,
  select: (value: Value) => Selected,
): Selected {
  // React asks twice and loops unless it gets the same answer, which a `select` that builds a list would not give.
  const getSelected = useMemo(() => {
    const selectOnce = rememberLast(select)
    return () => selectOnce(get())
  }, [get, select])
  return useSyncExternalStore(subscribe, getSelected, getSelected)
}

/** True as soon as the value meets the condition; false when the time passes first. */
export function whenCell<Value>(
  { get, subscribe }: Source<Value>,
  holds: (value: Value) => boolean,
  limitMs = 2_500,
): Promise<boolean> {
  if (holds(get())) return Promise.resolve(true)
  return new Promise((resolve) => {
    const timer = setTimeout(() => finish(false), limitMs)
    const unsubscribe = subscribe(() => {
      if (holds(get())) finish(true)
    })
    function finish(hasHeld: boolean) {
      clearTimeout(timer)
      unsubscribe()
      resolve(hasHeld)
    }
  })
}
