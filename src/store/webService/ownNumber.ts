/** Linking the business's own WhatsApp number: what the app asks of the web service. A demo is answered here. */
import type { WaOwnMethod, WaOwnNumber, WaOwnPairing, WaOwnState } from '@/core/messaging/ownNumber/ownNumber'
import { NO_LINK, simulateOwnNumber, type WaOwnCall } from '@/core/messaging/ownNumber/simulation'
import { waOwnErrorText } from '@/core/messaging/ownNumber/words'
import { now } from '@/platform/device/clock'
import { isDemo } from '@/store/demo/demoMode'
import { viewingAs } from '@/store/writes/viewAs'
import { askWhatsApp } from './whatsapp'

/** Any field of an answer may be missing. The message of a failure is for the user. */
export type WaOwnResult<Answer> =
  | ({ readonly ok: true } & Partial<Answer>)
  | { readonly ok: false; readonly code: string; readonly message: string }

/** What a link that has been asked for, or another way of it, is answered with. */
export type WaPairingAnswer = Pick<WaOwnState, 'number' | 'qr'> & {
  readonly pairing: WaOwnPairing
  readonly code: string
  /** It is linked already: the whole state tells how. */
  readonly linked: boolean
}

type Request = {
  readonly path: string
  /** GET without it. */
  readonly method?: 'POST' | 'PATCH'
  readonly fields?: { readonly [name: string]: unknown }
}

let demoLink = NO_LINK

/** The number as the demo has it now. */
export function demoOwnNumber(): WaOwnNumber | null {
  readDemo('read')
  return demoLink.number
}

function readDemo(call: WaOwnCall, fields?: Request['fields']) {
  const outcome = simulateOwnNumber(demoLink, call, { fields, now: now() })
  if ('refusal' in outcome) return { ok: false, code: outcome.refusal } as const
  demoLink = outcome.link
  return { ok: true, fields: outcome.answer } as const
}

async function ask<Answer>(call: WaOwnCall, { path, method, fields }: Request): Promise<WaOwnResult<Answer>> {
  const failed = (code: string) => ({ ok: false, code, message: waOwnErrorText(code) }) as const
  if (!isDemo() && method && viewingAs()) return failed('view_as')
  const answer = isDemo()
    ? readDemo(call, fields)
    : await askWhatsApp(`/api/whatsapp/own${path}`, { method, body: fields })
  return answer.ok ? { ...(answer.fields as Partial<Answer>), ok: true } : failed(answer.code)
}

export function fetchWaOwn(): Promise<WaOwnResult<WaOwnState>> {
  return ask('read', { path: '?pair=1' })
}

export type LinkRequest = {
  /** As it was typed. */
  readonly phone?: string
  readonly method: WaOwnMethod
  /** The business had a number before. */
  readonly relink?: boolean
}

export function linkWaOwn({ phone, method, relink }: LinkRequest): Promise<WaOwnResult<WaPairingAnswer>> {
  const fields = { ...(phone && { phone }), method }
  return ask('link', { path: relink ? '/relink' : '/link', method: 'POST', fields })
}

/** The pairing that is under way goes on in the other way. */
export function switchWaOwnMethod({
  phone,
  method,
}: Omit<LinkRequest, 'relink'>): Promise<WaOwnResult<WaPairingAnswer>> {
  return ask('method', { path: '/method', method: 'POST', fields: { method, ...(phone && { phone }) } })
}

export type WaOwnPatch = {
  readonly dailyCap?: number | null
  readonly scenarios?: { readonly [key: string]: boolean }
}

export function saveWaOwnSettings(patch: WaOwnPatch): Promise<WaOwnResult<Pick<WaOwnState, 'number'>>> {
  return ask('settings', { path: '/settings', method: 'PATCH', fields: patch })
}

/** The messages that wait for the number are dropped. */
export function unlinkWaOwn(): Promise<WaOwnResult<{ readonly dropped: number }>> {
  return ask('unlink', { path: '/unlink', method: 'POST', fields: {} })
}
