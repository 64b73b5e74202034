import { router } from 'expo-router'
import { useDeferredValue } from 'react'
import { StyleSheet } from 'react-native'

import { expiryCounts } from '@/core/stock/expiryWords'
import { useCapabilities } from '@/store/team/capabilities'
import { useExpirySummary } from '@/store/views/batches'
import { IconTile } from '@/ui/icons/IconTile'
import { LineIcon } from '@/ui/icons/LineIcon'
import { Card } from '@/ui/page/Card'
import { RowPress } from '@/ui/rows/RecordRow'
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
    <Card style={styles.card}>
      <RowPress
        onPress={() => router.push('/expiry')}
        style={styles.row}
        pressedStyle={{ backgroundColor: c.cardAlt }}
      >
        <IconTile name="calendar-date" size={44} tone={summary.expired > 0 ? 'debt' : 'warn'} />
        <Text bold grow size={14}>
          {words.replace(' · ', '\n')}
        </Text>
        <LineIcon name="forward" color={c.muted} />
      </RowPress>
    </Card>
  )
}

const styles = StyleSheet.create({
  card: { padding: 0, borderRadius: 20, overflow: 'hidden' },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    minHeight: 64,
    paddingHorizontal: 14,
    paddingVertical: 10,
  },
})
