/** Lines of a bill or a form that lies open while their goods are counted anew, or their packs turn out to hold more. */
import { type PackSize, packOfCode, packsByCode } from '@/core/catalogue/packs'
import type { Product } from '@/core/catalogue/product'
import { byId, NO_ROWS, type Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { IsoTime } from '@/core/values/days'
import { sameUnit } from '@/core/values/units'
import { type CountedLine, isOfOlderUnit, type Paper, recountsOf, unitsNow, unitsTrulyOn } from './recounts'
import { movesOfProduct, type StockMove, writtenAt } from './stockMove'

type UnsavedLine = {
  readonly productId?: RecordId
  /** Since when its unit was counted, as its phone knew it. */
  readonly unitSince?: IsoTime
  readonly pack?: PackSize
}

/** One on an open form. What it was saved as is there where its paper is opened again. */
export type OpenedLine = UnsavedLine & { readonly saved?: CountedLine }

/** Whether it goes on speaking of the time of its paper. For other goods on it, or once a unit of today was chosen, it does not. */
export const isAsSaved = ({ productId, unitSince, saved }: OpenedLine) =>
  unitSince === undefined && saved?.productId === productId

/** Whether it still is of a unit that was counted before that of today. */
export const isInOlderUnit = (paper: Paper | undefined, line: OpenedLine, moves: Rows<StockMove>) =>
  isAsSaved(line) && isOfOlderUnit(paper, line.saved, moves)

/** How many of today's units one of its own is, 1.2 in a box of 20 that turned out to hold 24: 1 for nearly all. */
export function unitsOnUnsaved(
  { productId = '', unitSince = '', pack }: UnsavedLine,
  moves: Rows<StockMove>,
  catalog: Rows<Product>,
): number {
  const units = unitsNow({ productId, unitSince }, moves)
  const product = byId(catalog).get(productId)
  if (!pack || !product) return units
  // What they are sold in today is right. Another pack may have had its name when that was corrected.
  const sold = [...(product.packs ?? NO_ROWS), ...packsByCode(product)]
  if (packOfCode(sold, { unit: pack.unit, per: pack.per * units })) return units
  // Nobody is asked about a pack of which none ever came or went: it holds what its product says.
  const now = packOfCode(product.packs, { unit: pack.unit })
  const isOfThese = (move: StockMove) => move.pack && sameUnit(move.pack.unit, pack.unit)
  const isUnused = moves && product.stock <= 0 && !movesOfProduct(productId, moves).some(isOfThese)
  if (now && isUnused) return now.per / pack.per
  const chosen = recountsOf(productId, moves).findLast(({ recount }) => recount.at <= unitSince)
  const paper = { id: '', createdAt: chosen && writtenAt(chosen) }
  return unitsTrulyOn(paper, { productId, qty: pack.per, packUnit: pack.unit, packQty: 1 }, moves)
}
