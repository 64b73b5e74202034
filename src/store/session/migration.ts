/** Moves the books that an early version kept on the device into the user's own business, once. */
import { withoutAbsent } from '@/core/records/record'
import { getDocsFromServer, limit, query } from '@/platform/database/database'
import { kv } from '@/platform/device/kv'
import { readFlagKey, readKey, writeFlagKey, writeKey } from '@/store/base/deviceKeys'
import { batchPut, commitInBatches } from '@/store/writes/batch'
import { currentUid, settingsDoc, shopUid, userCol } from '@/store/writes/paths'
import { mergeDoc } from '@/store/writes/primitives'
import { deleteLegacyData, LEGACY_COLLECTIONS, type LegacyData, readLegacyData } from './legacyData'

/** The old books name no owner, so they count as those of the first user who was checked on this device. */
const OWNER_KEY = 'sabrel-legacy-owner'

const MIGRATED_PREFIX = 'sabrel-migrated-'

export function migratedKey(uid: string): string {
  return MIGRATED_PREFIX + uid
}

export function isMigrated(uid: string): boolean {
  return readFlagKey(migratedKey(uid))
}

/** Never fails: an attempt that does not get through leaves no mark, and the next sign-in tries again. */
export async function migrateLocalIfNeeded(uid: string): Promise<void> {
  if (isMigrated(uid)) return
  try {
    const hasBooks = await hasInvoicesOnServer(uid)
    const isHis = claimLegacyBooks(uid)
    const legacy = isHis && !hasBooks ? await readLegacyData() : null
    if (legacy) await moveIn(uid, legacy)
    // Before the deletion, so that one that fails never leads to a second move.
    writeFlagKey(migratedKey(uid))
    if (legacy) await deleteLegacyData()
  } catch {
    // Most often there is no line, and the books open all the same.
  }
}

/** One is enough to know, and the books wait for this answer. */
async function hasInvoicesOnServer(uid: string): Promise<boolean> {
  return !(await getDocsFromServer(query(userCol('invoices', uid), limit(1)))).empty
}

function claimLegacyBooks(uid: string): boolean {
  const checkedEarlier = kv.keys().find((key) => key.startsWith(MIGRATED_PREFIX))
  const owner = readKey(OWNER_KEY) ?? checkedEarlier?.slice(MIGRATED_PREFIX.length) ?? uid
  writeKey(OWNER_KEY, owner)
  return owner === uid
}

async function moveIn(uid: string, legacy: LegacyData): Promise<void> {
  if (legacy.settings) {
    assertInOwnBusiness(uid)
    await mergeDoc(settingsDoc(), withoutAbsent({ ...legacy.settings, key: 'app', onboarded: true }))
  }
  assertInOwnBusiness(uid)
  const rows = LEGACY_COLLECTIONS.flatMap((name) => legacy[name].map((record) => ({ name, record })))
  await commitInBatches(rows, (writes, { name, record }) => batchPut(writes, name, record))
}

/** Writes go to whichever business is open, and that may have changed during any wait. */
function assertInOwnBusiness(uid: string): void {
  if (currentUid() !== uid || shopUid() !== uid) throw new Error('Another business has been opened')
}
