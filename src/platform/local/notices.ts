import { type AlertButton, showAlert } from '@/platform/device/alerts'

/** The built-in backend has no mail and no WhatsApp. What it would send, the device shows. */
export function showServiceNotice(message: string, buttons?: readonly AlertButton[]): void {
  showAlert({ title: 'رسالة من الخدمة المدمجة', message, buttons })
}
