/*
 * Draws a tag as a rounded pill with a dot and its name. The text and the dot share one colour,
 * and the background comes from the same tagColors call, so both follow the light or dark theme
 * together.
 */
import { StyleSheet, View } from 'react-native'

import { tagColors } from '@/core/sales/saleTags'
import type { SaleTag } from '@/core/settings/areaSettings'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

type TagPillProps = {
  tag: Pick<SaleTag, 'name' | 'color'>
  /** For rows and ledgers. */
  small?: boolean
}

/** A sale tag in its colours. */
export function TagPill({ tag, small }: TagPillProps) {
  const { bg, fg } = tagColors(tag.color, useTheme().isDark)
  return (
    <View style={[styles.pill, small && styles.small, { backgroundColor: bg }]}>
      <View style={[styles.dot, { backgroundColor: fg }]} />
      <Text bold size={small ? 10 : 12.5} tone={fg} numberOfLines={1} style={styles.name}>
        {tag.name}
      </Text>
    </View>
  )
}

/**
 * The pill stops at 180 wide, and the name may shrink inside it, so a long name is cut to its one
 * line instead of pushing the dot out.
 */
const styles = StyleSheet.create({
  pill: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    maxWidth: 180,
    paddingHorizontal: 10,
    paddingVertical: 3,
    borderRadius: 16,
  },
  small: { gap: 4, paddingHorizontal: 7, paddingVertical: 0 },
  dot: { width: 6, height: 6, borderRadius: 3 },
  name: { flexShrink: 1 },
})
