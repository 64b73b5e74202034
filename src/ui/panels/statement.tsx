/** What a page of figures is drawn with: a card of rows, each a label and its figure. */
import type { PropsWithChildren } from 'react'
import { StyleSheet, View } from 'react-native'

import { ShareBar } from '@/ui/charts/ShareBar'
import { LineIcon } from '@/ui/icons/LineIcon'
import { Card } from '@/ui/page/Card'
import { RowPress } from '@/ui/rows/RecordRow'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { toneColors } from '@/ui/theme/tones'
import { Panel } from './Panel'

type SheetProps = PropsWithChildren<{
  title?: string
  /** Only under a title. */
  hint?: string
}>

export function Sheet({ title, hint, children }: SheetProps) {
  if (!title) return <Card style={styles.untitled}>{children}</Card>
  return (
    <Panel title={title} hint={hint}>
      {children}
    </Panel>
  )
}

export type StatementTone = 'in' | 'out' | 'neutral'

export type StatementRowProps = {
  label: string
  /** As it is written. */
  value: string
  /** The currency, behind the figure. */
  symbol?: string
  tone?: StatementTone
  /** The part of a whole that it stands for, as a bar. */
  share?: number
  total?: boolean
  /** Money that came in, or that went out. */
  direction?: 'in' | 'out'
  /** A line above it: for every row of a sheet but the first. */
  divided?: boolean
  hint?: string
  onPress?: () => void
  /** Other rows of its sheet lead somewhere: its figure stands under theirs, clear of their signs. */
  amongLinks?: boolean
}

/** A smaller part could not be seen. */
const LEAST_SHARE = 0.02

const SIGN = 14

export function StatementRow(props: StatementRowProps) {
  const { label, value, symbol, tone = 'neutral', share = 0, total, direction, divided, hint } = props
  const { onPress, amongLinks } = props
  const { c } = useTheme()
  const colour = { in: c.paid, out: c.debt, neutral: undefined }[tone]
  return (
    <RowPress
      onPress={onPress}
      style={[styles.row, total && styles.total, divided && [styles.divided, { borderColor: c.ruleSoft }]]}
      pressedStyle={{ backgroundColor: c.cardAlt }}
    >
      <View style={styles.line}>
        {direction && <Direction direction={direction} />}
        <View style={styles.words}>
          <Text bold={total} size={14} numberOfLines={2}>
            {label}
          </Text>
          {hint ? <Muted size={12}>{hint}</Muted> : null}
        </View>
        <Num bold size={total ? 17 : 15} tone={colour} numberOfLines={1} style={styles.figure}>
          {value}
        </Num>
        {symbol ? <Muted size={12}>{symbol}</Muted> : null}
        {(onPress || amongLinks) && (
          <View style={styles.sign}>
            {onPress && <LineIcon name="forward" size={SIGN} color={c.muted} />}
          </View>
        )}
      </View>
      {share > 0 && (
        <ShareBar share={Math.min(1, Math.max(LEAST_SHARE, share))} colour={colour ?? c.accent} shade={0.5} />
      )}
    </RowPress>
  )
}

function Direction({ direction }: { direction: 'in' | 'out' }) {
  const { bg, fg } = toneColors(useTheme().c, direction === 'in' ? 'paid' : 'debt')
  return (
    <View style={[styles.direction, { backgroundColor: bg }]}>
      <LineIcon name={direction === 'in' ? 'inward' : 'outward'} size={12} stroke={2.6} color={fg} />
    </View>
  )
}

const styles = StyleSheet.create({
  untitled: { padding: 0, borderRadius: 20, overflow: 'hidden' },
  row: { gap: 6, paddingHorizontal: 14, paddingVertical: 10 },
  total: { paddingVertical: 13 },
  divided: { borderTopWidth: StyleSheet.hairlineWidth },
  line: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  words: { flex: 1 },
  figure: { flexShrink: 0 },
  sign: { width: SIGN },
  direction: { width: 24, height: 24, borderRadius: 12, alignItems: 'center', justifyContent: 'center' },
})
