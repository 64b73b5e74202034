/** The product's web service: the real one where the build has its settings, else the one built into the app. */
import { API_BASE } from './settings'

export type ServiceRequest = Pick<RequestInit, 'method' | 'headers' | 'body' | 'signal' | 'cache'>

type Send = (path: string, request: ServiceRequest) => Promise<Response>

// Expo's `fetch`, because the phone's own cannot read an answer while it streams.
const send: Send = process.env.EXPO_PUBLIC_FIREBASE_API_KEY
  ? (path, request) => require('expo/fetch').fetch(API_BASE + path, request)
  : async (path, request) => (await import('@/platform/local/service/router')).answerRequest(path, request)

/** Ends with the service's answer, whatever its status. Like `fetch`, it fails only when there is none. */
export async function sendToService(path: string, request: ServiceRequest = {}): Promise<Response> {
  // Joined to the address without its slash, a path could name another host and carry the token there.
  if (!path.startsWith('/')) throw new Error(`A path of the service begins with "/": ${path}`)
  return send(path, request)
}

/** Enough for a short question on a poor line. */
const ANSWERED_WITHIN_MS = 20_000

/** For a request that carries so much: even a poor line takes two bytes of it in a millisecond. */
export const uploadLimit = (bytes: number) => ANSWERED_WITHIN_MS + bytes / 2

/** What `inTime` fails with when its limit has passed. */
export class OutOfTime extends Error {
  override readonly name = 'OutOfTime'
}

/**
 * Fails, as without a line, when `ask` takes too long: a line may swallow a request without ever failing it. Through the
 * signal, what has not been sent by then never is.
 */
export function inTime<Answer>(
  ask: (signal: AbortSignal) => Promise<Answer>,
  limitMs = ANSWERED_WITHIN_MS,
): Promise<Answer> {
  const abort = new AbortController()
  return new Promise((resolve, reject) => {
    const limit = setTimeout(() => {
      reject(new OutOfTime('No answer came in time'))
      abort.abort()
    }, limitMs)
    ask(abort.signal)
      .then(resolve, reject)
      .finally(() => clearTimeout(limit))
  })
}
