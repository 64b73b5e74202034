/** The maps of stored data, told from lists and from objects whose content their fields do not tell, such as dates. */

export type PlainMap = Readonly<Record<string, unknown>>

export function isPlainMap(value: unknown): value is PlainMap {
  if (typeof value !== 'object' || value === null) return false
  // Not compared with `Object.prototype`, so that the objects of another realm count too.
  const prototype = Object.getPrototypeOf(value)
  return prototype === null || Object.getPrototypeOf(prototype) === null
}
