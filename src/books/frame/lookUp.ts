/** One record for a page that a link may open before its collection has loaded. */
import type { CollectionName, RecordOf } from '@/core/books'
import type { RecordId } from '@/core/records/record'
import { readDoc } from '@/store/live/reads'
import { hasLoaded, storedRow } from '@/store/state/snapshot'
import { shopUid, userDoc } from '@/store/writes/paths'

/** From the store, or from the database while the store cannot tell. */
export async function lookUp<Name extends CollectionName>(
  name: Name,
  id: RecordId,
): Promise<RecordOf<Name> | undefined> {
  if (hasLoaded(name)) return storedRow(name, id)
  if (!shopUid()) return undefined
  const record = (await readDoc(userDoc(name, id)))?.data()
  return record?.id ? (record as RecordOf<Name>) : undefined
}
