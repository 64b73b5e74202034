/** How large a sheet sets its text, lengths and columns, from its paper and the business's type size. */
import type { Paper } from '@/core/settings/documentDesign'
import { roundTo } from '@/core/values/numbers'
import { contentWidthMm, isRoll } from '@/features/print/page/paper'
import type { DocLayout } from './layouts'

type Density = DocLayout['density']

/** In millimetres. What is left is the item's name. A roll prints the price within the quantity's line. */
export type ItemColumns = { readonly qty: number; readonly price?: number; readonly total: number }

/** Each gives a CSS length. `fs` takes a step up or down from the base size. */
export type SheetScale = {
  readonly base: number
  readonly k: number
  readonly fs: (step: number) => string
  readonly px: (pixels: number) => string
  readonly mm: (length: number) => string
  readonly colMm: (length: number) => string
}

export const ITEM_COLS_MM: Readonly<Record<'roll' | 'portrait' | 'a5' | 'landscape', ItemColumns>> = {
  roll: { qty: 12, total: 20 },
  portrait: { qty: 18, price: 26, total: 28 },
  a5: { qty: 14, price: 20, total: 24 },
  landscape: { qty: 22, price: 32, total: 34 },
}

/** The columns of figures never grow past this share of the width: the names need the rest. */
export const COLS_MAX_SHARE = 0.6

const hundredths = (value: number) => roundTo(value, 2)

export function baseOf(paper: Paper, density: Density): number {
  if (isRoll(paper) || density === 'dense') return 11
  return paper === 'a5' ? 12 : 12.5
}

export function itemColsOf(paper: Paper): ItemColumns {
  if (isRoll(paper)) return ITEM_COLS_MM.roll
  if (paper.endsWith('landscape')) return ITEM_COLS_MM.landscape
  return paper === 'a5' ? ITEM_COLS_MM.a5 : ITEM_COLS_MM.portrait
}

/** `widthMm` where a pre-printed pad leaves less than the whole width. */
export function sheetType(
  paper: Paper,
  density: Density,
  k = 1,
  widthMm = contentWidthMm({ paper }),
): SheetScale {
  const base = hundredths(baseOf(paper, density) * k)
  const smallest = isRoll(paper) ? 10 : 8
  const reference = paper === 'a5' || isRoll(paper) || density === 'dense' ? 11 : 12.5
  const pixelFactor = (baseOf(paper, density) * k) / reference

  const { qty, price = 0, total } = itemColsOf(paper)
  const room = (COLS_MAX_SHARE * widthMm) / (qty + price + total)
  const columnFactor = k <= 1 ? k : Math.min(k, Math.max(1, room))
  return {
    base,
    k,
    fs: (step) => `${hundredths(Math.max(smallest, base + step * k))}px`,
    px: (pixels) => `${hundredths(pixels * pixelFactor)}px`,
    mm: (length) => `${hundredths(length * k)}mm`,
    colMm: (length) => `${hundredths(length * columnFactor)}mm`,
  }
}
