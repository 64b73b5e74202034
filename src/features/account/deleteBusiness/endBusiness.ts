import { clearLocalSync } from '@/features/notifications/localSync'
import { cancelReminders } from '@/features/notifications/syncReminders'
import { expectBusinessGone } from '@/store/session/memberships'
import { afterBusinessDeleted } from '@/store/session/ownBusinesses'
import { deleteBusiness } from '@/store/webService/businesses'
import { shopUid } from '@/store/writes/paths'

/** Deletes the open business and opens the next one. When the service refuses, nothing has changed. */
export async function endBusiness(typedName: string): Promise<void> {
  const shop = shopUid()
  await deleteBusiness(typedName)
  // Meanwhile he may have opened another one, and stays there.
  if (shopUid() === shop) afterBusinessDeleted()
  else expectBusinessGone(undefined)
  // It is gone whatever happens now, so nothing more is reported as a failure.
  await cancelReminders().catch(() => undefined)
  // Last, or a pass that was under way would write it again.
  if (shop) clearLocalSync(shop)
}
