/** A style's stock: cell by cell, in sum, and as one tile on the till. */

import { isLow, type Product } from '@/core/catalogue/product'
import { type ProductStyle, type StyleVariant, styleOfTile, variantsOf } from '@/core/catalogue/styles'
import { addTo, byId, groupBy, NO_ROWS, perRecord, type Rows, rememberLast } from '@/core/records/lists'
import { compareNames } from '@/core/values/arabicText'
import type { MoneyAmount } from '@/core/values/money'
import { roundHalfUp, sumOf } from '@/core/values/numbers'
import { roundQty } from '@/core/values/units'

/** A product that does not track stock shows none, and is neither low nor out. */
export type StyleCell = StyleVariant & {
  readonly product: Product
  readonly stock: number
  readonly low: boolean
  readonly out: boolean
}

export type StyleFigures = {
  readonly pieces: number
  readonly cells: number
  readonly bySize: readonly { readonly size: string; readonly stock: number }[]
  readonly byColour: readonly { readonly colour: string; readonly stock: number }[]
  /** The emptiest first. */
  readonly low: readonly StyleCell[]
  readonly out: readonly StyleCell[]
  /** At cost. An overdrawn cell takes nothing off it. */
  readonly value: MoneyAmount
  readonly minPrice: MoneyAmount
  readonly maxPrice: MoneyAmount
}

/** In the style's own order of sizes, then of colours. A variant whose product is gone has no cell. */
export function styleCells(style: ProductStyle, catalog: Rows<Product>): StyleCell[] {
  const products = byId(catalog)
  const cells = variantsOf(style).flatMap((variant) => {
    const product = products.get(variant.productId)
    if (!product) return []
    if (!product.trackStock) return { ...variant, product, stock: 0, low: false, out: false }

    const stock = Number(product.stock) || 0
    return {
      ...variant,
      product,
      stock,
      low: isLow({ trackStock: true, stock, lowStockAt: product.lowStockAt ?? style.lowAt }),
      out: stock <= 0,
    }
  })
  const [sizePlace, colourPlace] = [placesIn(style.sizes), placesIn(style.colours)]
  return cells.sort(
    (a, b) => sizePlace(a.size) - sizePlace(b.size) || colourPlace(a.colour) - colourPlace(b.colour),
  )
}

function placesIn(names: readonly string[]): (name: string | undefined) => number {
  const places = new Map<string | undefined, number>(names.map((name, place) => [name, place]))
  return (name) => places.get(name) ?? -1
}

export function cellAt(cells: readonly StyleCell[], size = '', colour = ''): StyleCell | null {
  return cells.find((cell) => (cell.size ?? '') === size && (cell.colour ?? '') === colour) ?? null
}

export function styleTotals(style: ProductStyle, catalog: Rows<Product>): StyleFigures {
  const cells = styleCells(style, catalog)
  const prices = cells.map(({ product }) => product.salePrice).sort((a, b) => a - b)
  return {
    pieces: roundQty(sumOf(cells, (cell) => cell.stock)),
    cells: cells.length,
    bySize: Array.from(stockBy('size', style.sizes, cells), ([size, stock]) => ({ size, stock })),
    byColour: Array.from(stockBy('colour', style.colours, cells), ([colour, stock]) => ({ colour, stock })),
    low: cells.filter((cell) => cell.low).sort((a, b) => a.stock - b.stock),
    out: cells.filter((cell) => cell.out),
    value: sumOf(cells, ({ product, stock }) => roundHalfUp(product.costPrice * Math.max(0, stock))),
    minPrice: prices[0] ?? 0,
    maxPrice: prices.at(-1) ?? 0,
  }
}

function stockBy(side: 'size' | 'colour', listed: readonly string[], cells: readonly StyleCell[]) {
  const stocks = new Map(listed.map((name) => [name, 0]))
  for (const { [side]: name, stock } of cells) if (name) addTo(stocks, name, stock)
  return new Map(Array.from(stocks, ([name, stock]) => [name, roundQty(stock)]))
}

/** A style as one product of the till. It stays the same record until one of its variants changes. */
const styleTile = perRecord((style: ProductStyle) =>
  rememberLast((first: Product, ...others: readonly Product[]): Product => {
    const { barcode: _barcode, code: _code, ...tile } = first
    const variants = [first, ...others]
    const { pieces, minPrice } = styleTotals(style, variants)
    const usageCount = sumOf(variants, (variant) => variant.usageCount)
    return { ...tile, name: style.name, stock: pieces, salePrice: minPrice, usageCount }
  }),
)

/** The till's products with each style folded into one tile, which stands where its first variant stood. */
export function tillStyleItems(products: Rows<Product>, styles: Rows<ProductStyle>): readonly Product[] {
  if (!products || !styles?.length) return products ?? NO_ROWS
  const variants = groupBy(products, ({ id }) => styleOfTile(id, styles) ?? undefined)
  return products.flatMap((product) => {
    const style = styleOfTile(product.id, styles)
    if (!style) return product
    const [first = product, ...others] = variants.get(style) ?? NO_ROWS
    return first === product ? styleTile(style)(first, ...others) : []
  })
}

/** The least that any of these products costs as a variant of the style. A promotion may cover some of them alone. */
export function cheapestVariant(
  style: ProductStyle,
  products: Rows<Product>,
  priceOf: (product: Product) => MoneyAmount,
): MoneyAmount {
  return Math.min(...styleCells(style, products).map(({ product }) => priceOf(product)))
}

/** The low cells of all styles, the emptiest first. */
export function lowVariants(
  styles: Rows<ProductStyle>,
  catalog: Rows<Product>,
): (StyleCell & { style: ProductStyle })[] {
  const low = (styles ?? []).flatMap((style) =>
    styleCells(style, catalog).flatMap((cell) => (cell.low ? { ...cell, style } : [])),
  )
  return low.sort((a, b) => a.stock - b.stock || compareNames(a.style.name, b.style.name))
}
