/** Products that look like one thing entered twice: the same barcode, or the same name typed a little differently. */
import type { Product } from '@/core/catalogue/product'
import { byId, groupBy, perList, perRecord } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { compareNames, compareText, searchKey } from '@/core/values/arabicText'
import { hasIngredient } from './references'

export type DuplicateGroup = {
  readonly key: string
  readonly by: 'barcode' | 'name'
  /** The most used first: that one is proposed to stay. */
  readonly ids: readonly RecordId[]
}

const MARKS_AT_THE_END = /[\s.,،؛;:!?؟\-–—_*"'«»()[\]{}/\\|+]+$/

/** The same for names that differ in letters and figures written alike, or in the marks at their end. */
export function nameKey(name: string | undefined): string {
  // In the key, an asterisk behind a figure is no mark any more.
  return searchKey((name ?? '').replace(MARKS_AT_THE_END, '')).trim()
}

const keysOf = perRecord(({ name, barcode }: Product) => ({
  name: nameKey(name) || undefined,
  barcode: barcode?.trim() || undefined,
}))

function mostUsedFirst(a: Product, b: Product): number {
  return (
    (b.usageCount ?? 0) - (a.usageCount ?? 0) ||
    compareText(b.lastUsedAt, a.lastUsedAt) ||
    compareNames(a.name, b.name) ||
    compareText(a.id, b.id)
  )
}

/** Whether any two of them may be one thing. What is made of the other, as a glass of milk is, only goes by its name. */
function holdDoubles(products: readonly Product[]): boolean {
  const isOfOther = (one: Product, other: Product) =>
    hasIngredient(one, other.id) || hasIngredient(other, one.id)
  return products.some((one, at) => products.slice(at + 1).some((other) => !isOfOther(one, other)))
}

/** The largest group first. One by name is left out where a single group by barcode shows all of it already. */
export const duplicateGroups = perList((catalog: readonly Product[]): readonly DuplicateGroup[] => {
  const severalBy = (by: DuplicateGroup['by']) =>
    Array.from(groupBy(catalog, (product) => keysOf(product)[by])).filter(([, products]) =>
      holdDoubles(products),
    )
  const groupOf = (by: DuplicateGroup['by'], key: string | undefined, products: readonly Product[]) => ({
    key: `${by}:${key}`,
    by,
    ids: [...products].sort(mostUsedFirst).map(({ id }) => id),
  })

  const sharedBarcodes = severalBy('barcode')
  const isShared = new Set<string | undefined>(sharedBarcodes.map(([barcode]) => barcode))
  const isShownByBarcode = ([first, ...others]: readonly Product[]) => {
    const barcode = first && keysOf(first).barcode
    return isShared.has(barcode) && others.every((product) => keysOf(product).barcode === barcode)
  }
  const sameNames = severalBy('name').filter(([, products]) => !isShownByBarcode(products))
  const nameOf = ({ ids: [first = ''] }: DuplicateGroup) => byId(catalog).get(first)?.name ?? ''
  return [
    ...sharedBarcodes.map(([key, products]) => groupOf('barcode', key, products)),
    ...sameNames.map(([key, products]) => groupOf('name', key, products)),
  ].sort((a, b) => b.ids.length - a.ids.length || compareNames(nameOf(a), nameOf(b)))
})
