/** What is shown of a deletion of several records while it runs, and after it. */
import { router } from 'expo-router'
import { StyleSheet, View } from 'react-native'

import type { BulkDeleteResult, BulkProgress } from '@/books/trash/bulkDelete'
import { TextLink } from '@/ui/forms/TextLink'
import { RunProgress } from '@/ui/notices/RunProgress'
import { Card } from '@/ui/page/Card'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { resultSections } from './resultSections'

/**
 * The label of the current progress is the body of the notice. It is empty when a run starts,
 * before the first report replaces it.
 */
export function ProgressCard({ progress, onStop }: { progress: BulkProgress; onStop: () => void }) {
  const { done, total, label } = progress
  return (
    <RunProgress title="جارٍ الحذف…" label="تقدّم الحذف" done={done} total={total} onStop={onStop}>
      {label}
    </RunProgress>
  )
}

/**
 * The titles serve as keys, so two sections of one result must not have the same title. The link
 * to the trash depends on `deleted` alone: a run in which everything was skipped or failed does
 * not offer it.
 */
export function ResultCard({ result }: { result: BulkDeleteResult }) {
  const { c } = useTheme()
  // The polite live region lets a screen reader tell the result without breaking into what it is
  // reading.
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

const styles = StyleSheet.create({ card: { gap: 8 } })
