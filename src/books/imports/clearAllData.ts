/** Empties the books of the open business. Its trash, its team, its members' counters and its audit trail stay. */
import { pinBusiness } from '@/books/frame/turns'
import { BUSINESS_COLLECTIONS, type BusinessCollection } from '@/core/books'
import type { RecordId } from '@/core/records/record'
import type { StoredSettings } from '@/core/settings/settings'
import { getDocsFromServer } from '@/platform/database/database'
import { demoList } from '@/store/demo/demoBooks'
import { isDemo } from '@/store/demo/demoMode'
import { isInPersonalSpace } from '@/store/live/personalSpace'
import { batchDelete, commitInBatches } from '@/store/writes/batch'
import { requireShopUid, requireUid, settingsDoc, userCol } from '@/store/writes/paths'
import { putAt, removeAt } from '@/store/writes/primitives'
import { whileReplacingBooks } from '@/store/writes/replacingBooks'
import { refuseWhileViewing } from '@/store/writes/viewAs'

/** A wallet stays one: as a business it would ask for the shop's name, and refuse the wallet's own backup. */
const NEW_WALLET: StoredSettings = { key: 'app', businessType: 'personal', onboarded: true }

export type StoredDocument = { readonly name: BusinessCollection; readonly id: RecordId }

/** Needs a line. Everything is listed before anything is deleted, so a failure leaves the books whole. */
export async function clearAllData(): Promise<void> {
  refuseWhileViewing()
  requireUid()
  const shop = requireShopUid()
  const isWallet = isInPersonalSpace()
  const assertSameBusiness = pinBusiness()
  await whileReplacingBooks(async () => {
    const documents = await allDocuments(shop)
    // Deletions go to whichever business is open, and the listing may have taken a while.
    assertSameBusiness()
    await commitInBatches(documents, (writes, { name, id }) => batchDelete(writes, name, id))
    await (isWallet ? putAt(settingsDoc(shop), NEW_WALLET) : removeAt(settingsDoc(shop)))
  })
}

export async function allDocuments(shop: string): Promise<readonly StoredDocument[]> {
  return (await Promise.all(BUSINESS_COLLECTIONS.map((name) => documentsIn(name, shop)))).flat()
}

/** From the server, as the cache need not hold all; by the documents' own ids, as a leftover stub has no other. */
async function documentsIn(name: BusinessCollection, shop: string): Promise<StoredDocument[]> {
  const collection = userCol(name, shop)
  const documents = isDemo() ? demoList(collection.path) : (await getDocsFromServer(collection)).docs
  return documents.map(({ id }) => ({ name, id: String(id) }))
}
