/** Amounts that sum a page up, in the business's own decimals and currency. */
import type { PropsWithChildren, ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { formatMoney, type MoneyAmount } from '@/core/values/money'
import { useSetting } from '@/store/views/settings'
import { Card } from '@/ui/page/Card'
import { Amount } from '@/ui/text/Amount'
import { FittedMoney } from '@/ui/text/FittedMoney'
import { FittedNum } from '@/ui/text/FittedNum'
import { MoneyColumn } from '@/ui/text/MoneyColumn'
import { Muted } from '@/ui/text/Muted'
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

/** `Labelled` figures side by side. A ruled row stands off from what is over it. */
export function FigureRow({ ruled, children }: PropsWithChildren<{ ruled?: boolean }>) {
  const { c } = useTheme()
  return <View style={[styles.row, ruled && [styles.ruled, { borderColor: c.ruleSoft }]]}>{children}</View>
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

/** The same with its currency. */
export function LabelledMoney({ label, amount, tone, size = 18 }: FigureProps & { size?: number }) {
  return (
    <Labelled label={label}>
      <FittedMoney value={amount} tone={tone} size={size} align="center" />
    </Labelled>
  )
}

type BalanceCardProps = PropsWithChildren<FigureProps & { head?: ReactNode }>

/** The one amount that a page is about, with what is said of it underneath. */
export function BalanceCard({ label, amount, tone, head, children }: BalanceCardProps) {
  return (
    <Card style={styles.balance}>
      {head}
      <Muted align="center">{label}</Muted>
      <FittedMoney value={amount} tone={tone} size={30} align="center" />
      {children}
    </Card>
  )
}

type SumProps = {
  /** What is taken off is below 0. */
  lines: readonly FigureProps[]
  result: FigureProps
}

/** A column of amounts, and under a rule what they come to. */
export function Sum({ lines, result }: SumProps) {
  const { c } = useTheme()
  return (
    <MoneyColumn amounts={[...lines, result].map(({ amount }) => amount)}>
      {lines.map((line) => (
        <SumLine key={line.label} {...line} />
      ))}
      <View style={[styles.result, { borderColor: c.rule }]}>
        <SumLine {...result} isResult />
      </View>
    </MoneyColumn>
  )
}

export function SumLine({ label, amount, tone, isResult }: FigureProps & { isResult?: boolean }) {
  const { c } = useTheme()
  return (
    <View style={styles.line}>
      <Text grow bold={isResult} size={14} tone={isResult ? c.ink : c.inkSoft}>
        {label}
      </Text>
      <Amount value={amount} tone={tone} />
    </View>
  )
}

const styles = StyleSheet.create({
  // Beside a label of two lines, the figures still stand on one line.
  labelled: { flex: 1, alignItems: 'center', justifyContent: 'space-between', gap: 2 },
  row: { flexDirection: 'row', gap: 8 },
  ruled: { paddingTop: 12, borderTopWidth: StyleSheet.hairlineWidth },
  stretched: { alignSelf: 'stretch' },
  balance: { alignItems: 'center', gap: 4 },
  line: { flexDirection: 'row', alignItems: 'baseline', gap: 4 },
  result: { borderTopWidth: StyleSheet.hairlineWidth, paddingTop: 10 },
})
