/** The pre-printed paper pads of a business, one for each size of sheet. */
import type { IsoTime } from '@/core/values/days'
import type { DocumentDesign, PaperPad, SheetPaper } from './documentDesign'

const SHEETS: readonly SheetPaper[] = ['a4', 'a4-landscape', 'a5', 'a5-landscape']

type Pads = Pick<DocumentDesign, 'stationery'>

export function padReady(pad: PaperPad | undefined): boolean {
  return pad?.enabled === true && Boolean(pad.imageAssetId)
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
