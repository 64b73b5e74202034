/**
 * Who is signed in on this device. It is kept in the key-value store, apart from the accounts
 * themselves, so that the app knows its user at start without waiting for the database to open.
 */
import { kv } from '@/platform/device/kv'
import { lostTextsBack, writeThrough } from '@/platform/device/latestTexts'
import type { CallerSource } from '@/platform/local/database/accessRules'

export type Session = {
  readonly token: string
  readonly uid: string
  /** When it began, in milliseconds since 1970. */
  readonly authTime: number
  readonly claims: { readonly staffOnly?: true }
  readonly displayName?: string
  readonly email?: string
  readonly phoneNumber?: string
  readonly photoURL?: string
}

const SESSION_KEY = 'sabrel.local.session'

const listeners = new Set<() => void>()

let session = storedSession()

export function currentSession(): Session | null {
  return session
}

/** Throws, and changes nothing, when the device will not keep it. */
export function keepSession(next: Session | null): void {
  if (next) kv.set(SESSION_KEY, JSON.stringify(next))
  else kv.remove(SESSION_KEY)
  writeThrough(SESSION_KEY)
  follow(next)
}

/** Tells of every sign-in and sign-out, not of a changed name. */
export function onSessionChange(listener: () => void): () => void {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}

export const callerSource: CallerSource = {
  current: () => session && { uid: session.uid, claims: session.claims, authTime: session.authTime },
  subscribe: onSessionChange,
}

function follow(next: Session | null): void {
  const isAnother = next?.token !== session?.token
  session = next
  if (isAnother) for (const listener of [...listeners]) listener()
}

function storedSession(): Session | null {
  try {
    const stored = JSON.parse(kv.get(SESSION_KEY) ?? 'null')
    return typeof stored?.token === 'string' && typeof stored.uid === 'string' ? stored : null
  } catch {
    return null
  }
}

void lostTextsBack.then((isChanged) => isChanged && follow(storedSession()))

// The tabs of one browser share their session, as they do with Firebase.
if ('document' in globalThis) {
  addEventListener('storage', ({ key }) => {
    if (key === SESSION_KEY || key === null) follow(storedSession())
  })
}
