/*
 * Runs the restore and the purge of trash items with one busy state and one set of result lines
 * between them. A restore starts at once, while a purge must first be agreed to in an alert. Both
 * then go through the same reporting step, which stores the lines of the result, or a single line
 * with the reason if the action throws.
 */
import { useState } from 'react'
import { purgeTrash } from '@/books/trash/purgeTrash'
import { restoreTrash } from '@/books/trash/restoreTrash'
import { NO_ROWS } from '@/core/records/lists'
import type { TrashItem } from '@/core/trash/trashItem'
import { counted, NOUNS } from '@/core/values/counted'
import { showAlert } from '@/platform/device/alerts'
import { useCapabilities } from '@/store/team/capabilities'
import { reasonOf } from '@/store/writes/refusalCode'
import { useOneAtATime } from '@/ui/forms/useOneAtATime'
import { purgeLines, restoreLines } from './trashWords'

/** Restoring and purging, one at a time. `lines` tell how the last of them went. */
export function useTrashActions() {
  const can = useCapabilities()
  const { isBusy, run } = useOneAtATime()
  // The old lines stay while the next action runs, and are replaced as a whole when it ends.
  const [lines, setLines] = useState<readonly string[]>(NO_ROWS)

  // Takes a function and not a promise, so that the work does not start before `run` calls it.
  const report = (action: () => Promise<string[]>, failure: string) =>
    run(async () => {
      try {
        setLines(await action())
      } catch (error) {
        setLines([reasonOf(error, failure)])
      }
    })

  const restore = (items: readonly TrashItem[]) =>
    report(() => restoreTrash(items, can).then(restoreLines), 'تعذّرت الاستعادة.')

  const purge = (items: readonly TrashItem[]) =>
    report(() => purgeTrash(items, can).then(purgeLines), 'تعذّر الحذف.')

  const askToPurge = (items: readonly TrashItem[]) =>
    showAlert({
      title: `حذف ${counted(items.length, NOUNS.document)} نهائيًا الآن؟`,
      message: 'لا استعادة بعده. يبقى رقم كل مستند في «الأرقام الملغاة».',
      buttons: [
        { text: 'إلغاء', style: 'cancel' },
        { text: 'احذف نهائيًا', style: 'destructive', onPress: () => purge(items) },
      ],
    })

  return { isBusy, lines, restore, askToPurge }
}
