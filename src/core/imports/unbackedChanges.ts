/** How much of the books no backup holds yet. */
import { type Books, COLLECTIONS, type CollectionName } from '@/core/books'
import type { Rows } from '@/core/records/lists'
import type { IsoTime } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'

/** From this many changes on, the owner is reminded to take a backup. */
export const BACKUP_NUDGE = 25

/** Every sale touches the catalogue, which would count the same work twice. */
const UNCOUNTED: readonly CollectionName[] = ['catalog', 'categories']

export const COUNTED_COLLECTIONS: readonly CollectionName[] = COLLECTIONS.filter(
  (name) => !UNCOUNTED.includes(name),
)

type Written = Partial<Readonly<Record<'updatedAt' | 'createdAt' | 'deletedAt' | 'at', IsoTime>>>

export function writtenAt(record: Written): IsoTime | undefined {
  return record.updatedAt ?? record.createdAt ?? record.deletedAt ?? record.at
}

function writtenSince(records: Rows<Written>, moment: IsoTime): number {
  return sumOf(records, (record) => ((writtenAt(record) ?? '') > moment ? 1 : 0))
}

/** Before the first backup, every record counts. */
export function unbackedChanges(books: Books, lastBackupAt?: IsoTime | null): number {
  return sumOf(COUNTED_COLLECTIONS, (name) =>
    lastBackupAt ? writtenSince(books[name], lastBackupAt) : (books[name]?.length ?? 0),
  )
}
