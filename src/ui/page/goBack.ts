import { type Href, router } from 'expo-router'

import { stepBack } from '@/platform/device/leaving'

/** Goes back, or to `otherwise` when a link opened this page with nothing behind it. */
export function goBack(otherwise: Href = '/home'): void {
  if (router.canGoBack()) router.back()
  else if (!stepBack()) router.replace(otherwise)
}
