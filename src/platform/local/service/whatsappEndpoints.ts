/**
 * Documents sent to customers on WhatsApp. Nothing leaves the device: what the real service would send is kept in its
 * log, and what that would refuse is refused. The app asks for it only while the switch in `platform/whatsapp.ts` is on.
 */
import { WA_SEND_KINDS, type WaSendKind, waRecipient, waSendKindFor } from '@/core/messaging/sending'
import type { WaMessage } from '@/core/messaging/waMessage'
import type { CustomerRecord } from '@/core/parties/parties'
import { withoutAbsent } from '@/core/records/record'
import type { Member } from '@/core/team/accessWords'
import { isoDay, isoTime } from '@/core/values/days'
import { now } from '@/platform/device/clock'
import { accessRules } from '@/platform/local/access/rules'
import { HOUR_MS, type Limit } from '@/platform/local/accounts/attempts'
import { newUid } from '@/platform/local/accounts/randomText'
import type { PrivilegedReader } from '@/platform/local/database/accessRules'
import { privilegedDb } from '@/platform/local/database/deviceServer'
import { isUid, requireMember, requireSignedIn, requireWithin } from './caller'
import { type Call, type Endpoints, ServiceRefusal, textField } from './endpoint'

/**
 * The collection under `users/{shop}` in which each kind is looked up. Three kinds share
 * 'invoices', so for them `send` must also compare the row's type. The Record type makes a kind
 * without an entry a compile error.
 */
const COLLECTION: Readonly<Record<WaSendKind, string>> = {
  invoice: 'invoices',
  quote: 'invoices',
  return: 'invoices',
  receipt: 'payments',
  statement: 'customers',
  fund: 'fundStatements',
  workorder: 'workOrders',
  membership: 'memberSubs',
  order: 'orders',
}

/**
 * Counted for each account, not for each business, and before the request is looked at.
 */
const SENT_IN_AN_HOUR: Limit = { name: 'whatsapp', most: 200, periodMs: HOUR_MS }

/**
 * Holds for a business without a cap of its own.
 */
const MESSAGES_A_MONTH = 300

/**
 * Used when the client names no limit.
 */
const MOST_LISTED = 200

/** One kept message. The client is not told the number. */
type Kept = WaMessage & { readonly to: string }

/**
 * The messages lie beneath `whatsapp/{shop}`, the row that may hold the cap.
 */
const logPath = (shop: string) => `whatsapp/${shop}/messages`

/**
 * Gives the whole log with the numbers still in it, so a caller must drop `to` before anything
 * goes to a client.
 */
function keptMessages(documents: PrivilegedReader, shop: string): Kept[] {
  return documents.list(logPath(shop)).map(({ data }) => data as Kept)
}

/**
 * Both sides go through `isoDay`, so the stored time and the present one are divided into days in
 * the same way.
 */
export function sentToday(documents: PrivilegedReader, shop: string): number {
  const today = isoDay(now())
  return keptMessages(documents, shop).filter(({ at }) => isoDay(Date.parse(at)) === today).length
}

/** A business that was given another number of messages has a row of its own. */
function capOf(documents: PrivilegedReader, shop: string): number {
  // Only an absent cap falls back to 300. A cap of 0 stands and stops all sending, as 0 kept
  // messages already reach it.
  return (documents.get(`whatsapp/${shop}`) as { cap?: number } | undefined)?.cap ?? MESSAGES_A_MONTH
}

/**
 * Checks go from the cheap to the costly: account, hourly limit, form of the request, then
 * membership, document, right to read, recipient and cap. The message is written only when all
 * have passed, so a refused send leaves nothing in the log.
 */
