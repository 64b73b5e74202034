/** Changes laid over documents that do not have them yet, and the server's way of applying a batch. */
import { now } from '@/platform/device/clock'
import type { AccessRules, Caller, DocumentRequest } from './accessRules'
import { DatabaseError, permissionDenied } from './databaseError'
import { type Doc, type DocumentSource, docAt, isWithin, type Scope } from './documents'
import { checkDocumentSize } from './values/size'
import { StoredTimestamp } from './values/timestamps'
import type { Fields } from './values/value'
import { applyWrite, type Write } from './writes/write'

export class Draft implements DocumentSource {
  /** A path without a document has been deleted. */
  readonly changes = new Map<string, Doc | undefined>()
  readonly base: DocumentSource

  constructor(base: DocumentSource) {
    this.base = base
  }

  get(path: string): Doc | undefined {
    return this.changes.has(path) ? this.changes.get(path) : this.base.get(path)
  }

  within(scope: Scope): Doc[] {
    const docs = this.base.within(scope).filter(({ path }) => !this.changes.has(path))
    for (const doc of this.changes.values()) if (doc && isWithin(scope, doc.collection)) docs.push(doc)
    return docs
  }

  put(path: string, data: Fields | undefined): void {
    this.changes.set(path, docAt(path, data))
  }

  absorb(later: Draft): void {
    for (const [path, doc] of later.changes) this.changes.set(path, doc)
  }
}

/** Whose batch it is, and the rules that he is held to. Without rules, everything is allowed. */
export type Sender = { readonly caller: Caller | null; readonly rules: AccessRules | undefined }

export function timeNow(): StoredTimestamp {
  return StoredTimestamp.fromMillis(now())
}

/** Throws at the first write that is refused; the draft is then of no more use. */
export function applyBatch(
  draft: Draft,
  writes: readonly Write[],
  at: StoredTimestamp,
  sender?: Sender,
): void {
  const time = { at, isEstimate: false }
  const read = (path: string) => draft.base.get(path)?.data
  for (const write of writes) {
    const { path } = write
    const before = draft.get(path)?.data
    // The rules speak first even where there is nothing to update, or a stranger could learn what exists.
    const after = applyWrite(before ?? {}, write, time)
    const operation = operationOf(write, before)
    if (sender?.rules && !sender.rules({ operation, caller: sender.caller, path, before, after }, read)) {
      throw permissionDenied()
    }
    if (write.kind === 'update' && !before)
      throw new DatabaseError('not-found', `No document to update: ${path}`)
    if (after && write.kind !== 'delete' && write.edits.length > 0) checkDocumentSize(path, after)
    draft.put(path, after)
  }
}

function operationOf(write: Write, before: Fields | undefined): DocumentRequest['operation'] {
  if (write.kind === 'delete' || write.kind === 'update') return write.kind
  return before ? 'update' : 'create'
}
