/** From the link of a report, or of one of its rows, to a page that this member may open. */
import { type NAMED_PAGES, type Page, pageAt } from '@/core/pages'
import { nativeTarget, type RecordRoute } from '@/core/records/nativeTarget'
import type { CapabilitySet } from '@/core/team/capabilities'
import { gateFor } from '@/core/team/routeGates'

type NamedPath = (typeof NAMED_PAGES)[number]['path']

export type ReportRoute =
  | RecordRoute
  | { readonly pathname: Page['path']; readonly params: Readonly<Record<string, string>> }
  | Page['path']
  | `${Page['path']}?${string}`

/** Pages about one record that `nativeTarget` leaves to reports: their address is the link's path and its id. */
const RECORD_PATHS: readonly string[] = [
  '/product',
  '/expenses/schedule',
  '/fund',
  '/site-issue',
  '/style',
  '/property',
  '/lease',
  '/staff-custody',
  '/machine',
]

/** Pages that open with whatever the link asks of them. */
const PLAIN_PATHS: readonly NamedPath[] = [
  '/accounting',
  '/activity',
  '/adjust',
  '/cheques',
  '/collect',
  '/collections',
  '/price-lists',
  '/rep-day',
  '/reps',
  '/routes',
  '/customers',
  '/documents',
  '/equipment',
  '/period-close',
  '/expiry',
  '/expenses',
  '/home',
  '/invoices',
  '/labour',
  '/ledger',
  '/products',
  '/projects',
  '/purchase-return',
  '/promotions',
  '/variants',
  '/size-run',
  '/rentals',
  '/purchases',
  '/reports',
  '/settle',
  '/shift',
  '/sites',
  '/staff',
  '/stocktake',
  '/suppliers',
  '/team',
  '/transfer',
]

const DROPS_ITS_QUERY: readonly string[] = ['/ledger', '/sites']

/** Null for a link that is closed to the member, or that no page answers yet. */
export function reportTarget(link: string | null | undefined, can: CapabilitySet): ReportRoute | null {
  const [path = '', query] = link?.split('?') ?? []
  if (!path || gateFor(path, can)) return null
  return nativeTarget(link) ?? furtherTarget(path, query)
}

function furtherTarget(path: string, query = ''): ReportRoute | null {
  const parameters = new URLSearchParams(query)
  const given = (...names: string[]) =>
    Object.fromEntries([...parameters].filter(([name, value]) => value && names.includes(name)))
  const { id, account, type } = given('id', 'account', 'type')

  if (path === '/ledger' && account) {
    return recordPage('/ledger/[accountId]', { accountId: account, ...given('from', 'to') })
  }
  if (path === '/statement' && id) {
    return recordPage('/statement/[id]', { id, ...(type === 'supplier' && { party: type }) })
  }
  if (id && RECORD_PATHS.includes(path)) return recordPage(`${path}/[id]`, { id })

  const page = PLAIN_PATHS.some((plain) => plain === path) && pageAt(path)
  if (!page) return null
  return query && !DROPS_ITS_QUERY.includes(path) ? `${page.path}?${query}` : page.path
}

function recordPage(path: string, params: Readonly<Record<string, string>>): ReportRoute | null {
  const page = pageAt(path)
  return page ? { pathname: page.path, params } : null
}
