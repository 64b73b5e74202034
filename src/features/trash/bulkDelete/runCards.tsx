/** What is shown of a deletion of several records while it runs, and after it. */
import { router } from 'expo-router'
import { StyleSheet, View } from 'react-native'

import type { BulkDeleteResult, BulkProgress } from '@/books/trash/bulkDelete'
import { Button } from '@/ui/controls/Button'
import { TextLink } from '@/ui/forms/TextLink'
import { Card } from '@/ui/page/Card'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { resultSections } from './resultSections'

export function ProgressCard({ progress, onStop }: { progress: BulkProgress; onStop: () => void }) {
  const { done, total, label } = progress
  const { c } = useTheme()
  return (
    <Card style={styles.card}>
      <Text bold>{`جارٍ الحذف… ${done} من ${total}`}</Text>
      <View
        role="progressbar"
        aria-label="تقدّم الحذف"
        aria-valuemin={0}
        aria-valuemax={total}
        aria-valuenow={done}
        style={[styles.track, { backgroundColor: c.paperAlt }]}
      >
        <View style={{ flex: done, backgroundColor: c.accent }} />
        <View style={{ flex: total - done }} />
      </View>
      <Muted size={12} numberOfLines={1}>
        {label || '…'}
      </Muted>
      <Button variant="secondary" onPress={onStop}>
        إيقاف
      </Button>
    </Card>
  )
}

export function ResultCard({ result }: { result: BulkDeleteResult }) {
  const { c } = useTheme()
  return (
    <Card role="status" aria-live="polite" style={styles.card}>
      {resultSections(result).map(({ title, tone, lines }) => (
        <View key={title}>
          <Text bold size={14} tone={c[tone]}>
            {title}
          </Text>
          {lines && <Muted size={12.5}>{lines.join('\n')}</Muted>}
        </View>
      ))}
      {result.deleted.length > 0 && (
        <TextLink label="افتح سلة المحذوفات" onPress={() => router.push('/trash')} />
      )}
    </Card>
  )
}

const styles = StyleSheet.create({
  card: { gap: 8 },
  track: { flexDirection: 'row', height: 6, borderRadius: 3, overflow: 'hidden' },
})
