/**
 * The price lists once two products are one. What a list says of the kept product stands, and what it says of the other fills the gaps,
 * in whatever unit each of them is counted. Whoever buys by a list pays for a pack what he did.
 */
import { packOf } from '@/core/catalogue/packs'
import type { PriceList } from '@/core/catalogue/priceLists'
import type { Product } from '@/core/catalogue/product'
import { byId, NO_ROWS, type Rows } from '@/core/records/lists'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import { type Pricing, paidOn } from '@/core/sales/customerPrices'
import type { MoneyAmount } from '@/core/values/money'
import { isPositive } from '@/core/values/numbers'
import { isSameStored, type PriceNote, type ProductPrices } from './mergeRecord'

type Ids = { readonly keepId: RecordId; readonly dropId: RecordId }

/**
 * What a pack of the other product is among those of the kept one. Without a name, it is the unit. Nothing where nobody can buy it any
 * more.
 */
export type PlaceOf = (pack?: string) => { readonly pack?: string } | undefined

export type ByProduct<Value> = Readonly<Record<RecordId, Value>>

export function withoutKey<Value>(map: ByProduct<Value>, key: RecordId): ByProduct<Value> {
  return Object.fromEntries(Object.entries(map).filter(([other]) => other !== key))
}

const pricesOf = ({ prices, packPrices }: PriceList, productId: RecordId): ProductPrices =>
  withoutAbsent({ price: prices?.[productId], packs: packPrices?.[productId] })

const priceAt = ({ price, packs }: ProductPrices, pack?: string) =>
  pack === undefined ? price : packs?.[pack]

function withPrices(list: PriceList, productId: RecordId, { price, packs = {} }: ProductPrices): PriceList {
  const { prices = {}, packPrices = {} } = list
  const hasPacks = Object.keys(packs).length > 0
  return {
    ...list,
    prices: { ...withoutKey(prices, productId), ...(price !== undefined && { [productId]: price }) },
    packPrices: { ...withoutKey(packPrices, productId), ...(hasPacks && { [productId]: packs }) },
  }
}

function patchOf(before: PriceList, after: PriceList): object {
  const fields = (['prices', 'packPrices'] as const).filter(
    (field) => !isSameStored(before[field] ?? {}, after[field]),
  )
  return Object.fromEntries(fields.map((field) => [field, after[field]]))
}

/** Whether the merge has given the kept product this price of a pack, or of its unit. */
function isGiven(note: PriceNote, pack: string | undefined, now: MoneyAmount | undefined): boolean {
  const { price, priceMoved, packs, packsMoved, given } = note
  if (given) return now !== undefined && priceAt(given, pack) === now
  if (pack === undefined) return priceMoved === true && price === now
  return packsMoved?.includes(pack) === true && [packs?.[pack], price].includes(now)
}

/** `earlier` is what a merge has noted of these two: what it had filled a gap with makes way for what was typed later. */
export function movePrices(
  list: PriceList,
  { keepId, dropId }: Ids,
  placeOf: PlaceOf,
  earlier: readonly PriceNote[] = NO_ROWS,
): PriceList {
  const [kept, dropped] = [pricesOf(list, keepId), pricesOf(list, dropId)]
  if (Object.keys(dropped).length === 0) return list
  const notes = earlier.filter(({ id }) => id === list.id)
  let { price, packs } = kept
  for (const from of [...Object.keys(dropped.packs ?? {}), undefined]) {
    const [place, moving] = [placeOf(from), priceAt(dropped, from)]
    if (!place || moving === undefined) continue
    const { pack } = place
    const own = priceAt(kept, pack)
    if (own !== undefined && !notes.some((note) => isGiven(note, pack, own))) continue
    if (pack === undefined) price = moving
    else packs = { ...packs, [pack]: moving }
  }
  return withPrices(withPrices(list, dropId, {}), keepId, { price, packs })
}

type Merging = { readonly keep: Product; readonly drop: Product; readonly merged: Product }

/**
 * The lists with a price for each pack that would otherwise cost somebody more or less than it did of either product, as it follows from
 * another unit now.
 */
export function pricedAsBefore(
  moved: readonly PriceList[],
  { keep, drop, merged }: Merging,
  placeOf: PlaceOf,
  pricing: Pricing,
): readonly PriceList[] {
  const lists = byId(pricing.priceLists)
  const before = { ...pricing, priceLists: ofGroups(pricing.priceLists) }
  const ofDrop = new Map(
    [undefined, ...(drop.packs ?? NO_ROWS)].map((pack) => [placeOf(pack?.unit)?.pack, pack]),
  )
  function priced(list: PriceList, groups: readonly PriceList[]): PriceList {
    const [was, prices] = [lists.get(list.id) ?? list, pricesOf(list, keep.id)]
    const now = { ...pricing, priceLists: groups }
    const named = (merged.packs ?? NO_ROWS).flatMap((pack) => {
      const { unit } = pack
      const isOfKept = packOf(keep, unit) || pricesOf(was, keep.id).price
      const paid = [
        isOfKept ? paidOn(was, keep, before, pack) : NO_ROWS,
        ofDrop.has(unit) ? paidOn(was, drop, before, ofDrop.get(unit)) : NO_ROWS,
      ].flat()
      const isTold = prices.packs?.[unit] || paid.includes(paidOn(list, merged, now, pack))
      return isTold || !isPositive(paid[0]) ? NO_ROWS : [[unit, paid[0]]]
    })
    if (named.length === 0) return list
    return withPrices(list, keep.id, { ...prices, packs: { ...prices.packs, ...Object.fromEntries(named) } })
  }
  // A customer pays by his group's list what his own doesn't tell, and never by that of another customer.
  const groups = ofGroups(moved).map((list) => priced(list, NO_ROWS))
  return moved.map((list) => byId(groups).get(list.id) ?? priced(list, groups))
}

const ofGroups = (lists: Rows<PriceList>) => (lists ?? NO_ROWS).filter(({ kind }) => kind === 'group')

/** What a merge changes on a list, and all that taking it back needs. */
export function priceChange(before: PriceList, after: PriceList, { keepId, dropId }: Ids) {
  if (before === after) return undefined
  const { price, packs } = pricesOf(before, dropId)
  const [was, is] = [pricesOf(before, keepId), pricesOf(after, keepId)]
  const packsGiven = Object.entries(is.packs ?? {}).filter(([pack, now]) => was.packs?.[pack] !== now)
  const given: ProductPrices = withoutAbsent({
    price: is.price === was.price ? undefined : is.price,
    packs: packsGiven.length > 0 ? Object.fromEntries(packsGiven) : undefined,
  })
  const note = withoutAbsent<PriceNote>({
    id: before.id,
    price,
    priceMoved: price === undefined ? undefined : given.price === price,
    packs,
    packsMoved: packs && Object.keys(packs).filter((pack) => given.packs?.[pack] === packs[pack]),
    given,
  })
  return { patch: patchOf(before, after), note }
}

/** What was priced anew since stays as it is. */
export function pricesBack(list: PriceList, note: PriceNote, { keepId, dropId }: Ids): object {
  const [kept, own] = [pricesOf(list, keepId), pricesOf(list, dropId)]
  const left = Object.entries(kept.packs ?? {}).filter(([pack, price]) => !isGiven(note, pack, price))
  const parted = withPrices(list, keepId, {
    price: isGiven(note, undefined, kept.price) ? undefined : kept.price,
    packs: Object.fromEntries(left),
  })
  const back = { price: own.price ?? note.price, packs: own.packs ?? note.packs }
  return patchOf(list, withPrices(parted, dropId, back))
}
