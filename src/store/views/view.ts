/**
 * What a view is: a plain function of the books, and of its arguments. Nobody lists its inputs: the collections
 * and the settings that it reads are noted while it runs, and it runs again only when one of them is another.
 *
 *     export const useDueCheques = viewHook(({ cheques, today }) => cheques?.filter(({ dueDate }) => dueDate <= today))
 *
 * A view gives nothing while a collection that it needs is loading, and null for a record that does not exist.
 * It never hands out `books` or `books.settings` themselves, nor a function that reads them later.
 */
import { createContext, useCallback, useContext, useState, useSyncExternalStore } from 'react'

import { type Books, COLLECTIONS } from '@/core/books'
import { rememberLast } from '@/core/records/lists'
import { type BusinessSettings, DEFAULT_SETTINGS } from '@/core/settings/settings'
import type { IsoDay } from '@/core/values/days'
import { createCell, type Source } from '@/store/base/cell'
import { getData, type StoreSnapshot, subscribeData } from '@/store/state/snapshot'
import { currentDay } from './currentDay'
import { whenBooksClose } from './forgetting'
import { isAlike } from './likeness'

export type ViewBooks = Books &
  Pick<StoreSnapshot, 'isComplete' | 'latest'> & {
    /** The defaults until `hasSettings`. */
    readonly settings: BusinessSettings
    readonly hasSettings: boolean
    readonly today: IsoDay
  }

export type View<Args extends unknown[], Result> = (books: ViewBooks, ...args: Args) => Result

export type ViewHook<Args extends unknown[], Result> = {
  (...args: Args): Result
  /** What the hook would give right now, for code that is no component. */
  readonly read: (...args: Args) => Result
}

/**
 * False around a page that stays mounted behind another one. Its views then follow the books no longer,
 * and catch up when it returns. A source and not a plain value, whose change would draw both pages anew at each tap.
 */
export const OnScreenContext = createContext<Source<boolean>>(createCell(true))

/** A view with its arguments filled in. It holds the last result. */
type Slot<Result> = (books: ViewBooks) => Result

type Reads = Map<PropertyKey, unknown>

/** For so many different arguments a view's result waits for the next one who asks. */
const SHARED_SLOTS = 8

/** Deep enough for a list of rows, or for a record with its lists. */
const COMPARED_DEPTH = 2

/** Every collection has its key, so that a view which spreads the books also waits for those that still load. */
const NONE_LOADED: Books = Object.fromEntries(COLLECTIONS.map((name) => [name, undefined]))

const booksOf = rememberLast(
  (snapshot: StoreSnapshot, today: IsoDay): ViewBooks => ({
    ...NONE_LOADED,
    ...snapshot,
    settings: snapshot.settings ?? DEFAULT_SETTINGS,
    hasSettings: snapshot.settings !== undefined,
    today,
  }),
)

const currentBooks = () => booksOf(getData(), currentDay.get())

// Asking once more lets go of the last snapshot.
whenBooksClose(currentBooks)

function noted(source: object, key: PropertyKey, reads: Reads): unknown {
  const value: unknown = Reflect.get(source, key)
  reads.set(key, value)
  return value
}

/** The same books, noting what is read. Settings are noted field by field: every sale moves a counter in them. */
function noting(books: ViewBooks, lists: Reads, fields: Reads): ViewBooks {
  const settings = new Proxy(books.settings, { get: (source, key) => noted(source, key, fields) })
  return new Proxy(books, {
    get: (source, key) => (key === 'settings' ? settings : noted(source, key, lists)),
  })
}

function isUnchanged(source: object, reads: Reads): boolean {
  for (const [key, value] of reads) if (!Object.is(Reflect.get(source, key), value)) return false
  return true
}

function createSlot<Result>(derive: Slot<Result>): Slot<Result> {
  let last: { readonly lists: Reads; readonly settings: Reads; readonly result: Result } | undefined
  return (books) => {
    // Where `books` are an outer view's, this very check tells that view what it depends on.
    if (last && isUnchanged(books, last.lists) && isUnchanged(books.settings, last.settings))
      return last.result

    const lists: Reads = new Map()
    const settings: Reads = new Map()
    const result = derive(noting(books, lists, settings))
    last = {
      lists,
      settings,
      result: last && isAlike(last.result, result, COMPARED_DEPTH) ? last.result : result,
    }
    return last.result
  }
}

function slotsOf<Args extends unknown[], Result>(
  view: View<Args, Result>,
  shared = SHARED_SLOTS,
): (args: Args) => Slot<Result> {
  let recent: { readonly args: Args; readonly slot: Slot<Result> }[] = []
  whenBooksClose(() => {
    recent = []
  })
  return (args) => {
    const found = recent.find((entry) => isAlike(entry.args, args, COMPARED_DEPTH))
    if (found) return found.slot
    const slot = createSlot((books) => view(books, ...args))
    recent = [{ args, slot }, ...recent].slice(0, shared)
    return slot
  }
}

/** A step that several views build on: it is worked out once for them all. */
export function sharedView<Args extends unknown[], Result>(view: View<Args, Result>): View<Args, Result> {
  const slotFor = slotsOf(view)
  return (books, ...args) => slotFor(args)(books)
}

function followBooks(onScreen: Source<boolean>, listener: () => void): () => void {
  const tell = () => onScreen.get() && listener()
  const stops = [subscribeData(tell), currentDay.subscribe(tell), onScreen.subscribe(tell)]
  return () => {
    for (const stop of stops) stop()
  }
}

/**
 * Arguments are compared by what they hold, so a caller may write a list or an object in place.
 * A view whose results are huge and whose arguments never come back keeps fewer of them `shared`.
 */
export function viewHook<Args extends unknown[], Result>(
  view: View<Args, Result>,
  { shared = SHARED_SLOTS } = {},
): ViewHook<Args, Result> {
  const slotFor = slotsOf(view, shared)

  /** A component holds on to its own slot, however many others ask with other arguments. */
  function createHolder() {
    let held: { readonly args: Args; readonly read: () => Result } | undefined
    return (args: Args) => {
      if (!held || !isAlike(held.args, args, COMPARED_DEPTH)) {
        const slot = slotFor(args)
        held = { args, read: () => slot(currentBooks()) }
      }
      return held.read
    }
  }

  // biome-ignore lint/correctness/noComponentHookFactories: views are defined once, as their modules load
  function useView(...args: Args): Result {
    const [readerFor] = useState(createHolder)
    const read = readerFor(args)
    const onScreen = useContext(OnScreenContext)
    const follow = useCallback((listener: () => void) => followBooks(onScreen, listener), [onScreen])
    return useSyncExternalStore(follow, read, read)
  }

  return Object.assign(useView, { read: (...args: Args) => slotFor(args)(currentBooks()) })
}
