import type { Palette } from './tokens'

export type Tone = 'accent' | 'paid' | 'debt' | 'warn' | 'neutral' | 'muted'

/** The tint of a tone, and the colour of what is drawn on it. */
export function toneColors(c: Palette, tone: Tone | undefined): { bg: string; fg: string } {
  switch (tone) {
    case 'paid':
      return { bg: c.paidSoft, fg: c.paid }
    case 'debt':
      return { bg: c.debtSoft, fg: c.debt }
    case 'warn':
      return { bg: c.warnSoft, fg: c.warn }
    case 'neutral':
      return { bg: c.paperAlt, fg: c.inkSoft }
    case 'muted':
      return { bg: c.paperAlt, fg: c.muted }
    default:
      return { bg: c.accentSoft, fg: c.accentFg }
  }
}
