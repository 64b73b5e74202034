import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'

import { RecordRow, type RowPressProps } from '@/ui/rows/RecordRow'
import { SelectMark } from '@/ui/rows/SelectMark'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

type PanelRowProps = Pick<
  RowPressProps,
  'onPress' | 'accessibilityLabel' | 'record' | 'selection' | 'checked' | 'disabled'
> & {
  leading?: ReactNode
  title: string
  titleColor?: string
  /** For a name of which the end may tell it from another. */
  titleLines?: number
  subtitle?: ReactNode
  subtitleColor?: string
  /** For a row of which the second line says more than the title. */
  subtitleLines?: number
  /** A further line under the subtitle. */
  below?: ReactNode
  /** Nothing pressable: the row itself is the button. */
  trailing?: ReactNode
  recordId?: string
}

/** A row of a panel, with its record's menu, swipe actions and selection. */
export function PanelRow({
  leading,
  title,
  titleColor,
  titleLines = 1,
  subtitle,
  subtitleColor,
  subtitleLines = 1,
  below,
  trailing,
  recordId,
  ...row
}: PanelRowProps) {
  const { c } = useTheme()
  const isSelected = recordId !== undefined && Boolean(row.selection?.has(recordId))
  return (
    <RecordRow
      {...row}
      id={recordId ?? title}
      selectId={recordId}
      style={[
        styles.row,
        { borderColor: c.ruleSoft },
        isSelected && { backgroundColor: c.accentSoft },
        row.disabled && styles.dimmed,
      ]}
      pressedStyle={{ backgroundColor: c.cardAlt }}
    >
      {recordId && row.selection?.active ? <SelectMark on={isSelected} /> : leading}
      <View style={styles.words}>
        <Text bold numberOfLines={titleLines} tone={titleColor}>
          {title}
        </Text>
        {subtitle ? (
          <Text size={12.5} numberOfLines={subtitleLines} tone={subtitleColor ?? c.muted}>
            {subtitle}
          </Text>
        ) : null}
        {below}
      </View>
      {trailing ? <View style={styles.trailing}>{trailing}</View> : null}
    </RecordRow>
  )
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    // The one line of a row without a subtitle.
    alignContent: 'center',
    columnGap: 12,
    minHeight: 64,
    paddingHorizontal: 14,
    paddingVertical: 8,
    borderTopWidth: StyleSheet.hairlineWidth,
  },
  // On a narrow screen a long amount goes under the name, of which one must still see whose it is.
  words: { flexGrow: 1, flexShrink: 1, flexBasis: 88 },
  trailing: { flexDirection: 'row', alignItems: 'center', gap: 12, marginStart: 'auto' },
  dimmed: { opacity: 0.55 },
})
