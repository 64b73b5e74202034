/*
 * Joins a card, a pressable row and an icon tile into one notice that is a button as a whole. The
 * children stand beside the tile and bring their own layout, and the pressed colour comes from the
 * theme.
 */
import type { PropsWithChildren } from 'react'
import { StyleSheet } from 'react-native'

import type { FlatIconName } from '@/ui/icons/FlatIcon'
import { IconTile } from '@/ui/icons/IconTile'
import { Card } from '@/ui/page/Card'
import { RowPress } from '@/ui/rows/RecordRow'
import { useTheme } from '@/ui/theme/ThemeProvider'
import type { Tone } from '@/ui/theme/tones'

type NoticeCardProps = PropsWithChildren<{
  icon: FlatIconName
  tone?: Tone
  accessibilityLabel?: string
  onPress: () => void
}>

/** One thing that waits for the owner, and the way to it. */
export function NoticeCard({ icon, tone, accessibilityLabel, onPress, children }: NoticeCardProps) {
  const { c } = useTheme()
  return (
    <Card style={styles.card}>
      <RowPress
        accessibilityLabel={accessibilityLabel}
        onPress={onPress}
        style={styles.row}
        pressedStyle={{ backgroundColor: c.cardAlt }}
      >
        <IconTile name={icon} size={44} tone={tone} />
        {children}
      </RowPress>
    </Card>
  )
}

/**
 * The card gives up its padding to the row, so the pressed colour reaches the edges, and
 * `overflow` cuts it to the rounded corners.
 */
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
