/*
 * Asks before a removal and runs `remove` once the destructive button is pressed; a rejection is
 * caught and shown as an alert.
 */
import { showAlert } from '@/platform/device/alerts'
import { alertRefusal } from '@/ui/notices/refusals'

export function askToDelete(title: string, message: string, remove: () => Promise<void>): void {
  const run = () => remove().catch((error) => alertRefusal(error, 'تعذّر الحذف'))
  showAlert({
    title,
    message,
    buttons: [
      { text: 'رجوع', style: 'cancel' },
      { text: 'احذف', style: 'destructive', onPress: run },
    ],
  })
}
