/** The one source of colours, radii, faces, shadows, line heights and alignments. */

export const light = {
  paper: '#f2f4fc',
  paperAlt: '#e6eaf8',
  card: '#ffffff',
  cardAlt: '#f8faff',
  ink: '#0c1230',
  inkSoft: '#36426e',
  muted: '#6a76a2',
  rule: '#c8d1ec',
  ruleSoft: '#e3e8f7',
  accent: '#2247c7',
  accentInk: '#ffffff',
  accentSoft: '#dee6fc',
  accentFg: '#2247c7',
  marginRule: '#b4bd12',
  paid: '#12784a',
  paidSoft: '#dcf2e6',
  debt: '#c93a2c',
  debtSoft: '#fbe7e4',
  warn: '#9a5b12',
  warnSoft: '#f9edd9',
  warnInk: '#ffffff',
  debtInk: '#ffffff',
}

export type Palette = Readonly<Record<keyof typeof light, string>>

/** Its soft tints are translucent: they lie over the card or the paper. */
export const dark: Palette = {
  paper: '#070b18',
  paperAlt: '#0c1224',
  card: '#111931',
  cardAlt: '#17203e',
  ink: '#e9edfb',
  inkSoft: '#b3bee0',
  muted: '#7c89b4',
  rule: '#222d55',
  ruleSoft: '#1a2340',
  accent: '#2b5be0',
  accentInk: '#ffffff',
  accentSoft: 'rgba(72,120,240,0.2)',
  accentFg: '#7ba0ff',
  marginRule: '#e8ef1f',
  paid: '#3fcb87',
  paidSoft: 'rgba(63,203,135,0.16)',
  debt: '#ff6b5c',
  debtSoft: 'rgba(255,107,92,0.14)',
  warn: '#ffa23a',
  warnSoft: 'rgba(255,162,58,0.14)',
  warnInk: '#21160a',
  debtInk: '#2a0d08',
}

export const radius = 14

export const font = {
  regular: 'ThmanyahSans-Regular',
  bold: 'ThmanyahSans-Bold',
  figure: 'PlexMono-Medium',
  figureBold: 'PlexMono-SemiBold',
} as const

export const shadow = {
  card: '0 1px 2px rgba(16,30,51,0.06), 0 8px 24px rgba(16,30,51,0.06)',
  cardDark: '0 1px 2px rgba(0,0,0,0.40), 0 8px 24px rgba(0,0,0,0.30)',
  bar: '0 6px 24px rgba(0,0,0,0.12), 0 2px 6px rgba(0,0,0,0.08)',
  fab: '0 6px 16px rgba(0,0,0,0.25)',
} as const

/** The line height for a font size. Arabic needs more room above and below than Latin. */
export function leading(size: number): number {
  if (size <= 13) return Math.round(size * 1.75)
  if (size <= 17) return Math.round(size * 1.7)
  return Math.round(size * (size <= 24 ? 1.66 : 1.62))
}

/** The least width and height of anything that a thumb must hit. A browser ignores `hitSlop`: use real room. */
export const TOUCH_TARGET = 44
