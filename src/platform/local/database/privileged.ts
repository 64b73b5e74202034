/** The server's own way to its documents, for the built-in service and for tests. */
import type { Filter, PrivilegedDatabase, PrivilegedReader, PrivilegedWriter } from './accessRules'
import type { Scope } from './documents'
import { applyBatch, type Draft, timeNow } from './draft'
import { type Address, checkedAddress, checkedPath, pathOf } from './paths'
import { withFilter } from './queries/constraints'
import { everythingIn, inOrder, matches } from './queries/query'
import { type DocumentServer, ERASURE } from './server'
import { parseSet, parseUpdate } from './writes/parseWrite'
import type { Write } from './writes/write'

/**
 * Each call goes through `server.perform` and builds its reader or writer around the draft handed
 * to it, so what a callback receives is tied to that one draft.
 */
export function privilegedAccess(server: DocumentServer): PrivilegedDatabase {
  return {
    read: (look) => server.perform((draft) => look(readerOf(draft))),
    transact: (change) => server.perform((draft) => change(writerOf(draft))),
  }
}

/**
 * With no parent given, the path must have an even number of segments: "rows/0" gives collection
 * "rows" and id "0", while "rows" alone throws.
 */
function addressAt(path: string): Address {
  return checkedAddress([path])
}

function readerOf(draft: Draft): PrivilegedReader {
  function find(scope: Scope, filters: readonly Filter[]) {
    // Folding through `withFilter` gives these filters the same checks as a client's `where`:
    // clashing operators and lists of a wrong length throw before a document is looked at.
    const query = filters.reduce(withFilter, everythingIn(scope))
    const found = draft.within(scope).filter((doc) => matches(query, doc))
    return inOrder(query, found).map((doc) => ({ id: doc.id, path: pathOf(doc), data: doc.data }))
  }

  return {
    get: (path) => draft.get(addressAt(path))?.data,
    list: (path, ...filters) =>
      find({ collection: checkedPath('collection', [path]), isGroup: false }, filters),
    listGroup: (name, ...filters) => find({ collection: name, isGroup: true }, filters),
  }
}

function writerOf(draft: Draft): PrivilegedWriter {
  // Taken once for each writer, so all writes of one transaction are applied with the same time,
  // though each is a batch of its own.
  const at = timeNow()
  const apply = (write: Write) => applyBatch(draft, [write], at)
  return {
    ...readerOf(draft),
    set: (path, data, options) => apply(parseSet(addressAt(path), data, options)),
    update: (path, fields) => apply(parseUpdate(addressAt(path), fields)),
    delete: (path) => apply({ kind: 'delete', ...addressAt(path) }),
    forgetDeleted: () => draft.put(ERASURE, {}),
  }
}
