import { StyleSheet, View } from 'react-native'

import { FlatIcon, type FlatIconName } from '@/ui/icons/FlatIcon'
import { FittedFigure } from '@/ui/text/FittedFigure'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { HeroBackdrop } from './HeroBackdrop'

type HeroStat = { readonly label: string; readonly value: string; readonly unit?: string }

export type StatementHeroProps = {
  caption: string
  /** As it is written. */
  value: string
  /** The currency, or what else the figure counts. */
  symbol?: string
  /** A state, in a word. */
  badge?: string
  note?: string
  /** Lesser figures, under a thin line. No two have the same label. */
  stats?: readonly HeroStat[]
  icon?: FlatIconName
}

// The card is blue in both themes.
const WHITE = '#ffffff'
const SOFT_WHITE = 'rgba(255,255,255,0.82)'

const MOST_ON_A_LINE = 3

/** What a page comes to: one large figure, and what it is made of. */
export function StatementHero(props: StatementHeroProps) {
  const { caption, value, symbol, badge, note, stats = [], icon } = props
  const { c, cardShadow } = useTheme()
  const statStyle = stats.length > MOST_ON_A_LINE ? styles.half : styles.equal
  return (
    <View style={[styles.card, { backgroundColor: c.accent, boxShadow: cardShadow }]}>
      <HeroBackdrop />
      <View style={styles.line}>
        {icon && (
          <View style={styles.icon}>
            <FlatIcon name={icon} size={18} color={WHITE} />
          </View>
        )}
        <Text size={13} tone={SOFT_WHITE} numberOfLines={2} grow>
          {caption}
        </Text>
        {badge ? (
          <Text bold size={12} tone={WHITE} style={styles.badge}>
            {badge}
          </Text>
        ) : null}
      </View>
      <FittedFigure size={28} tone={WHITE} unit={symbol} unitTone={SOFT_WHITE}>
        {value}
      </FittedFigure>
      {note ? (
        <Text size={12.5} tone={SOFT_WHITE}>
          {note}
        </Text>
      ) : null}
      {stats.length > 0 && (
        <View style={styles.stats}>
          {stats.map((stat) => (
            <View key={stat.label} style={statStyle}>
              <Text size={12} tone={SOFT_WHITE} numberOfLines={2}>
                {stat.label}
              </Text>
              <FittedFigure size={15} tone={WHITE} unit={stat.unit} unitTone={SOFT_WHITE}>
                {stat.value}
              </FittedFigure>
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
  icon: { padding: 6, borderRadius: 10, backgroundColor: 'rgba(255,255,255,0.2)' },
  badge: { paddingHorizontal: 10, borderRadius: 11, backgroundColor: 'rgba(255,255,255,0.2)' },
  stats: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    // The figures stand in one line, however long what names them.
    alignItems: 'flex-end',
    columnGap: 12,
    rowGap: 8,
    marginTop: 10,
    paddingTop: 8,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderColor: 'rgba(255,255,255,0.28)',
  },
  equal: { flex: 1 },
  half: { flexBasis: '40%', flexGrow: 1 },
})
