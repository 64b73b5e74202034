/** The stamps that say who wrote a record, and when. */
import type { BusinessCollection } from '@/core/books'
import { type StoredRecord, withoutAbsent } from '@/core/records/record'
import { isoTime } from '@/core/values/days'
import { currentActor } from './paths'
import { rowBeforeWrite } from './storedRows'

/** The record as the actor writes it now. Who made it, when, and by which import outlive every rewrite. */
export function attributed<Row extends StoredRecord>(name: BusinessCollection, record: Row): Row {
  const actor = currentActor()
  if (!actor) return record

  const stored = rowBeforeWrite(name, record.id)
  const stamps = withoutAbsent({
    createdBy: record.createdBy ?? stored?.createdBy ?? actor.uid,
    createdByName: record.createdByName ?? stored?.createdByName ?? actor.name,
    createdAt: record.createdAt ?? stored?.createdAt,
    imported: record.imported ?? stored?.imported,
    updatedAt: stored && isoTime(),
  })
  // The name is set even where the actor has none, so that an earlier writer's does not stay beside his uid.
  return Object.assign({}, record, stamps, { updatedBy: actor.uid, updatedByName: actor.name })
}

/** Of the stamps, those that every write sets anew. */
export function isWriteStamp(field: string): boolean {
  return field === 'updatedAt' || field === 'updatedBy' || field === 'updatedByName'
}

/**
 * A record of a backup with the stamps that it has there: a fresh time would make the whole book count as
 * changed since that backup. Only where the file names no author does the actor stand in.
 */
export function attributedAsFiled<Row extends StoredRecord>(record: Row): Row {
  const actor = currentActor()
  if (!actor) return record
  return Object.assign(
    {},
    record,
    record.createdBy ? {} : { createdBy: actor.uid, createdByName: actor.name },
    record.updatedBy ? {} : { updatedBy: actor.uid, updatedByName: actor.name },
  )
}
