import { demoTrashEdits, demoTrashItems } from '@/books/frame/demoTrash'
import type { RecordId } from '@/core/records/record'
import type { TrashItem } from '@/core/trash/trashItem'
import { collection, getDb, getDocs, query, where } from '@/platform/database/database'
import { isDemo } from '@/store/demo/demoMode'
import { getData } from '@/store/state/snapshot'
import { requireShopUid } from '@/store/writes/paths'

/** All that one run put into the bin and is still there. The list on screen ends after some hundreds. */
export async function itemsOfGroup(groupId: RecordId): Promise<readonly TrashItem[]> {
  if (isDemo()) {
    return demoTrashItems(demoTrashEdits(), getData()).filter((item) => item.groupId === groupId)
  }
  const bin = collection(getDb(), 'users', requireShopUid(), 'trash')
  const { docs } = await getDocs(query(bin, where('groupId', '==', groupId)))
  return docs.map((document) => ({ ...document.data(), id: document.id }) as TrashItem)
}
