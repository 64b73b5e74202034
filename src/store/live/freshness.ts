/**
 * Whether the server itself last spoke for the few lists from which the app writes on its own.
 * What only the cache vouches for may lack what another phone has already recorded.
 */
import { createCell } from '@/store/base/cell'

const WATCHED = [
  'expenseSchedules',
  'expenses',
  'trail',
  'settings',
  'recurring',
  'leases',
  'invoices',
  'payments',
  'stockMoves',
  'customers',
  'suppliers',
  'purchases',
  'entries',
  'cheques',
  'priceLists',
] as const

export type WatchedName = (typeof WATCHED)[number]

const fresh = createCell<readonly WatchedName[]>([])

export const onFreshChange = fresh.subscribe

export function isServerFresh(names: readonly WatchedName[]): boolean {
  return names.every((name) => fresh.get().includes(name))
}

export function isWatched(name: string): name is WatchedName {
  return WATCHED.some((watched) => watched === name)
}

export function noteFreshness(name: string, isFresh: boolean): void {
  if (!isWatched(name) || isServerFresh([name]) === isFresh) return
  fresh.set(isFresh ? [...fresh.get(), name] : fresh.get().filter((other) => other !== name))
}

export function clearFreshness(): void {
  if (fresh.get().length > 0) fresh.set([])
}
