import type { ReportTone } from '@/core/reports/reportView'
import type { SheetPalette } from '@/features/print/kit/palette'

const TONE_INK = { paid: '#12784a', debt: '#c93a2c', warn: '#9a5b12' } as const

/** Nothing where a figure has the sheet's own ink. */
export function toneInk(tone: ReportTone | undefined, palette: SheetPalette): string | undefined {
  if (!tone || tone === 'neutral') return undefined
  return tone === 'accent' ? palette.accentInk : TONE_INK[tone]
}
