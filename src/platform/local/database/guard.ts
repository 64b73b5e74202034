/** Asks the access rules whether somebody may read or watch a query. */
import type { AccessRequest } from './accessRules'
import type { Doc, DocumentSource } from './documents'
import type { Sender } from './draft'
import { type Address, addressOf } from './paths'
import { onlyAddressOf, type QuerySpec } from './queries/query'

/** A document that the rules have read, as they found it. */
type Ground = { readonly address: Address; readonly doc: Doc | undefined }

/** It holds for as long as its `grounds` do. */
export type Verdict = { readonly isAllowed: boolean; readonly grounds: readonly Ground[] }

export function judgeRead(query: QuerySpec, { caller, rules }: Sender, documents: DocumentSource): Verdict {
  const grounds: Ground[] = []
  if (!rules) return { isAllowed: true, grounds }
  function dataAt(address: Address) {
    const doc = documents.get(address)
    grounds.push({ address, doc })
    return doc?.data
  }

  const address = onlyAddressOf(query)
  const filters = query.filters.map((filter) => ({ ...filter, field: filter.field.join('.') }))
  const request: AccessRequest = address
    ? { operation: 'get', caller, ...address, before: dataAt(address) }
    : { operation: 'list', caller, collection: query.collection, isGroup: query.isGroup, filters }
  return { isAllowed: rules(request, (path) => dataAt(addressOf(path))), grounds }
}

export function isOutdated({ grounds }: Verdict, documents: DocumentSource): boolean {
  return grounds.some(({ address, doc }) => documents.get(address) !== doc)
}
