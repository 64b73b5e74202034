/** Changes laid over documents that do not have them yet, and the server's way of applying a batch. */
import { now } from '@/platform/device/clock'
import type { AccessRules, Caller, DocumentRequest } from './accessRules'
import { Changes } from './changes'
import { DatabaseError, permissionDenied } from './databaseError'
import {
  type Doc,
  type DocState,
  type DocumentSource,
  isDoc,
  isWithin,
  type Scope,
  stateAt,
} from './documents'
import { type Address, addressOf, pathOf } from './paths'
import { checkDocumentSize } from './values/size'
import { StoredTimestamp } from './values/timestamps'
import type { Fields } from './values/value'
import { applyWrite, NO_FIELDS, type Write } from './writes/write'

export class Draft implements DocumentSource {
  readonly changes = new Changes()
  readonly base: DocumentSource

  constructor(base: DocumentSource) {
    this.base = base
  }

  get(address: Address): Doc | undefined {
    const state = this.changes.get(address)
    if (!state) return this.base.get(address)
    return isDoc(state) ? state : undefined
  }

  within(scope: Scope): Doc[] {
    const untouched = this.base.within(scope).filter((doc) => !this.changes.get(doc))
    const written = this.changes.all().filter(isDoc)
    return untouched.concat(written.filter(({ collection }) => isWithin(scope, collection)))
  }

  /** Without data, deletes the document. */
  put(address: Address, data: Fields | undefined): void {
    this.changes.put(stateAt(address, data))
  }

  absorb(states: readonly DocState[]): void {
    states.forEach((state) => void this.changes.put(state))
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
  const read = (path: string) => draft.base.get(addressOf(path))?.data
  writes.forEach((write) => {
    const { collection, id } = write
    const before = draft.get(write)?.data
    // The rules speak first even where there is nothing to update, or a stranger could learn what exists.
    const after = applyWrite(before ?? NO_FIELDS, write, time)
    const operation = operationOf(write, before)
    const request = { operation, caller: sender?.caller ?? null, collection, id, before, after, time: at }
    if (sender?.rules && !sender.rules(request, read)) throw permissionDenied()
    if (write.kind === 'update' && !before)
      throw new DatabaseError('not-found', `No document to update: ${pathOf(write)}`)
    if (after && write.kind !== 'delete' && write.edits.length > 0) checkDocumentSize(pathOf(write), after)
    draft.put(write, after)
  })
}

function operationOf(write: Write, before: Fields | undefined): DocumentRequest['operation'] {
  if (write.kind === 'delete' || write.kind === 'update') return write.kind
  return before ? 'update' : 'create'
}
