/** A merge is not stamped by itself. One that counts as an edit of its record carries these fields. */
import { type Attribution, withoutAbsent } from '@/core/records/record'
import { isoTime } from '@/core/values/days'
import { currentActor } from '@/store/writes/paths'

export function updateStamp(): Pick<Attribution, 'updatedAt' | 'updatedBy' | 'updatedByName'> {
  const actor = currentActor()
  return withoutAbsent({ updatedAt: isoTime(), updatedBy: actor?.uid, updatedByName: actor?.name })
}
