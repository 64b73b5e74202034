/** Code 128: a barcode for any text of printable ASCII. Two digits take the room of one letter. */

/** For each code the widths of three bars, with the gap after each, in modules. */
const WIDTHS = [
  '212222222122222221121223121322131222122213122312132212221213221312231212112232122132122231113222',
  '123122123221223211221132221231213212223112312131311222321122321221312212322112322211212123212321',
  '232121111323131123131321112313132113132311211313231113231311112133112331132131113123113321133121',
  '313121211331231131213113213311213131311123311321331121312113312311332111314111221411431111111224',
  '111422121124121421141122141221112214112412122114122411142112142211241211221114413111241112134111',
  '111242121142121241114212124112124211411212421112421211212141214121412121111143111341131141114113',
  '114311411113411311113141114131311141411131211412211214211232',
].join('')

const STOP = '2331112'
const WIDTH_OF_CODE = 6

/** The codes by which a set begins, and by which it takes over from the other. */
const LETTERS = { start: 104, takeOver: 100 }
const PAIRS = { start: 105, takeOver: 99 }

/** Digits that are shorter in pairs, although the sets change for them. An odd one stays where no set has to change. */
const PAIRED = /^\d\d$|^(?:\d\d){2,}|(?:\d\d){2,}$|(?:\d\d){3,}(?!\d+$)/g

/** A reader finds the bars by the empty paper on both sides. */
const QUIET_ZONE = 10

export function encodable(text: string): boolean {
  return /^[ -~]+$/.test(text)
}

function codesOf(text: string): number[] {
  const codes: number[] = []
  const add = (set: typeof LETTERS, values: readonly number[]) => {
    if (values.length > 0) codes.push(codes.length === 0 ? set.start : set.takeOver, ...values)
  }
  const letters = (part: string) => Array.from(part, (letter) => letter.charCodeAt(0) - 32)
  let end = 0
  for (const { 0: digits, index } of text.matchAll(PAIRED)) {
    add(LETTERS, letters(text.slice(end, index)))
    add(PAIRS, (digits.match(/../g) ?? []).map(Number))
    end = index + digits.length
  }
  add(LETTERS, letters(text.slice(end)))
  return codes
}

/** The width of the symbol in modules, and its dark bars: where each begins, and how wide it is. */
export function code128Bars(text: string): { width: number; bars: readonly (readonly [number, number])[] } {
  const codes = codesOf(text)
  const check = codes.reduce((sum, code, place) => sum + code * Math.max(1, place), 0) % 103
  const widthsOf = (code: number) => WIDTHS.slice(code * WIDTH_OF_CODE, (code + 1) * WIDTH_OF_CODE)
  const bars: [number, number][] = []
  let x = QUIET_ZONE
  for (const [place, width] of Array.from(
    [...codes, check].map(widthsOf).join('') + STOP,
    Number,
  ).entries()) {
    if (place % 2 === 0) bars.push([x, width])
    x += width
  }
  return { width: x + QUIET_ZONE, bars }
}
