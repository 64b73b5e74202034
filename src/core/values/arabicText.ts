/** Finding and sorting Arabic text, however it was spelled or typed. */
import { toLatinDigits } from './typedNumbers'

/** The key on which texts are compared: no marks, one shape for each letter, single spaces, lower case. */
export function normalizeArabic(text: string): string {
  return text
    .trim()
    .toLowerCase()
    .replace(/[\u064B-\u0652]|\u0670|\u0640/g, '')
    .replace(/[أإآٱ]/g, 'ا')
    .replace(/ة/g, 'ه')
    .replace(/[ىئ]/g, 'ي')
    .replace(/ؤ/g, 'و')
    .replace(/\s+/g, ' ')
}

/** The key by which a name is found, whichever way its figures were typed too: "٦٠×٦٠" and "60*60" are "60x60". */
export function searchKey(text: string): string {
  const key = normalizeArabic(toLatinDigits(text))
    .replaceAll('٫', '.')
    .replace(/(\d)\*/g, '$1x')
    .replaceAll('×', 'x')
  return withJoinedNames(key)
}

/** Nobody types it, so no search runs on from one text into the next. */
const BETWEEN_TEXTS = ' \u0001 '

/** One key for a search in several texts. Folding them one by one takes three times as long. */
export const searchKeyOfAll = (texts: readonly string[]): string => searchKey(texts.join(BETWEEN_TEXTS))

/** "عبد الله" and "أبو بكر" are written with the space and without. */
export const withJoinedNames = (normalized: string): string => normalized.replace(/(^| )(عبد|ابو) /g, '$1$2')

/** An empty query matches everything. */
export function arabicIncludes(text: string, query: string): boolean {
  return searchKey(text).includes(searchKey(query))
}

/** An empty prefix matches nothing. */
export function arabicStartsWith(text: string, prefix: string): boolean {
  const key = searchKey(prefix)
  return key !== '' && searchKey(text).startsWith(key)
}

/** Orders by code unit, as days, instants and ids are ordered. Absent text comes first. */
export function compareText(a: string | undefined = '', b: string | undefined = ''): number {
  if (a === b) return 0
  return a < b ? -1 : 1
}

let compareInArabic: ((a: string, b: string) => number) | undefined

/**
 * Orders the names of people, products and machines. One collator serves all: `localeCompare` with a language
 * builds a new one for every pair. It takes a slow phone a tenth of a second, so no start waits for it.
 */
export function compareNames(a: string, b: string): number {
  compareInArabic ??=
    typeof Intl.Collator === 'function'
      ? new Intl.Collator('ar').compare
      : (one, other) => compareText(normalizeArabic(one), normalizeArabic(other))
  return compareInArabic(a, b)
}

/** Orders names by the value of their numbers too: flat 2 before flat 10. */
export function compareNumberedNames(a: string, b: string): number {
  // Words and figures take turns, words first.
  const piecesOf = (name: string) => toLatinDigits(name).split(/(\d+)/)
  const [pieces, others] = [piecesOf(a), piecesOf(b)]
  for (const [at, piece] of pieces.entries()) {
    const other = others[at]
    if (other === undefined) return 1
    const order = at % 2 ? Number(piece) - Number(other) : compareNames(piece, other)
    if (order !== 0) return order
  }
  return pieces.length - others.length
}

/** The letter of an avatar: a whole character, never half of a surrogate pair. */
export function initialOf(name?: string | null): string {
  const [initial = '؟'] = name?.trim() ?? ''
  return initial
}

/** First words of names that begin like an article and have none, as "إلياس", "ألبان" and "آل" are typed. */
const WITHOUT_ARTICLE = new Set(
  'ال الياس الهام الماس الاء الطاف الفت الين الكترونيات البسة البان العاب الوان الات المنيوم'.split(' '),
)

/** "لـ" and a name. An article grows together with it: "للخياط". `before` is how the sentence writes it before other names. */
export function toName(name: string, before = 'لـ'): string {
  const [firstWord = ''] = name.split(' ')
  if (!name.startsWith('ال') || WITHOUT_ARTICLE.has(firstWord)) return `${before}${name}`
  return `ل${name.slice(name.startsWith('الل') ? 2 : 1)}`
}

/** Lets an address, a code or a number keep its own direction inside an Arabic sentence. */
export function isolate(text: string): string {
  return `\u2068${text}\u2069`
}

/** The same for what always runs left to right, whatever it begins with. */
export function leftToRight(text: string): string {
  return `\u2066${text}\u2069`
}

// Bounded: in a long run of digits, each of them would be looked at once for every other.
const MEASURES = /[\d٠-٩.]{1,9}(?:[×*][\d٠-٩.]{1,9})+/g

/** As a style's products are named. Behind a Latin word, figures keep their order by themselves. */
const SIZE_RANGES = /(مقاس )(\d+(?:-\d+)+[A-Za-z]*)/g

/** Keeps the measures and sizes of goods as they were typed: among Arabic words, 120×170 would read 170×120, and 0-3 3-0. */
export const measuresInOrder = (text: string): string =>
  text
    .replace(MEASURES, leftToRight)
    .replace(SIZE_RANGES, (_, word: string, size: string) => word + leftToRight(size))

/** "أ وب" of two, "أ، ب، وج" of more. Empty texts are dropped. */
export function joinArabic(texts: readonly string[]): string {
  const named = texts.filter(Boolean)
  if (named.length <= 2) return named.join(' و')
  return `${named.slice(0, -1).join('، ')}، و${named.at(-1)}`
}
