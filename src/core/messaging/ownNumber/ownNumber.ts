/** The business's own WhatsApp number, from which its messages go out, and the pairing that links it to the service. */
import type { IsoTime } from '@/core/values/days'

/** A code is typed on the phone that has the number; a QR code is scanned with it, from another screen. */
export type WaOwnMethod = 'code' | 'qr'

export type WaOwnNumber = {
  /** "disconnected" once WhatsApp has dropped the link. */
  readonly status: 'pending' | 'connected' | 'disconnected'
  /** With its country code and a leading "+"; empty until the service knows it. */
  readonly phone: string
  readonly method: WaOwnMethod
  /** Kept when the number is linked again; null until it has been linked once. */
  readonly linkedAt: IsoTime | null
  readonly lastSeen: IsoTime | null
  readonly disconnectedAt: IsoTime | null
  /** Support has stopped it for a while. */
  readonly paused: boolean
  readonly settings: {
    /** The most messages a day; null leaves it to the service. */
    readonly dailyCap: number | null
    /** The scenarios that are not sent from this number, by their keys. */
    readonly scenarios: { readonly [key: string]: false }
  }
  /** Messages that went out from it today. */
  readonly today: number
  /** Messages that wait until it is linked again. */
  readonly held: number
}

/**
 * What somebody needs to link his WhatsApp. Code and picture open the business's WhatsApp to whoever has them: they
 * are kept in memory alone, and never logged.
 */
export type WaOwnPairing = {
  readonly method: WaOwnMethod
  readonly code?: string
  readonly phone?: string
  /** The address of a picture, which holds the picture itself. */
  readonly qr?: string
  readonly expiresAt: IsoTime
  /** What the code had left when the service answered. The device's clock may be wrong, so this counts. */
  readonly ttlMs: number
  readonly lifeMs?: number
  /** How often the service has put a new code in the place of one that ran out. */
  readonly round: number
  /** No code is valid, and none comes unless somebody asks for it. */
  readonly expired: boolean
  /** The service gives the next code by itself. */
  readonly renews: boolean
}

export type WaOwnState = {
  /** Whether the service offers this to the business. */
  readonly available: boolean
  readonly number: WaOwnNumber | null
  readonly caps: { readonly day: number; readonly hour: number; readonly warmingUp: boolean }
  readonly pairing?: WaOwnPairing
  readonly qr?: string
}

export const PAIRING_LIFE_MS = 148_000

/** Nothing more happens to it until somebody asks for a new code. */
export function isPairingOver({ expired, renews }: WaOwnPairing): boolean {
  return expired && !renews
}

/** What every member may know of the number: the service keeps it in the database. */
export type WaLinkedNumber = Pick<WaOwnNumber, 'status' | 'phone' | 'disconnectedAt' | 'held' | 'paused'>

/** Null where the business has no number, and while its first one is still being linked. */
export function linkedNumberOf(record: object | null | undefined): WaLinkedNumber | null {
  const stored: Partial<Omit<WaOwnNumber, 'status'>> & { status?: string } = record ?? {}
  const { status, linkedAt, phone, disconnectedAt, held, paused } = stored
  if (!status || status === 'unlinked' || !linkedAt) return null
  return {
    status: status as WaOwnNumber['status'],
    phone: phone ?? '',
    disconnectedAt: disconnectedAt ?? null,
    held: typeof held === 'number' ? held : 0,
    paused: paused ?? false,
  }
}
