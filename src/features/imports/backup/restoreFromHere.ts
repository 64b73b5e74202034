import { importBackup } from '@/books/imports/backup/importBackup'
import { showAlert } from '@/platform/device/alerts'
import { discardFile } from '@/platform/device/files'
import { alertRefusal } from '@/ui/notices/refusals'
import { chooseBackup } from './chooseBackup'
import { countsText } from './counts'

/**
 * For a business whose restore was begun on a device that is gone: its books open again only with another restore.
 * Fails where the chosen file is no backup.
 */
export async function restoreFromHere(): Promise<void> {
  const chosen = await chooseBackup()
  if (!chosen) return
  const forget = () => discardFile(chosen.file)
  const restore = () =>
    importBackup(chosen.file)
      .catch((error) => alertRefusal(error, 'تعذّرت الاستعادة'))
      .finally(forget)
  showAlert({
    title: 'استعادة هذا الملف؟',
    message: `فيه ${countsText(chosen.summary)}. افعل هذا فقط إن لم يعد الجهاز الذي بدأ الاستعادة يعمل.`,
    buttons: [
      { text: 'إلغاء', style: 'cancel', onPress: forget },
      { text: 'استعد', style: 'destructive', onPress: restore },
    ],
  })
}
