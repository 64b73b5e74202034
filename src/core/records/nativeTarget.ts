/** From a link as records and reports carry it ("/invoice?id=…") to the route of the page that it means. */
import { addressOf, PAGES, type Page } from '@/core/pages'
import type { RecordId } from './record'

/** The parameter that names a voucher, and the kind of voucher that it names. The first that is there counts. */
const VOUCHER_PARAMETERS = [
  ['group', 'group'],
  ['expense', 'expense'],
  ['id', 'payment'],
] as const

/**
 * The pages whose whole address is one id, the list that shows a single purchase when it is given one, and the record
 * of the personal space.
 */
type RecordPage =
  | Exclude<Extract<Page['path'], `/${string}/[id]`>, `${string}]/${string}`>
  | '/purchases'
  | '/personal/record'

const isRecordPage = (path: string): path is RecordPage =>
  path === '/purchases' || /^[^[]+\/\[id]$/.test(path)

const PAGE_OF_LINK = new Map<string, RecordPage>([
  ...PAGES.flatMap(({ path, opensLinks }) =>
    opensLinks && isRecordPage(path) ? [[addressOf(path), path] as const] : [],
  ),
  // A link may name the page on which its record was written.
  ['/purchase', '/purchases'],
  ['/personal/new', '/personal/record'],
])

/** A type for each page, and not one for them all: past 25 pages the router's own types would refuse that. */
type RecordPageRoute = {
  [Path in RecordPage]: { readonly pathname: Path; readonly params: { id: RecordId } }
}[RecordPage]

export type RecordRoute =
  | RecordPageRoute
  | { readonly pathname: '/voucher/[kind]/[id]'; readonly params: { kind: string; id: RecordId } }
  | { readonly pathname: '/site-diary/[project]'; readonly params: { project: RecordId; date?: string } }

/** Null for a link that names no record, or one of a kind that has no page. It knows nothing of rights. */
export function nativeTarget(link: string | null | undefined): RecordRoute | null {
  const [path = '', query] = link?.split('?') ?? []
  const parameters = new URLSearchParams(query)
  if (path === '/voucher') return voucherRoute(parameters)
  if (path === '/site-diary') return diaryRoute(parameters)

  const pathname = PAGE_OF_LINK.get(path)
  const id = parameters.get('id')
  return pathname && id ? ({ pathname, params: { id } } as RecordPageRoute) : null
}

function diaryRoute(parameters: URLSearchParams): RecordRoute | null {
  const [project, date] = [parameters.get('project'), parameters.get('date')]
  return project ? { pathname: '/site-diary/[project]', params: { project, ...(date && { date }) } } : null
}

function voucherRoute(parameters: URLSearchParams): RecordRoute | null {
  for (const [name, kind] of VOUCHER_PARAMETERS) {
    const id = parameters.get(name)
    if (id) return { pathname: '/voucher/[kind]/[id]', params: { kind, id } }
  }
  return null
}
