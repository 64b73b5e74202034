/*
 * Draws an amount under its label, either as plain content or as a button when a press handler is
 * given. An undefined value means loading and gets the muted colour, while zero is a real amount
 * and keeps the tone it was given.
 */
import { Pressable, StyleSheet, View } from 'react-native'

import { formatMoney, type MoneyAmount } from '@/core/values/money'
import { FittedMoney } from '@/ui/text/FittedMoney'
import { Muted } from '@/ui/text/Muted'
import { useTheme } from '@/ui/theme/ThemeProvider'

type FigureProps = {
  label: string
  /** Undefined while it loads. */
  value: MoneyAmount | undefined
  decimals: number
  symbol: string
  tone: string
  onPress?: () => void
}

/** One amount under its name. */
export function Figure({ label, value, decimals, symbol, tone, onPress }: FigureProps) {
  const { c } = useTheme()
  // This text serves only the spoken label, which is why the decimals and the symbol are needed
  // here; the visible amount is drawn from the raw value.
  const figure = value === undefined ? '…' : formatMoney(value, decimals)
  const content = (
    <>
      <Muted size={11.5} align="center" numberOfLines={1}>
        {label}
      </Muted>
      <FittedMoney value={value} size={17} align="center" tone={value === undefined ? c.muted : tone} />
    </>
  )
  // Without a handler there is no button role, so nothing is announced as pressable.
  if (!onPress) return <View style={styles.figure}>{content}</View>
  return (
    <Pressable
      role="button"
      aria-label={`${label} ${figure} ${symbol}`}
      onPress={onPress}
      style={({ pressed }) => [styles.figure, pressed && styles.pressed]}
    >
      {content}
    </Pressable>
  )
}

const styles = StyleSheet.create({
  figure: { flex: 1, gap: 4, paddingHorizontal: 4, paddingVertical: 6 },
  pressed: { opacity: 0.6 },
})
