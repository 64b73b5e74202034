/** The projects to which a site engineer's books are narrowed. An empty scope is not "no scope": he sees none. */
import type { RecordId } from '@/core/records/record'
import { memberRole } from '@/core/team/membership'
import { readListKey, writeKey } from '@/store/base/deviceKeys'
import { getShopState, membershipIn } from '@/store/state/shopState'

export type SiteScope = readonly RecordId[]

const scopeKey = (shop: string, me: string) => `sabrel-site-scope-${shop}-${me}`

/** Until the user's rows have arrived, the scope that this phone saw last. */
export function siteScopeOf(shop: string, me: string | undefined): SiteScope | undefined {
  if (!me || me === shop) return undefined
  if (!getShopState().memberships)
    return readListKey(scopeKey(shop, me))?.filter((id) => typeof id === 'string')

  const row = membershipIn(shop)
  return row && memberRole(row) === 'engineer' ? [...new Set(row.projects)].sort() : undefined
}

export function rememberSiteScope(shop: string, me: string | undefined, scope: SiteScope | undefined): void {
  if (me && me !== shop) writeKey(scopeKey(shop, me), scope && JSON.stringify(scope))
}

export function isSameScope(a: SiteScope | undefined, b: SiteScope | undefined): boolean {
  return a?.join('|') === b?.join('|')
}

/** Whether there is more to read than before: all, or another project. */
export function isWider(scope: SiteScope | undefined, before: SiteScope | undefined): boolean {
  if (!scope || !before) return !scope
  return scope.some((id) => !before.includes(id))
}
