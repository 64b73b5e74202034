/** Keeping the identity of what did not change, for values that are read anew and whole each time. */
import { isPlainMap, type PlainMap } from '@/core/values/plainMap'

/**
 * A value equal to `next`, in which every list and map that equals its counterpart in `previous` is that
 * counterpart. So it is `previous` itself exactly when nothing changed.
 */
export function keepUnchanged<Value>(previous: unknown, next: Value): Value {
  if (previous === next) return next
  if (Array.isArray(previous) && Array.isArray(next)) return keepItems(previous, next) as Value
  if (isPlainMap(previous) && isPlainMap(next)) return keepFields(previous, next) as Value
  return next
}

/** Whether two stored values say the same. The order of a map's fields counts for nothing. */
export function isEqual(a: unknown, b: unknown): boolean {
  return keepUnchanged(a, b) === a
}

/** The fields of an edited record that say what they said before: another phone may be changing them. */
export function unchangedFields(before: object, after: object): string[] {
  const old = new Map(Object.entries(before))
  return Object.entries(after).flatMap(([field, value]) => (isEqual(old.get(field), value) ? field : []))
}

/** What differs of a map, down to its single entries: others may be changing the rest. One that is gone has no value. */
export function changesWithin(before: PlainMap, after: PlainMap): PlainMap {
  const names = new Set([...Object.keys(before), ...Object.keys(after)])
  const changed = [...names].filter((name) => !isEqual(before[name], after[name]))
  return Object.fromEntries(
    changed.map((name) => {
      const [was, is] = [before[name], after[name]]
      return [name, isPlainMap(was) && isPlainMap(is) ? changesWithin(was, is) : is]
    }),
  )
}

function keepItems(previous: readonly unknown[], next: readonly unknown[]): readonly unknown[] {
  const items = next.map((item, at) => keepUnchanged(previous[at], item))
  const isSame = items.length === previous.length && items.every((item, at) => item === previous[at])
  return isSame ? previous : items
}

function keepFields(previous: PlainMap, next: PlainMap): PlainMap {
  const fields = Object.entries(next).map(
    ([name, value]) => [name, keepUnchanged(previous[name], value)] as const,
  )
  const isSame =
    fields.length === Object.keys(previous).length &&
    fields.every(([name, value]) => name in previous && value === previous[name])
  return isSame ? previous : Object.fromEntries(fields)
}

/** What was edited on a form since it opened, over what the form would say by now. */
export function editedOnto<Form extends object>(now: Form, form: Form, opening: Form): Form {
  const untouched = new Set(unchangedFields(opening, form))
  const edited = Object.entries(form).filter(([field]) => !untouched.has(field))
  return { ...now, ...Object.fromEntries(edited) }
}

type RowsOnto<Row> = {
  /** Whether a row that was typed here is what another phone has added. */
  readonly isSame: (typed: Row, added: Row) => boolean
  /** How a row that both have changed is told. Otherwise it is as it was typed here. */
  readonly edited?: (now: Row, row: Row, opening: Row) => Row
}

/** The same for a list. A row that nobody touched here is as another phone has left it, and one that was added there stays. */
export function rowsOnto<Row extends { readonly key: string }>(
  now: readonly Row[],
  form: readonly Row[],
  opening: readonly Row[],
  { isSame, edited = (_now, row) => row }: RowsOnto<Row>,
): readonly Row[] {
  const latest = new Map(now.map((row) => [row.key, row]))
  const before = new Map(opening.map((row) => [row.key, row]))
  const rows = form.flatMap((row) => {
    const [is, was] = [latest.get(row.key), before.get(row.key)]
    if (isEqual(was, row)) return is ?? []
    return is && was ? edited(is, row, was) : row
  })
  const added = now.filter((row) => !before.has(row.key) && !rows.some((typed) => isSame(typed, row)))
  return [...rows, ...added]
}
