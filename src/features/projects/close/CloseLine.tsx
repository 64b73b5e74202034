/** A label and its amount. An amount is never drawn with a sign: a word tells which way it goes. */
import { StyleSheet, View } from 'react-native'

import { formatMoney, type MoneyAmount } from '@/core/values/money'
import { useSetting } from '@/store/views/settings'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { UnitFigure } from '@/ui/text/UnitFigure'
import { useTheme } from '@/ui/theme/ThemeProvider'

type Look = {
  bold?: boolean
  /** A part of the line above it. */
  part?: boolean
}

type CloseLineProps = Look & {
  label: string
  amount: MoneyAmount
  tone?: string
  /** Behind the currency. */
  word?: string
  /** What stands in place of an amount of 0. */
  none?: string
}

export function CloseLine({
  label,
  amount,
  tone,
  word = amount < 0 ? 'خصم' : undefined,
  none = '·',
  bold,
  part,
}: CloseLineProps) {
  const { c } = useTheme()
  const decimals = useSetting('decimals')
  const symbol = useSetting('currencySymbol')
  return (
    <View style={[styles.line, part && styles.part]}>
      <Text
        bold={bold}
        size={part ? 13 : 14}
        tone={part ? c.muted : c.ink}
        numberOfLines={2}
        style={styles.label}
      >
        {label}
      </Text>
      <View style={styles.amount}>
        {amount === 0 ? (
          <Muted>{none}</Muted>
        ) : (
          <UnitFigure
            size={bold ? 17 : 15}
            tone={tone ?? (part ? c.inkSoft : undefined)}
            unit={[symbol, word].filter(Boolean).join(' ')}
            unitTone={word && tone}
          >
            {formatMoney(Math.abs(amount), decimals)}
          </UnitFigure>
        )}
      </View>
    </View>
  )
}

/** Above zero the client owes it, below zero it is his money that is still held. */
export function BalanceLine({ amount, ...line }: Look & { label: string; amount: MoneyAmount }) {
  const { c } = useTheme()
  const reading = amount > 0 ? { tone: c.debt, word: 'عليه' } : { word: 'له' }
  return <CloseLine {...line} {...reading} amount={amount} none="لا رصيد" />
}

/** What the client paid, less what he got back. In a month that closes a fund he may get more than he pays. */
export function ReceivedLine({ label, amount, tone }: { label: string; amount: MoneyAmount; tone?: string }) {
  const { c } = useTheme()
  const way = amount < 0 ? { tone: c.debt, word: 'مُرجَع' } : { tone }
  return <CloseLine label={label} amount={amount} {...way} />
}

type ResultLineProps = { gain: string; loss: string; amount: MoneyAmount }

export function ResultLine({ gain, loss, amount }: ResultLineProps) {
  const { c } = useTheme()
  const isLoss = amount < 0
  return (
    <CloseLine bold label={isLoss ? loss : gain} amount={Math.abs(amount)} tone={isLoss ? c.debt : c.paid} />
  )
}

const styles = StyleSheet.create({
  line: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'baseline', columnGap: 8 },
  part: { paddingStart: 12 },
  // A long amount goes under its label.
  label: { flexGrow: 1, flexShrink: 1, flexBasis: 110 },
  amount: { marginStart: 'auto' },
})
