/*
 * Shows one product's page of figures as a single scrolling list: its rows are the buyers, and
 * tiles, facts, chart and details stand in the head above them. The sums arrive ready in file,
 * while names, prices, units and stock come from product. The parts here add nearly nothing to
 * those sums; they decide what is worth showing and how it is worded. What the user may see is
 * asked from useCapabilities in each part that needs it, and is not passed down from Overview.
 */
import { router } from 'expo-router'
import type { PropsWithChildren } from 'react'
import { StyleSheet, View } from 'react-native'

import { inPacks } from '@/core/catalogue/packs'
import type { Product } from '@/core/catalogue/product'
import { labelPerUnit, unitToName, withUnit } from '@/core/catalogue/unitWords'
import { linesOf } from '@/core/parties/facts'
import type { ProductBuyer, ProductFileData, ProductMonth } from '@/core/reports/productFile'
import { counted, NOUNS } from '@/core/values/counted'
import { formatDay, type IsoDay, monthName } from '@/core/values/days'
import { roundQty } from '@/core/values/units'
import { shelfState } from '@/features/catalogue/shelfState'
import { useKnownCost } from '@/features/catalogue/useKnownCost'
import { FactsCard } from '@/features/parties/facts/FactsCard'
import { DevicesOfProduct } from '@/features/repairs/devices/DevicesOfProduct'
import { BatchesPanel } from '@/features/stock/batches/BatchesPanel'
import type { WrittenOff } from '@/features/stock/expiry/WriteOffUndo'
import { useCapabilities } from '@/store/team/capabilities'
import { useSuppliers } from '@/store/views/lists'
import { useMoneyText, useUnitMoneyText } from '@/store/views/moneyText'
import { useSetting } from '@/store/views/settings'
import { BarChart } from '@/ui/charts/BarChart'
import { TextLink } from '@/ui/forms/TextLink'
import type { FlatIconName } from '@/ui/icons/FlatIcon'
import { IconTile } from '@/ui/icons/IconTile'
import { Card } from '@/ui/page/Card'
import { Panel } from '@/ui/panels/Panel'
import { PanelList } from '@/ui/panels/PanelList'
import { PanelRow } from '@/ui/panels/PanelRow'
import { Amount } from '@/ui/text/Amount'
import { FittedMoney, FittedUnitMoney } from '@/ui/text/FittedMoney'
import { FittedNum } from '@/ui/text/FittedNum'
import { Muted } from '@/ui/text/Muted'
import { useTheme } from '@/ui/theme/ThemeProvider'
import type { Tone } from '@/ui/theme/tones'
import { NotSold } from './NotSold'
import { Production } from './Production'
import { Quantity } from './Quantity'

type FiguresProps = { product: Product; file: ProductFileData }

/**
 * The callback is handed on to BatchesPanel, the one part here that reports a write-off to the
 * page.
 */
type OverviewProps = FiguresProps & { onWrittenOff: (writtenOff: WrittenOff) => void }

/**
 * A buyer is known by key and not by customerId, which may be missing.
 */
const keyOf = ({ key }: ProductBuyer) => key
const totalOf = ({ total }: ProductBuyer) => total

/** What it earns, and who buys it. A product may have thousands of buyers: they are the page's scrolling list. */
export function Overview({ product, file, onWrittenOff }: OverviewProps) {
  // The chart is left out when every month totals 0. The test is for a total other than 0, not
  // above it, so a month in which more came back than was sold still brings the chart up.
  return (
    <PanelList
      rows={file.buyers}
      keyOf={keyOf}
      amountOf={totalOf}
      panel={{ title: 'من اشتراه', icon: 'users-group-rounded' }}
      head={
        <View style={styles.head}>
          <Tiles product={product} file={file} />
          <Production product={product} />
          <Facts product={product} file={file} />
          <BatchesPanel product={product} onWrittenOff={onWrittenOff} />
          {file.months.some(({ total }) => total !== 0) && <Months months={file.months} product={product} />}
          <DevicesOfProduct product={product} />
          <Details product={product} />
        </View>
      }
      empty={<NotSold file={file} body="يظهر هنا كل من يشتريه، ومقدار ما أخذ." />}
    >
      {(buyer) => <BuyerRow buyer={buyer} product={product} />}
    </PanelList>
  )
}

