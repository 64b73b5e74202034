/**
 * The price that one customer pays for one product. In order of preference: his special prices, the list
 * of his group, the product's wholesale price, that list's percent off, the sale price.
 */

import type { Books } from '@/core/books'
import { isSamePack, type PackSize, type ProductPack, packsByCode } from '@/core/catalogue/packs'
import {
  buyerOn,
  groupListOf,
  isWholesaleGroup,
  type PriceList,
  priceListLabel,
  specialListOf,
  WHOLESALE_GROUP,
} from '@/core/catalogue/priceLists'
import type { Product } from '@/core/catalogue/product'
import type { CustomerRecord } from '@/core/parties/parties'
import type { Rows } from '@/core/records/lists'
import { withoutAbsent } from '@/core/records/record'
import { type MoneyAmount, roundShare } from '@/core/values/money'
import { isPositive } from '@/core/values/numbers'

/** "on": the sale was marked wholesale. "auto": it is so for a customer of the wholesale group. */
export type WholesaleMode = 'on' | 'auto'

export type PriceSource = 'special' | 'group' | 'wholesale' | 'rule' | 'base'

export type CustomerPrice = {
  /** Of one base unit, or of the pack that was asked for. */
  readonly price: MoneyAmount
  readonly source: PriceSource
  /** The list that gave the price or the rule. */
  readonly list?: PriceList
}

export type PriceOptions = {
  readonly decimals?: number
  /** A line keeps no more of its pack, whose own price stands in the catalogue. */
  readonly pack?: PackSize | null
  readonly wholesale?: WholesaleMode | null
}

type Buyer = Partial<Pick<CustomerRecord, 'id' | 'group'>> | null | undefined

type Priced = Pick<Product, 'id' | 'salePrice' | 'wholesalePrice' | 'packs' | 'packCodes' | 'altNames'>

/** The packs that can be priced. An import may have left anything in the field. */
export function packsOf(product: Pick<Product, 'packs'> | null | undefined): ProductPack[] {
  const packs: readonly (ProductPack | null)[] = Array.isArray(product?.packs) ? product.packs : []
  return packs.filter((pack): pack is ProductPack => typeof pack?.unit === 'string' && isPositive(pack.per))
}

/** `isWholesale` is the sale's own switch; absent where nobody touched it. */
export function wholesaleMode(
  settings: { readonly wholesalePrices?: boolean } | null | undefined,
  isWholesale?: boolean,
): WholesaleMode | null {
  if (!settings?.wholesalePrices || isWholesale === false) return null
  return isWholesale ? 'on' : 'auto'
}

export function buysWholesale(customer: Buyer, mode?: WholesaleMode | null): boolean {
  return mode === 'on' || (mode === 'auto' && isWholesaleGroup(customer?.group))
}

/**
 * What the sale's own switch says once it was moved. Where the buyer's group says the same it says nothing, so that the
 * next buyer gets the prices of his own group.
 */
export function movedSwitch(customer: Buyer, isOn: boolean): boolean | undefined {
  return isOn === isWholesaleGroup(customer?.group) ? undefined : isOn
}

export function wholesalePriceOf(
  product: Pick<Product, 'wholesalePrice'> | null | undefined,
): MoneyAmount | null {
  return isPositive(product?.wholesalePrice) ? product.wholesalePrice : null
}

export function rulePrice(
  price: MoneyAmount,
  pctOff: number | undefined,
  decimals: number,
): MoneyAmount | null {
  if (!isPositive(pctOff) || !isPositive(price)) return null
  return roundShare((price * (100 - Math.min(pctOff, 100))) / 100, decimals)
}

/** What a list's own screen shows beside a product. `ruled` marks a price that comes from the percent. */
export function listUnitPrice(
  list: PriceList | null | undefined,
  product: Pick<Product, 'id' | 'salePrice'>,
  decimals: number,
): { price: MoneyAmount; ruled: boolean } | null {
  const own = list?.prices?.[product.id]
  if (isPositive(own)) return { price: own, ruled: false }
  const ruled = rulePrice(product.salePrice, list?.pctOff, decimals)
  return ruled === null ? null : { price: ruled, ruled: true }
}

