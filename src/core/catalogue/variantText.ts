/** Sizes, colours and styles read out of what the owner types or says. */
import type { Rows } from '@/core/records/lists'
import { arabicIncludes, normalizeArabic } from '@/core/values/arabicText'
import { toLatinDigits } from '@/core/values/typedNumbers'
import type { Product } from './product'
import { cleanSize, INCHES, LETTER_SCALE, type SizeInput } from './sizes'
import type { ProductStyle } from './styles'

/** The longer of two forms comes first, or it would leave its ending behind. */
const SIZE_WORDS = /مقاسات|مقاس|قياسات|قياس|نمرة|نمر|سايز|زوجية|زوجي|من/g

/** Between two sizes that make no range, such as "44 إلى 36", it is no size itself. */
const RANGE_WORDS = ['إلى', 'الى', 'لين', 'لـ', 'ل', 'حتى', '-', '–', 'to']

const RANGE = new RegExp(`^([a-z\\d]+)\\s*(?:${RANGE_WORDS.join('|')})\\s*([a-z\\d]+)$`, 'i')

const WIDEST_RANGE = 60

const LISTED = new RegExp(`و?${INCHES}|[^,،؛;/\\s]+`, 'g')

const SIZE_TOKEN = new RegExp(`${INCHES}|[a-z\\d\u0621-\u064A]+`, 'gi')

/** Of a carpet: "120 × 170" is one size. */
const BLANKS_IN_MEASURE = /(\d)\s*([×x*])\s*(?=\d)/gi

/** "And" is a "و" joined to the next word. In وردي, وسط, واسع and واحد it is the word's own first letter. */
const AND = 'و(?!رد|سط|اسع|احد)'

const LEADING_AND = new RegExp(`^${AND}`)

const BETWEEN_COLOURS = new RegExp(`[,،؛;/]+|\\s${AND}(?=\\S)`)

const MASCULINE_COLOURS = new Map([
  ['زرقاء', 'ازرق'],
  ['بيضاء', 'ابيض'],
  ['سوداء', 'اسود'],
  ['حمراء', 'احمر'],
  ['خضراء', 'اخضر'],
  ['صفراء', 'اصفر'],
])

/** Reads a range, "من 38 إلى 44" or "زوجي 36-46", or else a list. */
export function parseSizes(input: SizeInput): string[] {
  const text = toLatinDigits(String(input ?? '')).replace(BLANKS_IN_MEASURE, '$1$2')
  const body = text.replace(SIZE_WORDS, ' ').trim()
  const [, first, last] = RANGE.exec(body) ?? []
  const range = first && last && sizeRange(cleanSize(first), cleanSize(last), text.includes('زوجي') ? 2 : 1)
  if (range) return range

  const pieces = (body.match(LISTED) ?? []).filter((piece) => !RANGE_WORDS.includes(piece.toLowerCase()))
  const sizes = pieces.map((piece) => cleanSize(piece.replace(LEADING_AND, '')))
  return [...new Set(sizes)].filter(Boolean)
}

function sizeRange(first: string, last: string, step: number): string[] | null {
  const [from, to] = [Number(first), Number(last)]
  if (Number.isInteger(from) && Number.isInteger(to) && from <= to && to - from <= WIDEST_RANGE) {
    return Array.from({ length: Math.floor((to - from) / step) + 1 }, (_size, at) => String(from + at * step))
  }
  const [start, end] = [LETTER_SCALE.indexOf(first), LETTER_SCALE.indexOf(last)]
  return start >= 0 && end >= start ? LETTER_SCALE.slice(start, end + 1) : null
}

/** A space alone parts nothing: "أزرق فاتح" is one colour. */
export function parseColours(text: string | null | undefined): string[] {
  const colours = new Map<string, string>()
  for (const piece of (text ?? '').split(BETWEEN_COLOURS)) {
    const colour = piece
      .trim()
      .replace(LEADING_AND, '')
      .replace(/^(?:لون|ألوان|الوان)\s+/, '')
      .trim()
    const key = normalizeArabic(colour)
    if (key && !colours.has(key)) colours.set(key, colour)
  }
  return [...colours.values()]
}

/** Every word of the text, cleaned as if it were a size. */
function sizeTokens(text: string): Set<string> {
  return new Set(toLatinDigits(text).match(SIZE_TOKEN)?.map(cleanSize))
}

/** The first of these sizes that the text names. */
export function sizeIn(text: string, sizes: readonly string[]): string | null {
  const tokens = sizeTokens(text)
  return sizes.find((size) => tokens.has(cleanSize(size))) ?? null
}

/** The first of these colours that the text names, be it as "الزرقاء". */
export function colourIn(text: string, colours: readonly string[]): string | null {
  const words = wordsOf(text, 2).map((word) => MASCULINE_COLOURS.get(word) ?? word)
  const plainText = words.join(' ')
  return colours.find((colour) => plainText.includes(normalizeArabic(colour))) ?? null
}

/** The matching keys of the words, each without its "ال" where enough of the word would be left. */
export function wordsOf(text: string, shortestStem: number): string[] {
  return normalizeArabic(text)
    .split(' ')
    .map((word) => (word.startsWith('ال') && word.length - 2 >= shortestStem ? word.slice(2) : word))
}

/** Of products that differ only in size, the one and only whose size the text names. */
export function narrowBySize<Candidate extends Pick<Product, 'name'>>(
  candidates: readonly Candidate[],
  text: string,
): Candidate | null {
  const tokens = sizeTokens(text)
  const [match = null, ...others] = candidates.filter(({ name }) => {
    const size = cleanSize(/مقاس\s+(\S+)$/.exec(name.trim())?.[1])
    return size.length < 4 && tokens.has(size)
  })
  return others.length === 0 ? match : null
}

/** The best matches alone: the whole name, else a part of it, else all its words in any order. */
export function stylesMatching(styles: Rows<ProductStyle> = [], text: string): ProductStyle[] {
  const key = normalizeArabic(text)
  if (!key) return []

  const exact = styles.filter(({ name }) => normalizeArabic(name) === key)
  if (exact.length > 0) return exact
  const containing = styles.filter(({ name }) => arabicIncludes(name, key))
  if (containing.length > 0) return containing

  const words = wordsOf(key, 3).filter((word) => word.length >= 3)
  return words.length > 0
    ? styles.filter(({ name }) => words.every((word) => arabicIncludes(name, word)))
    : []
}
