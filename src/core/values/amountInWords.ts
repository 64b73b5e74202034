/**
 * Amounts in Arabic words, as a voucher repeats its figure so that it cannot be altered unnoticed.
 * Every noun counted here is masculine, so there are no feminine forms.
 */
import { quantise, SCALE } from './money'

export type CurrencyWords = {
  readonly one: string
  readonly two: string
  /** After 3 to 10. */
  readonly plural: string
  /** After 11 to 99. */
  readonly accusative: string
}

type TafqitOptions = {
  readonly decimals?: number
  readonly major?: CurrencyWords
  /** Always counts thousandths, whatever the decimals. */
  readonly minor?: CurrencyWords
  readonly frame?: boolean
}

export const LYD_MAJOR: CurrencyWords = {
  one: 'دينار',
  two: 'ديناران',
  plural: 'دنانير',
  accusative: 'دينارًا',
}

export const LYD_MINOR: CurrencyWords = { one: 'درهم', two: 'درهمان', plural: 'دراهم', accusative: 'درهمًا' }

// biome-ignore format: ten to a row
const BELOW_TWENTY = [
  '', 'واحد', 'اثنان', 'ثلاثة', 'أربعة', 'خمسة', 'ستة', 'سبعة', 'ثمانية', 'تسعة',
  'عشرة', 'أحد عشر', 'اثنا عشر', 'ثلاثة عشر', 'أربعة عشر', 'خمسة عشر', 'ستة عشر', 'سبعة عشر', 'ثمانية عشر', 'تسعة عشر',
]

const TENS = ['', '', 'عشرون', 'ثلاثون', 'أربعون', 'خمسون', 'ستون', 'سبعون', 'ثمانون', 'تسعون']

// biome-ignore format: ten to a row
const HUNDREDS = [
  '', 'مائة', 'مائتان', 'ثلاثمائة', 'أربعمائة', 'خمسمائة', 'ستمائة', 'سبعمائة', 'ثمانمائة', 'تسعمائة',
]

/** The greatest first. What is greater still is counted in trillions. */
const SCALES: readonly (CurrencyWords & { readonly size: number })[] = [
  { size: 1e12, one: 'تريليون', two: 'تريليونان', plural: 'تريليونات', accusative: 'تريليونًا' },
  { size: 1e9, one: 'مليار', two: 'ملياران', plural: 'مليارات', accusative: 'مليارًا' },
  { size: 1e6, one: 'مليون', two: 'مليونان', plural: 'ملايين', accusative: 'مليونًا' },
  { size: 1e3, one: 'ألف', two: 'ألفان', plural: 'آلاف', accusative: 'ألفًا' },
]

const ZERO = 'صفر'

const joined = (...parts: readonly (string | undefined)[]) => parts.filter(Boolean).join(' و')

function belowThousand(value: number): string {
  const hundreds = HUNDREDS[Math.floor(value / 100)]
  const rest = value % 100
  if (rest < 20) return joined(hundreds, BELOW_TWENTY[rest])
  return joined(hundreds, BELOW_TWENTY[rest % 10], TENS[Math.floor(rest / 10)])
}

/** The whole part, without its sign. */
export function numberToArabicWords(value: number): string {
  const whole = Math.floor(Math.abs(value))
  if (whole === 0 || !Number.isFinite(whole)) return ZERO
  const scale = SCALES.find(({ size }) => whole >= size)
  if (!scale) return belowThousand(whole)

  const count = Math.floor(whole / scale.size)
  const rest = whole % scale.size
  return joined(
    count === 1 ? scale.one : countedNoun(count, scale),
    rest > 0 ? numberToArabicWords(rest) : '',
  )
}

/** Empty for a count that is not above zero. */
export function countedNoun(count: number, forms: CurrencyWords): string {
  if (count <= 0) return ''
  if (count === 1) return `${forms.one} واحد`
  if (count === 2) return forms.two
  return `${beforeNoun(count)} ${nounAfter(count, forms)}`
}

/** The noun takes the ending off a round number: "ألفان" and "ألفًا", but "ألفا دينار" and "ألف دينار". */
function beforeNoun(count: number): string {
  const words = numberToArabicWords(count)
  return count % 100 === 0 ? words.replace(/ان$/, 'ا').replace(/ًا$/, '') : words
}

function nounAfter(count: number, forms: CurrencyWords): string {
  const lastTwoDigits = count % 100
  if (lastTwoDigits > 10) return forms.accusative
  return lastTwoDigits >= 3 ? forms.plural : forms.one
}

/** `amount` is in thousandths. */
export function tafqit(
  amount: number,
  { decimals = 3, major = LYD_MAJOR, minor = LYD_MINOR, frame = true }: TafqitOptions = {},
): string {
  const thousandths = quantise(Math.abs(Math.round(amount)), decimals)
  const words = joined(
    countedNoun(Math.floor(thousandths / SCALE), major),
    countedNoun(thousandths % SCALE, minor),
  )
  const sign = amount < 0 && thousandths > 0 ? 'سالب ' : ''
  const text = sign + (words || `${ZERO} ${major.one}`)
  return frame ? `فقط ${text} لا غير` : text
}
