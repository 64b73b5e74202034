/**
 * What he says of the figures that he has typed: for which unit they are. An answer holds for the text that it was given for, and what
 * he types over that is asked of anew.
 */
import { withoutAbsent } from '@/core/records/record'
import type { UnitName } from '@/core/values/units'
import { PRICES, type PriceField, type ProductEdits } from './productForm'

const FIGURES = [...PRICES, 'stock', 'lowStockAt', 'barcode'] as const

/** As he tells it first, the answer speaks of all that stands there. Later it is of the one figure that he is asked of. */
function keptAsTyped(edits: ProductEdits, told?: PriceField | 'stock'): ProductEdits {
  const { typedBefore } = edits
  const isKept = ([field]: [string, unknown]) =>
    typedBefore ? field === told : FIGURES.some((each) => each === field)
  const texts = Object.entries(withoutAbsent(edits))
  return {
    ...Object.fromEntries(texts.filter((text) => !isKept(text))),
    typedBefore: { ...typedBefore, ...Object.fromEntries(texts.filter(isKept)) },
  }
}

/** He has said what was there. */
export const toldUnit = (edits: ProductEdits, countedBy: UnitName): ProductEdits => ({
  ...keptAsTyped(edits),
  countedBy,
})

/** He has said for which unit he had typed a figure. */
export const toldFigure = (
  edits: ProductEdits,
  field: PriceField | 'stock',
  unit: UnitName,
): ProductEdits => ({
  ...keptAsTyped(edits, field),
  typedFor: { ...edits.typedFor, [field]: unit },
})
