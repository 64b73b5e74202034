/** The measures of each paper, and how much of a page is left to a document. Lengths are millimetres. */
import type { CSSProperties } from 'react'

import type { Paper, PaperPad, SheetPaper } from '@/core/settings/documentDesign'
import { isRollPaper } from '@/core/settings/papers'
import { roundTo } from '@/core/values/numbers'

export type RollPaper = Exclude<Paper, SheetPaper>

/** A page before anything is drawn on it. */
export type PageBox = {
  readonly paper: Paper
  /** Of a roll, once it is measured. */
  readonly rollHeightMm?: number
  /** Of the pre-printed pad in use. */
  readonly stationery?: Pick<PaperPad, 'safe' | 'offset'>
  /** What the foot of every page but the first says, and in which face. */
  readonly running?: { readonly title: string; readonly font: string }
}

export type Margins = {
  readonly top: number
  readonly right: number
  readonly bottom: number
  readonly left: number
}

/** A roll is as high as what is printed on it. */
export const PAPER_MM: Readonly<
  Record<SheetPaper, { readonly w: number; readonly h: number }> & Record<RollPaper, { readonly w: number }>
> = {
  a4: { w: 210, h: 297 },
  'a4-landscape': { w: 297, h: 210 },
  a5: { w: 148, h: 210 },
  'a5-landscape': { w: 210, h: 148 },
  '80mm': { w: 80 },
  '58mm': { w: 58 },
}

/** The plain margins of a sheet: above and below, and at its sides. */
export const SHEET_MARGIN_MM: Readonly<Record<SheetPaper, { readonly v: number; readonly h: number }>> = {
  a4: { v: 14, h: 12 },
  'a4-landscape': { v: 12, h: 14 },
  a5: { v: 10, h: 9 },
  'a5-landscape': { v: 9, h: 10 },
}

/** What a roll printer prints of the width, and the margin on each side. */
export const ROLL_BOX_MM: Readonly<Record<RollPaper, { readonly box: number; readonly side: number }>> = {
  '80mm': { box: 72, side: 4 },
  '58mm': { box: 48, side: 5 },
}

/** No roll page is higher. A roll is laid out at this height until it is measured. */
export const ROLL_MEASURE_MM = 2000

export function isRoll(paper: Paper): paper is RollPaper {
  return isRollPaper(paper)
}

export function pageMarginsMm({ paper, stationery }: PageBox): Margins {
  if (isRoll(paper)) {
    const { side } = ROLL_BOX_MM[paper]
    return { top: 0, right: side, bottom: 0, left: side }
  }
  if (!stationery) {
    const { v, h } = SHEET_MARGIN_MM[paper]
    return { top: v, right: h, bottom: v, left: h }
  }

  const { safe, offset } = stationery
  const x = offset?.x ?? 0
  const y = offset?.y ?? 0
  return {
    top: Math.max(0, (safe?.top ?? 0) + y),
    right: Math.max(0, (safe?.right ?? 0) - x),
    bottom: Math.max(0, (safe?.bottom ?? 0) - y),
    left: Math.max(0, (safe?.left ?? 0) + x),
  }
}

export function contentWidthMm(box: PageBox): number {
  if (isRoll(box.paper)) return ROLL_BOX_MM[box.paper].box
  const { left, right } = pageMarginsMm(box)
  return roundTo(PAPER_MM[box.paper].w - left - right, 2)
}

/** The width of a page, less the pixel at its right edge: a browser cuts that off, and with it any frame. */
export function widthOf(widthMm: number): CSSProperties {
  return { width: `calc(${widthMm}mm - 1px)`, marginRight: '1px' }
}

export function contentHeightMm(box: PageBox): number {
  if (isRoll(box.paper)) throw new Error('a roll has no page height')
  const { top, bottom } = pageMarginsMm(box)
  return roundTo(PAPER_MM[box.paper].h - top - bottom, 2)
}

export function pageSizeMm({ paper, rollHeightMm = 0 }: PageBox): { readonly w: number; readonly h: number } {
  if (!isRoll(paper)) return PAPER_MM[paper]
  if (!(rollHeightMm > 0)) throw new Error('roll height required')
  return { w: PAPER_MM[paper].w, h: rollHeightMm }
}

/** Makes a sheet as high as its page, so that its foot can stand at the bottom. */
export function pageFill(pageMm = 0): CSSProperties {
  if (!(pageMm > 0)) return {}
  return { display: 'flex', flexDirection: 'column', minHeight: `${Math.max(0, pageMm - 1)}mm` }
}

/** The last part of such a sheet, with the foot at its end. */
export function restFill(pageMm = 0): CSSProperties {
  return pageMm > 0 ? { display: 'flex', flexDirection: 'column', flex: '1 0 auto' } : {}
}

export function footFill(pageMm = 0): CSSProperties {
  return pageMm > 0 ? { marginTop: 'auto' } : {}
}
