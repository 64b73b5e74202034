/** What an import has changed of a stored record, told on the record, so that taking the import back restores it. */
import { type ImportMark, type StoredRecord, withoutAbsent } from './record'

/** Without a value there was none, or there is none now. */
type Detail = string | number | undefined

export type Replaced = {
  /** Of each detail, the last import that gave it another value. Undoing it puts the former one back. */
  readonly replaced?: {
    readonly [detail: string]: ImportMark & { readonly from?: Detail; readonly to?: Detail }
  }
}

const detailsOf = (record: object) => new Map<string, Detail>(Object.entries(record))

/** What an import replaced and nobody has changed since. */
export function standingReplacements(record: Replaced) {
  const now = detailsOf(record)
  return Object.entries(record.replaced ?? {}).flatMap(([detail, mark]) =>
    mark.to === now.get(detail) ? { detail, mark } : [],
  )
}

/** A second row of the same run keeps what stood there before the first. Whatever the run itself added had nothing. */
export function replacedBy(
  mark: ImportMark,
  stored: StoredRecord & Replaced,
  details: Readonly<Record<string, Detail>>,
): Replaced['replaced'] {
  if (stored.imported?.batch === mark.batch) return stored.replaced
  const before = detailsOf(stored)
  const changed = Object.entries(details).filter(([detail, to]) => to !== before.get(detail))
  if (changed.length === 0) return stored.replaced
  const marks = changed.map(([detail, to]) => {
    const earlier = stored.replaced?.[detail]
    const from = earlier?.batch === mark.batch ? earlier.from : before.get(detail)
    return [detail, withoutAbsent({ ...mark, from, to })]
  })
  return { ...stored.replaced, ...Object.fromEntries(marks) }
}
