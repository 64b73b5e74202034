/** Which paths belong to the personal space, which to a business, and which to both. */
import { addressOf, NAMED_PAGES, type Page } from '@/core/pages'

export const PERSONAL_PREFIX = '/personal'

const addressesIn = (space: Page['space']): readonly string[] =>
  NAMED_PAGES.filter((page) => page.space === space).map(({ path }) => addressOf(path))

/** The business's paths that the personal space may open too. */
export const SHARED_ROUTES = addressesIn('both')

/** The tabs show the space's own lists there, and the others belong to the user and to no business. */
const NEVER_REFUSED_IN_PERSONAL = addressesIn('any')

/** By whole segments: "/products" is not within "/product". */
export function isWithinRoute(path: string, route: string): boolean {
  return path === route || path.startsWith(`${route}/`)
}

export function isPersonalRoute(path: string): boolean {
  return isWithinRoute(path, PERSONAL_PREFIX)
}

function isShared(path: string): boolean {
  return SHARED_ROUTES.some((route) => (route === '/settings' ? path === route : isWithinRoute(path, route)))
}

/** Where to go instead of a path of the other space. */
export function spaceRedirect(path: string, inPersonalSpace: boolean): '/home' | undefined {
  const belongsHere = isPersonalRoute(path) ? inPersonalSpace : !inPersonalSpace || isShared(path)
  return belongsHere ? undefined : '/home'
}

export function spaceRefuses(path: string, inPersonalSpace: boolean): boolean {
  if (NEVER_REFUSED_IN_PERSONAL.some((route) => isWithinRoute(path, route))) return false
  return spaceRedirect(path, inPersonalSpace) !== undefined
}
