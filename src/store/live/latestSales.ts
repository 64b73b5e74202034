/**
 * The sales of the last days, for a home that is drawn before the sales of years have been read. What is asked of
 * longer times waits for the lists themselves.
 */
import type { CollectionName, RecordOf } from '@/core/books'
import { addDays, isoDay, WEEK_DAYS } from '@/core/values/days'
import { getLatestDocs, query, sharedData, where } from '@/platform/database/database'
import { getData, publishData } from '@/store/state/snapshot'
import { shopUid, userCol } from '@/store/writes/paths'
import { recordOf } from './rowMirror'

export async function showLatestSales(shop: string): Promise<void> {
  const since = addDays(isoDay(), 1 - WEEK_DAYS)
  const invoices = await readSince(shop, 'invoices', 'date', since)
  // A payment is never older than its sale.
  const times = invoices?.map(({ createdAt = '' }) => createdAt).sort()
  const payments = times && (await readSince(shop, 'payments', 'createdAt', times[0] ?? since))
  if (!invoices || !payments || shopUid() !== shop || getData().invoices) return
  publishData({ latest: { since, invoices, payments } })
}

async function readSince<Name extends CollectionName>(
  shop: string,
  name: Name,
  field: 'date' | 'createdAt',
  from: string,
): Promise<RecordOf<Name>[] | undefined> {
  try {
    const found = await getLatestDocs(query(userCol(name, shop), where(field, '>=', from)))
    return found?.docs.flatMap((doc) => recordOf<RecordOf<Name>>(sharedData(doc)) ?? [])
  } catch {
    // A refusal is for the listeners of the lists to tell.
    return undefined
  }
}
