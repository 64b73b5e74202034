/** Amounts that sum a page up, in the business's own decimals and currency. */
import type { PropsWithChildren } from 'react'
import { StyleSheet, View } from 'react-native'
import { formatMoney, type MoneyAmount } from '@/core/values/money'
import { useSetting } from '@/store/views/settings'
import { Card } from '@/ui/page/Card'
import { FittedMoney } from '@/ui/text/FittedMoney'
import { FittedNum } from '@/ui/text/FittedNum'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

type FigureProps = { label: string; amount: MoneyAmount; tone?: string }

/** A small label over whatever it names. Several in a row share it equally. */
export function Labelled({ label, children }: PropsWithChildren<{ label: string }>) {
  return (
    <View style={styles.labelled}>
      <Muted size={12} align="center">
        {label}
      </Muted>
      {children}
    </View>
  )
}

export function LabelledAmount({ label, amount, tone, size = 18 }: FigureProps & { size?: number }) {
  const figure = formatMoney(amount, useSetting('decimals'))
  return (
    <Labelled label={label}>
      <FittedNum bold size={size} tone={tone} align="center" style={styles.stretched}>
        {figure}
      </FittedNum>
    </Labelled>
  )
}

/** The one amount that a page is about, with what is said of it underneath. */
export function BalanceCard({ label, amount, tone, children }: PropsWithChildren<FigureProps>) {
  return (
    <Card style={styles.balance}>
      <Muted align="center">{label}</Muted>
      <FittedMoney value={amount} tone={tone} size={30} align="center" />
      {children}
    </Card>
  )
}

type SumLineProps = FigureProps & {
  /** It is taken off the lines above it. */
  isDeducted?: boolean
  /** It closes the sum, under a rule. */
  isResult?: boolean
}

/** One line of a sum. */
export function SumLine({ label, amount, tone, isDeducted, isResult }: SumLineProps) {
  const { c } = useTheme()
  const decimals = useSetting('decimals')
  const symbol = useSetting('currencySymbol')
  return (
    <View style={[styles.line, isResult && [styles.result, { borderColor: c.rule }]]}>
      <Text grow bold={isResult} size={14} tone={isResult ? c.ink : c.inkSoft}>
        {label}
      </Text>
      <Num bold size={isResult ? 18 : 15} tone={tone}>
        {isDeducted && '− '}
        {formatMoney(amount, decimals)}
      </Num>
      <Muted size={12}>{symbol}</Muted>
    </View>
  )
}

const styles = StyleSheet.create({
  labelled: { flex: 1, alignItems: 'center', gap: 2 },
  stretched: { alignSelf: 'stretch' },
  balance: { alignItems: 'center', gap: 4 },
  line: { flexDirection: 'row', alignItems: 'baseline', gap: 4 },
  result: { borderTopWidth: StyleSheet.hairlineWidth, paddingTop: 10 },
})
