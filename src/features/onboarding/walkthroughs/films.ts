/**
 * The films that the app shows, and what this device remembers of them: which were watched, and whether the home
 * offers the trade's own. The catalogue is fetched while somebody looks at films, and a failure is nobody's trouble.
 */
import { useEffect } from 'react'

import { type BusinessType, businessTypeOf } from '@/core/trade/businessTypes'
import { useIsNewBusiness } from '@/features/onboarding/checklist/newBusiness'
import { now } from '@/platform/device/clock'
import { sendToService } from '@/platform/service'
import { API_BASE, HAS_SERVER } from '@/platform/settings'
import { createSignal, useCell } from '@/store/base/cell'
import { readFlagKey, readKey, writeFlagKey, writeKey } from '@/store/base/deviceKeys'
import { isShotsBuild } from '@/store/demo/demoMode'
import { publicOrigin } from '@/store/service'
import { useSetting } from '@/store/views/settings'
import {
  availableWalkthroughs,
  mergeWalkthroughs,
  parseWalkthroughCatalog,
  posterUrl,
  videoUrl,
  walkthroughById,
  walkthroughCatalogUrl,
  walkthroughFor,
} from './catalogue'
import type { Walkthrough } from './walkthrough'

export const WALKTHROUGH_CATALOG_KEY = 'walkthrough.catalog'
export const WALKTHROUGH_OFFER_KEY = 'walkthrough.offer'

export const walkthroughSeenKey = (id: string) => `walkthrough.${id}.seen`

const FETCH_EVERY_MS = 6 * 60 * 60 * 1000

const changes = createSignal()

let films: readonly Walkthrough[] | undefined
let answeredAt = 0
let fetching: Promise<void> | undefined

/** The films that the app brought along are on the server. Without one there are none, until a catalogue names some. */
const FIRST_CATALOGUE = HAS_SERVER ? null : []

export function walkthroughCatalog(): readonly Walkthrough[] {
  films ??= mergeWalkthroughs((isShotsBuild() ? null : readCached()) ?? FIRST_CATALOGUE)
  return films
}

/** Kept as the service sent it: a later version of the app may read more of it. */
export function readCached(): readonly Walkthrough[] | null {
  return readCatalogue(readKey(WALKTHROUGH_CATALOG_KEY))
}

function readCatalogue(text = 'null'): readonly Walkthrough[] | null {
  try {
    return parseWalkthroughCatalog(JSON.parse(text))
  } catch {
    return null
  }
}

/** At most one request at a time, and unless `force` is set, none within six hours of the last answer. */
export function refreshWalkthroughCatalog(force = false): Promise<void> {
  if (isShotsBuild()) return Promise.resolve()
  if (fetching) return fetching
  if (!force && now() - answeredAt < FETCH_EVERY_MS) return Promise.resolve()
  fetching = fetchCatalogue()
    // There is no line. The next screen that shows films asks again.
    .catch(() => {})
    .finally(() => {
      fetching = undefined
    })
  return fetching
}

async function fetchCatalogue(): Promise<void> {
  // In nobody's name, and in a demo too: this is about the app, not about a business.
  const response = await sendToService(walkthroughCatalogUrl(''), { cache: 'no-store' })
  answeredAt = now()
  if (!response.ok) return
  const text = await response.text()
  const catalogue = readCatalogue(text)
  if (!catalogue) return
  writeKey(WALKTHROUGH_CATALOG_KEY, text)
  films = mergeWalkthroughs(catalogue)
  changes.tell()
}

/** Reads what stands here, and reads it again at every change. Whoever looks at films has the catalogue looked after. */
function useFilms<Value>(read: () => Value): Value {
  useEffect(() => void refreshWalkthroughCatalog(), [])
  return useCell({ get: read, subscribe: changes.subscribe })
}

const useBusinessType = (): BusinessType => businessTypeOf({ businessType: useSetting('businessType') })

/** The film of the open business's own trade. */
export function useWalkthrough(): { readonly video: Walkthrough | null; readonly seen: boolean } {
  const type = useBusinessType()
  const video = useFilms(() => walkthroughFor(type, walkthroughCatalog()))
  const seen = useFilms(() => video !== null && walkthroughSeen(video.id))
  return { video, seen }
}

/** All that can be watched, the trade's own first. */
export function useWalkthroughList({ ownFirst = true } = {}): readonly Walkthrough[] {
  const type = useBusinessType()
  const all = useFilms(walkthroughCatalog)
  const own = ownFirst ? walkthroughFor(type, all) : null
  const listed = availableWalkthroughs(all)
  return own ? [own, ...listed.filter((film) => film !== own)] : listed
}

/** Available or not. */
export function useWalkthroughById(id: string | undefined): Walkthrough | undefined {
  return useFilms(() => (id === undefined ? undefined : walkthroughById(id, walkthroughCatalog())))
}

/** An id that the current list lacks is looked for among the films that the app brought along. */
const currentFilm = (film: Walkthrough | string) =>
  typeof film === 'string' ? (walkthroughById(film, walkthroughCatalog()) ?? film) : film

export function walkthroughVideo(film: Walkthrough | string): string {
  return videoUrl(API_BASE, currentFilm(film))
}

export function walkthroughPoster(film: Walkthrough | string): string {
  return posterUrl(API_BASE, currentFilm(film))
}

/** The page on the web that plays a film. `embed` is for showing it inside the app. */
export function walkthroughWatchUrl(id: string, { embed = false } = {}): string {
  return `${publicOrigin()}/watch/?id=${encodeURIComponent(id)}${embed ? '&embed=1' : ''}`
}

export function walkthroughSeen(id: string): boolean {
  return readFlagKey(walkthroughSeenKey(id))
}

/** Whoever has found one film needs no offer of another. */
export function markWalkthroughSeen(id: string): void {
  writeFlagKey(walkthroughSeenKey(id))
  endOffer()
}

function endOffer(): void {
  writeKey(WALKTHROUGH_OFFER_KEY, 'done')
  changes.tell()
}

/** From the first setup on, the home offers the trade's film, once on each device. */
export function markWalkthroughOfferDue(): void {
  if (readKey(WALKTHROUGH_OFFER_KEY) === 'done') return
  writeKey(WALKTHROUGH_OFFER_KEY, 'due')
  changes.tell()
}

export function useWalkthroughOffer(): { readonly video: Walkthrough | null; readonly later: () => void } {
  const isDue = useFilms(() => readKey(WALKTHROUGH_OFFER_KEY) === 'due')
  const isNew = useIsNewBusiness()
  const { video, seen } = useWalkthrough()
  return { video: isDue && isNew && !seen && !isShotsBuild() ? video : null, later: endOffer }
}
