/**
 * The links by which anybody may open one document. Whoever may read the document may make its link and revoke it;
 * whoever has the link needs no account. What it shows is the document as the books hold it now.
 */
import type { Books } from '@/core/books'
import {
  LINK_KINDS,
  type LinkKind,
  mayBeAccepted,
  PUBLISHED_BOOKS,
  publicDocument,
  publicStamps,
} from '@/core/messaging/publicDocument'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { type BusinessSettings, mergeSettings } from '@/core/settings/settings'
import { type IsoTime, isoDay, isoTime } from '@/core/values/days'
import { now } from '@/platform/device/clock'
import { accessRules } from '@/platform/local/access/rules'
import { newToken } from '@/platform/local/accounts/randomText'
import type { SignedIn } from '@/platform/local/accounts/tokens'
import type { FoundDocument, PrivilegedReader } from '@/platform/local/database/accessRules'
import { privilegedDb } from '@/platform/local/database/deviceServer'
import { isUid, requireMember, requireSignedIn } from './caller'
import { type Call, type Endpoints, ServiceRefusal } from './endpoint'
import { fileAnswer, storedFile } from './storedFiles'

/**
 * Stored under its own token, so opening a link is a single lookup. `shop`, `kind` and `docId`
 * together locate the document; the row carries none of its content.
 */
type LinkRow = {
  readonly token: string
  readonly shop: string
  readonly kind: LinkKind
  readonly docId: string
  readonly createdAt: IsoTime
  readonly createdBy: string
  readonly views: number
}

const LINKS = 'publicLinks'

/**
 * Where the document behind each kind lies. Receipts and groups share `payments`, but the `docId`
 * of a group is the `groupId` of its payments and not the id of a row.
 */
const COLLECTION: Readonly<Record<LinkKind, string>> = {
  invoice: 'invoices',
  receipt: 'payments',
  group: 'payments',
  voucher: 'expenses',
  statement: 'customers',
}

type Asked = Pick<LinkRow, 'shop' | 'kind' | 'docId'>

type Fields = { readonly kind?: unknown; readonly docId?: unknown }

/**
 * Turns a member's request into a checked target for both making and finding a link. Membership
 * comes first, then the form of the request, then the right to read, so whoever gets an `Asked`
 * back may act on it without checking again.
 */
function askedDocument(call: Call, documents: PrivilegedReader, caller: SignedIn, fields: Fields): Asked {
  const { shop } = requireMember(documents, caller, call.headers.get('X-Shop'))
  const { docId } = fields
  const kind = LINK_KINDS.find((each) => each === fields.kind)
  // `docId` is untyped input that ends up in a path, so its form is tested before any lookup:
  // `../other` is answered with 400.
  if (!kind || typeof docId !== 'string' || !isUid(docId)) throw new ServiceRefusal(400, 'bad_request')
  const asked = { shop, kind, docId }
  requireReadable(documents, caller, asked)
  return asked
}

/** The books' own rules say who may see the document. */
function requireReadable(documents: PrivilegedReader, { account, authTime }: SignedIn, asked: Asked): void {
  const stored = storedDocument(documents, asked)
  if (!stored) throw new ServiceRefusal(404, 'not_found')
  const caller = { uid: account.uid, authTime }
  // Replays a plain `get` by this caller against the access rules, with the stored row as
  // `before`. Sharing therefore follows any change in the rules, with no list of roles to keep
  // here.
  const mayRead = accessRules({ ...stored, operation: 'get', caller }, documents.get)
  if (!mayRead) throw new ServiceRefusal(403, 'forbidden')
}

/** Of a collection, any one of its payments. */
function storedDocument(documents: PrivilegedReader, { shop, kind, docId }: Asked) {
  const collection = `users/${shop}/${COLLECTION[kind]}`
  if (kind === 'group') {
    // The first payment stands for the whole group in the access check. A group without payments
    // gives undefined, which callers treat as a document that does not exist.
    const [first] = documents.list(collection, { field: 'groupId', operator: '==', value: docId })
    return first && { collection, id: first.id, before: first.data }
  }
  const before = documents.get(`${collection}/${docId}`)
  return before && { collection, id: docId, before }
}

function linkOf(documents: PrivilegedReader, { shop, kind, docId }: Asked): LinkRow | undefined {
  // The query narrows by `docId` alone, and that is not unique: two businesses may hold the same
  // id, and one id may be shared under two kinds. Shop and kind are therefore compared afterwards.
  const ofDocument = documents.list(LINKS, { field: 'docId', operator: '==', value: docId }).map(rowOf)
  return ofDocument.find((link) => link.shop === shop && link.kind === kind)
}

const rowOf = ({ data }: FoundDocument) => data as LinkRow

/** What a member is told of a link. */
const told = ({ token, kind, docId, createdAt, views }: LinkRow) => ({ token, kind, docId, createdAt, views })

async function makeLink(call: Call) {
  const caller = await requireSignedIn(call)
  // Looking for a link and writing a new one share a transaction, which keeps a document at one
  // link: asking twice returns the same token with its views so far.
  return privilegedDb.transact((documents) => {
    const asked = askedDocument(call, documents, caller, call.fields)
    const known = linkOf(documents, asked)
    if (known) return told(known)
    const token = newToken()
    const made: LinkRow = {
      ...asked,
      token,
      createdAt: isoTime(now()),
      createdBy: caller.account.uid,
      views: 0,
    }
    documents.set(`${LINKS}/${token}`, made)
    return told(made)
  })
}

