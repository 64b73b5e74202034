/*
 * Draws the figures of the listed documents as one accent-coloured card: the uncollected amount
 * large, with the invoiced and collected ones side by side below. It adds nothing up itself; the
 * amounts come ready in `figures`, and the settings supply the decimals and the currency symbol.
 */
import { StyleSheet, View } from 'react-native'

import { formatMoney, type MoneyAmount } from '@/core/values/money'
import { useSetting } from '@/store/views/settings'
import { HeroBackdrop } from '@/ui/panels/HeroBackdrop'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import type { MovementFigures } from './movementList'

/**
 * Both text colours are fixed and not taken from the theme, because the text stands on the accent
 * colour and not on the page background.
 */
const WHITE = '#ffffff'
const SOFT_WHITE = 'rgba(255,255,255,0.82)'

/** What the listed documents come to, and how much of it is still out. */
export function OutstandingCard({ figures }: { figures: MovementFigures }) {
  const { c, cardShadow } = useTheme()
  const decimals = useSetting('decimals')
  const symbol = useSetting('currencySymbol')
  return (
    <View style={[styles.card, { backgroundColor: c.accent, boxShadow: cardShadow }]}>
      <HeroBackdrop />
      <Text size={13} tone={SOFT_WHITE}>
        غير محصّل من هذه الحركات
      </Text>
      <View style={styles.amount}>
        <Num bold size={28} tone={WHITE}>
          {formatMoney(figures.uncollected, decimals)}
        </Num>
        <Text size={13} tone={SOFT_WHITE}>
          {symbol}
        </Text>
      </View>
      <View style={styles.foot}>
        <LesserFigure label="فُوتر" amount={figures.invoiced} decimals={decimals} />
        <LesserFigure label="حُصّل" amount={figures.collected} decimals={decimals} />
      </View>
    </View>
  )
}

/**
 * It takes `decimals` from the card, so all three amounts are written to the same precision. The
 * symbol stands only beside the large one.
 */
function LesserFigure({ label, amount, decimals }: { label: string; amount: MoneyAmount; decimals: number }) {
  return (
    <View style={[styles.amount, styles.half]}>
      <Text size={12} tone={SOFT_WHITE}>
        {label}
      </Text>
      <Num bold tone={WHITE}>
        {formatMoney(amount, decimals)}
      </Num>
    </View>
  )
}

/**
 * `overflow: 'hidden'` cuts the backdrop off at the rounded corners. `amount` wraps, so a long sum
 * pushes its symbol or label to the next line, and `half` gives both lesser figures equal width.
 */
const styles = StyleSheet.create({
  card: { paddingHorizontal: 18, paddingVertical: 14, borderRadius: 22, overflow: 'hidden' },
  amount: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'baseline', columnGap: 8 },
  half: { flex: 1 },
  foot: {
    flexDirection: 'row',
    marginTop: 10,
    paddingTop: 10,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderColor: 'rgba(255,255,255,0.28)',
  },
})
