/** One JSON call to the web service. Every failure is a `ServiceError` whose message is a short code. */
import { inTime } from '@/platform/service'
import { getFirebaseAuth } from '@/platform/signIn/auth'
import { authCodeOf } from '@/platform/signIn/authError'
import type { User } from '@/platform/signIn/types'
import { apiFetch } from '@/store/service'
import { shopUid } from '@/store/writes/paths'

type Fields = { readonly [name: string]: unknown }

export type ServiceCall = {
  /** POST with a body and GET without, unless it is named. */
  readonly method?: 'POST' | 'DELETE'
  readonly body?: object
  /** In whose name it is asked: the signed-in account's (the default), his open business's, or nobody's. */
  readonly as?: 'account' | 'business' | 'nobody'
  /** The code of a refusal that names none; "failed" without one. */
  readonly fallback?: string
  /** For what the service may rightly be long about. */
  readonly limitMs?: number
}

/** The code is the service's own, or "unauthenticated" (nothing was sent) or "offline" (no answer came). */
export class ServiceError extends Error {
  override readonly name = 'ServiceError'
  /** The moment at which a lock ends. */
  readonly until?: string
  /** The seconds before it may be asked again. */
  readonly retryAfter?: number
  readonly attemptsLeft?: number
  /** The tries that are left before a PIN is locked. */
  readonly left?: number

  constructor(code: string, { until, retryAfter, attemptsLeft, left }: Fields = {}) {
    super(code)
    if (typeof until === 'string') this.until = until
    if (typeof retryAfter === 'number') this.retryAfter = retryAfter
    if (typeof attemptsLeft === 'number') this.attemptsLeft = attemptsLeft
    if (typeof left === 'number') this.left = left
  }
}

export function requireUser(): User {
  const user = getFirebaseAuth().currentUser
  if (!user) throw new ServiceError('unauthenticated')
  return user
}

/** Any field of the answer may be missing: a body that is not a JSON object counts as an empty one. */
export async function askService<Answer extends object>(
  path: string,
  { method, body, as = 'account', fallback = 'failed', limitMs }: ServiceCall = {},
): Promise<Partial<Answer>> {
  const ask = async (signal: AbortSignal) => {
    const headers = { ...(body && { 'Content-Type': 'application/json' }), ...(await credentialsOf(as)) }
    const request = { method: method ?? (body ? 'POST' : 'GET'), headers, body: body && JSON.stringify(body) }
    const response = await apiFetch(path, { ...request, signal })
    return { isDone: response.ok, answer: await fieldsOf(response) }
  }
  const { isDone, answer } = await inTime(ask, limitMs).catch((error: unknown) => {
    throw error instanceof ServiceError ? error : new ServiceError('offline')
  })

  if (isDone) return answer as Partial<Answer>
  throw new ServiceError((typeof answer.error === 'string' && answer.error) || fallback, answer)
}

async function credentialsOf(caller: ServiceCall['as']): Promise<Record<string, string>> {
  return caller === 'nobody' ? {} : credentialsFor(caller === 'business' ? shopUid() : undefined)
}

/** The headers of the signed-in account. The business is named now: during the wait another may be opened. */
export async function credentialsFor(shop: string | undefined): Promise<Record<string, string>> {
  const user = requireUser()
  const token = await user.getIdToken().catch((error: unknown) => {
    throw new ServiceError(
      authCodeOf(error) === 'auth/network-request-failed' ? 'offline' : 'unauthenticated',
    )
  })
  // His first business has his uid as its id, and is the one that the service assumes.
  return { Authorization: `Bearer ${token}`, ...(shop && shop !== user.uid && { 'X-Shop': shop }) }
}

async function fieldsOf(response: Response): Promise<Fields> {
  const answer: unknown = await response.json().catch(() => null)
  return typeof answer === 'object' ? { ...answer } : {}
}
