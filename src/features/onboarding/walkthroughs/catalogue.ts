/**
 * The catalogue of films that the web service publishes. It adds, changes and withdraws films without a new build of
 * the app. All that comes from it is data of others: an entry that is not in order is passed over.
 */
import { type BusinessType, isBusinessType } from '@/core/trade/businessTypes'
import { counted, NOUNS } from '@/core/values/counted'
import { isFiniteNumber, isPositive, roundTo } from '@/core/values/numbers'
import { isPlainMap } from '@/core/values/plainMap'
import { WALKTHROUGHS } from './builtIn'
import { DEFAULT_ASPECTS, type Walkthrough } from './walkthrough'

/** Where the catalogue, the films and their posters lie, under the service's address. */
export const WALKTHROUGH_PATH = '/api/desktop/updates/videos/'

/** The newest form of the catalogue that this app reads. */
export const WALKTHROUGH_CATALOG_SCHEMA = 1

/** Films that ask for a later player than this are passed over. */
export const WALKTHROUGH_PLAYER_BUILD = 1

const ID = /^[a-z][a-z\d-]*$/
const WHOLE_ADDRESS = /^https:\/\/\S+$/
const FILE_NAME = /^[A-Za-z\d][\w-]*(\.[\w-]+)*\.(mp4|m4v|mov|jpg|jpeg|png|webp)$/

const cleanText = (value: unknown) => (typeof value === 'string' ? value.trim() : '')

/** Null for a document that this app cannot read. An empty list is an answer: there are no films. */
export function parseWalkthroughCatalog(
  document: unknown,
  playerBuild = WALKTHROUGH_PLAYER_BUILD,
  builtIn = WALKTHROUGHS,
): readonly Walkthrough[] | null {
  if (!isPlainMap(document)) return null
  const { schema = 1, videos } = document
  if (!isFiniteNumber(schema) || schema > WALKTHROUGH_CATALOG_SCHEMA || !Array.isArray(videos)) return null

  const films = new Map<string, Walkthrough>()
  for (const entry of videos) {
    const film = readEntry(entry, playerBuild, builtIn)
    if (film && !films.has(film.id)) films.set(film.id, film)
  }
  return [...films.values()]
}

function readEntry(
  entry: unknown,
  playerBuild: number,
  builtIn: readonly Walkthrough[],
): Walkthrough | undefined {
  if (!isPlainMap(entry)) return undefined
  const { minBuild = playerBuild, seconds, version, aspect, posterAspect } = entry
  if (!isFiniteNumber(minBuild) || minBuild > playerBuild) return undefined

  const [id, title] = [cleanText(entry.id), cleanText(entry.title)]
  const businessTypes = readBusinessTypes(entry.businessTypes)
  if (!ID.test(id) || !title || !businessTypes) return undefined
  if (!isPositive(seconds) || !isPositive(version) || !Number.isInteger(version)) return undefined

  const known = walkthroughById(id, builtIn)
  const [file, poster] = [cleanReference(entry.file), cleanReference(entry.poster)]
  return {
    id,
    businessTypes,
    title,
    blurb: cleanText(entry.blurb) || (known?.blurb ?? ''),
    seconds,
    version,
    available: true,
    aspect: isPositive(aspect) ? aspect : (known ?? DEFAULT_ASPECTS).aspect,
    posterAspect: isPositive(posterAspect) ? posterAspect : (known ?? DEFAULT_ASPECTS).posterAspect,
    ...(file && { file }),
    ...(poster && { poster }),
  }
}

function readBusinessTypes(value: unknown): Walkthrough['businessTypes'] | undefined {
  if (value === 'all') return value
  return Array.isArray(value) ? value.filter(isBusinessType) : undefined
}

function cleanReference(value: unknown): string {
  const reference = cleanText(value)
  return WHOLE_ADDRESS.test(reference) || FILE_NAME.test(reference) ? reference : ''
}

/** The document that describes these films, as the service publishes it. */
export function toWalkthroughCatalog(walkthroughs = WALKTHROUGHS) {
  return {
    schema: WALKTHROUGH_CATALOG_SCHEMA,
    videos: availableWalkthroughs(walkthroughs).map(({ available: _, ...film }) => ({
      ...film,
      aspect: roundTo(film.aspect, 4),
      posterAspect: roundTo(film.posterAspect, 4),
    })),
  }
}

/** Once there is a catalogue, it alone decides which films exist. The others stay known, and unavailable. */
export function mergeWalkthroughs(
  catalogue: readonly Walkthrough[] | null,
  builtIn = WALKTHROUGHS,
): readonly Walkthrough[] {
  if (!catalogue) return [...builtIn]
  const withdrawn = builtIn.filter(({ id }) => !walkthroughById(id, catalogue))
  return [...catalogue, ...withdrawn.map((film) => ({ ...film, available: false }))]
}

export function availableWalkthroughs(walkthroughs = WALKTHROUGHS): readonly Walkthrough[] {
  return walkthroughs.filter(({ available }) => available)
}

/** Available or not. */
export function walkthroughById(id: string, walkthroughs = WALKTHROUGHS): Walkthrough | undefined {
  return walkthroughs.find((film) => film.id === id)
}

/** The film of this trade's own. */
export function walkthroughFor(type: BusinessType, walkthroughs = WALKTHROUGHS): Walkthrough | null {
  const isOwn = ({ available, businessTypes }: Walkthrough) =>
    available && businessTypes !== 'all' && businessTypes.includes(type)
  return walkthroughs.find(isOwn) ?? null
}

const folderUnder = (base: string) => base.replace(/\/+$/, '') + WALKTHROUGH_PATH

export function walkthroughCatalogUrl(base: string): string {
  return `${folderUnder(base)}catalog.json`
}

export function videoUrl(base: string, film: Walkthrough | string): string {
  const known = typeof film === 'string' ? builtInNamed(film) : film
  return fileUrl(base, known, known.file ?? `${known.id}.mp4`)
}

export function posterUrl(base: string, film: Walkthrough | string): string {
  const known = typeof film === 'string' ? builtInNamed(film) : film
  return fileUrl(base, known, known.poster ?? `${known.id}.jpg`)
}

function builtInNamed(id: string): Walkthrough {
  const film = walkthroughById(id)
  if (!film) throw new Error(`unknown walkthrough: ${id}`)
  return film
}

function fileUrl(base: string, { version }: Walkthrough, reference: string): string {
  if (reference.startsWith('https://')) return reference
  return `${folderUnder(base)}${encodeURIComponent(reference)}?v=${version}`
}

/** In whole minutes, as a phrase. */
export function walkthroughLength(seconds: number): string {
  return counted(Math.max(1, Math.round(seconds / 60)), NOUNS.minute)
}

/** As on a clock: 2:43. */
export function walkthroughClock(seconds: number): string {
  const whole = Math.max(0, Math.round(seconds))
  return `${Math.floor(whole / 60)}:${String(whole % 60).padStart(2, '0')}`
}
