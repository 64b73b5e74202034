/*
 * Shows a style for reading: its stock by size and colour, what runs low, its prices and its
 * recent sales. `StyleView` derives the cells and totals once from the style and the products and
 * passes them down, while the sales are read by their own panel. What a person may see or do is
 * asked where it is drawn, so buttons and figures drop out one by one and the page stays. Editing
 * is handed to the caller through `onEdit`.
 */
import { router } from 'expo-router'
import { useMemo } from 'react'
import { StyleSheet, View } from 'react-native'

import type { Product } from '@/core/catalogue/product'
import { styleCells, styleTotals } from '@/core/catalogue/styleStock'
import { type ProductStyle, styleShape } from '@/core/catalogue/styles'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { counted, NOUNS } from '@/core/values/counted'
import { formatMoney } from '@/core/values/money'
import { useCapabilities } from '@/store/team/capabilities'
import { useHasModule, useSetting } from '@/store/views/settings'
import { useVariantSales } from '@/store/views/styles'
import { useViewAs } from '@/store/writes/viewAs'
import { Button } from '@/ui/controls/Button'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { Card } from '@/ui/page/Card'
import { ColumnScroll } from '@/ui/page/ColumnScroll'
import { PageHeader } from '@/ui/page/PageHeader'
import { Screen } from '@/ui/page/Screen'
import { Panel, Quiet } from '@/ui/panels/Panel'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { LowRow, PlainRow } from './rows'
import { StockMatrix } from './StockMatrix'

/**
 * `products` must be loaded already, as the cells and totals are worked out from it at once;
 * `StyleScreen` shows another page until it is.
 */
type StyleViewProps = { style: ProductStyle; products: readonly Product[]; onEdit: () => void }

/** One style as it stands on the shelf, and what sold of it lately. */
export function StyleView({ style, products, onEdit }: StyleViewProps) {
  // Decides whether `RecentSales` is mounted at all, so its sales are not asked for when reports
  // may not be seen.
  const { seeReports } = useCapabilities()
  // Worked out again only when the style or the list of products is another object, not on every
  // render.
  const cells = useMemo(() => styleCells(style, products), [style, products])
  const figures = useMemo(() => styleTotals(style, products), [style, products])
  const { low, pieces } = figures
  return (
    <Screen>
      <PageHeader
        title={style.name}
        subtitle={[styleShape(style), counted(pieces, NOUNS.piece), style.season].filter(Boolean).join(' · ')}
        back
      />
      <ColumnScroll underHeader>
        <View style={styles.page}>
          <Doors styleId={style.id} onEdit={onEdit} />
          <Panel title="المخزون حسب المقاس واللون">
            <StockMatrix style={style} cells={cells} figures={figures} />
          </Panel>
          {low.length > 0 && (
            <Panel title="ناقص أو نفد" icon="danger-triangle" tone="warn" count={low.length}>
              {low.map((cell) => (
                <LowRow key={cell.productId} cell={cell} />
              ))}
            </Panel>
          )}
          <Prices figures={figures} />
          {seeReports && <RecentSales styleId={style.id} />}
        </View>
      </ColumnScroll>
    </Screen>
  )
}

/**
 * The ways out of the page. Printing labels has no condition, editing needs `mayWrite`, and
 * receiving asks for more than that.
 */
function Doors({ styleId, onEdit }: { styleId: RecordId; onEdit: () => void }) {
  const { c } = useTheme()
  const { seeCost } = useCapabilities()
  const buysGoods = useHasModule('purchases')
  // Anything but `null` means the app is being looked at as someone else, and then the buttons
  // that lead to a change are gone.
  const mayWrite = useViewAs() === null
  // Receiving goods is a purchase and deals in costs, so it takes the purchases module and the
  // right to see costs besides the right to write.
  const mayReceive = mayWrite && buysGoods && seeCost
  // When editing is hidden, the labels button fills the row alone, since each half grows to share
  // what width there is.
  return (
    <>
      {mayReceive && (
        <Button
          icon={<FlatIcon name="box" size={18} color={c.accentInk} />}
          onPress={() => router.push({ pathname: '/size-run', params: { style: styleId } })}
        >
          استلام بالمقاسات
        </Button>
      )}
      <View style={styles.pair}>
        <Button
          variant="secondary"
          icon={<FlatIcon name="barcode" size={18} color={c.ink} />}
          onPress={() => router.push({ pathname: '/labels/[id]', params: { id: styleId } })}
          style={styles.half}
        >
          اطبع الملصقات
        </Button>
        {mayWrite && (
          <Button
            variant="secondary"
            icon={<FlatIcon name="pen-new-square" size={18} color={c.ink} />}
            onPress={onEdit}
            style={styles.half}
          >
            تعديل
          </Button>
        )}
      </View>
    </>
  )
}

/**
 * The type is taken from `styleTotals`, so the figures here follow whatever it returns.
 */
function Prices({ figures }: { figures: ReturnType<typeof styleTotals> }) {
  const { seeCost } = useCapabilities()
  const decimals = useSetting('decimals')
  const { minPrice, maxPrice, value, cells } = figures
  // Equal ends are shown as one price: 85_000 and 85_000 give a single figure, 85_000 and 90_000
  // give two with a dash between.
  const range = minPrice === maxPrice ? [minPrice] : [minPrice, maxPrice]
  // The stock value is at cost, so it is hidden from whoever may not see costs; the selling price
  // and the number of products stay.
  return (
    <Card style={styles.figures}>
      <Fact label="سعر البيع">
        <Num bold>{range.map((price) => formatMoney(price, decimals)).join(' - ')}</Num>
      </Fact>
      {seeCost && (
        <Fact label="قيمة المخزون بالتكلفة">
          <Num bold>{formatMoney(value, decimals)}</Num>
        </Fact>
      )}
      <Fact label="عدد الأصناف">
        <Text bold>{counted(cells, NOUNS.product)}</Text>
      </Fact>
    </Card>
  )
}

function Fact({ label, children }: { label: string; children: React.ReactElement }) {
  return (
    <View style={styles.fact}>
      <Muted grow>{label}</Muted>
      {children}
    </View>
  )
}

/**
 * The panel's title below spells out the 30 in its text, so both must be changed together.
 */
const SALES_DAYS = 30

function RecentSales({ styleId }: { styleId: RecordId }) {
  // Missing until the sales are loaded, which is told apart from a loaded result with no pieces:
  // the first shows that it is loading, the second that nothing was sold.
  const sales = useVariantSales(SALES_DAYS, styleId)
  // A size with nothing sold and nothing left is dropped, but one with 0 sold and 4 left stays, as
  // it shows what does not sell. If no pieces were sold at all, the rows are left out and the
  // message stands alone.
  const rows = sales?.pieces ? sales.bySize.filter(({ qty, left }) => qty !== 0 || left !== 0) : NO_ROWS
  return (
    <Panel title="المبيعات في آخر 30 يومًا">
      {!sales && <Quiet>جارٍ التحميل…</Quiet>}
      {sales?.pieces === 0 && <Quiet>لم يُبع منه شيء في هذه المدة.</Quiet>}
      {rows.map(({ key, qty, left }) => (
        <PlainRow key={key} label={<Num bold>{key}</Num>}>
          <Muted>{`المبيع ${qty} · الباقي ${left}`}</Muted>
        </PlainRow>
      ))}
    </Panel>
  )
}

const styles = StyleSheet.create({
  page: { gap: 14 },
  pair: { flexDirection: 'row', gap: 10 },
  half: { flex: 1 },
  figures: { gap: 10 },
  fact: { flexDirection: 'row', alignItems: 'center', gap: 12 },
})
