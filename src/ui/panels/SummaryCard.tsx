import { StyleSheet, View } from 'react-native'

import type { MoneyAmount } from '@/core/values/money'
import { FittedMoney } from '@/ui/text/FittedMoney'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { HeroBackdrop } from './HeroBackdrop'

type SummaryFigure = { readonly label: string; readonly amount: MoneyAmount | undefined }

export type SummaryCardProps = {
  caption: string
  /** Absent while it loads, as are the lesser ones. */
  amount: MoneyAmount | undefined
  /** A state, in a word. */
  badge?: string
  /** Two or three lesser amounts, under a thin line. */
  figures?: readonly SummaryFigure[]
}

// The card is blue in both themes.
const WHITE = '#ffffff'
const SOFT_WHITE = 'rgba(255,255,255,0.82)'

/** What a page's list comes to: one large amount, and what it is made of. */
export function SummaryCard({ caption, amount, badge, figures }: SummaryCardProps) {
  const { c, cardShadow } = useTheme()
  return (
    <View style={[styles.card, { backgroundColor: c.accent, boxShadow: cardShadow }]}>
      <HeroBackdrop />
      <View style={styles.line}>
        <Text size={13} tone={SOFT_WHITE} numberOfLines={2} grow>
          {caption}
        </Text>
        {badge ? (
          <Text bold size={12} tone={WHITE} style={styles.badge}>
            {badge}
          </Text>
        ) : null}
      </View>
      <FittedMoney value={amount} size={28} tone={WHITE} symbolTone={SOFT_WHITE} />
      {figures && (
        <View style={styles.figures}>
          {figures.map(({ label, amount: lesser }) => (
            <View key={label} style={styles.figure}>
              <Text size={12} tone={SOFT_WHITE} numberOfLines={1}>
                {label}
              </Text>
              <FittedMoney value={lesser} size={15} tone={WHITE} symbolTone={SOFT_WHITE} />
            </View>
          ))}
        </View>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  card: { paddingHorizontal: 18, paddingVertical: 14, borderRadius: 22, overflow: 'hidden' },
  line: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  badge: { paddingHorizontal: 10, borderRadius: 11, backgroundColor: 'rgba(255,255,255,0.2)' },
  figures: {
    flexDirection: 'row',
    gap: 12,
    marginTop: 10,
    paddingTop: 8,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderColor: 'rgba(255,255,255,0.28)',
  },
  figure: { flex: 1 },
})
