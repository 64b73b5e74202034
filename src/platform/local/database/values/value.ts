/** What a stored document is made of. Values are never changed, so documents share them freely. */
import type { SnapshotOptions } from '@/platform/database/types'
import { PendingTimestamp, StoredTimestamp } from './timestamps'

export type Value =
  null | boolean | number | string | StoredTimestamp | PendingTimestamp<Value> | readonly Value[] | Fields

export type Fields = { readonly [name: string]: Value }

/** The names that lead to a field, outermost first. */
export type FieldPath = readonly string[]

export function isList(value: Value | undefined): value is readonly Value[] {
  return Array.isArray(value)
}

export function isMap(value: Value | undefined): value is Fields {
  if (typeof value !== 'object' || value === null || isList(value)) return false
  return !(value instanceof StoredTimestamp || value instanceof PendingTimestamp)
}

export function fieldOf(fields: Fields, name: string): Value | undefined {
  const value: unknown = fields[name]
  // "constructor" and its kin are inherited by every object; no stored value is a function.
  return typeof value === 'function' ? undefined : (value as Value | undefined)
}

export function fieldAt(fields: Fields, path: FieldPath): Value | undefined {
  let value: Value | undefined = fields
  for (const name of path) {
    if (!isMap(value)) return undefined
    value = fieldOf(value, name)
  }
  return value
}

/** A copy that its receiver may change, with pending timestamps shown as he asks. */
export function copyOf(value: Value, options?: SnapshotOptions): Value {
  if (typeof value !== 'object' || value === null) return value
  if (isList(value)) return value.map((item) => copyOf(item, options))
  if (value instanceof StoredTimestamp) return value
  if (value instanceof PendingTimestamp) {
    if (options?.serverTimestamps === 'estimate') return value.estimate
    return options?.serverTimestamps === 'previous' ? copyOf(value.previous) : null
  }
  return copyOfFields(value, options)
}

export function copyOfFields(fields: Fields, options?: SnapshotOptions): Fields {
  const copy = { ...fields }
  for (const name in copy) {
    const value = copy[name]
    if (typeof value === 'object') copy[name] = copyOf(value, options)
  }
  return copy
}

/** The value with `replace` applied to all that is neither list nor map. Untouched parts stay the same objects. */
export function mapLeaves(value: Value, replace: (leaf: Value) => Value): Value {
  if (isList(value)) {
    const items = value.map((item) => mapLeaves(item, replace))
    return items.every((item, index) => Object.is(item, value[index])) ? value : items
  }
  if (!isMap(value)) return replace(value)

  let changed: Record<string, Value> | undefined
  for (const name in value) {
    const field = value[name] as Value
    const replaced = mapLeaves(field, replace)
    if (Object.is(replaced, field)) continue
    changed ??= { ...value }
    changed[name] = replaced
  }
  return changed ?? value
}
