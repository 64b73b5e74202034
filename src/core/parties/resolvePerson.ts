/** The customer or supplier that a spoken name means. */
import { byId, NO_ROWS, type Rows } from '@/core/records/lists'
import { type Lookup, MOST_CANDIDATES, MOST_NEAR_NAMES, type Spoken } from '@/core/records/lookup'
import type { RecordId } from '@/core/records/record'
import { partyMatches } from '@/core/sales/search'
import { arabicIncludes, normalizeArabic } from '@/core/values/arabicText'
import type { CustomerRecord, SupplierRecord } from './parties'

export type Person = (CustomerRecord | SupplierRecord) & { readonly kind: 'customer' | 'supplier' }

/**
 * Either list may be left out, and then counts as empty.
 */
type People = { readonly customers?: Rows<CustomerRecord>; readonly suppliers?: Rows<SupplierRecord> }

/** A name that the user taught the assistant for somebody. */
export type Alias = {
  /**
   * Compared with the kind that is asked for, so a name taught under another kind is passed over.
   */
  readonly targetKind: string
  readonly alias: string
  readonly targetId: RecordId
}

export type PersonKind = Person['kind'] | 'any'

/** Customers come first. */
export function peopleOf({ customers, suppliers }: People, kind: PersonKind = 'any'): Person[] {
  // The order matters beyond display: where candidates or near names are cut to their limit,
  // suppliers drop out first.
  return [
    ...(kind === 'supplier' ? NO_ROWS : (customers ?? NO_ROWS)).map((person) => ({
      ...person,
      kind: 'customer' as const,
    })),
    ...(kind === 'customer' ? NO_ROWS : (suppliers ?? NO_ROWS)).map((person) => ({
      ...person,
      kind: 'supplier' as const,
    })),
  ]
}

export function resolvePerson(
  books: People,
  kind: PersonKind,
  { id, name }: Spoken,
  notebook: readonly Alias[] = NO_ROWS,
): Lookup<Person> {
  const people = peopleOf(books, kind)
  // An id decides alone. If nobody of this kind has it, the name isn't tried instead.
  if (id) {
    const person = byId(people).get(id)
    return person ? { status: 'found', item: person, via: 'id' } : { status: 'missing', nearest: [] }
  }
  const spoken = name?.trim()
  if (!spoken) return { status: 'missing', nearest: [] }

  const folded = normalizeArabic(spoken)
  const taught = notebook.find(
    ({ targetKind, alias }) => targetKind === kind && normalizeArabic(alias) === folded,
  )
  // Where the taught person is no longer among these people, the search goes on by name.
  const known = taught && byId(people).get(taught.targetId)
  if (known) return { status: 'found', item: known, via: 'notebook' }

  const matches = people.filter((person) => partyMatches(person, spoken))
  const namesakes = matches.filter((person) => normalizeArabic(person.name) === folded)
  // One exact namesake wins over looser matches: of three matches with one namesake, he is found.
  // Two namesakes settle nothing, and as there are then at least two matches, the answer is
  // ambiguous.
  const [only] = namesakes.length === 1 ? namesakes : matches
  if (only && (namesakes.length === 1 || matches.length === 1)) {
    return { status: 'found', item: only, via: 'name' }
  }
  // Looser matches are offered too, not just the namesakes.
  if (matches.length > 0) return { status: 'ambiguous', candidates: matches.slice(0, MOST_CANDIDATES) }

  // One shared word of three or more letters makes somebody near. If all the words are shorter,
  // nobody is suggested.
  const words = folded.split(/\s+/).filter((word) => word.length >= 3)
  const isNear = (person: Person) => words.some((word) => arabicIncludes(person.name, word))
  return { status: 'missing', nearest: people.filter(isNear).slice(0, MOST_NEAR_NAMES) }
}
