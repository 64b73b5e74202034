import { PixelRatio, StyleSheet, View } from 'react-native'

import { type AgingBuckets, agingShare } from '@/core/parties/debtors'
import { formatMoney } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { useSetting } from '@/store/views/settings'
import { Card } from '@/ui/page/Card'
import { SectionTitle } from '@/ui/page/SectionTitle'
import { usePageWidth } from '@/ui/page/usePageWidth'
import { figureSize } from '@/ui/text/figureSize'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { useTheme } from '@/ui/theme/ThemeProvider'

type AgingStripProps = { buckets: AgingBuckets; tone?: 'debt' | 'warn'; hint?: string }

/** By days past due. The older, the stronger its bar. */
const AGES = [
  { bucket: 'current', label: 'غير مستحقة', shade: 0.3 },
  { bucket: 'd30', label: '1–30', shade: 0.475 },
  { bucket: 'd60', label: '31–60', shade: 0.65 },
  { bucket: 'd90', label: '61–90', shade: 0.825 },
  { bucket: 'over90', label: 'أكثر من 90', shade: 1 },
] as const

const FIGURE = 13

/** What each of the five has on a narrow phone. */
const ROOM = 48

/** The width of a digit at the smallest size. Millions take some room from their neighbours, and stay in one line. */
const LEAST_CHARACTER = 5.5

/** Between two ages. */
const GAP = 6

/** Of the page and of the card, at both sides. */
const EDGES = 2 * (16 + 10 + 1)

/** A debt too small to see would look like none. */
const LEAST_BAR = 6

/** What is owed, split by how late it is. Without any debt there is no strip. */
export function AgingStrip({ buckets, tone = 'debt', hint }: AgingStripProps) {
  const { c } = useTheme()
  const decimals = useSetting('decimals')
  const pageWidth = usePageWidth()
  if (Object.values(buckets).every((amount) => amount === 0)) return null
  const ages = AGES.map((age) => {
    const figure = formatMoney(buckets[age.bucket], decimals)
    // A phone draws all text as much larger as its owner has asked for.
    const minWidth = PixelRatio.getFontScale() * Math.max(ROOM, figure.length * LEAST_CHARACTER)
    return { ...age, figure, minWidth }
  })
  const isOneLine = sumOf(ages, ({ minWidth }) => minWidth + GAP) - GAP <= pageWidth - EDGES
  return (
    <View>
      <SectionTitle>أعمار الذمم</SectionTitle>
      <Card style={styles.card}>
        <View style={styles.ages}>
          {ages.map(({ bucket, label, shade, figure, minWidth }) => {
            const amount = buckets[bucket]
            const width = Math.max(LEAST_BAR, 100 * agingShare(amount, buckets))
            return (
              <View key={bucket} style={[styles.age, { minWidth }, !isOneLine && styles.third]}>
                <Muted size={10.5} align="center" numberOfLines={1} style={amount === 0 && styles.dimmed}>
                  {label}
                </Muted>
                <Num
                  bold
                  size={figureSize(figure, FIGURE, ROOM)}
                  align="center"
                  tone={amount === 0 ? c.muted : c[tone]}
                  style={[styles.figure, amount === 0 && styles.dimmed]}
                >
                  {figure}
                </Num>
                <View style={[styles.track, { backgroundColor: c.paperAlt }]}>
                  {amount !== 0 && (
                    <View
                      style={[styles.bar, { width: `${width}%`, backgroundColor: c[tone], opacity: shade }]}
                    />
                  )}
                </View>
              </View>
            )
          })}
        </View>
        {hint ? <Muted size={12}>{hint}</Muted> : null}
      </Card>
    </View>
  )
}

const styles = StyleSheet.create({
  card: { gap: 8, paddingHorizontal: 10, paddingVertical: 12 },
  ages: { flexDirection: 'row', flexWrap: 'wrap', columnGap: GAP, rowGap: 10 },
  age: { flex: 1, gap: 2, maxWidth: '32%' },
  // In letters too large for one line, three stand above and the two oldest below, with bars as long as theirs.
  third: { flexBasis: '31%' },
  // The same for every size, or the bars would not stand in one line.
  figure: { lineHeight: 1.25 * FIGURE },
  dimmed: { opacity: 0.6 },
  track: { height: 4, marginTop: 2, borderRadius: 2, overflow: 'hidden' },
  bar: { height: 4, borderRadius: 2 },
})
