/** Saving a stamp or a signature. Of each kind, one at most is printed on every document. */
import { NO_ROWS } from '@/core/records/lists'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import type { StampRecord } from '@/core/settings/stamp'
import { isoTime } from '@/core/values/days'
import { getData, storedRow } from '@/store/state/snapshot'
import { requireUid, userDoc } from '@/store/writes/paths'
import { mergeDoc, putDoc } from '@/store/writes/primitives'

export async function saveStamp(stamp: StampRecord): Promise<RecordId> {
  requireUid()
  const {
    createdAt = stamp.createdAt ?? isoTime(),
    createdBy,
    createdByName,
  } = storedRow('stamps', stamp.id) ?? {}
  await putDoc('stamps', withoutAbsent({ ...stamp, createdAt, createdBy, createdByName }))
  if (stamp.isDefault) await unseatOtherDefaults(stamp)
  return stamp.id
}

async function unseatOtherDefaults({ id, kind }: StampRecord): Promise<void> {
  for (const other of getData().stamps ?? NO_ROWS) {
    if (other.isDefault && other.kind === kind && other.id !== id) {
      await mergeDoc(userDoc('stamps', other.id), { isDefault: undefined })
    }
  }
}
