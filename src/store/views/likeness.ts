/** Whether a value that was built anew says what the one before it said, so that the older one can stay. */
import { isPlainMap } from '@/core/values/plainMap'

/** Looks `depth` levels into lists, maps and plain objects. What lies deeper must be the very same value. */
export function isAlike(a: unknown, b: unknown, depth: number): boolean {
  if (Object.is(a, b)) return true
  if (depth === 0) return false
  if (Array.isArray(a) && Array.isArray(b)) {
    return a.length === b.length && a.every((item, at) => isAlike(item, b[at], depth - 1))
  }
  if (a instanceof Map && b instanceof Map) {
    return isAlike([...a.keys()], [...b.keys()], 1) && isAlike([...a.values()], [...b.values()], depth)
  }
  if (!isPlainMap(a) || !isPlainMap(b)) return false
  const keys = Object.keys(a)
  return (
    keys.length === Object.keys(b).length &&
    keys.every((key) => key in b && isAlike(a[key], b[key], depth - 1))
  )
}
