/** Naming the columns of a sheet that was sent along: by letter, by heading, or guessed from the headings. */

import { CUSTOMER_COLUMN_LABEL, mapColumns as partyColumns } from '@/core/imports/partyColumns'
import { COLUMN_LABEL, mapColumns as productColumns } from '@/core/imports/productPlan'
import { normalizeArabic } from '@/core/values/arabicText'
import { columnLetter } from '@/core/values/columnLetter'

export type ImportTarget = 'products' | 'customers' | 'suppliers'

export type SheetCells = readonly unknown[]

/** The fields that may be mapped. */
export const PRODUCT_FIELDS = [
  'name',
  'salePrice',
  'costPrice',
  'stock',
  'unit',
  'barcode',
  'category',
  'supplier',
  'lowStockAt',
  'expiresAt',
] as const
export const PARTY_FIELDS = ['name', 'phone', 'note', 'opening', 'owes', 'credit'] as const

export type MappedField = (typeof PRODUCT_FIELDS)[number] | (typeof PARTY_FIELDS)[number]

/** The names under which a mapping is given, each with its field. */
export const MAPPING_KEYS = [
  ['name', 'name'],
  ['sale_price', 'salePrice'],
  ['cost_price', 'costPrice'],
  ['qty', 'stock'],
  ['unit', 'unit'],
  ['barcode', 'barcode'],
  ['category', 'category'],
  ['supplier', 'supplier'],
  ['low_stock_at', 'lowStockAt'],
  ['expires_at', 'expiresAt'],
  ['phone', 'phone'],
  ['note', 'note'],
  ['opening', 'opening'],
  ['owes', 'owes'],
  ['credit', 'credit'],
] as const satisfies readonly (readonly [key: string, field: MappedField])[]

export type MappingKey = (typeof MAPPING_KEYS)[number][0]

export const FIELD_LABEL = {
  ...COLUMN_LABEL,
  ...CUSTOMER_COLUMN_LABEL,
  category: 'التصنيف',
  supplier: 'المورّد',
} as const

/** A sheet of prices has these too. Its own plan reads no suppliers. */
const LINK_HEADINGS = {
  category: ['التصنيف', 'الفئة', 'القسم', 'المجموعة', 'النوع', 'category', 'group'],
  supplier: ['المورد', 'المورّد', 'الشركة', 'supplier', 'vendor'],
} as const

export function fieldsOf(target: ImportTarget): readonly MappedField[] {
  return target === 'products' ? PRODUCT_FIELDS : PARTY_FIELDS
}

/** -1 for what is no letter of a column. */
export function letterIndex(text: string): number {
  const letters = text.trim().toUpperCase()
  if (!/^[A-Z]{1,3}$/.test(letters)) return -1
  return [...letters].reduce((index, letter) => index * 26 + letter.charCodeAt(0) - 64, 0) - 1
}

/**
 * A column as somebody names it: "B", "B=السعر" or "السعر". One to three letters always mean a letter, so a
 * heading "SKU" is not found by its name.
 */
export function columnIndex(spec: string, header: SheetCells | undefined, width: number): number {
  const [letter = ''] = spec.split('=', 1)
  const index = letterIndex(letter)
  if (index >= 0) return index < width ? index : -1
  const key = normalizeArabic(spec)
  return key ? textsOf(header).findIndex((heading) => normalizeArabic(heading) === key) : -1
}

/** The letter of each field's column, guessed from the headings. */
export function sheetMapping(
  header: SheetCells,
  target: ImportTarget,
): Readonly<Record<MappingKey, string | undefined>> {
  const columns = guessedColumns(header, target)
  const letters = MAPPING_KEYS.map(([key, field]) => {
    const column = columns.get(field) ?? -1
    return [key, column >= 0 ? columnLetter(column) : undefined]
  })
  return Object.fromEntries(letters)
}

/** -1 for a row that holds no headings. */
export function namesHeading(header: SheetCells, target: ImportTarget): number {
  return guessedColumns(header, target).get('name') ?? -1
}

function guessedColumns(header: SheetCells, target: ImportTarget): ReadonlyMap<string, number> {
  const headings = textsOf(header)
  const found = target === 'products' ? productColumns(headings) : partyColumns(headings)
  const offered: readonly string[] = fieldsOf(target)
  const columns = new Map(Object.entries(found).filter(([field, at]) => at >= 0 && offered.includes(field)))
  if (target !== 'products') return columns

  for (const [field, words] of Object.entries(LINK_HEADINGS)) {
    if (columns.has(field)) continue
    const keys = words.map(normalizeArabic)
    const taken = new Set(columns.values())
    const column = headings.findIndex(
      (heading, at) => !taken.has(at) && keys.includes(normalizeArabic(heading)),
    )
    if (column >= 0) columns.set(field, column)
  }
  return columns
}

export function textsOf(cells: SheetCells | undefined): string[] {
  // A row with gaps has no value there, over which `map` would pass.
  return Array.from(cells ?? [], (cell) => String(cell ?? ''))
}