async function findLink(call: Call) {
  const caller = await requireSignedIn(call)
  return privilegedDb.read((documents) => {
    // The query string takes the place of the body here and passes the same checks. A readable
    // document without a link gives `link: null`, while an unknown or forbidden one is refused.
    const found = linkOf(documents, askedDocument(call, documents, caller, Object.fromEntries(call.query)))
    return { link: found ? told(found) : null }
  })
}

async function revokeLink(call: Call) {
  const caller = await requireSignedIn(call)
  return privilegedDb.transact((documents) => {
    const link = requireLink(call, documents)
    const { shop } = requireMember(documents, caller, call.headers.get('X-Shop'))
    // Of another business's link he is told no more than of none.
    if (shop !== link.shop) throw new ServiceRefusal(404, 'not_found')
    // One whose document was deleted is revoked as well, or it would open again with the document.
    if (storedDocument(documents, link)) requireReadable(documents, caller, link)
    // The token exists only as this row's id, so deleting the row is the whole revocation. A later
    // link for the same document gets a fresh token.
    documents.delete(`${LINKS}/${link.token}`)
    return { ok: true }
  })
}

/** One answer for a link that was revoked and for one that never was. */
function requireLink({ params }: Call, documents: PrivilegedReader): LinkRow {
  const token = params.get('token') ?? ''
  // The form is tested before the token joins a path. Both failures, a malformed token and an
  // absent row, leave a falsy value and end in the same 404.
  const link = isUid(token) && (documents.get(`${LINKS}/${token}`) as LinkRow | undefined)
  if (!link) throw new ServiceRefusal(404, 'not_found')
  return link
}

/**
 * Reads whole collections of one business, so a caller that needs little should pass `names`. Only
 * the collections named are present in the result, whatever its type says.
 */
function booksOf(
  documents: PrivilegedReader,
  shop: string,
  names: readonly (typeof PUBLISHED_BOOKS)[number][] = PUBLISHED_BOOKS,
): { books: Books; settings: BusinessSettings } {
  const rows = names.map((name) => [name, documents.list(`users/${shop}/${name}`).map(({ data }) => data)])
  return {
    books: Object.fromEntries(rows),
    settings: mergeSettings(documents.get(`users/${shop}/meta/settings`)),
  }
}

/**
 * Needs no sign-in; the token is the only credential. It runs as a transaction because it also
 * counts the view, 0 becoming 1 on the first opening. A document that cannot be shown is refused
 * before the count, so failed openings leave `views` alone.
 */
async function showDocument(call: Call) {
  return privilegedDb.transact((documents) => {
    const { token, shop, kind, docId, views } = requireLink(call, documents)
    const { books, settings } = booksOf(documents, shop)
    const shown = publicDocument(books, settings, kind, docId, isoDay(now()))
    if (!shown) throw new ServiceRefusal(404, 'not_found')
    documents.update(`${LINKS}/${token}`, { views: views + 1 })
    return shown
  })
}

async function showMark(call: Call) {
  const { shop, picture } = await privilegedDb.read((documents) => {
    const link = requireLink(call, documents)
    const { books, settings } = booksOf(documents, link.shop, ['stamps'])
    const stamp = publicStamps(books, settings).find(({ kind }) => kind === call.params.get('kind'))
    // The chain stops at the first thing missing: no published stamp of that kind, a link to a
    // statement, which carries no marks, or no stored file. All of them end in one 404.
    const found = stamp && link.kind !== 'statement' && storedFile(documents, link.shop, stamp.assetId)
    if (!found) throw new ServiceRefusal(404, 'not_found')
    return { shop: link.shop, picture: found }
  })
  return fileAnswer(shop, picture)
}

/** Accepting it again changes nothing. */
async function acceptQuote(call: Call) {
  return privilegedDb.transact((documents) => {
    const { shop, kind, docId } = requireLink(call, documents)
    const path = `users/${shop}/invoices/${docId}`
    const quote = kind === 'invoice' ? (documents.get(path) as InvoiceRecord | undefined) : undefined
    if (quote?.type !== 'quote') throw new ServiceRefusal(404, 'not_found')
    // Has to come before the check below: a quote accepted in time must still return its first
    // `acceptedAt` when the link is used again after acceptance has closed.
    if (quote.acceptedAt) return { acceptedAt: quote.acceptedAt }
    if (!mayBeAccepted(quote, isoDay(now()))) throw new ServiceRefusal(409, 'closed')
    const acceptedAt = isoTime(now())
    documents.update(path, { acceptedAt })
    return { acceptedAt }
  })
}

/**
 * The routes under `/api/links` ask for a signed-in member, those under `/api/public` only for the
 * token in the path. The router fills `params` from the parts that begin with a colon.
 */
export const LINK_ENDPOINTS: Endpoints = {
  'POST /api/links': makeLink,
  'GET /api/links': findLink,
  'DELETE /api/links/:token': revokeLink,
  'GET /api/public/:token': showDocument,
  'GET /api/public/:token/asset/:kind': showMark,
  'POST /api/public/:token/accept': acceptQuote,
}
