/*
 * Shows one changed field under its label, as a single value or as old and new side by side, with
 * Value choosing the typeface from the text itself.
 */
import { StyleSheet, View } from 'react-native'

import type { AuditLine } from '@/core/activity/auditLines'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

/**
 * One match anywhere selects Text; '12.50' has none and goes to Num. The range also covers
 * Arabic-Indic digits. Without a `g` flag, `test` keeps no position between calls, so sharing the
 * pattern is sound.
 */
const ARABIC_LETTER = /[\u0600-\u06FF]/

/** One field of an audit event: what it was, and what it became. */
export function ChangeLine({ line }: { line: AuditLine }) {
  const { c } = useTheme()
  // Absence is tested by undefined, so an empty text still counts as a side: '' before and 'x'
  // after take the two-sided form.
  const { label, before, after } = line
  return (
    <View>
      <Muted size={11}>{label}</Muted>
      {before === undefined || after === undefined ? (
        <Value text={before ?? after ?? ''} tone={c.ink} />
      ) : (
        <View style={styles.change}>
          <Value text={before} tone={c.inkSoft} struck />
          <Muted>←</Muted>
          <Value text={after} tone={c.ink} bold />
        </View>
      )}
    </View>
  )
}

function Value({
  text,
  tone,
  bold,
  struck,
}: {
  text: string
  tone: string
  bold?: boolean
  struck?: boolean
}) {
  const Face = ARABIC_LETTER.test(text) ? Text : Num
  return (
    <Face size={13} tone={tone} bold={bold} style={[styles.shrinks, struck && styles.struck]}>
      {text}
    </Face>
  )
}

const styles = StyleSheet.create({
  change: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  shrinks: { flexShrink: 1 },
  struck: { textDecorationLine: 'line-through' },
})