async function send(call: Call) {
  const caller = await requireSignedIn(call)
  await requireWithin(SENT_IN_AN_HOUR, caller.account.uid)
  const kind = WA_SEND_KINDS.find((each) => each === call.fields.kind)
  const docId = textField(call, 'id')
  // The id becomes part of a document path, so one like '../expenses/fuel' must be refused before
  // the path is built.
  if (!kind || !isUid(docId)) throw new ServiceRefusal(400, 'bad_request')

  // The month's count and the new row belong to one transaction, so the cap is checked against the
  // same log that the message joins.
  return privilegedDb.transact((documents) => {
    const { shop } = requireMember(documents, caller, call.headers.get('X-Shop'))
    const collection = `users/${shop}/${COLLECTION[kind]}`
    const before = documents.get(`${collection}/${docId}`)
    // Kinds with a collection to themselves pass at once. A sale asked for as a quote is found in
    // 'invoices', but its type speaks for another kind, and it is answered like a missing
    // document.
    const isOfKind = COLLECTION[kind] !== 'invoices' || waSendKindFor(String(before?.type)) === kind
    if (!before || !isOfKind) throw new ServiceRefusal(404, 'not_found')
    // The books' own rules say who may see the document, and so who may send it.
    const asker = { uid: caller.account.uid, authTime: caller.authTime }
    const mayRead = accessRules(
      { operation: 'get', caller: asker, collection, id: docId, before },
      documents.get,
    )
    if (!mayRead) throw new ServiceRefusal(403, 'forbidden')

    // The id is set last, so it is the one asked for, whatever the row says; a statement finds its
    // customer by it.
    const { customerId, to } = recipientOf(documents, shop, kind, { ...before, id: docId })
    const at = isoTime(now())
    // The first seven characters of an ISO time are its year and month, so the count starts again
    // with each calendar month.
    const sentThisMonth = keptMessages(documents, shop).filter(
      (sent) => sent.at.slice(0, 7) === at.slice(0, 7),
    )
    // With a cap of 300, the send that finds 299 passes and becomes the last; the next finds 300
    // and is refused.
    if (sentThisMonth.length >= capOf(documents, shop)) throw new ServiceRefusal(429, 'cap')

    const id = newUid()
    const kept: Kept = { id, at, status: 'sent', manual: true, docKind: kind, docId, to, customerId }
    // `customerId` is undefined when the document carries only a phone number, hence
    // `withoutAbsent`.
    documents.set(`${logPath(shop)}/${id}`, withoutAbsent(kept))
    return { ok: true, id }
  })
}

/** What the kinds of document tell of whom they are for. */
type Addressed = {
  readonly id: string
  readonly customerId?: string
  readonly invoiceId?: string
  readonly customerPhone?: string
  readonly phone?: string
}

/**
 * Finds the person and the number for a document, or refuses with 409. A receipt goes by way of
 * its sale: payment 'paid' names invoice 'sale', and that names the customer.
 */
function recipientOf(documents: PrivilegedReader, shop: string, kind: WaSendKind, document: Addressed) {
  const sale = document.invoiceId && documents.get(`users/${shop}/invoices/${document.invoiceId}`)
  // The sale's fields are laid over the payment's, so its customer wins where both name one. If
  // the invoice is not there, the document speaks for itself.
  const { customerId, customerPhone, phone }: Addressed = sale ? { ...document, ...sale } : document
  const personId = kind === 'statement' ? document.id : customerId
  const person = (personId ? documents.get(`users/${shop}/customers/${personId}`) : undefined) as
    | CustomerRecord
    | undefined
  // Comes before the choice of a number, so a phone written on the document cannot get round the
  // customer's wish.
  if (person?.whatsappOptOut) throw new ServiceRefusal(409, 'opted_out')
  // The customer's own record comes first; the number on the document serves only when that yields
  // none.
  const to = waRecipient(person) || waRecipient({ phone: customerPhone ?? phone })
  if (!to) throw new ServiceRefusal(409, 'no_number')
  return { customerId: personId, to }
}

/**
 * Sending asks for the right to read one document. The log shows messages about all of them, so it
 * asks for this wider right.
 */
const readsTheLog = ({ can }: Member) => can.closeAccounts

async function listMessages(call: Call) {
  const caller = await requireSignedIn(call)
  const customer = call.query.get('customer')
  const limit = Number(call.query.get('limit') ?? MOST_LISTED)
  return privilegedDb.read((documents) => {
    const member = requireMember(documents, caller, call.headers.get('X-Shop'))
    if (!readsTheLog(member)) throw new ServiceRefusal(403, 'forbidden')
    // The customer filter runs before the cut, so the limit counts that customer's messages only.
    // The last step takes `to` out of each.
    const messages = keptMessages(documents, member.shop)
      .filter(({ customerId }) => !customer || customerId === customer)
      .sort((a, b) => (a.at < b.at ? 1 : -1))
      .slice(0, limit)
      .map(({ to, ...message }) => message)
    return { messages, cap: capOf(documents, member.shop) }
  })
}

export const WHATSAPP_ENDPOINTS: Endpoints = {
  'POST /api/whatsapp/send': send,
  'GET /api/whatsapp/messages': listMessages,
}
