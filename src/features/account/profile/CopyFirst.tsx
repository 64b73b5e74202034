import { router } from 'expo-router'

import { Button } from '@/ui/controls/Button'
import { Card } from '@/ui/page/Card'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'

/** The way to a copy of the open books, for whoever is about to delete them. */
export function CopyFirst() {
  return (
    <Card style={{ gap: 10 }}>
      <Text role="heading" aria-level={2} bold>
        خذ نسخة أولًا
      </Text>
      <Muted>ملف واحد يحمل دفترك كاملًا. بعد الحذف لا يمكن استرجاع أي شيء إلا منه.</Muted>
      <Button variant="secondary" onPress={() => router.push('/settings/backup')}>
        تصدير نسخة احتياطية
      </Button>
    </Card>
  )
}
