/** Writing the trail: a note for every deleted record, taken away again when the record comes back. */
import { activityLabel } from '@/core/activity/labels'
import type { CollectionName, RecordOf } from '@/core/books'
import { NO_ROWS } from '@/core/records/lists'
import { newId, type RecordId, withoutAbsent } from '@/core/records/record'
import type { TrailEntry } from '@/core/records/trail'
import { isoTime } from '@/core/values/days'
import type { WriteBatch } from '@/platform/database/types'
import { getData } from '@/store/state/snapshot'
import { batchDelete, batchPut } from '@/store/writes/batch'
import { currentActor, requireUid } from '@/store/writes/paths'

type TrailNotes = Pick<
  TrailEntry,
  'correction' | 'purchase' | 'supplier' | 'untied' | 'entries' | 'mergedInto' | 'mergedIds'
>

export function trailDelete<Name extends CollectionName>(
  writes: WriteBatch,
  coll: Name,
  row: RecordOf<Name>,
  more: TrailNotes = {},
): void {
  const actor = currentActor()
  const entry: TrailEntry = {
    id: newId(),
    at: isoTime(),
    by: actor?.uid ?? requireUid(),
    byName: actor?.name,
    action: 'delete',
    coll,
    docId: row.id,
    label: activityLabel(coll, row, getData()).label,
    ...more,
  }
  batchPut(writes, 'trail', withoutAbsent(entry))
}

export function deleteWithTrail<Name extends CollectionName>(
  writes: WriteBatch,
  coll: Name,
  row: RecordOf<Name>,
  more?: TrailNotes,
): void {
  batchDelete(writes, coll, row.id)
  trailDelete(writes, coll, row, more)
}

/** The name under which the features leave a trail for the records that they delete themselves. */
export const recordDeleteTrail = trailDelete

/** The record no longer counts as deleted; for an expense, its schedule may count the run as recorded again. */
export function untrail(
  writes: WriteBatch,
  coll: CollectionName,
  docId: RecordId,
  isUndone: (entry: TrailEntry) => boolean = () => true,
): void {
  const notes = (getData().trail ?? NO_ROWS).filter((entry) => entry.docId === docId && entry.coll === coll)
  for (const { id } of notes.filter(isUndone)) batchDelete(writes, 'trail', id)
}
