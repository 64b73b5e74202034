/**
 * The values of the rules language, and what can be asked of them: as much of the documented language as the
 * rules need. Texts, numbers, lists and plain objects stand for themselves.
 */

export type Value = null | boolean | number | string | readonly Value[] | Fields | Special

export type Fields = { readonly [name: string]: Value }

/**
 * Apart from the times made by `timeOf`, these are not plain objects, so `isFields` keeps them
 * apart from maps.
 */
type Special = ValueSet | MapDiff | Path | Time | QueriedFields

class ValueSet {
  readonly items: readonly Value[]

  constructor(items: readonly Value[]) {
    // Keeps the first of equal items, compared by content: `[1, 1, 2]` becomes `[1, 2]`, and two
    // equal maps become one.
    this.items = items.filter((item, index) => items.findIndex((other) => isSame(item, other)) === index)
  }
}

/** The names of the fields in which two maps differ. */
class MapDiff {
  readonly affected: ValueSet

  constructor(after: Fields, before: Fields) {
    // Names come from both maps, so added and removed fields count too. With `{a: 1, b: 2}` after
    // `{a: 1, c: 3}`, `b` and `c` are affected.
    const names = Object.keys({ ...before, ...after })
    this.affected = new ValueSet(names.filter((name) => !isSame(before[name], after[name])))
  }
}

export class Path {
  readonly segments: readonly string[]

  constructor(segments: readonly string[]) {
    this.segments = segments
  }
}

/** A timestamp or a duration. Those of stored documents are the database's own. */
type Time = { toMillis(): number }

/**
 * Gives a plain object, which `isFields` accepts as well. Code that tells the two apart must
 * therefore ask `isTime` first.
 */
const timeOf = (millis: number): Time => ({ toMillis: () => millis })

function isTime(value: Value | undefined): value is Time {
  return typeof value === 'object' && value !== null && 'toMillis' in value
}

/** All that a query tells of the documents it may return. Any other question about them is an error. */
export class QueriedFields {
  readonly known: Fields

  constructor(known: Fields) {
    this.known = known
  }
}

/** An error in a rule: its `allow` does not hold, and the others are still asked. */
export class RuleError extends Error {}

function isFields(value: Value | undefined): value is Fields {
  // The prototype rules out lists and instances of the classes above.
  return typeof value === 'object' && value !== null && Object.getPrototypeOf(value) === Object.prototype
}

/**
 * Compares lists item by item, times by their milliseconds and maps by their fields, in whatever
 * order these stand. Values of different types are not the same: `1 == '1'` is false and no error.
 */
function isSame(a: Value | undefined, b: Value | undefined): boolean {
  if (Array.isArray(a) && Array.isArray(b)) {
    return a.length === b.length && a.every((item, index) => isSame(item, b[index]))
  }
  if (isTime(a) && isTime(b)) return a.toMillis() === b.toMillis()
  if (!isFields(a) || !isFields(b)) return a === b
  const names = Object.keys(a)
  return names.length === Object.keys(b).length && names.every((name) => isSame(a[name], b[name]))
}

const holds = (items: readonly Value[], wanted: Value) => items.some((item) => isSame(item, wanted))

/**
 * Like the helpers below, this throws a `RuleError` for a wrong type, so that one `allow` fails
 * and not the whole request.
 */
function itemsOf(value: Value): readonly Value[] {
  if (value instanceof ValueSet) return value.items
  if (Array.isArray(value)) return value
  throw new RuleError('a list or a set is needed')
}

function fieldsOf(value: Value): Fields {
  if (isFields(value)) return value
  throw new RuleError('a map is needed')
}

function numberOf(value: Value): number {
  if (typeof value === 'number') return value
  throw new RuleError('a number is needed')
}

/**
 * Nothing is converted: `1`, a text or null as a condition is an error, not true or false.
 */
export function isTrue(value: Value): boolean {
  if (typeof value === 'boolean') return value
  throw new RuleError('true or false is needed')
}

/** `of.key` and `of[key]` */
export function itemAt(of: Value, key: Value): Value {
  const item = Array.isArray(of)
    ? of[numberOf(key)]
    : fieldAt(of instanceof QueriedFields ? of.known : of, key)
  // Null is an item like others. An index past the end of a list, or a field that the map lacks,
  // gives `undefined` and thus an error.
  if (item !== undefined) return item
  throw new RuleError(`there is no ${String(key)}`)
}

function fieldAt(of: Value, name: Value): Value | undefined {
  const fields = fieldsOf(of)
  // Asking for own fields keeps inherited names such as `constructor` from being found.
  return Object.hasOwn(fields, String(name)) ? fields[String(name)] : undefined
}

/** `of[from:to]` */
export function rangeOf(of: Value, from: Value, to: Value): Value {
  // Spreading splits a text by code points, so a character outside the basic plane counts as one.
  const items = typeof of === 'string' ? [...of] : itemsOf(of)
  const [start, end] = [numberOf(from), numberOf(to)]
  // `end` is not included: `'x'[0:1]` is `'x'`, and `'x'[0:2]` throws. Equal bounds give an empty
  // result.
  if (start < 0 || end < start || end > items.length) throw new RuleError('a range goes past the end')
  return typeof of === 'string' ? items.slice(start, end).join('') : items.slice(start, end)
}

/**
 * Texts go by their order as texts, so `'2026-01-31'` is before `'2026-02-01'`. A text against a
 * number throws. The four comparisons in `OPERATORS` are made from this one by swapping sides or
 * negating.
 */
