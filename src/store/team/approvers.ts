/** Who has a PIN to approve with. The service keeps this list; a phone only reads it. */

import { readDoc } from '@/store/live/reads'
import { refAt, requireShopUid } from '@/store/writes/paths'

/** Absent when neither the server nor this phone's copy can tell. */
export async function hasAnyApprover(): Promise<boolean | undefined> {
  const approvers = await readDoc(refAt('approvers', requireShopUid()))
  return approvers && Object.keys(approvers.data()?.people ?? {}).length > 0
}
