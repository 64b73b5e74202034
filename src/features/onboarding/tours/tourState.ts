/**
 * Which tours this phone has seen, which one was asked for, and which open page carries which. Outside the replay
 * that `resetTours` begins, a tour runs only when it is asked for.
 */
import { BUSINESS_TYPES } from '@/core/trade/businessTypes'
import type { ModuleId } from '@/core/trade/modules'
import { isoDay } from '@/core/values/days'
import { hasChecklist } from '@/features/onboarding/checklist/checklists'
import { now } from '@/platform/device/clock'
import { createSignal, useCell } from '@/store/base/cell'
import { readFlagKey, readKey, writeFlagKey, writeKey } from '@/store/base/deviceKeys'
import { isShotsBuild } from '@/store/demo/demoMode'
import { useModules } from '@/store/views/settings'
import { TOUR_IDS, TOURS, type TourId } from './tours'

/** "home" is the tour of the home, which has steps of its own. */
type TourRequest = TourId | 'home'

export const HOME_TOUR_KEY = 'tour.home'
const TOURS_REPLAY_KEY = 'tours.replay'
const RUZMAL_INTRO_SHOWN_KEY = 'ruzmal.homeCard.shownOn'

const tourKey = (id: TourId) => `tour.${id}`

const checklistHideKey = (type: string) => `checklist.${type}.hidden`

const changes = createSignal()

/** Whoever closed the app before he was taken round his home is taken when he returns. */
let request: TourRequest | undefined = readKey(HOME_TOUR_KEY) === 'due' ? 'home' : undefined

/** By the navigation key of the page. */
const screenTours = new Map<string, TourId>()

export function requestTour(id: TourRequest): void {
  request = id
  changes.tell()
}

export function dropTourRequest(id: TourRequest): void {
  if (request !== id) return
  request = undefined
  changes.tell()
}

/** Gives the function that takes it back. */
export function registerScreenTour(screenKey: string, id: TourId): () => void {
  screenTours.set(screenKey, id)
  changes.tell()
  return () => {
    // The page may carry another one by now.
    if (screenTours.get(screenKey) !== id) return
    screenTours.delete(screenKey)
    changes.tell()
  }
}

/** In pictures for the shop window no tour is offered, and none for a section that is off. */
function isOffered(id: TourId, modules: readonly ModuleId[]): boolean {
  const { module } = TOURS[id]
  return !isShotsBuild() && (!module || modules.includes(module))
}

/** The tour that a page can be taken on now. */
export function useScreenTour(screenKey: string | undefined): TourId | undefined {
  const modules = useModules()
  const read = () => {
    const id = screenKey === undefined ? undefined : screenTours.get(screenKey)
    return id && isOffered(id, modules) ? id : undefined
  }
  return useCell({ get: read, subscribe: changes.subscribe })
}

export function tourSeen(id: TourId): boolean {
  return readKey(tourKey(id)) === 'seen'
}

export function markTourSeen(id: TourId): void {
  writeKey(tourKey(id), 'seen')
  if (request === id) request = undefined
  changes.tell()
}

const isReplaying = () => readFlagKey(TOURS_REPLAY_KEY)

export function useTourDue(id: TourId): { readonly due: boolean; readonly done: () => void } {
  const modules = useModules()
  const isDue = () => isOffered(id, modules) && (request === id || (isReplaying() && !tourSeen(id)))
  return { due: useCell({ get: isDue, subscribe: changes.subscribe }), done: () => markTourSeen(id) }
}

export function homeTourDue(): boolean {
  return request === 'home' || (isReplaying() && readKey(HOME_TOUR_KEY) === 'due')
}

/** The setup leads home as soon as its answers are there, which may be before it has armed the tour. */
export function useHomeTourDue(): boolean {
  return useCell({ get: homeTourDue, subscribe: changes.subscribe })
}

/** The first setup of a business has ended. Whoever is new to this phone too is taken round his home. */
export function armHomeTour(): void {
  if (readKey(HOME_TOUR_KEY) === 'seen') return
  writeKey(HOME_TOUR_KEY, 'due')
  requestTour('home')
}

export function markHomeTourSeen(): void {
  writeKey(HOME_TOUR_KEY, 'seen')
  if (request === 'home') request = undefined
  changes.tell()
}

/** From now on, each tour begins by itself on its screen until it has been seen, and the hidden checklists return. */
export function resetTours(): void {
  for (const id of TOUR_IDS) writeKey(tourKey(id), undefined)
  writeKey(HOME_TOUR_KEY, 'due')
  writeFlagKey(TOURS_REPLAY_KEY)
  for (const { id } of BUSINESS_TYPES) if (hasChecklist(id)) writeFlagKey(checklistHideKey(id), false)
  changes.tell()
}

export function hideChecklist(type: string): void {
  writeFlagKey(checklistHideKey(type))
  changes.tell()
}

export function useIsChecklistHidden(type: string): boolean {
  return useCell({ get: () => readFlagKey(checklistHideKey(type)), subscribe: changes.subscribe })
}

/** The assistant's card on the home has had its day. */
export function ruzmalIntroSpent(): boolean {
  const shownOn = readKey(RUZMAL_INTRO_SHOWN_KEY)
  return Boolean(shownOn) && shownOn !== isoDay(now())
}

export function markRuzmalIntroShown(): void {
  if (!readKey(RUZMAL_INTRO_SHOWN_KEY)) writeKey(RUZMAL_INTRO_SHOWN_KEY, isoDay(now()))
}
