/** The built-in expense categories, and the guess of a category from an expense's name or note. */

import type { Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { normalizeArabic } from '@/core/values/arabicText'
import type { Category } from './category'

export type CategorySuggestion = {
  /** Also the id of the category that is made from it. */
  readonly id: RecordId
  readonly name: string
  /** Found inside longer words too, unless they have fewer than three letters. */
  readonly words: readonly string[]
  /** Found only as words of their own. */
  readonly tokens?: readonly string[]
}

/** The order matters: the first that a text speaks of is the guess. */
export const EXPENSE_CATEGORY_SUGGESTIONS: readonly CategorySuggestion[] = [
  { id: 'x-rent', name: 'إيجار', words: ['إيجار', 'ايجار', 'كراء', 'أجرة المحل'] },
  {
    id: 'x-powr',
    name: 'كهرباء ومياه',
    words: ['كهرباء', 'كهربا', 'مياه', 'مولد', 'جنريتر'],
    tokens: ['الضي', 'ضي'],
  },
  {
    id: 'x-comm',
    name: 'اتصالات وإنترنت',
    words: ['إنترنت', 'انترنت', 'اتصالات', 'هاتف', 'واي فاي', 'رصيد', 'نت'],
    tokens: ['كرت', 'كروت'],
  },
  {
    id: 'x-move',
    name: 'نقل ومواصلات',
    words: ['نقل', 'مواصلات', 'توصيل', 'شحن', 'بنزين', 'وقود', 'تاكسي', 'نافطة', 'ديزل'],
  },
  { id: 'x-fixs', name: 'صيانة وإصلاح', words: ['صيانة', 'إصلاح', 'تصليح', 'سباك', 'كهربائي', 'ميكانيكي'] },
  { id: 'x-supl', name: 'مستلزمات المحل', words: ['مستلزمات', 'أكياس', 'تغليف', 'قرطاسية', 'ورق', 'كاغط'] },
  {
    id: 'x-fees',
    name: 'رسوم وضرائب',
    words: ['رسوم', 'ضريبة', 'ضرائب', 'ترخيص', 'رخصة', 'بلدية', 'غرامة', 'جمارك', 'جمرك'],
  },
  { id: 'x-host', name: 'ضيافة ونظافة', words: ['ضيافة', 'قهوة', 'شاي', 'شاهي', 'نظافة', 'تنظيف', 'منظفات'] },
  { id: 'x-adsv', name: 'دعاية وإعلان', words: ['دعاية', 'إعلان', 'تسويق', 'لافتة'] },
  { id: 'x-wage', name: 'أجور يومية', words: ['أجرة', 'أجور', 'يومية', 'عامل', 'عمال'] },
  { id: 'x-misc', name: 'مصروفات متنوعة', words: [] },
]

const SHORTEST_PART_OF_A_WORD = 3

function suggestionFor(textKey: string): CategorySuggestion | undefined {
  const wholeWords = new Set(textKey.split(' '))
  const hasWord = (word: string) =>
    word.length >= SHORTEST_PART_OF_A_WORD ? textKey.includes(word) : wholeWords.has(word)
  return EXPENSE_CATEGORY_SUGGESTIONS.find(
    ({ words, tokens = [] }) =>
      words.map(normalizeArabic).some(hasWord) ||
      tokens.some((token) => wholeWords.has(normalizeArabic(token))),
  )
}

/**
 * The business's own category that the text names, the longest name first; else the suggestion it speaks of.
 * A suggestion's own id comes back where the books hold no such category yet.
 */
export function guessExpenseCategory(
  text: string,
  categories: Rows<Pick<Category, 'id' | 'name' | 'kind' | 'archived'>>,
): RecordId | null {
  const textKey = normalizeArabic(text)
  const own = (categories ?? [])
    .filter((category) => category.kind === 'expense')
    .map(({ id, name, archived }) => ({ id, archived, key: normalizeArabic(name) }))

  const [named] = own
    .filter(({ archived, key }) => !archived && key && textKey.includes(key))
    .sort((a, b) => b.key.length - a.key.length)
  if (named) return named.id

  const suggestion = suggestionFor(textKey)
  if (!suggestion) return null
  const suggestedKey = normalizeArabic(suggestion.name)
  return own.find(({ id, key }) => id === suggestion.id || key === suggestedKey)?.id ?? suggestion.id
}
