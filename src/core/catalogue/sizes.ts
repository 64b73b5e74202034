/** Clothing and shoe sizes: how one is written, and in which order they come. */
import { compareNames } from '@/core/values/arabicText'
import { sumOf } from '@/core/values/numbers'
import { toLatinDigits } from '@/core/values/typedNumbers'

/** A size as it is typed, read from a sheet or named by the assistant. */
export type SizeInput = string | number | null | undefined

/** Smallest first. */
export const LETTER_SCALE: readonly string[] = ['XXS', 'XS', 'S', 'M', 'L', 'XL', 'XXL', '3XL', '4XL', '5XL']

const LETTER_ALIASES = new Map([
  ['XXXL', '3XL'],
  ['XXXXL', '4XL'],
  ['2XL', 'XXL'],
  ['2XS', 'XXS'],
])

const LETTER_SIZE = /^\d*X*[SML]$/

/** Of pipes and fittings, in inches: "1/2" and "1 1/4". */
export const INCHES = String.raw`(?:\d+\s+)?(?:1/2|[13]/4|[1357]/8)(?!\d)`

/** The ready lists that the style editor offers. */
export const SIZE_SETS = [
  { id: 'letters', label: 'بالحروف (S إلى XXL)', sizes: ['XS', 'S', 'M', 'L', 'XL', 'XXL', '3XL'] },
  {
    id: 'trousers',
    label: 'البناطيل (28 إلى 40)',
    sizes: ['28', '29', '30', '31', '32', '33', '34', '36', '38', '40'],
  },
  {
    id: 'shoes',
    label: 'الأحذية (36 إلى 46)',
    sizes: ['36', '37', '38', '39', '40', '41', '42', '43', '44', '45', '46'],
  },
  { id: 'kids', label: 'الأطفال بالسنوات (2 إلى 14)', sizes: ['2', '4', '6', '8', '10', '12', '14'] },
] as const

/** Latin digits and single spaces; a letter size in capitals and in its one spelling. */
export function cleanSize(size: SizeInput): string {
  const text = toLatinDigits(String(size ?? ''))
    .trim()
    .replace(/\s+/g, ' ')
  const capitals = text.toUpperCase()
  return LETTER_SIZE.test(capitals) ? (LETTER_ALIASES.get(capitals) ?? capitals) : text
}

const IN_INCHES = new RegExp(`^${INCHES}$`)

/** "1 1/4" is 1.25. */
const inchesIn = (size: string): number =>
  sumOf(size.split(' '), (part) => {
    const [over = 0, under = 1] = part.split('/').map(Number)
    return over / under
  })

const FIRST_NUMBER_RANK = 100
const LAST_RANK = 10_000

/** Letter sizes come first, then numbers by their value, then all others. */
export function sizeRank(size: SizeInput): number {
  const cleaned = cleanSize(size)
  if (LETTER_SCALE.includes(cleaned)) return LETTER_SCALE.indexOf(cleaned)
  const value = IN_INCHES.test(cleaned) ? inchesIn(cleaned) : Number(cleaned.replace(',', '.'))
  return Number.isFinite(value) ? FIRST_NUMBER_RANK + value : LAST_RANK
}

export function compareSizes(a: string, b: string): number {
  return sizeRank(a) - sizeRank(b) || compareNames(a, b)
}
