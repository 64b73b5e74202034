/** The large buttons under a document, for what can be done with it. */
import type { PropsWithChildren, ReactNode } from 'react'
import { ActivityIndicator, Pressable, StyleSheet, View } from 'react-native'

import { FlatIcon, type FlatIconName } from '@/ui/icons/FlatIcon'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { radius } from '@/ui/theme/tokens'

/**
 * `mark` wins over `icon`. With neither, the tile shows its label alone.
 */
type DocTileProps = {
  icon?: FlatIconName
  /** Drawn in the icon's place, in the colour that it is given. */
  mark?: (colour: string) => ReactNode
  label: string
  onPress: () => void
  busy?: boolean
  disabled?: boolean
  destructive?: boolean
  /** Two on a line instead of four, with the label beside the icon. */
  half?: boolean
}

export function DocTiles({ children }: PropsWithChildren) {
  return <View style={styles.tiles}>{children}</View>
}

/**
 * A busy tile refuses presses but keeps its full colour; only one that is disabled and not busy is
 * dimmed. The spinner takes the place of the icon while the label stays. A `mark` that returns
 * `null` falls back to the icon.
 */
export function DocTile({ icon, mark, label, onPress, busy, disabled, destructive, half }: DocTileProps) {
  const { c } = useTheme()
  const colour = destructive ? c.debt : c.accentFg
  return (
    <Pressable
      role="button"
      aria-label={label}
      aria-busy={busy}
      disabled={disabled || busy}
      onPress={onPress}
      style={({ pressed }) => [
        styles.tile,
        half && styles.half,
        { backgroundColor: pressed ? c.cardAlt : c.card, borderColor: c.ruleSoft },
        disabled && !busy && styles.dimmed,
      ]}
    >
      {busy ? (
        <ActivityIndicator aria-hidden color={colour} />
      ) : (
        (mark?.(colour) ?? (icon && <FlatIcon name={icon} size={24} color={colour} />))
      )}
      <Text bold size={13} numberOfLines={1} tone={destructive ? c.debt : c.ink} style={styles.label}>
        {label}
      </Text>
    </Pressable>
  )
}

/**
 * The bases leave room for the gaps: four tiles take 4 × 22 = 88% of a line, and a fifth would
 * make 110% and wraps. Two halves take 92%, and a third wraps. `flexGrow` then shares out what is
 * left, so a last line with fewer tiles is still filled.
 */
const styles = StyleSheet.create({
  tiles: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  tile: {
    flexGrow: 1,
    flexBasis: '22%',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 6,
    minHeight: 76,
    paddingHorizontal: 8,
    borderWidth: StyleSheet.hairlineWidth,
    borderRadius: radius,
  },
  half: { flexDirection: 'row', flexBasis: '46%', minHeight: 70 },
  label: { flexShrink: 1 },
  dimmed: { opacity: 0.55 },
})
