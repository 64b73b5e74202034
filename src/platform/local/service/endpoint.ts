/** What an endpoint of the built-in service is: what it is told, and the ways in which it can answer. */
import { cleanName } from '@/core/records/record'
import type { ServiceRequest } from '@/platform/service'

export type Call = {
  readonly headers: Headers
  readonly query: URLSearchParams
  /** The segments that stand where the endpoint's path has ":name", decoded. */
  readonly params: ReadonlyMap<string, string>
  /** The fields of a JSON body; none where the body is anything else. */
  readonly fields: { readonly [name: string]: unknown }
  /** The body as it was sent, for an endpoint that takes a file. */
  readonly body: ServiceRequest['body']
  readonly signal: ServiceRequest['signal']
}

/** A `Response` goes out as it is, anything else as JSON. */
export type Endpoint = (call: Call) => Promise<object>

export type Endpoints = {
  readonly [route: `${'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE'} /${string}`]: Endpoint
}

/** Thrown by an endpoint, and answered as {error: code, …details}. Inside a transaction it undoes its writes. */
export class ServiceRefusal extends Error {
  override readonly name = 'ServiceRefusal'
  readonly status: number
  readonly details: object

  constructor(status: number, code: string, details: object = {}) {
    super(code)
    this.status = status
    this.details = details
  }
}

/** A field of the body, cleaned. One that is missing or no text reads as empty. */
export function textField({ fields }: Call, name: string): string {
  const value = fields[name]
  return typeof value === 'string' ? cleanName(value) : ''
}

/** An answer that its reader receives piece by piece. */
export function streamedAnswer(pieces: AsyncIterator<string>, contentType: string): Response {
  const utf8 = new TextEncoder()
  const body = new ReadableStream<Uint8Array>({
    async pull(stream) {
      const { done, value } = await pieces.next()
      if (done) stream.close()
      else stream.enqueue(utf8.encode(value))
    },
    cancel: async () => void (await pieces.return?.()),
  })
  const init = { headers: { 'Content-Type': contentType } }
  // The phone's `Response` knows no streams, so there the stream is put where its readers look for it.
  return 'body' in Response.prototype
    ? new Response(body, init)
    : Object.assign(new Response(null, init), { body })
}
