/**
 * WhatsApp messages that the web service sends to customers: sending one document, the log of what went out, and
 * whether any of it is possible here. The service writes a message from its own copy of the record.
 */
import { type WaSendKind, waSendErrorText } from '@/core/messaging/sending'
import type { WaMessage } from '@/core/messaging/waMessage'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { clamp, isPositive } from '@/core/values/numbers'
import { isPlainMap } from '@/core/values/plainMap'
import { inTime } from '@/platform/service'
import { getFirebaseAuth } from '@/platform/signIn/auth'
import { hasWhatsApp } from '@/platform/whatsapp'
import { createCell, whenCell } from '@/store/base/cell'
import { isDemo, useDemo } from '@/store/demo/demoMode'
import { apiFetch } from '@/store/service'
import { inContact } from '@/store/sync/progress'
import { pendingWrites, subscribeSync } from '@/store/writes/journal'
import { shopUid } from '@/store/writes/paths'
import { useViewAs, viewingAs } from '@/store/writes/viewAs'
import { credentialsFor } from './askService'

type Fields = { readonly [name: string]: unknown }

type WaAnswer = { readonly ok: true; readonly fields: Fields } | { readonly ok: false; readonly code: string }

type WaCall = {
  /** GET without it. */
  readonly method?: 'POST' | 'PATCH'
  readonly body?: object
  /** The open business, unless the request began in another. */
  readonly shop?: string
  /** For an endpoint whose success stands in its answer, and not in the status alone. */
  readonly isDone?: (fields: Fields) => boolean
  readonly signal?: AbortSignal
}

/** One request in the name of a business. It never fails: what went wrong is a short code. */
export async function askWhatsApp(
  path: string,
  { method, body, shop = shopUid(), isDone, signal }: WaCall = {},
): Promise<WaAnswer> {
  if (!getFirebaseAuth().currentUser) return { ok: false, code: 'signed_out' }
  let response: Response
  try {
    const headers = {
      ...(await credentialsFor(shop)),
      ...(body && { 'Content-Type': 'application/json' }),
    }
    response = await apiFetch(path, { method, headers, body: body && JSON.stringify(body), signal })
  } catch {
    return NO_ANSWER
  }
  const fields: Fields = { ...(await response.json().catch(() => undefined)) }
  if (response.ok && (isDone?.(fields) ?? true)) return { ok: true, fields }
  if (fields.error) return { ok: false, code: String(fields.error) }
  return { ok: false, code: response.status === 429 ? 'rate_limited' : `http_${response.status}` }
}

const NO_ANSWER: WaAnswer = { ok: false, code: 'offline' }

function askInTime(path: string, call?: WaCall, limitMs?: number): Promise<WaAnswer> {
  return inTime((signal) => askWhatsApp(path, { ...call, signal }), limitMs).catch(() => NO_ANSWER)
}

/** Given up too soon, a message that is on its way would be sent a second time. */
const SENT_WITHIN_MS = 60_000

export type WaSendResult =
  | { readonly ok: true; readonly id: string }
  | { readonly ok: false; readonly code: string; readonly message: string }

/** How many messages have gone out in this run: every open list of them follows it. */
export const waSends = createCell(0)

/**
 * Sends a stored document to its customer. It never fails; the message of a refusal is for the user. A run of several
 * names the business in which it began.
 */
export async function sendViaWhatsApp(
  kind: WaSendKind,
  id: RecordId,
  shop = shopUid(),
): Promise<WaSendResult> {
  const failed = (code: string) => ({ ok: false, code, message: waSendErrorText(code) }) as const
  if (viewingAs()) return failed('view_as')
  if (isDemo()) return failed('demo')
  if (!hasWhatsApp()) return failed('no_whatsapp')
  // A document that was saved a moment ago may still be on its way to the service.
  if (inContact()) await whenCell({ get: pendingWrites, subscribe: subscribeSync }, (count) => count === 0)

  const isDone = (fields: Fields) => fields.ok === true
  const call: WaCall = { method: 'POST', body: { kind, id }, shop, isDone }
  const answer = await askInTime('/api/whatsapp/send', call, SENT_WITHIN_MS)
  if (!answer.ok) return failed(answer.code)
  waSends.set(waSends.get() + 1)
  return { ok: true, id: String(answer.fields.id ?? '') }
}

let monthlyCap = 300

/** How many messages the service sends for a business in a month, as far as it has said. */
export function waMonthlyCap(): number {
  return monthlyCap
}

export type LogQuery = { readonly customerId?: RecordId; readonly limit?: number }

/** Fails with the code of what went wrong as its message. */
export async function fetchWaMessages({ customerId, limit }: LogQuery = {}): Promise<readonly WaMessage[]> {
  if (isDemo()) return NO_ROWS
  const query = new URLSearchParams()
  if (customerId) query.set('customer', customerId)
  if (limit) query.set('limit', String(clamp(Math.floor(limit), 1, 200)))
  const asked = query.toString()

  const answer = await askInTime(`/api/whatsapp/messages${asked && `?${asked}`}`)
  if (!answer.ok) throw new Error(answer.code)
  const { messages, cap } = answer.fields
  if (isPositive(cap)) monthlyCap = cap
  return Array.isArray(messages) ? messages.filter((row): row is WaMessage => isPlainMap(row)) : NO_ROWS
}

/** False where nothing that the service would send by itself, or at a tap, can reach anybody. */
export function useHasWhatsApp(): boolean {
  return useDemo() || hasWhatsApp()
}

/** Whether the service sends what somebody here asks for. Without it there is still the chat on his own phone. */
export function canSendWhatsApp(): boolean {
  return !viewingAs() && (isDemo() || hasWhatsApp())
}

export function useWhatsAppAuto(): { readonly canSend: boolean } {
  const isViewing = useViewAs() !== null
  return { canSend: useHasWhatsApp() && !isViewing }
}