/** A wholesale sale takes the wholesale list, whatever the customer's own group. */
function listsFor(customer: Buyer, lists: Rows<PriceList>, mode: WholesaleMode | null | undefined) {
  const isWholesale = buysWholesale(customer, mode)
  return {
    isWholesale,
    special: specialListOf(customer?.id, lists) ?? undefined,
    group: groupListOf(isWholesale ? { group: WHOLESALE_GROUP } : customer, lists) ?? undefined,
  }
}

export function unitPriceFor(
  product: Priced,
  customer: Buyer,
  lists: Rows<PriceList>,
  { decimals = 3, pack, wholesale }: PriceOptions = {},
): CustomerPrice {
  const { isWholesale, special, group } = listsFor(customer, lists, wholesale)
  const listed = pack && packsOf(product).find(({ unit }) => unit === pack.unit)
  // Today's price of a carton, also that of a list, says nothing of one that held more.
  const isResized = pack && listed ? !isSamePack(listed, pack) : false
  const packNow = isResized ? undefined : listed
  const ofCode = pack && !packNow ? packsByCode(product).find((each) => isSamePack(each, pack)) : undefined
  const ownPrice = packNow?.price ?? (ofCode?.price && roundShare(ofCode.price, decimals))
  // Of a carton that nobody has sized, only its price tells how much more it is than a piece.
  const times = ofCode?.per === 1 && ownPrice ? ownPrice / product.salePrice : (pack?.per ?? 1)
  const scaled = (unitPrice: MoneyAmount) => (pack ? roundShare(unitPrice * times, decimals) : unitPrice)
  const base = isPositive(ownPrice) ? ownPrice : scaled(product.salePrice)

  const ifSet = (price: MoneyAmount | undefined, source: PriceSource, list: PriceList | undefined) =>
    isPositive(price) ? withoutAbsent<CustomerPrice>({ price, source, list }) : null
  // No list shows what he pays for a pack that the product has by its code alone, so that keeps pace with the sale price as well.
  const priceThen = product.packCodes?.find(({ barcode }) => barcode === ofCode?.barcode)?.price
  const paced = (price: MoneyAmount | undefined) =>
    price && ofCode?.price && priceThen ? roundShare((price * ofCode.price) / priceThen, decimals) : price
  const byPack = (source: PriceSource, list: PriceList | undefined) =>
    pack && !isResized ? ifSet(paced(list?.packPrices?.[product.id]?.[pack.unit]), source, list) : null

  const packPrice = byPack('special', special) ?? byPack('group', group)
  if (packPrice) return packPrice

  const unitPrice =
    ifSet(special?.prices?.[product.id], 'special', special) ??
    ifSet(group?.prices?.[product.id], 'group', group) ??
    (isWholesale ? ifSet(product.wholesalePrice, 'wholesale', group) : null)
  if (unitPrice && times < Infinity) {
    const price = scaled(unitPrice.price)
    // A carton may be sold for less than its pieces. It isn't dearer for whoever buys wholesale.
    const isCapped = pack && unitPrice.source === 'wholesale' && isPositive(base)
    return { ...unitPrice, price: isCapped ? Math.min(price, base) : price }
  }

  const ruled = rulePrice(base, group?.pctOff, decimals)
  return ruled === null ? { price: base, source: 'base' } : { price: ruled, source: 'rule', list: group }
}

/** All that prices goods beside their own records. */
export type Pricing = Pick<Books, 'priceLists' | 'customers'> & {
  readonly settings?: { readonly decimals?: number; readonly wholesalePrices?: boolean }
}

/** What whoever buys by the list pays for one of a product's units, or for a pack. */
export function paidOn(
  list: PriceList,
  product: Priced,
  { priceLists = [], customers, settings }: Pricing,
  pack?: PackSize,
): MoneyAmount {
  // One that is retired may be taken up again.
  const lists = [{ ...list, archived: undefined }, ...priceLists]
  const options = { decimals: settings?.decimals, pack, wholesale: wholesaleMode(settings) }
  return unitPriceFor(product, buyerOn(list, customers), lists, options).price
}

/** Tells the seller which prices the customer gets; null for the plain sale prices. */
export function customerPriceLabel(
  customer: Buyer,
  lists: Rows<PriceList>,
  mode?: WholesaleMode | null,
): string | null {
  const { isWholesale, special, group } = listsFor(customer, lists, mode)
  const ownGroupLabel = group ? priceListLabel(group) : null
  const label = isWholesale ? 'سعر الجملة' : ownGroupLabel
  return special ? `${label ?? 'سعر البيع'}، وأسعار خاصة` : label
}
