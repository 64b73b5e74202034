/** A settings page is a column of headings, each over one rounded card of rows. */
import type { PropsWithChildren } from 'react'
import { StyleSheet, View } from 'react-native'

import { Muted } from '@/ui/text/Muted'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { radius } from '@/ui/theme/tokens'

/**
 * Goes before its `Group` as a sibling, not inside it; the heading role lets a screen reader
 * announce it as a title.
 */
export function Section({ children }: PropsWithChildren) {
  return (
    <Muted role="heading" aria-level={2} bold size={12} style={styles.section}>
      {children}
    </Muted>
  )
}

/**
 * Draws no lines between its rows: each row after the first must ask for its own with `divided`.
 */
export function Group({ children }: PropsWithChildren) {
  const { c } = useTheme()
  return <View style={[styles.group, { backgroundColor: c.card, borderColor: c.ruleSoft }]}>{children}</View>
}

/**
 * Without `overflow: 'hidden'` a pressed row's background would cover the card's rounded corners.
 */
const styles = StyleSheet.create({
  section: { marginTop: 22, marginBottom: 8, paddingHorizontal: 2 },
  group: { borderWidth: StyleSheet.hairlineWidth, borderRadius: radius, overflow: 'hidden' },
})
