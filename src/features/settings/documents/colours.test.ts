/*
 * Checks how typed colour codes are read, how they turn into hue, saturation and brightness and
 * back, and what a picked colour keeps when a code is typed.
 */
import { followHex, hexToHsv, hsvToHex, parseHex } from './colours'

/**
 * Close to "#2563eb" but rounded, so it comes back as "#2664eb", one step off in red and in green.
 */
const BLUE = { h: 221, s: 0.84, v: 0.92 }

// `short` falls back to `code`, so only the three-digit row expects another answer when short
// codes are allowed.
it.each([
  { typed: ' #ABCDEF ', code: '#abcdef' },
  { typed: 'abcdef', code: '#abcdef' },
  { typed: 'abc', code: undefined, short: '#aabbcc' },
  { typed: '#abcd', code: undefined },
  { typed: 'red', code: undefined },
])('reads "$typed" as a colour code', ({ typed, code, short = code }) => {
  expect(parseHex(typed)).toBe(code)
  expect(parseHex(typed, true)).toBe(short)
})

it('turns every colour into hue, saturation and brightness and back', () => {
  expect(hsvToHex(BLUE)).toBe('#2664eb')
  for (const code of ['#2563eb', '#000000', '#ffffff', '#ff0000', '#00ff00', '#0b6e4f', '#f0f', '#123456']) {
    // "#f0f" comes back in its long form, hence the parsed code on the right. Were a code not
    // understood, the fallback would give blue and fail the comparison.
    expect(hsvToHex(hexToHsv(code) ?? BLUE)).toBe(parseHex(code, true))
  }
})

it('keeps of a colour what black and grey cannot say', () => {
  expect(followHex(BLUE, '#000000')).toEqual({ ...BLUE, v: 0 })
  expect(followHex(BLUE, '#1a1a1a')).toEqual({ h: BLUE.h, s: 0, v: 26 / 255 })
  expect(followHex(BLUE, 'nothing')).toBe(BLUE)
})
