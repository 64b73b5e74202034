/** The product's web service, answered inside the app. Each group of endpoints has its file and one line here. */
import { isServerReached } from '@/platform/local/reach'
import type { ServiceRequest } from '@/platform/service'
import { ACCOUNT_ENDPOINTS } from './accountEndpoints'
import { APPROVAL_ENDPOINTS } from './approvalEndpoints'
import { ASSET_ENDPOINTS } from './assetEndpoints'
import { BUSINESS_ENDPOINTS } from './businessEndpoints'
import { DOCUMENT_ENDPOINTS } from './documentEndpoints'
import { type Call, type Endpoint, ServiceRefusal } from './endpoint'
import { FILM_ENDPOINTS } from './filmEndpoints'
import { INVITE_ENDPOINTS } from './inviteEndpoints'
import { LINK_ENDPOINTS } from './linkEndpoints'
import { OWN_NUMBER_ENDPOINTS } from './ownNumberEndpoints'
import { SIGN_IN_CODE_ENDPOINTS } from './signInCodeEndpoints'
import { STAFF_ENDPOINTS } from './staffEndpoints'
import { SUPPORT_ENDPOINTS } from './supportEndpoints'
import { VERSION_ENDPOINTS } from './versionEndpoints'
import { WHATSAPP_ENDPOINTS } from './whatsappEndpoints'

/**
 * Splitting at slashes leaves the method in the first part: `DELETE /api/links/:token` becomes
 * `DELETE `, `api`, `links`, `:token`. Method and path are thus compared in one pass. If two
 * groups declared the same route, the later spread would replace the earlier.
 */
const ROUTES = Object.entries<Endpoint>({
  ...ACCOUNT_ENDPOINTS,
  ...APPROVAL_ENDPOINTS,
  ...ASSET_ENDPOINTS,
  ...BUSINESS_ENDPOINTS,
  ...DOCUMENT_ENDPOINTS,
  ...FILM_ENDPOINTS,
  ...INVITE_ENDPOINTS,
  ...LINK_ENDPOINTS,
  ...OWN_NUMBER_ENDPOINTS,
  ...SIGN_IN_CODE_ENDPOINTS,
  ...STAFF_ENDPOINTS,
  ...SUPPORT_ENDPOINTS,
  ...VERSION_ENDPOINTS,
  ...WHATSAPP_ENDPOINTS,
}).map(([route, endpoint]) => ({ pattern: route.split('/'), endpoint }))

/** Fails as `fetch` does when the line is down or the caller has given up, and in no other case. */
export async function answerRequest(address: string, request: ServiceRequest): Promise<Response> {
  // Both checks stand outside the `try`, or its `catch` would turn a dead line or a cancelled
  // request into an ordinary 503 answer.
  if (!(await isServerReached())) throw new TypeError('Network request failed')
  if (request.signal?.aborted) throw Object.assign(new Error('Aborted'), { name: 'AbortError' })

  try {
    const answer = await callEndpoint(address, request)
    // Files and streams arrive as a finished `Response` and pass through; any other result is sent
    // as JSON with status 200.
    return answer instanceof Response ? answer : jsonAnswer(200, answer)
  } catch (error) {
    // A refusal is a deliberate answer, and its message is the code the client reads. Anything
    // else is logged here, and the client learns only `unavailable`.
    if (error instanceof ServiceRefusal)
      return jsonAnswer(error.status, { error: error.message, ...error.details })
    console.warn('service', error)
    return jsonAnswer(503, { error: 'unavailable' })
  }
}

function callEndpoint(address: string, { method = 'GET', headers, body, signal }: ServiceRequest) {
  // Only the first question mark separates path from query. Later ones are put back, so `/a?x=1?2`
  // gives `x` the value `1?2`.
  const [path = '', ...query] = address.split('?')
  const segments = `${method.toUpperCase()} ${path}`.split('/')
  // The first match wins. A known path with the wrong method matches nothing either, and gets the
  // same 404 as an unknown path.
  const route = ROUTES.find(({ pattern }) => matches(pattern, segments))
  if (!route) throw new ServiceRefusal(404, 'no_endpoint')

  return route.endpoint({
    headers: new Headers(headers),
    query: new URLSearchParams(query.join('?')),
    params: paramsOf(route.pattern, segments),
    fields: fieldsOf(body),
    body,
    signal,
  })
}

function matches(pattern: readonly string[], segments: readonly string[]): boolean {
  // Without this, a longer address would match on its beginning, since only the parts of the
  // pattern are compared.
  if (pattern.length !== segments.length) return false
  return pattern.every((part, at) => part.startsWith(':') || part === segments[at])
}

function paramsOf(pattern: readonly string[], segments: readonly string[]): Call['params'] {
  const params = new Map<string, string>()
  try {
    for (const [at, part] of pattern.entries()) {
      // Decoding comes after splitting, so an escaped slash does not add a segment: `a%2Fb`
      // arrives as the single value `a/b`. An endpoint that builds a path from a parameter must
      // therefore check its form. A broken escape such as `%E0` throws and becomes a 400.
      if (part.startsWith(':')) params.set(part.slice(1), decodeURIComponent(segments[at] ?? ''))
    }
  } catch {
    throw new ServiceRefusal(400, 'bad_request')
  }
  return params
}

function fieldsOf(body: ServiceRequest['body']): Call['fields'] {
  try {
    // Spreading makes `null` an empty object, so endpoints can read fields without a guard. Values
    // keep whatever type the client sent. A body that is not a string is left for the endpoint to
    // read from `body`.
    return typeof body === 'string' ? { ...JSON.parse(body) } : {}
  } catch {
    return {}
  }
}

function jsonAnswer(status: number, content: object): Response {
  return new Response(JSON.stringify(content), { status, headers: { 'Content-Type': 'application/json' } })
}