function Tiles({ product, file }: FiguresProps) {
  const { c } = useTheme()
  // seeCost decides whether there is a profit tile at all. seeReports decides whether its note on
  // missing costs is a link, since the report it leads to belongs to that right.
  const { seeCost, seeReports } = useCapabilities()
  const written = useMoneyText()
  // The hook stands on the left of && so that it runs on every render; on the right it would be
  // called conditionally, which React forbids. With the setting off, or without a wholesale price,
  // the value is falsy and the hint is left out.
  const wholesale = useSetting('wholesalePrices') && product.wholesalePrice
  // A state of the shelf gives the stock tile its colour and comes before the count in packs as
  // its hint. Packs are written when there is no such state and the product is tracked.
  const state = shelfState(product)
  const { revenue, profit, isDiscounted, invoiceCount, noCostLines } = file
  // One line without a cost reads سطر واحد بلا تكلفة, and none leaves this undefined. The text
  // appears once in the tile: as its hint for those without seeReports, as a link for those with
  // it. A profit of exactly 0 keeps the paid colour, as only a loss turns to debt.
  const uncosted = noCostLines > 0 ? `${counted(noCostLines, NOUNS.line)} بلا تكلفة` : undefined
  return (
    <View style={styles.tiles}>
      <Tile
        icon="tag-price"
        label={labelPerUnit('سعر البيع', product)}
        hint={wholesale ? `جملة ${written(wholesale)}` : undefined}
      >
        <FittedMoney value={product.salePrice} size={18} />
      </Tile>
      <Tile
        icon="box"
        tone={state?.tone ?? 'neutral'}
        label="في المخزون"
        hint={state?.text ?? (product.trackStock ? stockInPacks(product) : undefined)}
      >
        {product.trackStock ? (
          <Quantity qty={product.stock} of={product} size={18} />
        ) : (
          <Muted>لا تُتبع كميته</Muted>
        )}
      </Tile>
      <Tile
        icon="bill-check"
        label="المبيعات"
        hint={invoiceCount > 0 ? counted(invoiceCount, NOUNS.invoice) : undefined}
      >
        <FittedMoney value={revenue} size={18} />
      </Tile>
      {seeCost && (
        <Tile
          icon="graph-up"
          tone={profit < 0 ? 'debt' : 'paid'}
          label="الربح"
          hint={seeReports ? undefined : uncosted}
        >
          <FittedMoney value={profit} size={18} tone={profit < 0 ? c.debt : c.paid} />
          {isDiscounted && <Muted size={11}>قبل خصم الفواتير</Muted>}
          {seeReports && uncosted && (
            <TextLink label={uncosted} onPress={() => router.push('/reports-costs')} />
          )}
        </Tile>
      )}
    </View>
  )
}

/** Only where it says something else than the quantity itself. */
function stockInPacks(product: Product): string | undefined {
  // Writes the stock twice, once with all the product knows of its packs and once with its unit
  // alone. If both texts are equal, packs add nothing and the hint would repeat the number above
  // it. A product for which unitToName gives something gets no hint either.
  const { stock, unit } = product
  const text = inPacks(stock, product)
  return unitToName(product) || text === inPacks(stock, { unit }) ? undefined : text
}

type TileProps = PropsWithChildren<{ icon: FlatIconName; tone?: Tone; label: string; hint?: string }>

/**
 * The label is both shown and given to the group, so a screen reader announces the figure with its
 * name, and tests find the tile by it. The tone colours the icon; a caller colours the figure
 * itself. The hint is held to one line, unlike what is passed as children.
 */
function Tile({ icon, tone, label, hint, children }: TileProps) {
  return (
    <Card role="group" aria-label={label} style={styles.tile}>
      <IconTile name={icon} tone={tone} size={34} />
      <Muted size={12}>{label}</Muted>
      {children}
      {hint && (
        <Muted size={11} numberOfLines={1}>
          {hint}
        </Muted>
      )}
    </Card>
  )
}

function Facts({ product, file }: FiguresProps) {
  const { seeCost } = useCapabilities()
  const written = useUnitMoneyText()
  // Undefined means that no cost is known and is said in words. A cost of 0 passes the check and
  // is written as an amount, as for a service that costs nothing.
  const cost = useKnownCost(product)
  // qtySold is already less what came back, so both are added to tell all that was ever sold:
  // after a sale of 5 and a return of 2 it is 3, and 3 + 2 = 5. Rounding removes the crumbs of
  // decimal sums such as 0.1 + 0.2. When the first and last sale fall on one day, just the last is
  // shown. The price of the last purchase needs seeCost, though its day does not.
  const { qtySold, qtyReturned, avgPrice, firstSold, lastSold, qtyBought, lastCost, lastBought } = file
  // Quantities go through one helper so that they share their unit and size.
  const quantity = (qty: number) => <Quantity qty={qty} of={product} size={14} />
  return (
    <Card style={styles.facts}>
      {seeCost && (
        <Fact label="تكلفته الآن">
          {cost === undefined ? <Muted>بدون تكلفة</Muted> : <FittedUnitMoney value={cost} size={14} />}
        </Fact>
      )}
      {avgPrice !== undefined && (
        <Fact label="متوسط سعره">
          <FittedUnitMoney value={avgPrice} size={14} />
        </Fact>
      )}
      <Fact label="بيع منه">{quantity(roundQty(qtySold + qtyReturned))}</Fact>
      {qtyReturned > 0 && <Fact label="رجع منه">{quantity(qtyReturned)}</Fact>}
      {qtyBought > 0 && <Fact label="اشتُري منه">{quantity(qtyBought)}</Fact>}
      {firstSold && firstSold !== lastSold && (
        <Fact label="أول بيع">
          <Day day={firstSold} />
        </Fact>
      )}
      {lastSold && (
        <Fact label="آخر بيع">
          <Day day={lastSold} />
        </Fact>
      )}
      {lastBought && (
        <Fact
          label="آخر شراء"
          hint={seeCost && lastCost !== undefined ? `بسعر ${written(lastCost)}` : undefined}
        >
          <Day day={lastBought} />
        </Fact>
      )}
    </Card>
  )
}

