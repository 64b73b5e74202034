/** How much of the books no backup holds yet. */
import { type Books, COLLECTIONS, type CollectionName } from '@/core/books'
import { kept, NO_ROWS, type Rows } from '@/core/records/lists'
import type { IsoTime } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'

/** From this many changes on, the owner is reminded to take a backup. */
export const BACKUP_NUDGE = 25

/** Every sale touches the catalogue, which would count the same work twice. */
const UNCOUNTED: readonly CollectionName[] = ['catalog', 'categories']

export const COUNTED_COLLECTIONS: readonly CollectionName[] = COLLECTIONS.filter(
  (name) => !UNCOUNTED.includes(name),
)

/**
 * What the backup screen tells of: the everyday books, without the attachments and the traces of work that is counted
 * already. The reminder counts all.
 */
export const EVERYDAY_COLLECTIONS: readonly CollectionName[] = COUNTED_COLLECTIONS.slice(
  0,
  COUNTED_COLLECTIONS.indexOf('equipmentDays') + 1,
).filter((name) => name !== 'trail' && name !== 'documents')

type Written = Partial<Readonly<Record<'updatedAt' | 'createdAt' | 'deletedAt' | 'at', IsoTime>>>

export function writtenAt(record: Written): IsoTime | undefined {
  return record.updatedAt ?? record.createdAt ?? record.deletedAt ?? record.at
}

const countAfter = (moment: IsoTime, records: readonly Written[]) =>
  sumOf(records, (record) => ((writtenAt(record) ?? '') > moment ? 1 : 0))

type Tally = { moment?: IsoTime; count: number }

/** Of one list, for the moment that was last asked for. */
const tallyOf = kept<Written, Tally>(
  () => ({ count: 0 }),
  (tally, { gone, come }) => {
    const { moment } = tally
    if (moment !== undefined) tally.count += countAfter(moment, come) - countAfter(moment, gone)
    return tally
  },
)

function writtenSince(moment: IsoTime, records: Rows<Written>): number {
  const tally = tallyOf(records)
  if (tally.moment !== moment) Object.assign(tally, { moment, count: countAfter(moment, records ?? NO_ROWS) })
  return tally.count
}

/** Before the first backup, every record counts. */
export function unbackedChanges(
  books: Books,
  lastBackupAt?: IsoTime | null,
  counted: readonly CollectionName[] = COUNTED_COLLECTIONS,
): number {
  return sumOf(counted, (name) =>
    lastBackupAt ? writtenSince(lastBackupAt, books[name]) : (books[name]?.length ?? 0),
  )
}
