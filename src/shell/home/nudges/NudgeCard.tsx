import type { PropsWithChildren, ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'

import { Button } from '@/ui/controls/Button'
import type { FlatIconName } from '@/ui/icons/FlatIcon'
import { IconTile } from '@/ui/icons/IconTile'
import { Card } from '@/ui/page/Card'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import type { Tone } from '@/ui/theme/tones'

type NudgeCardProps = PropsWithChildren<{
  icon: FlatIconName
  tone: Tone
  title: string
  /** Stands at the end of the title's line. */
  figure?: ReactNode
  action: string
  onAction: () => void
  onLater: () => void
  /** Said below the buttons, of what the first one does. */
  hint?: string
}>

/** What the home brings up by itself: why, the way to see to it, and the way to put it off. */
export function NudgeCard(props: NudgeCardProps) {
  const { icon, tone, title, figure, action, onAction, onLater, hint, children } = props
  return (
    <Card style={styles.card}>
      <View style={styles.head}>
        <IconTile name={icon} tone={tone} size={40} />
        <View style={styles.words}>
          <View style={styles.title}>
            <Text bold size={14} grow>
              {title}
            </Text>
            {figure}
          </View>
          {children}
        </View>
      </View>
      <View style={styles.buttons}>
        <Button onPress={onAction} style={styles.words}>
          {action}
        </Button>
        <Button variant="ghost" onPress={onLater} style={styles.words}>
          لاحقًا
        </Button>
      </View>
      {hint && <Muted size={12}>{hint}</Muted>}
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
