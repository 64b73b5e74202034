/** The figures of a delivery as they are typed. */

import { orBlank } from '@/core/catalogue/orBlank'
import { cellAt, type StyleCell } from '@/core/catalogue/styleStock'
import { type ProductStyle, spreadRun } from '@/core/catalogue/styles'
import type { RecordId } from '@/core/records/record'

/** What was typed for each size and colour, by its product. */
export type Quantities = { readonly [productId: RecordId]: string }

/** Over the sizes first, then over the colours of each. What falls on a pair that the style lacks is left out. */
export function spreadOver(
  pieces: number,
  { sizes, colours }: Pick<ProductStyle, 'sizes' | 'colours'>,
  cells: readonly StyleCell[],
): Quantities {
  const rows = orBlank(sizes)
  const columns = orBlank(colours)
  const ofSizes = spreadRun(pieces, rows.length)
  const shares = rows.flatMap((size, row) =>
    spreadRun(ofSizes[row] ?? 0, columns.length).map((share, column) => ({
      cell: cellAt(cells, size, columns[column]),
      text: share > 0 ? String(share) : '',
    })),
  )
  return Object.fromEntries(shares.flatMap(({ cell, text }) => (cell ? [[cell.productId, text]] : [])))
}
