/** For tests: the open business's trash as the server holds it. */
import type { TrashItem } from '@/core/trash/trashItem'
import { privilegedDb } from '@/platform/local/database/deviceServer'
import { writesAnswered } from '@/store/testing/testBusiness'
import { requireShopUid } from '@/store/writes/paths'

export async function storedTrash(): Promise<TrashItem[]> {
  await writesAnswered()
  const found = await privilegedDb.read((documents) => documents.list(`users/${requireShopUid()}/trash`))
  return found.map(({ data }) => data as TrashItem)
}
