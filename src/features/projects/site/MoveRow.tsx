import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'

import { CUSTODY_LINE_LABEL, type CustodyLine, type CustodyLineKind } from '@/core/projects/site/custody'
import { formatDayShort } from '@/core/values/days'
import { formatMoney, type MoneyAmount } from '@/core/values/money'
import { useSetting } from '@/store/views/settings'
import { Amount } from '@/ui/text/Amount'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import type { Palette } from '@/ui/theme/tokens'

const TONES: Readonly<Record<CustodyLineKind, keyof Palette>> = {
  feed: 'paid',
  spend: 'debt',
  return: 'inkSoft',
}

type MoveRowProps = {
  line: CustodyLine
  /** The name of the project that a spend was for. */
  project?: string
  /** A line above it: for every row of a list but the first. */
  divided?: boolean
  /** False where somebody else than the holder reads it. */
  self?: boolean
  /** Under its words: in front of the amount it would push that out of its column. */
  link?: ReactNode
}

/** One move of a custody, with what was left after it. */
export function MoveRow({ line, project, divided, self = true, link }: MoveRowProps) {
  const { c } = useTheme()
  const decimals = useSetting('decimals')
  const { kind, payoutNumber, date, note, amount, balance } = line
  const label = CUSTODY_LINE_LABEL[kind]
  const facts = [formatDayShort(date), project, note].filter(Boolean)
  return (
    <View
      style={[styles.row, divided && { borderTopWidth: StyleSheet.hairlineWidth, borderColor: c.ruleSoft }]}
    >
      <View style={styles.words}>
        <Text bold size={14}>
          {kind === 'feed' && payoutNumber ? `${label} · سند ${payoutNumber}` : label}
        </Text>
        <Muted size={12} numberOfLines={2}>
          {facts.join(' · ')}
        </Muted>
        <Text size={12} tone={balance < 0 ? c.debt : c.muted}>
          {balanceAfter(balance, self, decimals)}
        </Text>
        {link}
      </View>
      <Amount value={amount} tone={c[TONES[kind]]} />
    </View>
  )
}

function balanceAfter(balance: MoneyAmount, self: boolean, decimals: number): string {
  if (balance === 0) return 'لا شيء فيها'
  const amount = formatMoney(Math.abs(balance), decimals)
  if (balance > 0) return `بقي ${amount}`
  return `${self ? 'لك' : 'له'} على الشركة ${amount}`
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 12, paddingHorizontal: 14, paddingVertical: 10 },
  words: { flex: 1 },
})
