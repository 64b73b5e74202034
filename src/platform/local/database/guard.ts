/** Asks the access rules whether somebody may read or watch a query. */
import type { AccessRequest, ReadDocument } from './accessRules'
import type { DocumentSource } from './documents'
import type { Sender } from './draft'
import type { QuerySpec } from './queries/query'

/** `grounds` are the documents that the verdict rests on: when one of them changes, it must be asked again. */
export type Verdict = { readonly isAllowed: boolean; readonly grounds: readonly string[] }

export function judgeRead(query: QuerySpec, { caller, rules }: Sender, documents: DocumentSource): Verdict {
  const grounds: string[] = []
  if (!rules) return { isAllowed: true, grounds }
  const read: ReadDocument = (path) => {
    grounds.push(path)
    return documents.get(path)?.data
  }

  const path = query.documentPath
  const filters = query.filters.map((filter) => ({ ...filter, field: filter.field.join('.') }))
  const request: AccessRequest =
    path === undefined
      ? { operation: 'list', caller, path: query.collection, isGroup: query.isGroup, filters }
      : { operation: 'get', caller, path, before: read(path) }
  return { isAllowed: rules(request, read), grounds }
}
