import type { ReportTone } from '@/core/reports/reportView'
import type { Palette } from '@/ui/theme/tokens'
import { toneColors } from '@/ui/theme/tones'

/** The colour of a figure in its tone. */
export function inkOf(tone: ReportTone | undefined, c: Palette): string {
  return tone && tone !== 'neutral' ? toneColors(c, tone).fg : c.ink
}
