/*
 * Shows what sold by size, colour and style over a chosen number of days. The period picked in the
 * segmented control is handed to the sales hook, and while the hook gives nothing a loading card
 * takes the place of the figures. Once there is a report, its fields are spread into panels: sizes
 * and colours become bars, and the styles are cut into a best and a slowest list. The chosen
 * period is the only state held here.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import type { VariantSales, VariantSalesRow } from '@/core/reports/variantSales'
import { leftToRight } from '@/core/values/arabicText'
import { counted, NOUNS } from '@/core/values/counted'
import { formatMoney } from '@/core/values/money'
import { openStyle } from '@/features/catalogue/styles/StyleRow'
import { useSetting } from '@/store/views/settings'
import { useVariantSales } from '@/store/views/styles'
import { Segmented } from '@/ui/controls/Segmented'
import { Card } from '@/ui/page/Card'
import { ColumnScroll } from '@/ui/page/ColumnScroll'
import { LoadingCard } from '@/ui/page/LoadingCard'
import { Panel, Quiet } from '@/ui/panels/Panel'
import { PanelRow } from '@/ui/panels/PanelRow'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { useTheme } from '@/ui/theme/ThemeProvider'

const PERIODS = [
  { value: 7, label: '7 أيام' },
  { value: 30, label: '30 يومًا' },
  { value: 90, label: '90 يومًا' },
]

/**
 * Caps both style lists. They are cut from the same rows, so in a small catalogue one style can
 * stand in both.
 */
const MOST_STYLES = 5

type StyleSales = VariantSales['byStyle']

export function SalesOverview() {
  // Thirty has to stay one of the PERIODS values, or the control would start on a value that none
  // of its options has.
  const [days, setDays] = useState(30)
  const sales = useVariantSales(days)
  return (
    <ColumnScroll underHeader>
      <View style={styles.page}>
        <Segmented options={PERIODS} value={days} onChange={setDays} />
        {sales ? <Sales {...sales} /> : <LoadingCard />}
      </View>
    </ColumnScroll>
  )
}

function Sales({ pieces, amount, bySize, byColour, byStyle }: VariantSales) {
  const decimals = useSetting('decimals')
  // Only styles with pieces left can be slow: least sold first, and among equals the one with more
  // left. Sold 0 with 12 left comes before sold 0 with 3 left, and both before sold 2. The filter
  // makes a new array, so sorting it leaves byStyle in its given order, from which the best-seller
  // panel takes its first five.
  const slowest = byStyle
    .filter(({ left }) => left > 0)
    .sort((a, b) => a.qty - b.qty || b.left - a.left)
    .slice(0, MOST_STYLES)
  return (
    <>
      <Card>
        <Muted>{`${counted(pieces, NOUNS.piece)} بقيمة ${formatMoney(amount, decimals)}`}</Muted>
      </Card>
      <Panel title="حسب المقاس">
        <Breakdown rows={bySize} />
      </Panel>
      <Panel title="حسب اللون">
        <Breakdown rows={byColour} />
      </Panel>
      <Panel title="الأكثر مبيعًا">
        <StyleList rows={byStyle.filter(({ qty }) => qty > 0).slice(0, MOST_STYLES)} />
      </Panel>
      <Panel title="الأقل مبيعًا مما في المخزون">
        <StyleList rows={slowest} />
      </Panel>
      <Muted size={12}>
        نسبة البيع: ما بيع من مجموع ما كان متوفرًا. المقاس الذي نفد بسرعة يحتاج كمية أكبر في الطلب القادم.
      </Muted>
    </>
  )
}

function Breakdown({ rows }: { rows: readonly VariantSalesRow[] }) {
  const { c } = useTheme()
  if (rows.length === 0) return <Quiet>لا مبيعات في هذه المدة.</Quiet>
  // Bars are measured against the best row, not the total: quantities 8 and 2 fill 100% and 25%.
  // The floor of 1 keeps the division valid when no quantity is above zero, and a negative
  // quantity is drawn as an empty bar.
  const top = Math.max(1, ...rows.map(({ qty }) => qty))
  return rows.map(({ key, qty, left, sellThrough }) => (
    <View key={key} style={[styles.row, { borderColor: c.ruleSoft }]}>
      <View style={styles.line}>
        <Num bold>{key}</Num>
        <Muted>{`المبيع ${qty} · الباقي ${left} · ${leftToRight(`${Math.round(sellThrough * 100)}%`)}`}</Muted>
      </View>
      <View style={[styles.track, { backgroundColor: c.paperAlt }]}>
        <View
          style={[styles.bar, { width: `${(Math.max(0, qty) / top) * 100}%`, backgroundColor: c.accent }]}
        />
      </View>
    </View>
  ))
}

function StyleList({ rows }: { rows: StyleSales }) {
  if (rows.length === 0) return <Quiet>لا شيء في هذه المدة.</Quiet>
  return rows.map(({ styleId, name, qty, left }) => (
    <PanelRow
      key={styleId}
      title={name}
      onPress={() => openStyle(styleId)}
      trailing={<Muted>{`${counted(qty, NOUNS.piece)} · الباقي ${left}`}</Muted>}
    />
  ))
}

/**
 * Track and bar share this height, and half of it as radius gives both round ends.
 */
const BAR = 8

const styles = StyleSheet.create({
  page: { gap: 14 },
  row: { gap: 6, paddingHorizontal: 14, paddingVertical: 10, borderTopWidth: StyleSheet.hairlineWidth },
  line: { flexDirection: 'row', alignItems: 'baseline', justifyContent: 'space-between', gap: 12 },
  track: { height: BAR, borderRadius: BAR / 2, overflow: 'hidden' },
  bar: { height: BAR, borderRadius: BAR / 2 },
})
