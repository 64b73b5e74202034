/** Which record a scanned or typed code names. What is then done with it is up to the screen that asked. */

import { type MenuEntry, menuIndex } from '@/core/catalogue/menu'
import { findPackByBarcode, type ProductPack } from '@/core/catalogue/packs'
import type { Product } from '@/core/catalogue/product'
import { type ProductStyle, styleIndex } from '@/core/catalogue/styles'
import { cardHolderOf } from '@/core/memberships/memberList'
import { currentSub, type MemberBooks, type MemberSubView } from '@/core/memberships/subscriptionState'
import { byId, NO_ROWS, type Rows } from '@/core/records/lists'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import { isAlsoCalled, productCalled } from '@/core/sales/search'
import { type SerialUnit, unitByScan } from '@/core/stock/serials'
import type { IsoDay } from '@/core/values/days'
import { roundTo } from '@/core/values/numbers'
import { toLatinDigits } from '@/core/values/typedNumbers'

/** What a code may be matched against. A kind of record that the business has not switched on is absent. */
export type ScanContext = {
  readonly products: Rows<Product>
  readonly styles?: Rows<ProductStyle>
  readonly serialUnits?: Rows<SerialUnit>
  readonly menu?: Rows<MenuEntry>
  readonly members?: MemberBooks
  readonly today?: IsoDay
}

export type ScanHit =
  | { readonly kind: 'product'; readonly product: Product; readonly via: 'barcode' | 'code' }
  | { readonly kind: 'pack'; readonly product: Product; readonly pack: ProductPack }
  | { readonly kind: 'variant'; readonly product: Product; readonly style: ProductStyle }
  | { readonly kind: 'menu'; readonly product: Product }
  /** Wherever the device is now, and also when its product has left the catalogue. */
  | { readonly kind: 'unit'; readonly unit: SerialUnit; readonly product?: Product }
  | { readonly kind: 'member'; readonly customerId: RecordId; readonly view?: MemberSubView }

export type ScanResult = { readonly code: string; readonly qty?: number; readonly hit?: ScanHit }

const WITH_QUANTITY = /^(\d+(?:\.\d+)?)\s*[*x×X]\s*(.*)$/

const cleaned = (text = '') => toLatinDigits(text).trim()

/** "3*6291041" asks for three of that code. Without a count, the text stays as it was typed. */
export function parseScan(text: string | undefined): { readonly query: string; readonly qty?: number } {
  const [, count, query] = WITH_QUANTITY.exec(cleaned(text)) ?? []
  if (query === undefined) return { query: text?.trim() ?? '' }
  const given = Number(count)
  const qty = roundTo(given, 3)
  // No scale shows less, and no bill either. It is no code, and so it is missed.
  if (given > 0 && qty === 0) return { query: cleaned(text) }
  return qty > 0 ? { query, qty } : { query }
}

export function resolveScan(text: string | undefined, context: ScanContext): ScanResult {
  const { query, qty } = parseScan(text)
  const code = cleaned(query)
  if (!code) return withoutAbsent({ code, qty })
  const hit =
    byBarcode(code, context) ??
    bySerial(code, context) ??
    byItemCode(code, context) ??
    byOtherName(code, context) ??
    byCard(code, context)
  return withoutAbsent({ code, qty, hit })
}

/** A plain product comes before a pack, and a pack before one size or colour of a style. */
function byBarcode(code: string, { products = NO_ROWS, styles }: ScanContext): ScanHit | undefined {
  const variants = styleIndex(styles)
  const carriers = products.filter(({ barcode }) => cleaned(barcode) === code)
  const plain = carriers.find(({ id }) => !variants.has(id))
  if (plain) return { kind: 'product', product: plain, via: 'barcode' }

  const packed = findPackByBarcode(products, code)
  if (packed) return { kind: 'pack', ...packed }

  const [product] = carriers
  const style = product && variants.get(product.id)?.style
  return style && { kind: 'variant', product, style }
}

function bySerial(code: string, { serialUnits, products }: ScanContext): ScanHit | undefined {
  const unit = unitByScan(code, serialUnits)
  return unit ? withoutAbsent({ kind: 'unit', unit, product: byId(products).get(unit.productId) }) : undefined
}

function byItemCode(code: string, { products = NO_ROWS, menu }: ScanContext): ScanHit | undefined {
  const wanted = code.toLowerCase()
  const carriers = products.filter((product) => cleaned(product.code).toLowerCase() === wanted)
  const entries = menuIndex(menu)
  const dish = carriers.find(({ id }) => entries.has(id) && !entries.get(id)?.hidden)
  if (dish) return { kind: 'menu', product: dish }
  const [product] = carriers
  return product && { kind: 'product', product, via: 'code' }
}

function byOtherName(code: string, { products }: ScanContext): ScanHit | undefined {
  const product = productCalled(products, code)
  return product && isAlsoCalled(product, code) ? { kind: 'product', product, via: 'barcode' } : undefined
}

function byCard(code: string, { members, today }: ScanContext): ScanHit | undefined {
  const customerId = cardHolderOf(code, members?.memberSubs)
  if (!members || !customerId) return undefined
  const view = (today && currentSub(customerId, today, members)) || undefined
  return withoutAbsent({ kind: 'member', customerId, view })
}
