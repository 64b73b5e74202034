/** Documents as the log has them: of a large one, a batch tells only the fields that it has changed. */
import { type DocState, stateAt } from '@/platform/local/database/documents'
import { type Address, pathOf } from '@/platform/local/database/paths'
import { isSameValue } from '@/platform/local/database/values/order'
import { textLengthOf } from '@/platform/local/database/values/size'
import { StoredTimestamp } from '@/platform/local/database/values/timestamps'
import { type Fields, fieldOf, isMap, type Value } from '@/platform/local/database/values/value'
import { applyWrite, type FieldEdit } from '@/platform/local/database/writes/write'

export type EditedDoc = Address & { readonly edits: readonly FieldEdit[] }

export type LoggedDoc = DocState | EditedDoc

/** In characters. A whole document is the better entry, as it also heals what was lost of it before. */
const LARGE = 4_000

/** Only a server's time is asked for, and these edits set none. */
const NO_TIME = { at: StoredTimestamp.fromMillis(0), isEstimate: false }

export function isWhole(doc: LoggedDoc): doc is DocState {
  return !('edits' in doc)
}

/** Later changes of it are logged as edits. */
export function isLargeAndWhole(doc: LoggedDoc): boolean {
  return isWhole(doc) && doc.data !== undefined && textLengthOf(doc.data) >= LARGE
}

export function loggedDoc(before: Fields | undefined, after: DocState): LoggedDoc {
  if (!before || !after.data || !isLargeAndWhole(after)) return after
  const edits = editsBetween(before, after.data)
  const isWorthIt = textLengthOf(edits as unknown as Value) < textLengthOf(after.data) / 2
  return isWorthIt ? { collection: after.collection, id: after.id, edits } : after
}

function editsBetween(before: Fields, after: Fields, parent: readonly string[] = []): FieldEdit[] {
  const gone = Object.keys(before).filter((name) => fieldOf(after, name) === undefined)
  const edits: FieldEdit[] = gone.map((name) => ({ kind: 'delete', field: [...parent, name] }))
  for (const name in after) {
    const value = after[name]
    const old = fieldOf(before, name)
    if (value === undefined || isSameValue(old, value)) continue
    const field = [...parent, name]
    if (isMap(old) && isMap(value)) edits.push(...editsBetween(old, value, field))
    else edits.push({ kind: 'put', field, value })
  }
  return edits
}

/** The states that a history, oldest first, has led through. An edit of a document that was lost leads to none. */
export function statesIn(
  history: LoggedDoc[],
  dataBefore: (address: Address) => Fields | undefined = () => undefined,
): DocState[] {
  if (history.every(isWhole)) return history
  const latest = new Map<string, Fields | undefined>()
  return history.map((doc) => {
    const path = pathOf(doc)
    const stored = latest.has(path) ? latest.get(path) : dataBefore(doc)
    const data = isWhole(doc) ? doc.data : applyWrite(stored, { kind: 'update', ...doc }, NO_TIME)
    latest.set(path, data)
    return stateAt(doc, data)
  })
}
