import { router } from 'expo-router'
import { StyleSheet, View } from 'react-native'

import { DUE_NUDGE_TITLE, dueNudgeBody } from '@/core/expenses/dueNudge'
import { Button } from '@/ui/controls/Button'
import { IconTile } from '@/ui/icons/IconTile'
import { Card } from '@/ui/page/Card'
import { Amount } from '@/ui/text/Amount'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import type { DueNudge } from './useDueNudge'

export function DueNudgeCard({ nudge }: { nudge: DueNudge }) {
  const { c } = useTheme()
  return (
    <Card style={styles.card}>
      <View style={styles.head}>
        <IconTile name="bill-list" tone="warn" size={40} />
        <View style={styles.words}>
          <View style={styles.title}>
            <Text bold size={14} grow>
              {DUE_NUDGE_TITLE}
            </Text>
            <Amount value={nudge.total} tone={c.debt} size={14} />
          </View>
          <Muted size={12.5}>{dueNudgeBody(nudge.names)}</Muted>
        </View>
      </View>
      <View style={styles.buttons}>
        <Button onPress={() => router.push('/expenses')} style={styles.words}>
          سجّلها
        </Button>
        <Button variant="ghost" onPress={nudge.later} style={styles.words}>
          لاحقًا
        </Button>
      </View>
    </Card>
  )
}

const styles = StyleSheet.create({
  card: { gap: 10, padding: 14, paddingBottom: 12, borderRadius: 20 },
  head: { flexDirection: 'row', gap: 12 },
  words: { flex: 1 },
  buttons: { flexDirection: 'row', gap: 8 },
  title: { flexDirection: 'row', alignItems: 'baseline', gap: 8 },
})
