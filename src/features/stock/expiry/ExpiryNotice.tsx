import { router } from 'expo-router'
import { useDeferredValue } from 'react'

import { expiryCounts } from '@/core/stock/expiryWords'
import { useCapabilities } from '@/store/team/capabilities'
import { useExpirySummary } from '@/store/views/batches'
import { LineIcon } from '@/ui/icons/LineIcon'
import { NoticeCard } from '@/ui/panels/NoticeCard'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

/** How many products have expired or soon will, and the way to them. Takes no room while there is none. */
export function ExpiryNotice() {
  const { manageCatalogue } = useCapabilities()
  // The page that it stands on does not wait for the count, which goes through every batch once.
  const isCounting = useDeferredValue(true, false)
  return manageCatalogue && isCounting ? <Counts /> : null
}

function Counts() {
  const { c } = useTheme()
  const summary = useExpirySummary()
  const words = summary && expiryCounts(summary)
  if (!words) return null
  return (
    <NoticeCard
      icon="calendar-date"
      tone={summary.expired > 0 ? 'debt' : 'warn'}
      onPress={() => router.push('/expiry')}
    >
      <Text bold grow size={14}>
        {words.replace(' · ', '\n')}
      </Text>
      <LineIcon name="forward" color={c.muted} />
    </NoticeCard>
  )
}
