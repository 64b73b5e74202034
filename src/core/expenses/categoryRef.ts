/**
 * The category of an expense while its form is open: the id of a stored one, that of a built-in suggestion, a name just
 * typed, or the empty text for none. Only the saving of the form makes a category of it.
 */
import type { RecordId } from '@/core/records/record'
import { arabicIncludes, normalizeArabic } from '@/core/values/arabicText'
import type { Category } from './category'
import { type CategorySuggestion, EXPENSE_CATEGORY_SUGGESTIONS } from './categoryGuess'

export type CategoryRef = string

type NamedCategory = Pick<Category, 'id' | 'name' | 'archived'>

export type CategoryChoices = {
  readonly own: readonly NamedCategory[]
  readonly suggested: readonly CategorySuggestion[]
  /** The searched text itself, where no category has that name. */
  readonly typed?: string
}

const TYPED_PREFIX = 'name:'

export const typedCategory = (name: string): CategoryRef => `${TYPED_PREFIX}${name}`

/** Absent for a reference to a category or a suggestion. */
export function typedNameOf(ref: CategoryRef): string | undefined {
  return ref.startsWith(TYPED_PREFIX) ? ref.slice(TYPED_PREFIX.length) : undefined
}

export function categoryRefName(
  ref: CategoryRef | undefined,
  categories: readonly Pick<Category, 'id' | 'name'>[],
): string {
  if (!ref) return ''
  const hasId = ({ id }: { readonly id: RecordId }) => id === ref
  const known = categories.find(hasId) ?? EXPENSE_CATEGORY_SUGGESTIONS.find(hasId)
  return typedNameOf(ref) ?? known?.name ?? 'مصروفات أخرى'
}

/** What a search offers. `categories` are those of expenses, the hidden ones too. */
export function categoryChoices(
  text: string,
  categories: readonly NamedCategory[],
  fixedOnly = false,
): CategoryChoices {
  const searched = text.trim()
  const key = normalizeArabic(searched)
  const shown = categories.filter(({ archived }) => !archived)
  const storedIds = new Set(categories.map(({ id }) => id))
  const shownNames = new Set(shown.map(({ name }) => normalizeArabic(name)))

  const own = shown.filter(({ name }) => arabicIncludes(name, searched))
  const suggested = EXPENSE_CATEGORY_SUGGESTIONS.filter(
    ({ id, name, words }) =>
      !storedIds.has(id) &&
      !shownNames.has(normalizeArabic(name)) &&
      [name, ...words].some((word) => arabicIncludes(word, searched)),
  )
  const isListed = [...own, ...suggested].some(({ name }) => normalizeArabic(name) === key)
  return key && !fixedOnly && !isListed ? { own, suggested, typed: searched } : { own, suggested }
}

/** What the search key picks: the only row there is, or else the typed name where there is no other. */
export function onlyChoice({ own, suggested, typed }: CategoryChoices): CategoryRef | undefined {
  const [first, second] = [...own, ...suggested]
  if (first) return second ? undefined : first.id
  return typed && typedCategory(typed)
}
