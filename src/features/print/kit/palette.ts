/** The colours of one sheet: the business's own, made readable. */
import { type InvoiceTemplate, templateOf } from '@/core/settings/documentDesign'
import type { BusinessSettings } from '@/core/settings/settings'
import type { SheetSetting } from '@/features/print/document'
import { chosenColour, INK, onFill, onFillSoft, readableFill, readableOnPaper } from './ink'
import { LAYOUTS } from './layouts'

export type SheetPalette = {
  readonly design: InvoiceTemplate
  readonly accent: string
  readonly ink: string
  readonly onAccent: string
  readonly onAccentSoft: string
  /** The accent where it can be read on white, else the ink. */
  readonly accentInk: string
}

export const SHEET_INK = INK
/** What is said beside the main thing. */
export const SHEET_SOFT = '#5d6b64'
/** The lines between rows. */
export const SHEET_HAIR = '#c4ccc8'

/** The colour of documents whose business has chosen none. */
export const ACCENT = '#0b6e4f'

const BLACK = '#000000'

/** The soft ink, which pre-printed paper gets in black. */
export function softInk({ stationery }: Pick<SheetSetting, 'stationery'>): string {
  return stationery ? BLACK : SHEET_SOFT
}

/** The colours on the band of a head: its ground, its text, and what is said beside it. Nothing without a band. */
export function bandInks({ design, accent, ink, onAccent, onAccentSoft }: SheetPalette) {
  const { head, band } = LAYOUTS[design]
  if (head !== 'band') return undefined
  return band
    ? { isSolid: false, ground: `${accent}14`, text: ink, soft: SHEET_SOFT }
    : { isSolid: true, ground: accent, text: onAccent, soft: onAccentSoft }
}

/** `mono` prints in black, as on pre-printed paper. */
export function docPalette(
  settings: Pick<BusinessSettings, 'template' | 'docAccent' | 'docInk'>,
  template: string | undefined = settings.template,
  mono = false,
): SheetPalette {
  const design = templateOf(template)
  const wished = LAYOUTS[design].mono ? '#1a1a1a' : (chosenColour(settings.docAccent) ?? ACCENT)
  const accent = readableFill(mono ? BLACK : wished)
  const ink = mono ? BLACK : (chosenColour(settings.docInk) ?? SHEET_INK)
  return {
    design,
    accent,
    ink,
    onAccent: onFill(accent),
    onAccentSoft: onFillSoft(accent),
    accentInk: readableOnPaper(accent) ? accent : ink,
  }
}
