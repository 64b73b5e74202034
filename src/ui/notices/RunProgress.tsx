import { StyleSheet, View } from 'react-native'

import { ShareBar } from '@/ui/charts/ShareBar'
import { Button } from '@/ui/controls/Button'
import { Card } from '@/ui/page/Card'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

type RunProgressProps = {
  title: string
  /** What is read out of the bar. */
  label: string
  done: number
  total: number
  /** Absent where it can't be stopped. */
  onStop?: () => void
  /** What is in hand. */
  children?: string
}

/** How far a long run over many records has come. */
export function RunProgress({ title, label, done, total, onStop, children }: RunProgressProps) {
  const { c } = useTheme()
  return (
    <Card style={styles.card}>
      <Text bold>{`${title} ${done} من ${total}`}</Text>
      <View
        role="progressbar"
        aria-label={label}
        aria-valuemin={0}
        aria-valuemax={total}
        aria-valuenow={done}
      >
        <ShareBar share={done / Math.max(total, 1)} colour={c.accent} />
      </View>
      {children !== undefined && (
        <Muted size={12} numberOfLines={1}>
          {children || '…'}
        </Muted>
      )}
      {onStop && (
        <Button variant="secondary" onPress={onStop}>
          إيقاف
        </Button>
      )}
    </Card>
  )
}

const styles = StyleSheet.create({ card: { gap: 8 } })
