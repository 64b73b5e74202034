import { useDemo } from '@/store/demo/demoMode'
import { useSetting } from '@/store/views/settings'
import { type SyncView, useSyncView } from '@/store/views/syncView'

/** The sync status as it bears on the open business: with its closed period, and hidden in a demo. */
export function useBusinessSync(): SyncView {
  return useSyncView(useSetting('booksClosedThrough'), useDemo())
}
