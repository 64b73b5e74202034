/** Which business to open for somebody who belongs to several: the one he really works in. */
import { compareText } from '@/core/values/arabicText'
import type { IsoTime } from '@/core/values/days'

/** A business with no more invoices than this has only been tried out. */
export const HANDFUL = 5

/** Enough records of a collection to tell a handful from more. */
export const USAGE_LIMIT = 6

/** How many records a business holds, each count stopped at `USAGE_LIMIT`. */
export type ShopUsage = { readonly invoices: number; readonly products: number; readonly customers: number }

/** A business on whose roster the user stands. Its usage is absent when it could not be read. */
export type OtherShop = { readonly uid: string; readonly usage?: ShopUsage; readonly joinedAt?: IsoTime }

export type Opening =
  | { readonly kind: 'stay' }
  | { readonly kind: 'open'; readonly uid: string }
  | { readonly kind: 'ask'; readonly uids: readonly string[] }

export const NO_USAGE: ShopUsage = { invoices: 0, products: 0, customers: 0 }

/** Ranks below an empty business. */
const UNKNOWN_USAGE: ShopUsage = { invoices: -1, products: -1, customers: -1 }

export function isUnused(usage: ShopUsage | undefined): boolean {
  return usage?.invoices === 0 && usage.products === 0 && usage.customers === 0
}

export function isNearlyUnused(usage: ShopUsage | undefined): boolean {
  return usage !== undefined && usage.invoices <= HANDFUL
}

/** Sorts the busiest first. */
export function busier(a: ShopUsage = UNKNOWN_USAGE, b: ShopUsage = UNKNOWN_USAGE): number {
  return b.invoices - a.invoices || b.products - a.products || b.customers - a.customers
}

export function decideOpening(facts: {
  readonly ownUid: string
  readonly own?: ShopUsage
  readonly others: readonly OtherShop[]
  readonly remembered?: string
  /** He has once chosen a business himself. */
  readonly decided?: boolean
}): Opening {
  const { ownUid, own, others, remembered, decided } = facts
  const [busiest] = [...others].sort(
    (a, b) => busier(a.usage, b.usage) || compareText(b.joinedAt, a.joinedAt),
  )
  const isInAnother = remembered !== ownUid && others.some(({ uid }) => uid === remembered)
  if (!busiest || decided || isInAnother || !own) return { kind: 'stay' }
  if (isNearlyUnused(own)) return { kind: 'open', uid: busiest.uid }
  return { kind: 'ask', uids: [ownUid, ...others.map(({ uid }) => uid)] }
}

/** The business to suggest to somebody who seems to be working in his own, nearly empty one by mistake. */
export function guardTarget(facts: {
  readonly ownOpen: boolean
  readonly own?: ShopUsage
  readonly others: readonly OtherShop[]
  readonly dismissed: boolean
}): string | undefined {
  const { ownOpen, own, others, dismissed } = facts
  if (!ownOpen || dismissed || !own || !isNearlyUnused(own)) return undefined
  const [busiest] = [...others].sort((a, b) => busier(a.usage, b.usage))
  return busiest?.usage && busiest.usage.invoices > own.invoices ? busiest.uid : undefined
}
