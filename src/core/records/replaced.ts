/** What imports have changed of a stored record, told on the record, so that taking one of them back restores it. */
import { NO_ROWS } from './lists'
import { type ImportMark, isOfImport, type RecordId, type StoredRecord, withoutAbsent } from './record'

/** Without a value there was none, or there is none now. */
type Detail = string | number | undefined

type Replacement = ImportMark & { readonly from?: Detail; readonly to?: Detail }

export type Replaced = {
  /** Of each detail, the imports that gave it a value, the latest first. Undoing one puts the former value back. */
  readonly replaced?: { readonly [detail: string]: readonly Replacement[] }
}

/** Each import may lie over the one before it. What an older one gave stays. */
export const IMPORTS_REMEMBERED = 5

const detailsOf = (record: object) => new Map<string, Detail>(Object.entries(record))

/** What imports gave and nobody has changed since, unless a later import did: that one would bring it back. */
export function standingReplacements(record: Replaced): readonly ImportMark[] {
  const now = detailsOf(record)
  return Object.entries(record.replaced ?? {}).flatMap(([detail, marks]) =>
    marks.filter(({ to }, at) => to === (at === 0 ? now.get(detail) : marks[at - 1]?.from)),
  )
}

/**
 * `stated` are the details that a row of the import names. One that says what an import before it said has a mark too, and stays
 * when that is undone. A second row of the same run keeps what stood there before the first. Whatever the run itself added had
 * nothing.
 */
export function replacedBy(
  mark: ImportMark,
  stored: StoredRecord & Replaced,
  stated: Readonly<Record<string, Detail>>,
): Replaced['replaced'] {
  if (isOfImport(mark.batch)(stored)) return stored.replaced
  const before = detailsOf(stored)
  const marked = Object.entries(stated).flatMap(([detail, to]) => {
    const [from, marks = NO_ROWS] = [before.get(detail), stored.replaced?.[detail]]
    const latest = marks[0]?.to === from ? marks[0] : undefined
    if (to === from && !latest) return NO_ROWS
    const isSameRun = latest?.batch === mark.batch
    const replacement = withoutAbsent({ ...mark, from: isSameRun ? latest.from : from, to })
    const earlier = isSameRun ? marks.slice(1) : marks
    return [[detail, [replacement, ...earlier].slice(0, IMPORTS_REMEMBERED)] as const]
  })
  return marked.length > 0 ? { ...stored.replaced, ...Object.fromEntries(marked) } : stored.replaced
}

/** What changes of the record with an import undone: nothing where others have changed all that it gave. */
export function detailsWithout(batch: RecordId, record: Replaced) {
  if (!standingReplacements(record).some((mark) => mark.batch === batch)) return undefined
  const now = detailsOf(record)
  const details = Object.entries(record.replaced ?? {}).map(([detail, marks]) => {
    return { detail, ...without(batch, now.get(detail), marks) }
  })
  const changed = details.filter(({ detail, value }) => value !== now.get(detail))
  const marked = details.filter(({ marks }) => marks.length > 0)
  return {
    ...Object.fromEntries(changed.map(({ detail, value }) => [detail, value])),
    replaced:
      marked.length > 0 ? Object.fromEntries(marked.map(({ detail, marks }) => [detail, marks])) : undefined,
  }
}

type Given = { readonly value: Detail; readonly marks: readonly Replacement[] }

/** What a later import replaced is then what stood there before this one. */
function without(batch: RecordId, value: Detail, [latest, ...earlier]: readonly Replacement[]): Given {
  if (!latest) return { value, marks: NO_ROWS }
  if (latest.batch === batch) return without(batch, latest.to === value ? latest.from : value, earlier)
  const { value: from, marks } = without(batch, latest.from, earlier)
  return { value, marks: [withoutAbsent({ ...latest, from }), ...marks] }
}