/**
 * The small counterpart of Tile, without card or icon. It too names its group by the label, which
 * is how a single fact is told from its neighbours.
 */
function Fact({ label, hint, children }: PropsWithChildren<{ label: string; hint?: string }>) {
  return (
    <View role="group" aria-label={label} style={styles.fact}>
      <Muted size={12} numberOfLines={1}>
        {label}
      </Muted>
      {children}
      {hint && <Muted size={11}>{hint}</Muted>}
    </View>
  )
}

/**
 * A component and not a function, because the date format is read by a hook, and some days are
 * shown conditionally.
 */
function Day({ day }: { day: IsoDay }) {
  const format = useSetting('dateFormat')
  return (
    <FittedNum bold size={14}>
      {formatDay(day, format)}
    </FittedNum>
  )
}

/**
 * Draws the money of each month as bars and keeps the quantity for the detail. The months are
 * drawn as given, neither sorted nor filled up here, so their order and number are up to the file.
 */
function Months({ months, product }: { months: readonly ProductMonth[]; product: Product }) {
  const written = useMoneyText()
  return (
    <Panel title="مبيعات آخر 12 شهرًا" icon="chart-2">
      <View style={styles.chart}>
        <BarChart
          format={written}
          bars={months.map(({ month, qty, total }) => {
            // A month such as '2024-05' splits into '2024' and '05'. The label keeps the zero,
            // 05/2024, while Number turns '05' into 5 for monthName.
            const [year, number] = month.split('-')
            return {
              label: `${number}/${year}`,
              value: total,
              detail: `${monthName(Number(number))} ${year} · ${withUnit(qty, product)}`,
            }
          })}
        />
      </View>
    </Panel>
  )
}

/** What was written of it besides its figures. */
function Details({ product }: { product: Product }) {
  const { manageExpenses } = useCapabilities()
  const suppliers = useSuppliers()
  // The supplier is looked up for those who manage expenses; for others this is false, and the row
  // below gets undefined instead of a name. The list may not be there yet, hence the optional
  // call, and a supplierId that matches nobody also gives undefined.
  const supplier = manageExpenses && suppliers?.find(({ id }) => id === product.supplierId)
  // Each entry is a key, its label, the way it is written and its value. Fields the product lacks
  // are passed as undefined, and other names are joined into one text by the Arabic comma.
  const facts = linesOf([
    ['barcode', 'الباركود', 'figure', product.barcode],
    ['code', 'الرمز', 'figure', product.code],
    ['scientificName', 'الاسم العلمي', 'text', product.scientificName],
    ['altNames', 'أسماء أخرى', 'text', product.altNames?.join('، ')],
    ['supplier', 'المورّد المعتاد', 'text', supplier ? supplier.name : undefined],
    ['note', 'ملاحظات', 'long', product.note],
  ])
  return <FactsCard title="بيانات الصنف" icon="box" facts={facts} />
}

function BuyerRow({ buyer, product }: { buyer: ProductBuyer; product: Product }) {
  // A buyer without a customerId has no page to open, so the row cannot be pressed.
  const { customerId, name, qty, total, invoices, last } = buyer
  const format = useSetting('dateFormat')
  // False when there is nothing to count, which the filter below drops, so the subtitle has no
  // empty place between its dots.
  const bought = invoices > 0 && counted(invoices, NOUNS.line)
  return (
    <PanelRow
      recordId={buyer.key}
      title={name}
      subtitle={[withUnit(qty, product), bought, formatDay(last, format)].filter(Boolean).join(' · ')}
      trailing={<Amount value={total} />}
      onPress={
        customerId ? () => router.push({ pathname: '/customer/[id]', params: { id: customerId } }) : undefined
      }
    />
  )
}

/**
 * Two tiles of 45% fit beside each other with the gap, a third does not. As tiles grow, a last one
 * without a partner fills its row, which happens when the profit tile is hidden. Facts take 30%
 * and do not grow, so three stand in a row and a shorter last row stays in line with those above.
 */
const styles = StyleSheet.create({
  head: { gap: 12, paddingHorizontal: 16, paddingBottom: 12 },
  tiles: { flexDirection: 'row', flexWrap: 'wrap', gap: 10 },
  tile: { flexGrow: 1, flexBasis: '45%', gap: 2, padding: 12 },
  facts: { flexDirection: 'row', flexWrap: 'wrap', rowGap: 14, columnGap: 8 },
  fact: { flexBasis: '30%' },
  chart: { paddingHorizontal: 14, paddingBottom: 12 },
})
