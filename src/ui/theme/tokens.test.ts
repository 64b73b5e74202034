/*
 * Measures the contrast of each listed pair of text and ground in both palettes, and compares the
 * faint ones with a list of exceptions. The lists must be equal, so a pair that newly turns faint
 * fails, and so does an exception that has become readable.
 */
import { dark, light, type Palette } from './tokens'

type Token = keyof Palette

const GROUNDS: Token[] = ['paper', 'paperAlt', 'card', 'cardAlt']
const INKS: Token[] = ['ink', 'inkSoft', 'muted', 'accentFg', 'paid', 'debt', 'warn']

/**
 * The order counts: faint pairs come out in this order, and the exceptions must be listed in the
 * same one.
 */
const PAIRS: [ink: Token, ground: Token][] = [
  ...INKS.flatMap((ink) => GROUNDS.map((ground): [Token, Token] => [ink, ground])),
  ['accentInk', 'accent'],
  ['accentFg', 'accentSoft'],
  ['paid', 'paidSoft'],
  ['debt', 'debtSoft'],
  ['warn', 'warnSoft'],
  ['warnInk', 'warn'],
  ['debtInk', 'debt'],
  ['paper', 'ink'],
]

/** Red, green and blue from 0 to 255. A translucent tint lies over `below`. */
function channelsOf(colour: string, below = '#000000'): number[] {
  if (colour.startsWith('#')) return [1, 3, 5].map((at) => Number.parseInt(colour.slice(at, at + 2), 16))
  const tint = colour.slice('rgba('.length, -1).split(',').map(Number)
  const alpha = tint[3] ?? 1
  // Dark `paidSoft` over the card has red 63 * 0.16 + 17 * 0.84, about 24.
  return channelsOf(below).map((channel, at) => (tint[at] ?? 0) * alpha + channel * (1 - alpha))
}

function luminanceOf(channels: number[]): number {
  // Channels are stored on a curve, and must be made linear before they are weighted.
  const [red = 0, green = 0, blue = 0] = channels
    .map((channel) => channel / 255)
    .map((share) => (share <= 0.04045 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4))
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue
}

function contrastOf(palette: Palette, ink: Token, ground: Token): number {
  // The 0.05 also keeps pure black from dividing by zero; white on black gives 1.05 / 0.05, or 21.
  const both = [ink, ground].map((token) => luminanceOf(channelsOf(palette[token], palette.card)) + 0.05)
  return Math.max(...both) / Math.min(...both)
}

/** These colours are the brand's, and are kept as they are. */
const FAINT_IN_LIGHT = [
  ...GROUNDS.map((ground) => `muted on ${ground}`),
  'debt on paperAlt',
  'debt on debtSoft',
]

it.each([
  { name: 'light', palette: light, exceptions: FAINT_IN_LIGHT },
  { name: 'dark', palette: dark, exceptions: [] },
])(
  'text in the $name palette stands out by 4.5 to 1, but for the pairs named here',
  ({ palette, exceptions }) => {
    const faint = PAIRS.filter(([ink, ground]) => contrastOf(palette, ink, ground) < 4.5)
    expect(faint.map(([ink, ground]) => `${ink} on ${ground}`)).toEqual(exceptions)
  },
)
