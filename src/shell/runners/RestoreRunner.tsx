import { useEffect } from 'react'

import { resumeRestore } from '@/books/imports/backup/restore'
import { useShopState } from '@/store/state/shopState'
import { useCapabilities } from '@/store/team/capabilities'
import { useSetting } from '@/store/views/settings'
import { reasonOf } from '@/store/writes/refusalCode'
import { changeRestore, restoreNote, useRestoreAtWork } from '@/store/writes/restoreNote'

const STOPPED = 'انقطع الاتصال، أو لم يقبل الخادم ما يُكتب.'

/** Goes on with a restore that was cut off on this device, and clears away what one has left here. Draws nothing. */
export function RestoreRunner() {
  const { activeShopUid: shop } = useShopState()
  const { wipeLedger } = useCapabilities()
  const hasMark = useSetting('restoring') !== undefined
  const { attempts } = useRestoreAtWork()

  // biome-ignore lint/correctness/useExhaustiveDependencies: a mark that appears and another try start it again
  useEffect(() => {
    if (!shop || !wipeLedger || restoreNote(shop) !== 'laid') return
    changeRestore({ stoppedBy: undefined })
    resumeRestore(shop).catch((error) => {
      console.warn('[backup] a restore has stopped', (error as Error).name)
      changeRestore({ stoppedBy: reasonOf(error, STOPPED) })
    })
  }, [shop, wipeLedger, hasMark, attempts])
  return null
}
