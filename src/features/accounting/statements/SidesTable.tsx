/** A card with a debit and a credit column: the accounts of a trial balance, or the lines of one entry. */
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'

import { type MoneyAmount, moneyColumn } from '@/core/values/money'
import { useSetting } from '@/store/views/settings'
import { Sheet } from '@/ui/panels/statement'
import { RowPress } from '@/ui/rows/RecordRow'
import { figureSize } from '@/ui/text/figureSize'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

export type SidesRow = {
  readonly key: string
  readonly label: string
  readonly debit: MoneyAmount
  readonly credit: MoneyAmount
  readonly onPress?: () => void
}

type SidesTableProps = {
  title?: string
  /** Stands beside the names of the two columns. */
  heading: ReactNode
  rows: readonly SidesRow[]
  /** What stands for an amount of zero. */
  nothing?: string
  /** The rows are one entry, whose credits stand further in. */
  isEntry?: boolean
}

const FIGURE = 13
const CHARACTER = 0.6 * FIGURE
const NARROWEST = 44
/** Leaves more than a third of a small phone's width to the names. */
const WIDEST = 92

export function SidesTable({ title, heading, rows, nothing = '', isEntry }: SidesTableProps) {
  const { c } = useTheme()
  const decimals = useSetting('decimals')
  const amounts = rows.flatMap(({ debit, credit }) => [debit, credit])
  const write = moneyColumn(amounts, decimals)
  const figure = write(0)
  const column = { width: Math.min(WIDEST, Math.max(NARROWEST, CHARACTER * figure.length + 2)) }
  const size = figureSize(figure, FIGURE, column.width)

  const side = (amount: MoneyAmount) => (
    <Num size={size} align="end" tone={amount === 0 ? c.muted : c.ink} numberOfLines={1} style={column}>
      {amount === 0 ? nothing : write(amount)}
    </Num>
  )
  return (
    <Sheet title={title}>
      <View style={styles.row}>
        <View style={styles.grow}>{heading}</View>
        {['مدين', 'دائن'].map((name) => (
          <Muted key={name} bold size={12} align="end" style={column}>
            {name}
          </Muted>
        ))}
      </View>
      {rows.map(({ key, label, debit, credit, onPress }) => (
        <RowPress
          key={key}
          onPress={onPress}
          style={[styles.row, styles.divided, { borderColor: c.ruleSoft }]}
          pressedStyle={{ backgroundColor: c.cardAlt }}
        >
          <Text
            grow
            size={13.5}
            numberOfLines={1}
            tone={isEntry && debit === 0 ? c.inkSoft : c.ink}
            style={isEntry && credit > 0 && styles.indented}
          >
            {label}
          </Text>
          {side(debit)}
          {side(credit)}
        </RowPress>
      ))}
    </Sheet>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 8, paddingHorizontal: 14, paddingVertical: 10 },
  grow: { flex: 1 },
  divided: { borderTopWidth: StyleSheet.hairlineWidth },
  indented: { paddingStart: 14 },
})
