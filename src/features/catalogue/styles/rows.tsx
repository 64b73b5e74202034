/** The rows in which the pages of styles tell their stock and sales. */
import type { PropsWithChildren, ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import type { StyleCell } from '@/core/catalogue/styleStock'
import { variantLabel } from '@/core/catalogue/styles'
import { Chip } from '@/ui/controls/Chip'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

/** A line of a panel that leads nowhere. */
export function PlainRow({ label, children }: PropsWithChildren<{ label: ReactNode }>) {
  const { c } = useTheme()
  return (
    <View style={[styles.row, { borderColor: c.ruleSoft }]}>
      <View style={styles.label}>{typeof label === 'string' ? <Text bold>{label}</Text> : label}</View>
      {children}
    </View>
  )
}

/** A size and colour that is running out. Among several styles it is named with its own. */
export function LowRow({ cell, styleName }: { cell: StyleCell; styleName?: string }) {
  return (
    <PlainRow label={[styleName, variantLabel(cell)].filter(Boolean).join(' · ') || cell.product.name}>
      <Chip tone={cell.out ? 'debt' : 'warn'}>{cell.out ? 'نفد' : `باقي ${cell.stock}`}</Chip>
    </PlainRow>
  )
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    minHeight: 48,
    paddingHorizontal: 14,
    paddingVertical: 8,
    borderTopWidth: StyleSheet.hairlineWidth,
  },
  label: { flex: 1 },
})
