/** The prices of one price list: what its screen shows beside each product, and what was typed there. */

import { type PriceList, priceListLabel } from '@/core/catalogue/priceLists'
import type { RecordId } from '@/core/records/record'
import type { CustomerPrice } from '@/core/sales/customerPrices'
import { type MoneyAmount, roundShare } from '@/core/values/money'
import { isPositive } from '@/core/values/numbers'

export type PriceListRow = {
  readonly productId: RecordId
  /** Without one above 0, the list's price is cleared. */
  readonly price?: MoneyAmount | null
  /** The unit of a pack; the row then prices one such pack. */
  readonly pack?: string
}

/** By product, and for packs also by unit. What is named without a price goes. */
export type PriceChanges = {
  readonly prices: Readonly<Record<RecordId, MoneyAmount | undefined>>
  readonly packPrices: Readonly<
    Record<RecordId, Readonly<Record<string, MoneyAmount | undefined>> | undefined>
  >
}

type Prices = Pick<PriceList, 'prices' | 'packPrices'>

/** Only what the rows change, so that the prices which another phone is typing stay. A later row wins. */
export function priceChanges(list: Prices, rows: readonly PriceListRow[], decimals = 3): PriceChanges {
  const prices = new Map<RecordId, MoneyAmount | undefined>()
  const packs = new Map<RecordId, Map<string, MoneyAmount | undefined>>()
  for (const { productId, pack, price } of rows) {
    const cleaned = cleanPrice(price, decimals)
    if (pack === undefined) prices.set(productId, cleaned)
    else packs.set(productId, (packs.get(productId) ?? new Map()).set(pack.trim(), cleaned))
  }

  return {
    prices: changesOf(list.prices ?? {}, Object.fromEntries(prices)),
    packPrices: Object.fromEntries(
      [...packs].flatMap(([productId, typed]) => {
        const stored = list.packPrices?.[productId] ?? {}
        const after = { ...stored, ...Object.fromEntries(typed) }
        const changes = changesOf(stored, after)
        if (Object.keys(changes).length === 0) return []
        const isEmptied = Object.values(after).every((price) => price === undefined)
        return [[productId, isEmptied ? undefined : changes]]
      }),
    ),
  }
}

function cleanPrice(price: MoneyAmount | null | undefined, decimals: number): MoneyAmount | undefined {
  const cleaned = isPositive(price) ? roundShare(price, decimals) : 0
  return cleaned > 0 ? cleaned : undefined
}

function changesOf<Values extends Readonly<Record<string, unknown>>>(before: Values, after: Values): Values {
  const changed = Object.entries(after).filter(([name, value]) => before[name] !== value)
  return Object.fromEntries(changed) as Values
}

export function hasPriceChanges({ prices, packPrices }: PriceChanges): boolean {
  return Object.keys(prices).length + Object.keys(packPrices).length > 0
}

/** Where a price on the list's screen comes from; nothing for one that the list itself sets. */
export function priceOrigin(
  { source, list: giver }: CustomerPrice,
  list: Pick<PriceList, 'id'>,
): string | undefined {
  if (source === 'rule') return 'حسب النسبة'
  if (source === 'wholesale') return 'سعر الجملة'
  if (giver?.id === list.id) return undefined
  if (source === 'base') return 'سعر البيع'
  return giver && priceListLabel(giver)
}

/** The list as it would be if it gave the product no price but that of its unit. With 0 it gives none at all. */
export function withUnitPrice(list: PriceList, productId: RecordId, price: MoneyAmount): PriceList {
  const { [productId]: _packs, ...packPrices } = list.packPrices ?? {}
  return { ...list, prices: { ...list.prices, [productId]: price }, packPrices }
}
