/** When two values are the same, and which comes first, as the real database has it. */
import { PendingTimestamp, StoredTimestamp } from './timestamps'
import { type Fields, fieldOf, isList, isMap, type Value } from './value'

const FIRST_SURROGATE = 0xd800
const LAST_SURROGATE = 0xdfff

/** By UTF-8 bytes. JavaScript's own `<` would put an emoji before the Arabic presentation forms. */
export function compareUtf8(a: string, b: string): number {
  const shared = Math.min(a.length, b.length)
  for (let index = 0; index < shared; index++) {
    const left = a.charCodeAt(index)
    const right = b.charCodeAt(index)
    if (left !== right) return weightOf(left) - weightOf(right)
  }
  return a.length - b.length
}

function weightOf(unit: number): number {
  return unit >= FIRST_SURROGATE && unit <= LAST_SURROGATE ? unit + 0x10000 : unit
}

/** Values of different types sort by this, and a range never reaches across two of them. */
export function typeRank(value: Value): number {
  if (value === null) return 0
  if (typeof value === 'boolean') return 1
  if (typeof value === 'number') return 2
  if (typeof value === 'string') return 5
  if (value instanceof StoredTimestamp) return 3
  if (value instanceof PendingTimestamp) return 4
  return isList(value) ? 6 : 7
}

/** 0 and -0 are equal here, and so are two NaN. */
export function compareValues(a: Value, b: Value): number {
  if (a === b) return 0
  if (typeof a === 'string' && typeof b === 'string') return compareUtf8(a, b)
  if (typeof a === 'number' && typeof b === 'number') return compareNumbers(a, b)
  if (typeof a === 'boolean' && typeof b === 'boolean') return Number(a) - Number(b)
  if (a instanceof StoredTimestamp && b instanceof StoredTimestamp) {
    return a.seconds - b.seconds || a.nanoseconds - b.nanoseconds
  }
  if (a instanceof PendingTimestamp && b instanceof PendingTimestamp) {
    return compareValues(a.estimate, b.estimate)
  }
  if (isList(a) && isList(b)) return compareLists(a, b)
  if (isMap(a) && isMap(b)) return compareLists(namesAndValues(a), namesAndValues(b))
  return typeRank(a) - typeRank(b)
}

function compareNumbers(a: number, b: number): number {
  if (a < b) return -1
  if (a > b) return 1
  return Number(Number.isNaN(b)) - Number(Number.isNaN(a))
}

export function compareLists(a: readonly Value[], b: readonly Value[]): number {
  const shared = Math.min(a.length, b.length)
  for (let index = 0; index < shared; index++) {
    const order = compareValues(a[index] as Value, b[index] as Value)
    if (order !== 0) return order
  }
  return a.length - b.length
}

function namesAndValues(fields: Fields): Value[] {
  return Object.entries(fields)
    .sort(([a], [b]) => compareUtf8(a, b))
    .flat()
}

/** Whether writing one over the other would change nothing: the order of keys is no change, -0 for 0 is. */
export function isSameValue(a: Value | undefined, b: Value | undefined): boolean {
  if (Object.is(a, b)) return true
  return typeof a === 'object' && typeof b === 'object' && hasSameContent(a, b)
}

function hasSameContent(a: Value, b: Value): boolean {
  if (isList(a)) {
    return isList(b) && a.length === b.length && a.every((item, index) => isSameValue(item, b[index]))
  }
  if (!isMap(a) || !isMap(b)) return compareValues(a, b) === 0

  const names = Object.keys(a)
  return (
    names.length === Object.keys(b).length && names.every((name) => isSameValue(a[name], fieldOf(b, name)))
  )
}
