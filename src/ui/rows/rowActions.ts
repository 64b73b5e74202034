/** The actions that many kinds of record share, so that they read and behave alike on every list. */
import { whatsappLink } from '@/core/messaging/whatsappLink'
import { toLatinDigits } from '@/core/values/typedNumbers'
import { showAlert } from '@/platform/device/alerts'
import { openLink } from '@/platform/device/links'
import { alertRefusal } from '@/ui/notices/refusals'
import type { RowAction } from './rowRecord'

/** None for a phone without digits. */
export function callAction(phone?: string): RowAction[] {
  const dialled = toLatinDigits(phone ?? '').replace(/[^\d+]/g, '')
  if (!/\d/.test(dialled)) return []
  return [
    {
      key: 'call',
      label: 'اتصال',
      icon: 'phone-calling',
      tone: 'paid',
      onPress: () => openLink(`tel:${dialled}`),
    },
  ]
}

/** None without a phone. */
export function whatsappAction(phone?: string, text = '', label = 'واتساب'): RowAction[] {
  if (!phone?.trim()) return []
  const onPress = () => openLink(whatsappLink(text, phone))
  return [{ key: 'whatsapp', label, short: 'واتساب', icon: 'chat-round-line', tone: 'paid', onPress }]
}

export function editAction(onPress: () => void, label = 'تعديل'): RowAction {
  return { key: 'edit', label, short: 'تعديل', icon: 'pen-new-square', tone: 'neutral', onPress }
}

export function deleteAction(onPress: () => void, label = 'حذف'): RowAction {
  return { key: 'delete', label, short: 'حذف', icon: 'trash-bin-trash', destructive: true, onPress }
}

/** Asks, then deletes, and tells when that failed. `after` runs only when it worked. */
export function confirmDelete(
  title: string,
  message: string,
  run: () => Promise<unknown>,
  after?: () => void,
  failure = 'تعذّر الحذف',
): void {
  const remove = async () => {
    try {
      await run()
      after?.()
    } catch (error) {
      alertRefusal(error, failure)
    }
  }
  showAlert({
    title,
    message,
    buttons: [
      { text: 'إلغاء', style: 'cancel' },
      { text: 'نعم، احذف', style: 'destructive', onPress: remove },
    ],
  })
}
