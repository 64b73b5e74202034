/**
 * The linking of a number as the web service goes about it, without a WhatsApp: somebody is taken to enter the code a
 * few seconds after he asked for it. The demo answers from it, and so does the service built into the app.
 */
import { isoTime } from '@/core/values/days'
import { isLibyanMobile } from '@/core/values/localPhone'
import { digitsOnly, toLatinDigits } from '@/core/values/typedNumbers'
import {
  PAIRING_LIFE_MS,
  type WaOwnMethod,
  type WaOwnNumber,
  type WaOwnPairing,
  type WaOwnState,
} from './ownNumber'

export type SimulatedPairing = {
  readonly method: WaOwnMethod
  readonly phone: string
  readonly startedAt: number
  /** When the code is entered. */
  readonly linksAt: number
}

export type SimulatedLink = { readonly number: WaOwnNumber | null; readonly pairing?: SimulatedPairing }

export const NO_LINK: SimulatedLink = { number: null }

/** "link" also links a number again. */
export type WaOwnCall = 'read' | 'link' | 'method' | 'settings' | 'unlink'

type Fields = { readonly [name: string]: unknown }

type Outcome =
  | { readonly link: SimulatedLink; readonly answer: object }
  | { readonly refusal: 'bad_phone' | 'not_pending' | 'not_linked' }

const LINKS_AFTER_MS = 6_000

/** One after another, until none is left. They open nothing. */
const CODES = ['SBRL2468', 'SBRL3579', 'SBRL4680']

const PHONE = '+218910000000'

/** Says "SABREL" to whoever scans it. */
const QR =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAANgAAADYAQAAAAChWxBAAAAAsUlEQVR42u3YSw6EIBAE0Lr/pcuA/SPinq5gJibw3IBNtRnw/8K1awcY3msMgBzpmK/UHmCZ17AxaQuPkZ7Rb6o2UdFY7j913dksbWLlm1zqbNEr5tnc95XOhuwYppAze8U+X997e7OeiDWLtAy5Bf6TMUQCMdKHQlayBkTZEhErsYNPHStYdn2PWWpZfntzqWkts47h9Stn9WBCyqx2o+1vzmZni+zJHVCy+7/btVPtARwcaWpgBgIzAAAAAElFTkSuQmCC'

export type Simulated = {
  /** What the caller sent along. */
  readonly fields?: Fields
  readonly now: number
  readonly linksAfterMs?: number
}

/** The link as it is after one call to the service, with the answer; or the code of a refusal, which changes nothing. */
export function simulateOwnNumber(before: SimulatedLink, call: WaOwnCall, request: Simulated): Outcome {
  const { now, fields = {} } = request
  switch (call) {
    case 'read': {
      const link = settled(before, now)
      return { link, answer: stateOf(link, now) }
    }
    case 'link':
      return startLink(before, request)
    case 'method':
      return switchMethod(before, fields, now)
    case 'settings':
      return changeSettings(before, fields)
    case 'unlink':
      return { link: NO_LINK, answer: { dropped: 0 } }
  }
}

/** The number is connected once its time has come. */
function settled(link: SimulatedLink, now: number): SimulatedLink {
  const { number, pairing } = link
  if (number?.status !== 'pending' || !pairing || now < pairing.linksAt) return link
  const at = isoTime(now)
  return {
    number: {
      ...number,
      status: 'connected',
      phone: pairing.phone || PHONE,
      linkedAt: number.linkedAt ?? at,
      lastSeen: at,
      disconnectedAt: null,
      held: 0,
    },
  }
}

function stateOf({ number, pairing }: SimulatedLink, now: number): WaOwnState {
  const caps = { day: 20, hour: 6, warmingUp: true }
  if (number?.status !== 'pending' || !pairing) return { available: true, number, caps }
  const shown = pairingOf(pairing, now)
  return { available: true, number, caps, pairing: shown, ...(shown.qr && { qr: shown.qr }) }
}

