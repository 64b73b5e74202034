/** A write that has been checked, and what it makes of a document. Plain data, so that it can be stored. */
import type { Address } from '@/platform/local/database/paths'
import { isSameValue } from '@/platform/local/database/values/order'
import { PendingTimestamp, type StoredTimestamp } from '@/platform/local/database/values/timestamps'
import {
  type FieldPath,
  type Fields,
  fieldOf,
  isList,
  isMap,
  type Value,
} from '@/platform/local/database/values/value'

export type FieldOperation =
  | { readonly kind: 'put'; readonly value: Value }
  | { readonly kind: 'delete' | 'serverTimestamp' }
  | { readonly kind: 'increment'; readonly amount: number }
  | { readonly kind: 'arrayUnion' | 'arrayRemove'; readonly items: readonly Value[] }

export type FieldEdit = FieldOperation & { readonly field: FieldPath }

/** "set" edits its own data, "merge" what is stored or else nothing, "update" only what is stored. */
export type Write = Address &
  (
    | { readonly kind: 'set'; readonly data: Fields; readonly edits: readonly FieldEdit[] }
    | { readonly kind: 'merge' | 'update'; readonly edits: readonly FieldEdit[] }
    | { readonly kind: 'delete' }
  )

/** The time of a write: the server's, or a client's guess while the server has not seen it. */
export type WriteTime = { readonly at: StoredTimestamp; readonly isEstimate: boolean }

export const NO_FIELDS: Fields = Object.freeze({})

/** The document after the write; nothing where there is none. */
export function applyWrite(stored: Fields | undefined, write: Write, time: WriteTime): Fields | undefined {
  switch (write.kind) {
    case 'set':
      return edited(write.data, write.edits, time)
    case 'merge':
      return edited(stored ?? NO_FIELDS, write.edits, time)
    case 'update':
      return stored && edited(stored, write.edits, time)
    case 'delete':
      return undefined
  }
}

type OpenFields = Record<string, Value>

function edited(fields: Fields, edits: readonly FieldEdit[], time: WriteTime): Fields {
  return edits.length === 0 ? fields : editedCopy(fields, edits, time)
}

function editedCopy(fields: Fields, edits: readonly FieldEdit[], time: WriteTime): Fields {
  // Each map on the way to an edit is copied once; all the others stay shared with the old document.
  const copies = new Set<Fields>()
  const open = (value: Value | undefined): OpenFields => {
    if (isMap(value) && copies.has(value)) return value
    const copy = isMap(value) ? { ...value } : {}
    copies.add(copy)
    return copy
  }

  const root = open(fields)
  for (const edit of edits) {
    let map = root
    for (const name of edit.field.slice(0, -1)) {
      const inner = open(fieldOf(map, name))
      map[name] = inner
      map = inner
    }
    const name = edit.field[edit.field.length - 1] as string
    const value = operate(edit, fieldOf(map, name), time)
    if (value === undefined) delete map[name]
    else map[name] = value
  }
  for (const copy of copies) Object.freeze(copy)
  return root
}

function operate(operation: FieldOperation, old: Value | undefined, time: WriteTime): Value | undefined {
  switch (operation.kind) {
    case 'put':
      return operation.value
    case 'delete':
      return undefined
    case 'increment':
      return (typeof old === 'number' ? old : 0) + operation.amount
    case 'serverTimestamp':
      if (!time.isEstimate) return time.at
      return new PendingTimestamp(time.at, old instanceof PendingTimestamp ? old.previous : (old ?? null))
    case 'arrayUnion': {
      const items = isList(old) ? [...old] : []
      for (const item of operation.items) if (!holds(items, item)) items.push(item)
      return Object.freeze(items)
    }
    case 'arrayRemove':
      return Object.freeze(isList(old) ? old.filter((item) => !holds(operation.items, item)) : [])
  }
}

function holds(items: readonly Value[], wanted: Value): boolean {
  return items.some((item) => isSameValue(item, wanted))
}
