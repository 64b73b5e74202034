import { showAlert } from '@/platform/device/alerts'
import { HAS_SERVER } from '@/platform/settings'

/** Whether a link is still to be sent once the user knows that, without a server, it opens in this browser alone. */
export function wantsLink(): Promise<boolean> {
  if (HAS_SERVER) return Promise.resolve(true)
  return new Promise((resolve) =>
    showAlert({
      title: 'يفتح الرابط في هذا المتصفح وحده',
      message: 'دفاترك محفوظة على هذا الجهاز ولا خادم لها، فلن يفتح الرابط على جهاز آخر.',
      buttons: [
        { text: 'إلغاء', style: 'cancel', onPress: () => resolve(false) },
        { text: 'شارك الرابط', onPress: () => resolve(true) },
      ],
      onDismiss: () => resolve(false),
    }),
  )
}
