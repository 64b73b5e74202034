/** The project that a spoken name means, whatever words stand around it. */
import { byId, NO_ROWS, type Rows } from '@/core/records/lists'
import { type Lookup, MOST_CANDIDATES, MOST_NEAR_NAMES, type Spoken } from '@/core/records/lookup'
import { arabicIncludes, normalizeArabic } from '@/core/values/arabicText'
import { type Project, projectStatus } from './project'

/** What people put around the name of a project. */
const STOP_WORDS = new Set('مشروع المشروع موقع الموقع شغل متاع في حق'.split(' ').map(normalizeArabic))

/** The words that tell one name from another, without their articles. */
export function lookupWords(text: string, stopWords: ReadonlySet<string>): string[] {
  // Normalizing comes first because the stop words are stored normalized. The article is cut only
  // from words longer than four letters, so a short word that merely begins with the same two
  // letters stays whole. Thus «مشروع الفيلا» comes down to «فيلا».
  return normalizeArabic(text)
    .split(' ')
    .filter((word) => !stopWords.has(word))
    .map((word) => (word.length > 4 && word.startsWith('ال') ? word.slice(2) : word))
    .filter((word) => word.length >= 2)
}

/**
 * Tries the narrowest reading first: the id, then the exact name, then text that contains the
 * phrase, then text that contains all of its words. A wider step is reached only when the one
 * before it settled nothing.
 */
export function resolveProject(projects: Rows<Project>, { id, name }: Spoken): Lookup<Project> {
  const all = projects ?? NO_ROWS
  // A given id is final: if it is unknown, the name is not tried in its place.
  if (id) {
    const project = byId(all).get(id)
    return project ? { status: 'found', item: project, via: 'id' } : { status: 'missing', nearest: [] }
  }
  const spoken = name?.trim()
  if (!spoken) return { status: 'missing', nearest: [] }

  const words = lookupWords(spoken, STOP_WORDS)
  const key = words.join(' ')
  // The key is empty when only stop words were spoken; unguarded, it would equal the key of any
  // project named with stop words alone.
  const isExact = (project: Project) =>
    normalizeArabic(project.name) === normalizeArabic(spoken) ||
    (key !== '' && lookupWords(project.name, STOP_WORDS).join(' ') === key)
  const exact = all.filter(isExact)
  // Two projects with the same name fall through to the search below, where one of them may still
  // win by being the only open one.
  if (exact[0] && exact.length === 1) return found(exact[0])

  const having = (isIn: (text: string) => boolean) =>
    all.filter(({ name: title, site, customerName }) =>
      isIn([title, site, customerName].filter(Boolean).join(' ')),
    )
  const whole = having((text) => arabicIncludes(text, spoken) || (key !== '' && arabicIncludes(text, key)))
  // `every` holds for an empty list, so without the length check a phrase of stop words would
  // match all projects.
  const byWords = () =>
    words.length > 0 ? having((text) => words.every((word) => arabicIncludes(text, word))) : []
  const matches = whole.length > 0 ? whole : byWords()
  const open = matches.filter((project) => projectStatus(project) !== 'done')
  // A single match is taken even if it is done. Among several, done projects give way: two matches
  // with one of them done resolve to the other.
  const only = matches.length === 1 ? matches[0] : open.length === 1 ? open[0] : undefined
  if (only) return found(only)
  if (matches.length > 0) {
    return {
      status: 'ambiguous',
      candidates: (open.length > 0 ? open : matches).slice(0, MOST_CANDIDATES),
    }
  }
  // One shared word is enough for a suggestion, but words under three letters are skipped because
  // they occur inside too many others.
  const near = having((text) => words.some((word) => word.length >= 3 && arabicIncludes(text, word)))
  return { status: 'missing', nearest: near.slice(0, MOST_NEAR_NAMES) }
}

const found = (item: Project): Lookup<Project> => ({ status: 'found', item, via: 'name' })
