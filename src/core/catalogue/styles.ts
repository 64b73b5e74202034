/** A style: one model in many sizes and colours. Each combination is an ordinary product with its own stock. */
import { groupBy, perList, perRecord, type Rows } from '@/core/records/lists'
import { cleanText, type RecordId, type StoredRecord, withoutAbsent } from '@/core/records/record'
import { isEqual } from '@/core/records/unchanged'
import { normalizeArabic } from '@/core/values/arabicText'
import { counted, type NounForms } from '@/core/values/counted'
import { cleanSize } from './sizes'

/** It has a size when its style has sizes, and a colour when its style has colours. */
export type SizeAndColour = { readonly size?: string; readonly colour?: string }

export type StyleVariant = SizeAndColour & { readonly productId: RecordId }

export type ProductStyle = StoredRecord & {
  readonly name: string
  readonly categoryId?: RecordId
  readonly season?: string
  /** Both lists are in the owner's order. */
  readonly sizes: readonly string[]
  readonly colours: readonly string[]
  readonly variants: readonly StyleVariant[]
  /** The low-stock level of the variants that have none of their own. */
  readonly lowAt?: number
}

/** Where a product sits in a style. */
export type StyleSlot = SizeAndColour & { readonly style: ProductStyle }

/** By product id. */
export type StyleIndex = ReadonlyMap<RecordId, StyleSlot>

export const MAX_SIZES = 20
export const MAX_COLOURS = 12

// biome-ignore format: a palette reads better in rows
export const COLOUR_SUGGESTIONS = [
  'أسود', 'أبيض', 'أزرق', 'كحلي', 'رمادي', 'بيج',
  'بني', 'أحمر', 'أخضر', 'وردي', 'زيتي', 'عنابي',
] as const

export const SEASON_SUGGESTIONS = ['صيفي', 'شتوي', 'العيد', 'المدارس'] as const

export const VARIANT_NOUNS = {
  size: ['مقاس واحد', 'مقاسين', 'مقاسات', 'مقاسًا'],
  colour: ['لون واحد', 'لونين', 'ألوان', 'لونًا'],
  style: ['موديل واحد', 'موديلين', 'موديلات', 'موديلًا'],
} as const satisfies Record<string, NounForms>

export function styleProblem({
  name,
  sizes,
  colours,
}: Pick<ProductStyle, 'name' | 'sizes' | 'colours'>): string | null {
  if (!cleanText(name)) return 'اكتب اسم الصنف.'
  if (sizes.length + colours.length === 0) return 'أضف مقاسًا أو لونًا واحدًا على الأقل.'
  if (sizes.length > MAX_SIZES) return `الحد الأقصى ${MAX_SIZES} مقاسًا للصنف الواحد.`
  if (colours.length > MAX_COLOURS) return `الحد الأقصى ${MAX_COLOURS} لونًا للصنف الواحد.`

  const sizeKeys = new Set(sizes.map(cleanSize))
  if (sizeKeys.has('')) return 'أحد المقاسات فارغ.'
  if (sizeKeys.size < sizes.length) return 'مقاس مكرر في القائمة.'

  const colourKeys = new Set(colours.map(normalizeArabic))
  if (colourKeys.has('')) return 'أحد الألوان فارغ.'
  if (colourKeys.size < colours.length) return 'لون مكرر في القائمة.'
  return null
}

/** What a form of the style shows, and would write back. */
const SHOWN = ['name', 'categoryId', 'season', 'sizes', 'colours', 'lowAt'] as const

export function isStyleChanged(opened: ProductStyle, stored: ProductStyle): boolean {
  return SHOWN.some((field) => !isEqual(opened[field], stored[field]))
}

/** Every combination that needs a product, size by size. */
export function wantedCells(sizes: readonly string[], colours: readonly string[]): SizeAndColour[] {
  const orNone = (list: readonly string[]) => (list.length > 0 ? list : [undefined])
  return orNone(sizes).flatMap((size) => orNone(colours).map((colour) => withoutAbsent({ size, colour })))
}

/** The same for one size and colour, however they are typed. */
export const cellKey = ({ size, colour = '' }: SizeAndColour) =>
  JSON.stringify([cleanSize(size), normalizeArabic(colour)])

/**
 * One for each size and colour. Where two phones have added the same, the second product stands by itself. Where each has given a
 * colour another name, its products have the later one.
 */
export const variantsOf = perRecord(({ variants }: ProductStyle) => {
  const ofProducts = new Map(variants.map((variant) => [variant.productId, variant]))
  return [...groupBy([...ofProducts.values()], cellKey).values()].flatMap(([first]) => first ?? [])
})

/** The name of a variant's product: "قميص كتان أبيض، مقاس L". */
export function variantName(styleName: string, size?: string, colour?: string): string {
  const [sizeText, colourText] = [cleanText(size), cleanText(colour)]
  const name = colourText ? `${styleName.trim()} ${colourText}` : styleName.trim()
  return sizeText ? `${name}، مقاس ${sizeText}` : name
}

export function variantLabel({ size, colour }: SizeAndColour): string {
  return [size, colour].filter(Boolean).join(' · ')
}

/** "5 مقاسات × 3 ألوان" */
export function styleShape({ sizes, colours }: Pick<ProductStyle, 'sizes' | 'colours'>): string {
  const phrase = (list: readonly string[], noun: NounForms) =>
    list.length > 0 ? [counted(list.length, noun)] : []
  return [...phrase(sizes, VARIANT_NOUNS.size), ...phrase(colours, VARIANT_NOUNS.colour)].join(' × ')
}

/** A product that two styles list belongs to the first. */
export const styleIndex = perList((styles: readonly ProductStyle[]): StyleIndex => {
  const index = new Map<RecordId, StyleSlot>()
  for (const style of styles) {
    for (const { productId, ...cell } of variantsOf(style)) {
      if (!index.has(productId)) index.set(productId, { ...cell, style })
    }
  }
  return index
})

/** Products as a list shows them: the variants of a style stand together, colour by colour, in the order of its sizes. */
export function withVariantsInOrder<Row extends { readonly id: RecordId }>(
  products: readonly Row[],
  styles: Rows<ProductStyle>,
): Row[] {
  const slots = styleIndex(styles)
  if (slots.size === 0) return [...products]
  const placeOf = ({ id }: Row) => {
    const { style, colour = '', size = '' } = slots.get(id) ?? {}
    return style ? style.colours.indexOf(colour) * (MAX_SIZES + 1) + style.sizes.indexOf(size) : 0
  }
  const groups = groupBy(products, (product) => slots.get(product.id)?.style ?? product)
  return [...groups.values()].flatMap((group) => group.sort((a, b) => placeOf(a) - placeOf(b)))
}

export function styleOfTile(productId: RecordId, styles: Rows<ProductStyle>): ProductStyle | null {
  return styleIndex(styles).get(productId)?.style ?? null
}

/** Shares pieces out evenly over a run of sizes. What is over goes to the middle, which sells best. */
export function spreadRun(pieces: number, cells: number): number[] {
  const positions = Array.from({ length: cells }, (_cell, position) => position)
  const total = pieces > 0 ? Math.floor(pieces) : 0
  const middle = (positions.length - 1) / 2
  const fromMiddle = [...positions].sort((a, b) => Math.abs(a - middle) - Math.abs(b - middle))
  const favoured = new Set(fromMiddle.slice(0, total % positions.length))
  return positions.map((position) => Math.floor(total / positions.length) + Number(favoured.has(position)))
}
