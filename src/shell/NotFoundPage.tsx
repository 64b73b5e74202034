/*
 * Tells that an address leads nowhere; `replace` keeps Back from returning to it.
 */
import { router } from 'expo-router'

import { DeadEnd } from './DeadEnd'

export function NotFoundPage() {
  return (
    <DeadEnd
      picture="zoom"
      title="هذه الصفحة غير موجودة"
      body="ربما تغيّر الرابط أو لم يُكتب كاملًا."
      action="الرئيسية"
      onAction={() => router.replace('/')}
    />
  )
}