function isBefore(left: Value, right: Value): boolean {
  return typeof left === 'string' && typeof right === 'string'
    ? left < right
    : numberOf(left) < numberOf(right)
}

export const TYPES: { readonly [name: string]: (value: Value) => boolean } = {
  bool: (value) => typeof value === 'boolean',
  string: (value) => typeof value === 'string',
  number: (value) => typeof value === 'number',
  int: Number.isInteger,
  list: Array.isArray,
  map: isFields,
}

export const OPERATORS: { readonly [sign: string]: (left: Value, right: Value) => Value } = {
  '==': isSame,
  '!=': (left, right) => !isSame(left, right),
  // In a map, `in` looks for the name of a field, and one that holds null is still there.
  // Otherwise the right side must be a list or a set.
  in: (left, right) => (isFields(right) ? fieldAt(right, left) !== undefined : holds(itemsOf(right), left)),
  '<': (left, right) => isBefore(left, right),
  '<=': (left, right) => !isBefore(right, left),
  '>': (left, right) => isBefore(right, left),
  '>=': (left, right) => !isBefore(left, right),
  '+'(left, right) {
    // Adds milliseconds, so a timestamp plus a duration is a later timestamp.
    if (isTime(left) && isTime(right)) return timeOf(left.toMillis() + right.toMillis())
    return typeof left === 'string' && typeof right === 'string'
      ? left + right
      : numberOf(left) + numberOf(right)
  },
  '-': (left, right) => numberOf(left) - numberOf(right),
  '*': (left, right) => numberOf(left) * numberOf(right),
}

/** How many arguments one takes is the number of its parameters. */
type Functions = { readonly [name: string]: (...args: Value[]) => Value }

/**
 * Shared by lists and sets. `hasOnly` looks the other way round from `hasAll`: `[1, 2].hasOnly([1,
 * 2, 3])` is true, while `[1, 2].hasAll([1, 2, 3])` is false. With an empty argument `hasAll` is
 * true and `hasAny` false.
 */
const groupMethods = (items: readonly Value[]): Functions => ({
  hasAll: (others: Value) => itemsOf(others).every((item) => holds(items, item)),
  hasAny: (others: Value) => itemsOf(others).some((item) => holds(items, item)),
  hasOnly: (others: Value) => items.every((item) => holds(itemsOf(others), item)),
  size: () => items.length,
})

const listMethods = (list: readonly Value[]): Functions => ({
  ...groupMethods(list),
  concat: (other: Value) => [...list, ...itemsOf(other)],
  toSet: () => new ValueSet(list),
})

const mapMethods = (map: Fields): Functions => ({
  keys: () => Object.keys(map),
  size: () => Object.keys(map).length,
  // The map it is called on is the later state, and the argument the earlier one.
  diff: (before: Value) => new MapDiff(map, fieldsOf(before)),
  /** A list of names leads into maps within the map. */
  get(key: Value, fallback: Value) {
    // On `{a: {b: 5}}`, `get(['a', 'b'], 0)` steps through `a` to 5. On `{a: 1}` the second step
    // finds no map, and the fallback 0 is given.
    const names = Array.isArray(key) ? key : [key]
    return (
      names.reduce<Value | undefined>((at, name) => (isFields(at) ? fieldAt(at, name) : undefined), map) ??
      fallback
    )
  },
})

/**
 * Times come before maps, because one made by `timeOf` would pass as a map. A value that fits no
 * case has no methods, so `call` throws for whatever is asked of it.
 */
export function methodsOf(value: Value): Functions {
  if (Array.isArray(value)) return listMethods(value)
  if (value instanceof ValueSet) return groupMethods(value.items)
  if (value instanceof MapDiff) return { affectedKeys: () => value.affected }
  if (isTime(value)) return { toMillis: () => value.toMillis() }
  return isFields(value) ? mapMethods(value) : {}
}

export const NAMESPACES: { readonly [name: string]: Functions } = {
  timestamp: {
    // `Date.UTC` counts months from 0, the rules from 1: `date(2026, 1, 31)` is the last day of
    // January.
    date: (year: Value, month: Value, day: Value) =>
      timeOf(Date.UTC(numberOf(year), numberOf(month) - 1, numberOf(day))),
  },
  duration: {
    // `time(1, 30, 0, 0)` is 90 minutes, so 5,400 seconds and 5,400,000 milliseconds. Nanoseconds
    // are divided by a million to fit.
    time: (hours: Value, minutes: Value, seconds: Value, nanos: Value) =>
      timeOf(
        ((numberOf(hours) * 60 + numberOf(minutes)) * 60 + numberOf(seconds)) * 1e3 + numberOf(nanos) / 1e6,
      ),
  },
}

export const FUNCTIONS: Functions = {
  int(value: Value) {
    // `'12'` gives 12, but `'1.5'` does not fit the form and throws below, as a text is no number.
    // The number 1.5 is cut to 1.
    if (typeof value === 'string' && /^[+-]?\d+$/.test(value)) return Number(value)
    return Math.trunc(numberOf(value))
  },
}

export function call(functions: Functions, name: string, args: readonly Value[]): Value {
  const found = Object.hasOwn(functions, name) ? functions[name] : undefined
  // The count must fit exactly. A function in these tables may therefore have no default or rest
  // parameters, since `length` leaves them out.
  if (found?.length === args.length) return found(...args)
  throw new RuleError(`${name}() is not known with ${args.length} arguments`)
}
