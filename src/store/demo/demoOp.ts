/**
 * What a write does to one record: the database's way of writing, in plain JavaScript. The demo books live by it, and an
 * operation asks it what its own batch leaves behind.
 */
import { isEqual } from '@/core/records/unchanged'
import { roundTo } from '@/core/values/numbers'
import { isPlainMap } from '@/core/values/plainMap'
import { transformOf } from '@/platform/database/transforms'
import type { DocumentData } from '@/platform/database/types'
import type { Change } from '@/store/writes/steps'

export type DemoOp = { readonly path: string } & (
  | { readonly kind: 'set' | 'merge' | 'update'; readonly data: object }
  | { readonly kind: 'mergeFields'; readonly data: object; readonly fields: readonly string[] }
  | { readonly kind: 'delete' }
)

export function demoOpOf(path: string, change: Change): DemoOp {
  if (change.does === 'delete') return { path, kind: 'delete' }
  const { data } = change
  if (change.does === 'update') return { path, kind: 'update', data }
  const { options = {} } = change
  if ('mergeFields' in options) return { path, kind: 'mergeFields', data, fields: options.mergeFields }
  return { path, kind: options.merge ? 'merge' : 'set', data }
}

/** Stands in a demo write for the deletion of a field. Of a class, so that it is never taken for a map. */
export const DEMO_DELETE: object = new (class DemoDelete {})()

/** Stands in a demo write for adding to a field. */
export class DemoIncrement {
  readonly by: number

  constructor(by: number) {
    this.by = by
  }
}

/** Enough to keep three times 0.1 at 0.3. */
const SUM_DECIMALS = 9

/** The record after the write, or nothing where none is left. `current` is never changed. */
export function applyDemoOp(current: DocumentData | undefined, op: DemoOp): DocumentData | undefined {
  switch (op.kind) {
    case 'delete':
      return undefined
    case 'set':
      return merged({}, op.data)
    case 'merge':
      return merged(current ?? {}, op.data)
    case 'mergeFields':
      return withFieldsReplaced(current ?? {}, op.data, op.fields)
    case 'update':
      return current && updated(current, op.data)
  }
}

function merged(current: DocumentData, data: object): DocumentData {
  const record = { ...current }
  for (const [name, value] of givenFields(data)) {
    const before = record[name]
    const areMaps = isPlainMap(value) && isPlainMap(before)
    setField(record, name, areMaps ? merged(before, value) : resolve(value, before))
  }
  return record
}

function withFieldsReplaced(current: DocumentData, data: object, names: readonly string[]): DocumentData {
  const given = new Map(givenFields(data))
  const record = { ...current }
  for (const name of names) setField(record, name, resolve(given.get(name), record[name]))
  return record
}

function updated(current: DocumentData, data: object): DocumentData {
  return givenFields(data).reduce(
    (record, [name, value]) => withValueAt(record, name.split('.'), value),
    current,
  )
}

function withValueAt(map: DocumentData, [name = '', ...deeper]: string[], value: unknown): DocumentData {
  const copy = { ...map }
  const before = map[name]
  if (deeper.length === 0) setField(copy, name, resolve(value, before))
  else copy[name] = withValueAt(isPlainMap(before) ? before : {}, deeper, value)
  return copy
}

/** What is stored for a written value: a copy of it, or the outcome of a transform. Nothing for a deletion. */
function resolve(value: unknown, current?: unknown): unknown {
  const transform = transformOf(value)
  if (value === DEMO_DELETE || transform?.name === 'deleteField') return undefined
  if (value instanceof DemoIncrement) return incremented(current, value.by)
  if (transform?.name === 'increment') return incremented(current, Number(transform.operands[0]))
  const list = Array.isArray(current) ? current : []
  if (transform?.name === 'arrayUnion') return [...list, ...missingFrom(list, transform.operands)]
  if (transform?.name === 'arrayRemove') return missingFrom(transform.operands, list)
  if (transform) throw new Error(`النسخة التجريبية لا تعرف هذه القيمة: ${transform.name}`)

  if (Array.isArray(value)) return value.map((item) => resolve(item))
  return isPlainMap(value) ? merged({}, value) : value
}

function incremented(current: unknown, by: number): number {
  return roundTo((typeof current === 'number' ? current : 0) + by, SUM_DECIMALS)
}

/** Those of the items that have no equal in the list. */
function missingFrom(list: readonly unknown[], items: readonly unknown[]): unknown[] {
  return items.filter((item) => !list.some((own) => isEqual(own, item)))
}

function givenFields(data: object): [name: string, value: unknown][] {
  return Object.entries(data).filter(([, value]) => value !== undefined)
}

function setField(record: Record<string, unknown>, name: string, value: unknown): void {
  if (value === undefined) delete record[name]
  else record[name] = value
}
