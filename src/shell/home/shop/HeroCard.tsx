/*
 * Draws the blue card with today's sales, a strip of bars for the past days and a row of smaller
 * figures. All values come in as props; the only thing worked out here is how they are written and
 * how high the bars stand. The card can be a button as a whole while single figures are buttons
 * too, so the layers matter: the card's button is drawn first, the headline lets touches through
 * to it, and the row of figures catches touches only on its children.
 */
import { Pressable, StyleSheet, View } from 'react-native'

import { formatMoney, type MoneyAmount } from '@/core/values/money'
import { LineIcon } from '@/ui/icons/LineIcon'
import { HeroBackdrop } from '@/ui/panels/HeroBackdrop'
import { FittedMoney } from '@/ui/text/FittedMoney'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TOUCH_TARGET } from '@/ui/theme/tokens'
import { barHeights, type ProfitStat } from './heroFigures'

/** `sales`, `takings` and `outstanding` are undefined while they load. */
type HeroCardProps = {
  sales: MoneyAmount | undefined
  takings: MoneyAmount | undefined
  outstanding: MoneyAmount | undefined
  owedLabel: string
  /**
   * Unlike the three amounts above, a missing profit or expense is left out of the card altogether
   * instead of being shown as loading. A loss arrives negative and is written without its sign.
   */
  profit?: ProfitStat
  expenses?: MoneyAmount
  /** The oldest day first, today last. */
  week?: readonly MoneyAmount[]
  decimals: number
  onPress?: () => void
  onPressProfit?: () => void
  onPressDebt?: () => void
  onPressExpenses?: () => void
}

const CAPTION = 'مبيعات اليوم'

/** The card is blue in both themes, so all on it is white. */
const white = (opacity: number) => `rgba(255,255,255,${opacity})`

const STRONG = white(0.84)
const FAINT = white(0.68)

/** The day in one line. */
export function HeroCard(props: HeroCardProps) {
  const { sales, takings, outstanding, owedLabel, profit, expenses, week, decimals, onPress } = props
  const { c, cardShadow } = useTheme()
  // Only undefined counts as loading. A zero is a real figure and is formatted like any other, so
  // don't shorten this to a test for truthiness.
  const written = (amount: MoneyAmount | undefined) =>
    amount === undefined ? '…' : formatMoney(amount, decimals)
  return (
    <View style={[styles.card, { backgroundColor: c.accent, boxShadow: cardShadow }]}>
      <HeroBackdrop />
      {/* The card's own button lies under its figures, some of which are buttons too. */}
      {onPress && (
        <Pressable
          role="button"
          aria-label={CAPTION}
          onPress={onPress}
          style={({ pressed }) => [StyleSheet.absoluteFill, pressed && { backgroundColor: white(0.08) }]}
        />
      )}
      <View style={[styles.top, styles.untouched]}>
        <View style={styles.headline}>
          <Label text={CAPTION} size={13} tone={STRONG} leads={Boolean(onPress)} />
          <FittedMoney value={sales} size={32} tone={white(1)} symbolTone={FAINT} />
        </View>
        {week && week.length > 1 && <DayStrip week={week} />}
      </View>
      <View style={styles.stats}>
        <Stat label="تحصيل اليوم" figure={written(takings)} />
        {profit && (
          <Stat label={profit.label} figure={written(Math.abs(profit.value))} onPress={props.onPressProfit} />
        )}
        {expenses !== undefined && (
          <Stat label="مدفوعات" figure={written(expenses)} onPress={props.onPressExpenses} />
        )}
        <Stat label={owedLabel} figure={written(outstanding)} onPress={props.onPressDebt} />
      </View>
    </View>
  )
}

/**
 * `leads` adds the small arrow that tells the reader a press goes somewhere. The text shrinks and
 * is cut to one line, so the arrow keeps its place beside a long label.
 */
function Label({ text, size, tone, leads }: { text: string; size: number; tone: string; leads: boolean }) {
  return (
    <View style={styles.label}>
      <Text size={size} tone={tone} numberOfLines={1} style={styles.shrinks}>
        {text}
      </Text>
      {leads && <LineIcon name="forward" size={size - 2} stroke={3} color={FAINT} />}
    </View>
  )
}

/**
 * The arrow and the button both hang on `onPress`, so a figure never shows an arrow without being
 * pressable.
 */
function Stat({ label, figure, onPress }: { label: string; figure: string; onPress?: () => void }) {
  const content = (
    <>
      <Label text={label} size={11} tone={FAINT} leads={Boolean(onPress)} />
      <Num bold size={14} tone={STRONG}>
        {figure}
      </Num>
    </>
  )
  // A plain figure ignores touches, which then reach the card's own button beneath it. Without
  // `untouched` it would be a dead spot on a pressable card.
  if (!onPress) return <View style={[styles.stat, styles.untouched]}>{content}</View>
  return (
    <Pressable
      role="button"
      aria-label={`${label} ${figure}`}
      onPress={onPress}
      style={({ pressed }) => [styles.stat, pressed && styles.pressed]}
    >
      {content}
    </Pressable>
  )
}

/**
 * The strip is hidden from screen readers, as the bars carry no text. The card draws it only for
 * two days or more, since a single bar compares with nothing.
 */
function DayStrip({ week }: { week: readonly MoneyAmount[] }) {
  const heights = barHeights(week)
  // Counts back from the end of the list: in a week of seven, index 0 is 6 days ago and index 6 is
  // today. This relies on the caller's order, oldest first. `barHeights` returns one height per
  // day, so the fallback to 0 only satisfies the type.
  const bars = week.map((sales, index) => ({
    daysAgo: week.length - 1 - index,
    sales,
    height: heights[index] ?? 0,
  }))
  return (
    <View aria-hidden style={styles.strip}>
      {bars.map(({ daysAgo, sales, height }) => {
        // A day with no sales, or with more returned than sold, is fainter as well as low. Today
        // is full white whatever it sold, so it can be found even when its bar is a stub.
        const past = white(sales > 0 ? 0.38 : 0.16)
        const backgroundColor = daysAgo === 0 ? white(1) : past
        return <View key={daysAgo} style={[styles.bar, { height: `${height}%`, backgroundColor }]} />
      })}
    </View>
  )
}

const styles = StyleSheet.create({
  card: { paddingHorizontal: 18, paddingTop: 18, paddingBottom: 12, borderRadius: 22, overflow: 'hidden' },
  untouched: { pointerEvents: 'none' },
  top: { flexDirection: 'row', alignItems: 'flex-end', gap: 12, paddingBottom: 20 },
  headline: { flex: 1, gap: 4 },
  label: { flexDirection: 'row', alignItems: 'center', gap: 3 },
  shrinks: { flexShrink: 1 },
  strip: {
    flexDirection: 'row',
    alignItems: 'flex-end',
    justifyContent: 'space-between',
    width: 112,
    height: 40,
    marginBottom: 6,
  },
  bar: { width: 8, borderRadius: 4 },
  stats: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    columnGap: 6,
    paddingTop: 10,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderColor: white(0.2),
    pointerEvents: 'box-none',
  },
  // An amount is never cut: a long one takes more than its share, and the last figure moves to a new line.
  stat: { flexGrow: 1, justifyContent: 'center', gap: 1, minWidth: '22%', minHeight: TOUCH_TARGET },
  pressed: { opacity: 0.6 },
})
