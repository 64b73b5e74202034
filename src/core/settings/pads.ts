/** The pre-printed paper pads of a business, one for each size of sheet. */
import type { IsoTime } from '@/core/values/days'
import { clamp, isFiniteNumber, roundHalfUp } from '@/core/values/numbers'
import { toLatinDigits } from '@/core/values/typedNumbers'
import type { DocumentDesign, Paper, PaperPad, SheetPaper } from './documentDesign'
import { isRollPaper } from './papers'

export const SHEETS: readonly SheetPaper[] = ['a4', 'a4-landscape', 'a5', 'a5-landscape']

type Pads = Pick<DocumentDesign, 'stationery'>

export function isSheetPaper(paper: Paper): paper is SheetPaper {
  return !isRollPaper(paper)
}

export function padReady(pad: PaperPad | undefined): boolean {
  return pad?.enabled === true && Boolean(pad.imageAssetId)
}

/** Whether documents on this paper go onto the business's pad. */
export function padOnFor({ stationery }: Pads, paper: Paper): boolean {
  return isSheetPaper(paper) && padReady(stationery?.[paper])
}

/** The sheet whose pad one most likely wants to see. */
export function padPaperToShow(settings: Pads & Pick<DocumentDesign, 'paper'>): SheetPaper {
  const { paper } = settings
  return SHEETS.find((sheet) => padOnFor(settings, sheet)) ?? (isSheetPaper(paper) ? paper : 'a4')
}

/** Changes one pad and keeps all else of it. A new one begins as `first`, switched off. */
export function padPatch(
  { stationery }: Pads,
  paper: SheetPaper,
  changes: PaperPad,
  { first, now }: { readonly first?: PaperPad; readonly now: IsoTime },
): Required<Pads> {
  const pad = {
    ...(!stationery?.[paper] && { ...first, enabled: false }),
    ...changes,
    ...(changes.imageAssetId === '' && { enabled: false }),
    updatedAt: now,
  }
  return { stationery: { [paper]: pad } }
}

/** Switches off every pad that is on without a scan, and touches nothing else of it. Nothing when there is none. */
export function unreadyPadsPatch({ stationery }: Pads, now: IsoTime): Required<Pads> | undefined {
  const unready = SHEETS.filter(
    (sheet) => stationery?.[sheet]?.enabled === true && !stationery[sheet].imageAssetId,
  )
  if (unready.length === 0) return undefined
  return {
    stationery: Object.fromEntries(unready.map((sheet) => [sheet, { enabled: false, updatedAt: now }])),
  }
}

/**
 * A typed length in millimetres, to the nearest half. Nothing where the text is none, which the Arabic decimal sign
 * makes of it too; an empty field is 0.
 */
export function readMm(text: string, { least, most }: Record<'least' | 'most', number>): number | undefined {
  const value = Number(toLatinDigits(text).replace(',', '.').replace('−', '-'))
  if (!isFiniteNumber(value) || (value < 0 && least >= 0)) return undefined
  return roundHalfUp(clamp(value, least, most) * 2) / 2
}
