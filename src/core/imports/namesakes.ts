/** A list may call a frame by its model in each colour and size. Taken for one, all but the last barcode would be lost. */
import { barcodesOf } from '@/core/catalogue/packs'
import type { Product } from '@/core/catalogue/product'
import { variantName } from '@/core/catalogue/styles'
import { NO_ROWS } from '@/core/records/lists'
import { cleanName } from '@/core/records/record'
import { searchKey } from '@/core/values/arabicText'
import { mapInPieces } from '@/core/values/pieces'
import { barcodeIn } from './goods'
import type { Columns } from './headings'

type Cells = readonly string[]

/** Gives the name under which a row's goods stand in the books. `known` is what these have for its own name and barcode. */
export function* namesApart(
  rows: readonly Cells[],
  columns: Columns<'name' | 'barcode' | 'size' | 'colour'>,
) {
  const listed = (cells: Cells) => {
    const name = cleanName(cells[columns.name] ?? '')
    const variant = variantName(name, cells[columns.size], cells[columns.colour])
    return { name, variant, barcode: barcodeIn(cells[columns.barcode]) }
  }
  const barcodes = new Map<string, Set<string>>()
  yield* mapInPieces(rows, (cells) => {
    const { name, variant, barcode } = listed(cells)
    if (!barcode) return
    for (const key of [name, variant].map(searchKey)) {
      barcodes.set(key, (barcodes.get(key) ?? new Set()).add(barcode))
    }
  })
  const isShared = (name: string) => name !== '' && (barcodes.get(searchKey(name))?.size ?? 0) > 1

  /** Goods without a barcode are those of the first row that brings one. */
  const given = new Map<Product, string>()
  function isOn(known: Product, barcode: string): boolean {
    const own = [...barcodesOf(known), ...(known.altNames ?? NO_ROWS)].map(barcodeIn)
    if (own.includes(barcode)) return true
    if (!given.has(known)) given.set(known, barcodeIn(known.barcode) ?? barcode)
    return given.get(known) === barcode
  }

  return (cells: Cells, known: Product | undefined): string => {
    const { name, variant, barcode } = listed(cells)
    const numbered = cleanName(`${variant} ${barcode ?? ''}`)
    // The list of another day may have one colour alone.
    if (!isShared(name)) return [variant, numbered].find((each) => each === known?.name) ?? name
    if (known && barcode && isOn(known, barcode)) return known.name
    return isShared(variant) ? numbered : variant
  }
}
