/**
 * The way to the product's web service, which a demo never reaches.
 * Callers add the headers: "Authorization" with the user's token, and "X-Shop" for a business that is not
 * his first. A failure is answered as JSON with a short code in `error`.
 */
import { type ServiceRequest, sendToService } from '@/platform/service'
import { API_BASE, APP_ORIGIN } from '@/platform/settings'
import { DEMO_SERVER_MESSAGE, isDemo } from '@/store/demo/demoMode'

/** Somebody who is looking at the demo can still sign in. */
const SIGN_IN_CODES = '/api/auth/otp/'

export function apiUrl(path: string): string {
  // Without its slash, a path could name another host and carry the user's token there.
  if (!path.startsWith('/')) throw new Error(`A path of the service begins with "/": ${path}`)
  return API_BASE + path
}

/** Empty in a phone build that names no address: for a message that can do without its link. */
export function publicOriginIfSet(): string {
  return APP_ORIGIN || ('document' in globalThis ? location.origin : '')
}

/** The app's address on the web, for links that others open. */
export function publicOrigin(): string {
  const origin = publicOriginIfSet()
  if (origin) return origin
  throw new Error(
    'Set EXPO_PUBLIC_APP_ORIGIN in this build: a guess would send merchants to the wrong service.',
  )
}

/** Ends with the answer, whatever its status. It adds no header, sets no time limit and never tries again. */
export async function apiFetch(path: string, request?: ServiceRequest): Promise<Response> {
  if (!isDemo() || path.startsWith(SIGN_IN_CODES)) return sendToService(path, request)
  return new Response(JSON.stringify({ error: 'demo', message: DEMO_SERVER_MESSAGE }), {
    status: 503,
    headers: { 'Content-Type': 'application/json' },
  })
}