function pairingOf({ method, phone, startedAt }: SimulatedPairing, now: number): WaOwnPairing {
  const lastRound = CODES.length - 1
  const passed = Math.max(0, now - startedAt)
  const round = Math.min(lastRound, Math.floor(passed / PAIRING_LIFE_MS))
  const endsAt = startedAt + (round + 1) * PAIRING_LIFE_MS
  const expired = now >= endsAt
  return {
    method,
    ...(method === 'code' && { code: CODES[round] }),
    ...(method === 'qr' && !expired && { qr: QR }),
    ...(phone && { phone }),
    expiresAt: isoTime(endsAt),
    ttlMs: Math.max(0, endsAt - Math.max(now, startedAt)),
    lifeMs: PAIRING_LIFE_MS,
    round,
    expired,
    renews: round < lastRound,
  }
}

function startLink({ number }: SimulatedLink, request: Simulated): Outcome {
  const { now, fields = {}, linksAfterMs = LINKS_AFTER_MS } = request
  const method = methodIn(fields)
  const phone = demoE164(fields.phone)
  if ((method === 'code' && !phone) || !isWhole(phone)) return { refusal: 'bad_phone' }

  const pending: WaOwnNumber = {
    phone: '',
    linkedAt: null,
    lastSeen: null,
    disconnectedAt: null,
    settings: { dailyCap: null, scenarios: {} },
    held: 0,
    ...number,
    method,
    status: 'pending',
    paused: false,
    today: 0,
  }
  return underWay(pending, { method, phone, startedAt: now, linksAt: now + linksAfterMs }, now)
}

function switchMethod({ number, pairing }: SimulatedLink, fields: Fields, now: number): Outcome {
  if (number?.status !== 'pending' || !pairing) return { refusal: 'not_pending' }
  const method = methodIn(fields)
  const phone = demoE164(fields.phone) || pairing.phone
  if ((method === 'code' && !phone) || !isWhole(phone)) return { refusal: 'bad_phone' }
  return underWay({ ...number, method }, { ...pairing, method, phone }, now)
}

function underWay(number: WaOwnNumber, pairing: SimulatedPairing, now: number): Outcome {
  const link = settled({ number, pairing }, now)
  const { pairing: shown, qr } = stateOf(link, now)
  const code = shown?.code
  return {
    link,
    answer: {
      number: link.number,
      ...(shown && { pairing: shown }),
      ...(code && { code }),
      ...(qr && { qr }),
    },
  }
}

function changeSettings({ number, pairing }: SimulatedLink, fields: Fields): Outcome {
  if (!number) return { refusal: 'not_linked' }
  const { dailyCap = number.settings.dailyCap, scenarios } = fields
  const switches = Object.entries({ ...number.settings.scenarios, ...(scenarios as object) })
  const off = switches.filter(([, isOn]) => isOn === false).map(([key]) => [key, false] as const)
  const after: WaOwnNumber = {
    ...number,
    settings: {
      dailyCap: typeof dailyCap === 'number' ? dailyCap : null,
      scenarios: Object.fromEntries(off),
    },
  }
  return { link: { number: after, ...(pairing && { pairing }) }, answer: { number: after } }
}

const methodIn = ({ method }: Fields): WaOwnMethod => (method === 'qr' ? 'qr' : 'code')

/** With its country code: a number without one is taken to be Libyan. */
export function demoE164(phone: unknown): string {
  const typed = toLatinDigits(typeof phone === 'string' ? phone : '').trim()
  const digits = digitsOnly(typed)
  if (!digits) return ''
  if (typed.startsWith('+') || digits.startsWith('218')) return `+${digits}`
  return digits.startsWith('00') ? `+${digits.slice(2)}` : `+218${digits.replace(/^0+/, '')}`
}

/** What a number of another country looks like is not known here. */
function isWhole(phone: string): boolean {
  return !phone.startsWith('+218') || isLibyanMobile(phone)
}
