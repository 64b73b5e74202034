/** The bin as a live list. The store does not hold it: it is listened to only while a screen shows it. */
import { useEffect, useMemo, useState, useSyncExternalStore } from 'react'
import { demoTrashEdits, demoTrashItems, subscribeDemoTrash } from '@/books/frame/demoTrash'
import { NO_ROWS, type Rows } from '@/core/records/lists'
import type { TrashItem } from '@/core/trash/trashItem'
import { collection, getDb, limit, onSnapshot, orderBy, query } from '@/platform/database/database'
import type { Unsubscribe } from '@/platform/database/types'
import { useDemo } from '@/store/demo/demoMode'
import { subscribeShops } from '@/store/state/shopState'
import { getData } from '@/store/state/snapshot'
import { shopUid } from '@/store/writes/paths'

/** The latest deletion first; absent while it loads, and while it is not enabled. */
export function useTrash(enabled = true, most = 500): Rows<TrashItem> {
  const isDemo = useDemo()
  const stored = useStoredTrash(enabled && !isDemo, most)
  const demo = useDemoTrash(enabled && isDemo)
  return isDemo ? demo : stored
}

function useDemoTrash(enabled: boolean): Rows<TrashItem> {
  const edits = useSyncExternalStore(subscribeDemoTrash, demoTrashEdits, demoTrashEdits)
  return useMemo(() => (enabled ? demoTrashItems(edits, getData()) : undefined), [enabled, edits])
}

function useStoredTrash(enabled: boolean, most: number): Rows<TrashItem> {
  const shop = useSyncExternalStore(subscribeShops, shopUid, shopUid)
  const [answer, setAnswer] = useState<{ readonly shop: string; readonly items: readonly TrashItem[] }>()
  useEffect(() => {
    if (enabled && shop) return listenToTrash(shop, most, (items) => setAnswer({ shop, items }))
  }, [enabled, shop, most])
  // After a switch, the bin of the last business must not show for even one frame.
  return enabled && answer?.shop === shop ? answer?.items : undefined
}

function listenToTrash(shop: string, most: number, show: (items: readonly TrashItem[]) => void): Unsubscribe {
  return onSnapshot(
    query(collection(getDb(), 'users', shop, 'trash'), orderBy('deletedAt', 'desc'), limit(most)),
    ({ docs }) => {
      show(docs.map((document) => ({ ...document.data(), id: document.id }) as TrashItem))
    },
    () => show(NO_ROWS),
  )
}
