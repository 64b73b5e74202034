/*
 * Asks before deleting: remove runs only from the destructive button, and its failure is shown as
 * an alert, not left unhandled.
 */
import { showAlert } from '@/platform/device/alerts'
import { alertRefusal } from '@/ui/notices/refusals'

export function askToDelete(name: string, message: string, remove: () => Promise<void>): void {
  const run = () => remove().catch((error) => alertRefusal(error, 'تعذّر الحذف'))
  showAlert({
    title: `حذف «${name}»؟`,
    message,
    buttons: [
      { text: 'رجوع', style: 'cancel' },
      { text: 'احذف', style: 'destructive', onPress: run },
    ],
  })
}
