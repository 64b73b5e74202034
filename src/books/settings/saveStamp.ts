/** Saving and deleting a stamp or a signature. Of each kind, one at most is printed on every document. */
import { together } from '@/books/frame/together'
import { inTurn, pinBusiness } from '@/books/frame/turns'
import { NO_ROWS } from '@/core/records/lists'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import type { StampRecord } from '@/core/settings/stamp'
import { isoTime } from '@/core/values/days'
import { getData, storedRow } from '@/store/state/snapshot'
import { deleteAsset, uploadAsset } from '@/store/webService/assets'
import { batchMerge, batchPut } from '@/store/writes/batch'
import { requireUid } from '@/store/writes/paths'
import { removeDoc } from '@/store/writes/primitives'
import { refuseWhileViewing } from '@/store/writes/viewAs'

export function saveStamp(stamp: StampRecord): Promise<RecordId> {
  return inTurn(async () => {
    requireUid()
    const {
      createdAt = stamp.createdAt ?? isoTime(),
      createdBy,
      createdByName,
    } = storedRow('stamps', stamp.id) ?? {}
    await together((writes) => {
      batchPut(writes, 'stamps', withoutAbsent({ ...stamp, createdAt, createdBy, createdByName }))
      for (const { id } of stamp.isDefault ? otherDefaults(stamp) : NO_ROWS) {
        batchMerge(writes, 'stamps', id, { isDefault: undefined })
      }
    })
    return stamp.id
  })
}

/** Its picture is stored first, during which another business may be opened. */
export async function addStamp(dataUrl: string, stamp: Omit<StampRecord, 'assetId'>): Promise<RecordId> {
  refuseWhileViewing()
  const assertSameBusiness = pinBusiness()
  const assetId = await uploadAsset(dataUrl)
  assertSameBusiness()
  return saveStamp({ ...stamp, assetId })
}

/** Its picture goes with it. What was printed with it stays as it is. */
export async function deleteStamp({ id, assetId }: StampRecord): Promise<void> {
  await inTurn(() => removeDoc('stamps', id))
  void deleteAsset(assetId)
}

function otherDefaults({ id, kind }: StampRecord): StampRecord[] {
  return (getData().stamps ?? NO_ROWS).filter(
    (other) => other.isDefault && other.kind === kind && other.id !== id,
  )
}
